#pragma once
#include "model/GamePlayer.h"

namespace GameMain
{
// Returns true for the same piece, not only the same kind. The size of the stack may differ.
inline bool IsSamePiece(const GameItemData& a, const GameItemData& b)
{
    return a.Vnum == b.Vnum && a.Sockets == b.Sockets && a.Attr == b.Attr;
}

// A stack of the bag as it was when the player chose it. The bag may change before the player confirms.
struct BagStack
{
    int32_t Cell = -1; // -1 = none
    GameItemData Item;

    static BagStack At(int32_t cell)
    {
        const GameItemData* item = cell < 0 ? nullptr : GamePlayer::Instance().GetItemData(ItemPos(cell));
        return item && item->Vnum ? BagStack{cell, *item} : BagStack{};
    }
    bool StillLiesThere() const
    {
        const BagStack now = At(Cell);
        return now.Cell >= 0 && IsSamePiece(now.Item, Item);
    }
};
}
