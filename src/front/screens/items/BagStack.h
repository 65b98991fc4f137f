#pragma once
#include "model/GamePlayer.h"

namespace GameMain
{
// A stack of the bag as it was when the player chose it. The bag may have changed when he confirms.
struct BagStack
{
    int32_t Cell = -1; // none
    GameItemData Item;

    static BagStack At(int32_t cell)
    {
        const GameItemData* item = cell < 0 ? nullptr : GamePlayer::Instance().GetItemData(ItemPos(cell));
        return item && item->Vnum ? BagStack{cell, *item} : BagStack{};
    }
    bool StillLiesThere() const // maybe with fewer pieces
    {
        const BagStack now = At(Cell);
        return now.Cell >= 0 && now.Item.Vnum == Item.Vnum && now.Item.Sockets == Item.Sockets && now.Item.Attr == Item.Attr;
    }
};
}
