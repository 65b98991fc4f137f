#include "screens/crafts/BagPicker.h"

namespace GameMain
{
void BagPicker::Created()
{
    _inventory->SetSelectInventoryPageEvent(*this, [this](int32_t) {
        _stacks.Show(*_inventory);
        RefreshShopInventory(); // the page buttons
        ResetSelectedItem();
    });
    _inventory->SetSelectItemSlotEvent(
        *this, [this](int32_t localPos, int32_t listCell) { OnSelectItem(localPos, listCell); });
    _inventory->SetSelectEmptySlotEvent(*this, [this](int32_t) { ResetSelectedItem(); });
}

void BagPicker::RefreshInventory(const BagList::Filter& filter)
{
    _stacks.Fill(filter);
    _stacks.Show(*_inventory);
    RefreshShopInventory(); // the page buttons
    ResetSelectedItem();
}

void BagPicker::RefreshShopInventory()
{
    for (uint8_t page = 0; page < UIInventory::PageCount; ++page)
    {
        const bool isCurrent = page == _inventory->GetInventoryPage();
        _inventory->SetInventoryPageInteractable(page, !isCurrent);
        _inventory->SetInventoryPageVisible(page, isCurrent || page <= _stacks.MaxPage());
    }
}

void BagPicker::ResetSelectedItem()
{
    _selected = {};
    _inventory->DeselectAllEffectSlot();
    ShowSelected(false);
}

void BagPicker::OnSelectItem(int32_t localPos, int32_t listCell)
{
    ResetSelectedItem();
    const CustomSlot* stack = _stacks.At(listCell);
    if (!stack) return;
    _selected = BagItemSnapshot::At(stack->Cell);
    if (_selected.Cell < 0) return; // the stack has been moved or used up
    _inventory->SelectEffectSlot(localPos, false);
    ShowSelected(true);
}
}
