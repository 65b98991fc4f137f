#pragma once
#include "core/Enumerations.h"
#include <span>

namespace GameMain
{
constexpr int32_t MALL_DESC_IDX_START = 1000; // premium affects have this number plus their point as key

// The name and picture of a blessing or a curse on the playing view.
struct AffectRow
{
    int32_t Key; // EnumAffect, or MALL_DESC_IDX_START + a point
    const char *Name, *Picture;
    bool IsBad = false;
};

std::span<const AffectRow> AffectRows();
const AffectRow* FindAffectRow(EnumAffect affect); // null: the affect isn't shown
}
