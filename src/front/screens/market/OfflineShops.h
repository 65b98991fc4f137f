#pragma once
#include "core/Enumerations.h"

// Helpers shared by the windows of offline shops.
namespace GameMain
{
inline std::string_view ShopTitle(std::string_view name) // title of "owner@title"; the whole name if it has no owner
{
    const size_t at = name.find('@');
    return at == name.npos ? name : name.substr(at + 1);
}
}
