#pragma once
#include "model/CustomInventory.h"
#include "screens/items/RequestGuard.h"

namespace GameMain
{
// The cells that items will take once the server has answered, so that the next request doesn't ask for the same cell.
class ReservedCells
{
public:
    // Reserves `wanted` if it has room, else another cell; -1 = none.
    int32_t Reserve(const CustomInventory& grid, uint8_t height, int32_t wanted = -1)
    {
        CustomInventory expected = grid;
        std::erase_if(_all, [](const Cell& reserved) { return reserved.Request.IsFree(); });
        for (const Cell& reserved : _all)
            if (!grid.GetDstSlot(reserved.Place)) expected.AddItem(uint16_t(reserved.Place), 0, {}, reserved.Height);
        int32_t place =
            wanted >= 0 && expected.IsEmptyItemGrid(wanted, height) ? wanted : expected.GetEmptyInventory(height);
        if (place < 0)
            place = grid.GetEmptyInventory(height); // a request may have been refused, or its item taken away again
        if (place >= 0) _all.emplace_back(place, height).Request.TryBegin();
        return place;
    }

private:
    struct Cell
    {
        Cell(int32_t place, uint8_t height) : Place(place), Height(height) {}
        int32_t Place;
        uint8_t Height;
        RequestGuard Request;
    };
    std::vector<Cell> _all;
};
}
