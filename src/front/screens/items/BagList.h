#pragma once
#include "data/ItemData.h"
#include "model/CustomInventory.h"
#include "screens/items/UIInventory.h"

namespace GameMain
{
// The items of the bag that pass a filter, packed from the first cell of a list on. A select-only UIInventory shows
// them page by page.
//
//     _stones.Fill([](int32_t, const GameItemData&, const MetaData::ItemData& kind) { return kind.IsRuvek(); });
//     _stones.Show(*_inventory);
class BagList
{
public:
    using Filter = std::function<bool(int32_t bagCell, const GameItemData& item, const MetaData::ItemData& kind)>;

    void Fill(const Filter& filter); // rereads the player's bag
    void Clear();
    uint8_t MaxPage() const { return _maxPage; } // the last page with an item
    // Returns null for an empty cell. The result's `Cell` is the bag cell of the item.
    const CustomSlot* At(int32_t listCell) const { return _grid.GetDstSlot(listCell); }
    void Show(UIInventory& view) const; // draws the view's page; turns to the first if that is beyond the last

private:
    CustomInventory _grid{UIInventory::PageCount, Inventory_Page_Column, Inventory_Page_Row};
    uint8_t _maxPage = 0;
};
}
