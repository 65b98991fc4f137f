#include "screens/items/PanelInventoryPages.h"
#include "model/GamePlayer.h"
#include "model/events/ItemEvents.h"
#include "screens/items/UIInventory.h"
#include "screens/items/UITooltip.h"
#include "ui/slots/MouseController.h"

namespace GameMain
{
void WornItemsPage::AddCell(int32_t cell, Ref<UISlot> slot)
{
    slot->SetSlotNumber(int32_t(_cells.size()));
    _cells.push_back(cell);
    _slotList->AddSlot(slot);
}

int32_t WornItemsPage::GetSlot(int32_t number) const
{
    return number >= 0 && size_t(number) < _cells.size() ? _cells[size_t(number)] : -1;
}

void WornItemsPage::SetOwner(Ref<UIInventory> inventory, Ref<UITooltip> tooltip)
{
    _uiInventory = inventory;
    _tooltip = tooltip;
}

void WornItemsPage::Created()
{
    const auto withCell = [this](auto act) {
        return [this, act](int32_t number) {
            if (const int32_t cell = GetSlot(number); cell >= 0 && _uiInventory) act(cell);
        };
    };
    _slotList->SetSelectEmptySlotEvent(*this, withCell([this](int32_t cell) { OnSelectEmptySlot(cell); }));
    _slotList->SetSelectItemSlotEvent(*this, withCell([this](int32_t cell) { OnSelectItemSlot(cell); }));
    _slotList->SetUnselectItemSlotEvent(*this, withCell([this](int32_t cell) { OnUseSlot(cell, false); }));
    _slotList->SetUseSlotEvent(*this, withCell([this](int32_t cell) { OnUseSlot(cell, true); }));
    _slotList->SetOverInItemEvent(*this, withCell([this](int32_t cell) { OnOverInItem(cell); }));
    _slotList->SetOverOutItemEvent(*this, [this] { OnOverOutItem(); });
    ItemEvents::Instance().EventUpdateItem.Add(*this, [this](ItemPos pos) {
        if (pos.IsEquipCell()) RefreshMyEquipments();
    });
    ItemEvents::Instance().EventRefreshInventory.Add(*this, [this] { RefreshMyEquipments(); });
}

void WornItemsPage::RefreshMyEquipments()
{
    for (size_t number = 0; number < _cells.size(); ++number)
        ShowWornItem(*_slotList, int32_t(number), GamePlayer::Instance().GetItemIndex(_cells[number]), 0, false);
}

void WornItemsPage::OnSelectEmptySlot(int32_t cell)
{
    MouseController& mouse = MouseController::Instance();
    if (mouse.GetAttachedSlotType() == SLOT_TYPE_INVENTORY)
        _uiInventory->SendMoveItemPacket(mouse.GetAttachedSlotNumber(), cell, mouse.GetAttachedItemCount());
    mouse.DetachObject();
}

void WornItemsPage::OnSelectItemSlot(int32_t cell)
{
    MouseController& mouse = MouseController::Instance();
    const GamePlayer& player = GamePlayer::Instance();
    if (!mouse.IsAttached())
        return mouse.AttachObject(SLOT_TYPE_INVENTORY, cell, int32_t(player.GetItemIndex(cell)),
                                  int32_t(player.GetItemCount(cell)));
    if (mouse.GetAttachedSlotType() != SLOT_TYPE_INVENTORY) return;
    _uiInventory->DropSrcItemToDestItemInInventory(mouse.GetAttachedItemIndex(), mouse.GetAttachedSlotNumber(), cell);
    mouse.DetachObject();
}

// A double tap raises two events: when it is released, and when it is recognised. Only the first one uses the item.
void WornItemsPage::OnUseSlot(int32_t cell, bool isSecondEvent)
{
    if (!std::exchange(_hasUsed, !isSecondEvent) || !isSecondEvent) _uiInventory->UseItem(cell);
    MouseController::Instance().DetachObject();
}

void WornItemsPage::OnOverInItem(int32_t cell)
{
    if (MouseController::Instance().IsAttached()) return;
    _tooltip->SetPanelActive(true); // must come first: the first activation clears the tooltip
    _tooltip->SetInventoryItem(cell, INVENTORY);
}

void WornItemsPage::OnOverOutItem()
{
    if (_uiInventory) _uiInventory->OverOutItemEvent(); // also ends the selection in the bag
    if (_tooltip) _tooltip->HidePanel();
}
}
