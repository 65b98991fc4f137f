#include "filelib/DictionaryHelper.h"
#include "filelib/MatrixHelper.h"
#include "runtime/Numbers.h"
#include <stdexcept>

namespace VuriZaz::DictionaryHelper
{
namespace
{
const TextScript::Value* Find(const Dictionary* group, std::string_view key)
{
    return group ? group->Find(key) : nullptr;
}

float ElementAt(const TextScript::Value& value, size_t index)
{
    const auto* elements = value.ArrayValue();
    if (!elements || index >= elements->size()) throw std::out_of_range("a vector has too few numbers");
    return (*elements)[index].ConstantValue().value_or(0);
}
}

bool Set(const Dictionary* group, std::string_view key, std::string& target)
{
    const auto* value = Find(group, key);
    const std::string* text = value ? value->StringValue() : nullptr;
    target = text ? *text : std::string();
    return value;
}

bool Set(const Dictionary* group, std::string_view key, float& target)
{
    const auto* value = Find(group, key);
    target = value ? value->ConstantValue().value_or(0) : 0;
    return value;
}

bool Set(const Dictionary* group, std::string_view key, int32_t& target)
{
    float number;
    const bool found = Set(group, key, number);
    target = Truncate<int32_t>(number);
    return found;
}

bool Set(const Dictionary* group, std::string_view key, bool& target)
{
    float number;
    const bool found = Set(group, key, number);
    target = number != 0;
    return found;
}

bool Set(const Dictionary* group, std::string_view key, glm::vec3& target, bool convert)
{
    target = {0, 0, 0};
    const auto* value = Find(group, key);
    if (!value) return false;
    target = {ElementAt(*value, 0), ElementAt(*value, 1), ElementAt(*value, 2)};
    if (convert) target = MatrixHelper::ToXYZ(target);
    return true;
}

bool Set(const Dictionary* group, std::string_view key, glm::quat& target)
{
    target = glm::identity<glm::quat>();
    const auto* value = Find(group, key);
    if (!value) return false;
    const float x = ElementAt(*value, 0), y = ElementAt(*value, 1), z = ElementAt(*value, 2), w = ElementAt(*value, 3);
    target = MatrixHelper::ToXYZW(glm::quat(w, x, y, z));
    return true;
}
}
