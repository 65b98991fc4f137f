#pragma once
#include "data/ItemData.h"
#include "model/CustomInventory.h"
#include "screens/items/UIInventory.h"

namespace GameMain
{
// The items of the bag that pass a test, packed from the first cell of a list, which a select-only UIInventory shows
// page by page.
//
//     _list.Fill([](int32_t cell, const GameItemData& item, const MetaData::ItemData& kind) { return kind.IsRuvek();
//     }); _list.Show(*_inventory);
class BagList
{
public:
    using Filter = std::function<bool(int32_t bagCell, const GameItemData& item, const MetaData::ItemData& kind)>;

    void Fill(const Filter& filter); // rereads the player's bag; items without room are left out
    void Clear();
    uint8_t MaxPage() const { return _maxPage; } // the last page with an item
    // Null if empty; its Cell is the bag cell.
    const CustomSlot* At(int32_t listCell) const { return _grid.GetDstSlot(listCell); }
    void Show(UIInventory& view) const; // draws the view's page; turns to the first if that is beyond the last

private:
    CustomInventory _grid{6, 6, 6};
    uint8_t _maxPage = 0;
};
}
