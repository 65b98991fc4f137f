#include "drawing/ShaderValues.h"
#include <algorithm>

namespace Platform
{
const ShaderValues::Value* ShaderValues::Find(std::string_view name)
{
    const auto found = std::ranges::find(_all, name, &std::pair<const char*, Value>::first);
    return found == _all.end() ? nullptr : &found->second;
}

void ShaderValues::Set(const char* name, Value value)
{
    const auto found = std::ranges::find(_all, std::string_view(name), &std::pair<const char*, Value>::first);
    if (found == _all.end())
        _all.emplace_back(name, std::move(value));
    else
        found->second = std::move(value);
}
}
