#pragma once
#include "core/Enumerations.h"
#include <span>

namespace GameMain
{
constexpr int32_t MALL_DESC_IDX_START = 1000; // the key of a premium affect is this number plus its point

// How UIAffectShower shows an affect (a buff or a debuff).
struct AffectRow
{
    int32_t Key;         // EnumAffect, or MALL_DESC_IDX_START + a point
    const char* Name;    // text key
    const char* Picture; // path of the asset
    bool IsBad = false;  // a debuff
};

std::span<const AffectRow> AffectRows();
const AffectRow* FindAffectRow(EnumAffect affect); // null: the affect isn't shown
}
