#pragma once
#include "filelib/TextValue.h"
#include <glm/gtc/quaternion.hpp>
#include <glm/vec3.hpp>

// Reads a key of a group into a field: `DictionaryHelper::Set(group, "Radius", sphere.Radius)`. Without the group or
// the key, sets the field to zero and returns false. A value of another type also gives zero or an empty text, but
// returns true.
namespace VuriZaz::DictionaryHelper
{
using TextScript::Dictionary;

bool Set(const Dictionary* group, std::string_view key, std::string& target);
bool Set(const Dictionary* group, std::string_view key, float& target);
bool Set(const Dictionary* group, std::string_view key, int32_t& target); // truncates: 2.9 becomes 2
bool Set(const Dictionary* group, std::string_view key, bool& target);    // true unless 0

// These two throw std::out_of_range if the key has fewer values than the vector or quaternion has components.
// `convert`: from the axes of legacy files to those of the scene. Without the key, a quaternion becomes the identity.
bool Set(const Dictionary* group, std::string_view key, glm::vec3& target, bool convert = false);
bool Set(const Dictionary* group, std::string_view key, glm::quat& target); // always converts

// The same, but a missing key leaves the field unchanged.
template<class T> bool ExistsSet(const Dictionary* group, std::string_view key, T& target)
{
    return group && group->Find(key) && Set(group, key, target);
}
}
