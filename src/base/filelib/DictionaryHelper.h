#pragma once
#include "filelib/TextValue.h"
#include <glm/gtc/quaternion.hpp>
#include <glm/vec3.hpp>

// Reads one key of a group into a field: `DictionaryHelper::Set(group, "Radius", sphere.Radius)`. False without group or key,
// the field then has its zero value. A value of another kind reads as zero or an empty text and answers true.
namespace VuriZaz::DictionaryHelper
{
using TextScript::Dictionary;

bool Set(const Dictionary* group, std::string_view key, std::string& target);
bool Set(const Dictionary* group, std::string_view key, float& target);
bool Set(const Dictionary* group, std::string_view key, int32_t& target); // cuts: 2.9 is 2
bool Set(const Dictionary* group, std::string_view key, bool& target);    // true unless 0

// They throw std::out_of_range for fewer values than components.
bool Set(const Dictionary* group, std::string_view key, glm::vec3& target, bool convert = false); // turns legacy axes into ours
bool Set(const Dictionary* group, std::string_view key, glm::quat& target);                       // always does

// The same, but a missing key leaves the field as it is.
template<class T> bool ExistsSet(const Dictionary* group, std::string_view key, T& target) { return group && group->Find(key) && Set(group, key, target); }
}
