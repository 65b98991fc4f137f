#include "screens/items/BagList.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"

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
    int32_t last = 0;
    for (int32_t cell = 0; cell < Equipment_Start; ++cell)
    {
        const GameItemData* item = GamePlayer::Instance().GetItemData(ItemPos(cell));
        if (!item || !item->Vnum) continue;
        const MetaData::ItemData* kind = ItemManager::Get(item->Vnum);
        if (!kind)
            Log::Warning("ItemManager.Instance.Get({}) == false", item->Vnum);
        else if (filter(cell, *item, *kind))
            last = std::max(last, _grid.AddItem(ItemPos(cell), *item, kind->Size));
    }
    _maxPage = uint8_t(last / UIInventory::PageSize);
}

void BagList::Show(UIInventory& view) const
{
    if (view.GetInventoryPage() > _maxPage) view.SetInventoryPageIndex(0);
    UIGridSlotList& grid = *view.GetGridSlot();
    for (int32_t local = UIInventory::PageSize - 1; local >= 0; --local)
    {
        const CustomSlot* entry = At(local + UIInventory::PageSize * view.GetInventoryPage());
        if (!entry || !entry->GetItemData().Count)
            grid.Clear(local);
        else
        {
            const GameItemData& item = entry->GetItemData();
            grid.SetItem(local, int32_t(item.Vnum), item.Count > 1 ? item.Count : 0, item.Attr[0].Type != APPLY_NONE);
        }
    }
    grid.RefreshSlot();
}
}
