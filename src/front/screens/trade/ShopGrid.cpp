#include "screens/trade/ShopGrid.h"
#include "model/ItemManager.h"
#include "screens/items/BagItemSnapshot.h"

namespace GameMain
{
void ShopGrid::Created()
{
    _view->SetSelectInventoryPageEvent(*this, [this](int32_t) { Show(); });
    _view->SetSelectEmptySlotEvent(*this, [this](int32_t) { EmptyCellTapped(); });
    _view->SetSelectItemSlotEvent(*this, [this](int32_t, int32_t cell) {
        if (At(cell)) OfferTapped(cell);
    });
    Show();
}

void ShopGrid::Clear()
{
    _offers.Clear();
    _maxPage = 0;
}

void ShopGrid::Add(ItemPos source, const GameItemData& item, int64_t price)
{
    const MetaData::ItemData* kind = item.Vnum ? ItemManager::Get(item.Vnum) : nullptr;
    const int32_t cell = kind ? _offers.AddItem(source, item, kind->Size) : -1;
    if (cell < 0) return;
    _prices[size_t(cell)] = price;
    _maxPage = std::max(_maxPage, uint8_t(cell / UIInventory::PageSize));
}

void ShopGrid::Show()
{
    if (_view->GetInventoryPage() > _maxPage) _view->SetInventoryPageIndex(0);
    UIGridSlotList& grid = *_view->GetGridSlot();
    // Upwards, so that tall items cover what is below.
    for (int32_t local = UIInventory::PageSize - 1; local >= 0; --local)
    {
        const CustomSlot* offer = At(_view->InventoryLocalSlotPosToGlobalSlotPos(local));
        if (!offer || !offer->GetItemData().Count)
        {
            grid.Clear(local);
            continue;
        }
        const GameItemData& item = offer->GetItemData();
        grid.SetItem(local, int32_t(item.Vnum), item.Count > 1 ? item.Count : 0, item.Attr[0].Type != APPLY_NONE);
        UIInventory::ShowWorth(*grid.GetSlot(local), *ItemManager::Get(item.Vnum));
    }
    grid.RefreshSlot();
    for (uint8_t page = 0; page < UIInventory::PageCount; ++page)
    {
        _view->SetInventoryPageInteractable(page, page != _view->GetInventoryPage());
        _view->SetInventoryPageVisible(page, page <= _maxPage);
    }
    const bool isLost = _selected >= 0 && !IsSelectedStillThere();
    if (isLost) _selected = -1;
    ShowSelection();
    if (isLost) SelectionLost();
}

bool ShopGrid::IsSelectedStillThere() const
{
    const CustomSlot* now = Selected();
    if (!now || ItemPos(*now) != ItemPos(*_chosen) || PriceAt(_selected) != _chosenPrice) return false;
    return EqualsExceptCount(now->GetItemData(), _chosen->GetItemData()) &&
           now->GetItemData().Count == _chosen->GetItemData().Count;
}

void ShopGrid::Select(int32_t cell)
{
    _selected = At(cell) ? cell : -1;
    if (const CustomSlot* offer = Selected())
    {
        _chosen.emplace(*offer);
        _chosenPrice = PriceAt(cell);
    }
    ShowSelection();
}

void ShopGrid::ShowSelection()
{
    _view->DeselectAllEffectSlot();
    if (_selected >= 0 && _selected / UIInventory::PageSize == _view->GetInventoryPage())
        _view->SelectEffectSlot(_selected, true);
}
}
