#pragma once
#include "core/Enumerations.h"
#include <span>

namespace GameMain
{
constexpr int32_t MALL_DESC_IDX_START = 1000; // premium affects have this number plus their point as key

// The name and picture of an affect (a buff or a debuff) for UIAffectShower.
struct AffectRow
{
    int32_t Key;                // EnumAffect, or MALL_DESC_IDX_START + a point
    const char *Name, *Picture; // text key; file
    bool IsBad = false;         // a debuff
};

std::span<const AffectRow> AffectRows();
const AffectRow* FindAffectRow(EnumAffect affect); // null: the affect isn't shown
}
