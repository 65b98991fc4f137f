#include "screens/items/PanelInventoryPages.h"
#include "model/GamePlayer.h"
#include "model/events/ItemEvents.h"
#include "screens/items/ItemSlots.h"
#include "screens/items/UIInventory.h"
#include "screens/items/UITooltip.h"
#include "ui/slots/MouseController.h"

namespace GameMain
{
void WornItemsPage::AddSlot(int32_t cell, Ref<UISlot> slot)
{
    slot->SetSlotNumber(int32_t(_cells.size()));
    _cells.push_back(cell);
    _slotList->AddSlot(slot);
}

void WornItemsPage::SetOwner(Ref<UIInventory> inventory, Ref<UITooltip> tooltip)
{
    _uiInventory = inventory;
    _tooltip = tooltip;
}

void WornItemsPage::Created()
{
    // The events carry the number of a slot: calls the handler with its bag cell instead.
    const auto withCell = [this](void (WornItemsPage::*handler)(int32_t cell)) {
        return [this, handler](int32_t slot) {
            const bool exists = slot >= 0 && size_t(slot) < _cells.size();
            if (exists && _uiInventory) (this->*handler)(_cells[size_t(slot)]);
        };
    };
    _slotList->SetSelectEmptySlotEvent(*this, withCell(&WornItemsPage::OnSelectEmptySlot));
    _slotList->SetSelectItemSlotEvent(*this, withCell(&WornItemsPage::OnSelectItemSlot));
    _slotList->SetUnselectItemSlotEvent(*this, withCell(&WornItemsPage::OnDoubleTapReleased));
    _slotList->SetUseSlotEvent(*this, withCell(&WornItemsPage::OnDoubleTapRecognized));
    _slotList->SetOverInItemEvent(*this, withCell(&WornItemsPage::OnOverInItem));
    _slotList->SetOverOutItemEvent(*this, [this] { OnOverOutItem(); });

    ItemEvents::Instance().EventUpdateItem.Add(*this, [this](ItemPos pos) {
        if (pos.IsEquipCell()) RefreshMyEquipments();
    });
    ItemEvents::Instance().EventRefreshInventory.Add(*this, [this] { RefreshMyEquipments(); });
}

void WornItemsPage::RefreshMyEquipments()
{
    for (size_t slot = 0; slot < _cells.size(); ++slot)
        ShowWornItem(*_slotList, int32_t(slot), GamePlayer::Instance().GetItemIndex(_cells[slot]), /*count=*/0,
                     /*hasBonus=*/false);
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

// A double tap can raise two events: when the finger is released, and when the list recognises the double tap. Only the
// first one uses the item.
void WornItemsPage::OnDoubleTapReleased(int32_t cell)
{
    _isDoubleTapHandled = true;
    _uiInventory->UseItem(cell);
    MouseController::Instance().DetachObject();
}

void WornItemsPage::OnDoubleTapRecognized(int32_t cell)
{
    if (!std::exchange(_isDoubleTapHandled, false)) _uiInventory->UseItem(cell);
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
