#pragma once
#include "core/Enumerations.h"

namespace GameMain
{
// Returns the title of an offline shop whose name is "owner@title". A name without an owner is the title.
inline std::string_view ShopTitle(std::string_view name)
{
    const size_t ownerEnd = name.find('@');
    return ownerEnd == name.npos ? name : name.substr(ownerEnd + 1);
}
}
