#pragma once
#include "model/CustomInventory.h"
#include "screens/items/RequestGuard.h"

namespace GameMain
{
// The cells that items will take once the server has replied, so that the next request doesn't name the same cell.
class ReservedCells
{
public:
    // Reserves a cell of `grid` for an item: `preferred` if the item fits there, otherwise the first one where it does.
    // Returns -1 if there is none.
    int32_t Reserve(const CustomInventory& grid, uint8_t height, int32_t preferred = -1)
    {
        std::erase_if(_reservations, [](const Reservation& entry) { return entry.Request.IsFree(); });
        CustomInventory expected = grid;
        for (const Reservation& entry : _reservations)
            if (!grid.GetDstSlot(entry.Cell)) expected.AddItem(uint16_t(entry.Cell), 0, {}, entry.Height);

        const bool isPreferredFree = preferred >= 0 && expected.IsEmptyItemGrid(preferred, height);
        int32_t cell = isPreferredFree ? preferred : expected.GetEmptyInventory(height);
        // A reserved cell may be free after all: its request was refused, or its item has been taken away again.
        if (cell < 0) cell = grid.GetEmptyInventory(height);
        if (cell >= 0) _reservations.emplace_back(cell, height).Request.TryBegin();
        return cell;
    }

private:
    struct Reservation
    {
        Reservation(int32_t cell, uint8_t height) : Cell(cell), Height(height) {}
        int32_t Cell;
        uint8_t Height;
        RequestGuard Request; // the reservation ends when this is free again
    };
    std::vector<Reservation> _reservations;
};
}
