#pragma once
#include "core/Enumerations.h"
#include <span>

namespace GameMain
{
constexpr int32_t MALL_DESC_IDX_START = 1000; // premium affects stand behind it, by their point

// What the playing view shows of a blessing or a curse.
struct AffectRow
{
    int32_t Key; // EnumAffect, or a point behind MALL_DESC_IDX_START
    const char *Name, *Picture;
    bool IsBad = false;
};

std::span<const AffectRow> AffectRows();
const AffectRow* FindAffectRow(EnumAffect affect); // none: it isn't shown
}
