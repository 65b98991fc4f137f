#include "screens/trade/ShopGrid.h"
#include "model/ItemManager.h"
#include "screens/items/BagItemSnapshot.h"
#include "screens/items/ItemSlots.h"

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
    UIGridSlotList& slots = *_view->GetGridSlot();
    // Upwards, so that a tall item covers the cells below it.
    for (int32_t local = UIInventory::PageSize - 1; local >= 0; --local)
    {
        const CustomSlot* offer = At(_view->InventoryLocalSlotPosToGlobalSlotPos(local));
        if (!offer || !offer->GetItemData().Count)
        {
            slots.Clear(local);
            continue;
        }
        const GameItemData& item = offer->GetItemData();
        ShowItem(slots, local, item);
        UIInventory::ShowEquipmentMarks(*slots.GetSlot(local), *ItemManager::Get(item.Vnum));
    }
    slots.RefreshSlot();
    for (uint8_t page = 0; page < UIInventory::PageCount; ++page)
    {
        _view->SetInventoryPageInteractable(page, page != _view->GetInventoryPage());
        _view->SetInventoryPageVisible(page, page <= _maxPage);
    }
    const bool isSelectionLost = _selectedCell >= 0 && !IsSelectedStillThere();
    if (isSelectionLost) _selectedCell = -1;
    ShowSelection();
    if (isSelectionLost) SelectionLost();
}

bool ShopGrid::IsSelectedStillThere() const
{
    const CustomSlot* current = Selected();
    if (!current || ItemPos(*current) != ItemPos(*_selectedOffer) || PriceAt(_selectedCell) != _selectedPrice)
        return false;
    const GameItemData &item = current->GetItemData(), &selectedItem = _selectedOffer->GetItemData();
    return EqualsExceptCount(item, selectedItem) && item.Count == selectedItem.Count;
}

void ShopGrid::Select(int32_t cell)
{
    _selectedCell = At(cell) ? cell : -1;
    if (const CustomSlot* offer = Selected())
    {
        _selectedOffer.emplace(*offer);
        _selectedPrice = PriceAt(cell);
    }
    ShowSelection();
}

void ShopGrid::ShowSelection()
{
    _view->DeselectAllEffectSlot();
    if (_selectedCell >= 0 && _selectedCell / UIInventory::PageSize == _view->GetInventoryPage())
        _view->SelectEffectSlot(_selectedCell, /*isGlobal=*/true);
}
}
