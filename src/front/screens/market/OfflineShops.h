#pragma once
#include "core/Enumerations.h"

// What the windows of offline shops share.
namespace GameMain
{
inline std::string_view ShopTitle(std::string_view name) // "owner@title"; the whole name without an owner
{
    const size_t at = name.find('@');
    return at == name.npos ? name : name.substr(at + 1);
}
}
