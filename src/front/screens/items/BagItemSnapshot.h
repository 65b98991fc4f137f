#pragma once
#include "model/GamePlayer.h"

namespace GameMain
{
inline bool EqualsExceptCount(const GameItemData& a, const GameItemData& b)
{
    return a.Vnum == b.Vnum && a.Sockets == b.Sockets && a.Attr == b.Attr;
}

// An item of the bag as it was when the player selected it. The bag may change before the player confirms.
struct BagItemSnapshot
{
    int32_t Cell = -1; // -1 = none
    GameItemData Item;

    static BagItemSnapshot At(int32_t cell) // none if the cell is empty
    {
        const GameItemData* item = cell < 0 ? nullptr : GamePlayer::Instance().GetItemData(ItemPos(cell));
        return item && item->Vnum ? BagItemSnapshot{cell, *item} : BagItemSnapshot{};
    }
    bool IsStillThere() const // the size of the stack may have changed
    {
        const BagItemSnapshot current = At(Cell);
        return current.Cell >= 0 && EqualsExceptCount(current.Item, Item);
    }
};
}
