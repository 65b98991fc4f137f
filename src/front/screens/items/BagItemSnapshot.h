#pragma once
#include "model/GamePlayer.h"

namespace GameMain
{
// Returns true for the same piece, not only the same kind. The size of the stack may differ.
inline bool EqualsExceptCount(const GameItemData& a, const GameItemData& b)
{
    return a.Vnum == b.Vnum && a.Sockets == b.Sockets && a.Attr == b.Attr;
}

// A stack of the bag as it was when the player chose it. The bag may change before the player confirms.
struct BagItemSnapshot
{
    int32_t Cell = -1; // -1 = none
    GameItemData Item;

    static BagItemSnapshot At(int32_t cell)
    {
        const GameItemData* item = cell < 0 ? nullptr : GamePlayer::Instance().GetItemData(ItemPos(cell));
        return item && item->Vnum ? BagItemSnapshot{cell, *item} : BagItemSnapshot{};
    }
    bool IsStillThere() const
    {
        const BagItemSnapshot now = At(Cell);
        return now.Cell >= 0 && EqualsExceptCount(now.Item, Item);
    }
};
}
