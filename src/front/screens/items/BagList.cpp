#include "screens/items/BagList.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "screens/items/ItemSlots.h"

namespace GameMain
{
void BagList::Clear()
{
    _grid.Clear();
    _maxPage = 0;
}

void BagList::Fill(const Filter& filter)
{
    Clear();
    int32_t lastCell = 0;
    for (int32_t bagCell = 0; bagCell < Equipment_Start; ++bagCell)
    {
        const GameItemData* item = GamePlayer::Instance().GetItemData(ItemPos(bagCell));
        if (!item || !item->Vnum) continue;
        const MetaData::ItemData* kind = ItemManager::Get(item->Vnum);
        if (!kind)
            Log::Warning("ItemManager.Instance.Get({}) == false", item->Vnum);
        else if (filter(bagCell, *item, *kind))
            lastCell = std::max(lastCell, _grid.AddItem(ItemPos(bagCell), *item, kind->Size));
    }
    _maxPage = uint8_t(lastCell / UIInventory::PageSize);
}

void BagList::Show(UIInventory& view) const
{
    if (view.GetInventoryPage() > _maxPage) view.SetInventoryPageIndex(0);
    const int32_t firstCell = UIInventory::PageSize * view.GetInventoryPage();
    UIGridSlotList& slots = *view.GetGridSlot();
    // Upwards, so that a tall item covers the cells below it.
    for (int32_t local = UIInventory::PageSize - 1; local >= 0; --local)
    {
        const CustomSlot* entry = At(firstCell + local);
        if (entry && entry->GetItemData().Count)
            ShowItem(slots, local, entry->GetItemData());
        else
            slots.Clear(local);
    }
    slots.RefreshSlot();
}
}
