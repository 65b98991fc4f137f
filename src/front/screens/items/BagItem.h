#pragma once
#include "model/GamePlayer.h"

namespace GameMain
{
// An item in a cell of the bag, with its current sockets and bonuses.
struct BagItem
{
    int32_t Cell = -1;
    uint32_t Id = 0;

    static BagItem At(int32_t cell) { return {cell, GamePlayer::Instance().GetItemIndex(cell)}; }

    std::array<int32_t, 3> Sockets() const
    {
        std::array<int32_t, 3> sockets;
        for (int32_t i = 0; i < 3; ++i)
            sockets[size_t(i)] = int32_t(GamePlayer::Instance().GetItemRuvekSocket(Cell, i));
        return sockets;
    }
    ItemAttributes Attributes() const
    {
        ItemAttributes attributes;
        for (size_t i = 0; i < attributes.size(); ++i)
            attributes[i] = GamePlayer::Instance().GetItemAttribute(Cell, int32_t(i));
        return attributes;
    }
};
}
