#include "screens/items/UIInventoryX.h"
#include "core/GameTypes.h"
#include "log/Crash.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "screens/items/ItemSlots.h"
#include "screens/items/UIInventory.h"
#include "screens/items/UITooltip.h"
#include "session/GameRequests.h"
#include "ui/logic/WindowManager.h"
#include "ui/slots/MouseController.h"

namespace GameMain
{
// ---- worn items

void UIInventoryEquipment::Created()
{
    UILogicWindow::Created();
    for (const InventoryEquipment& entry : _slots)
    {
        entry.Slot->SetSlotNumber(int32_t(entry.SlotType));
        entry.Slot->SetItemSize(entry.Slot->GetWidth(), entry.Slot->GetWidth()); // cells are square
        _slotEquipment->AddSlot(entry.Slot);
    }
}

void UIInventoryEquipment::SetItem(int32_t slotNumber, int32_t itemId, int32_t itemCount)
{
    if (const Ref<UILogicSlot> slot = _slotEquipment->Item(slotNumber)) slot->SetItem(itemId, itemCount);
}

// ---- the bag

void UIInventoryX::Created()
{
    UILogicWindow::Created();
    _slotItem->Init();
    for (size_t i = 0; i < _slotItem->GetSlots().size(); ++i)
        _slotItem->GetSlots()[i]->SetSlotNumber(int32_t(i));
    AddHandlers(*_slotItem);
    if (_windowEquipment) AddHandlers(_windowEquipment->GetSlotLogic());
}

void UIInventoryX::AddHandlers(UILogicSlotList& list)
{
    list.SetSelectEmptySlotEvent([this](int32_t local) { SelectEmptySlot(local); });
    list.SetSelectItemSlotEvent([this](int32_t local) { SelectItemSlot(local); });
    list.SetOverInItemEvent([this](int32_t local) {
        UITooltip::Shared().SetInventoryItem(InventoryLocalSlotPosToGlobalSlotPos(local), INVENTORY);
    });
    list.SetOverOutItemEvent([] { UITooltip::Shared().HideTooltip(); });
}

int32_t UIInventoryX::InventoryLocalSlotPosToGlobalSlotPos(int32_t local) const
{
    return UIInventory::IsSameOnEveryPage(local) ? local : local + UIInventory::PageSize * _inventoryPageIndex;
}

void UIInventoryX::RefreshItemSlot()
{
    RefreshBagSlotWindow();
    RefreshEquipSlotWindow();
}

void UIInventoryX::RefreshBagSlotWindow()
{
    const GamePlayer& player = GamePlayer::Instance();
    std::array<int32_t, Inventory_Page_Column> coveredRows{}; // by column: rows that an item from above still covers
    for (int32_t local = 0; local < UIInventory::PageSize; ++local)
    {
        const int32_t cell = InventoryLocalSlotPosToGlobalSlotPos(local);
        const uint32_t itemId = player.GetItemIndex(cell);
        _slotItem->SetItem(local, int32_t(itemId), ShownCount(player.GetItemCount(cell)));
        int32_t& covered = coveredRows[size_t(local % Inventory_Page_Column)];
        _slotItem->GetSlot(local)->SetCovered(covered > 0);
        const MetaData::ItemData* kind = itemId ? ItemManager::Get(itemId) : nullptr;
        covered = kind ? kind->Size - 1 : covered - 1;
    }
}

void UIInventoryX::RefreshEquipSlotWindow()
{
    if (!_windowEquipment) return;
    const auto refresh = [this](int32_t firstCell, int32_t count) {
        const GamePlayer& player = GamePlayer::Instance();
        for (int32_t cell = firstCell; cell < firstCell + count; ++cell)
            _windowEquipment->SetItem(cell, int32_t(player.GetItemIndex(cell)), ShownCount(player.GetItemCount(cell)));
    };
    refresh(Equipment_Start, Equipment_Count);
    refresh(New_Equipment_Start, New_Equipment_Count);
}

void UIInventoryX::RefreshStatus()
{
    _textMoney->SetText(ToMoneyStr(GamePlayer::Instance().GetGoldAmount()) + " Yang");
}

// ---- mouse

void UIInventoryX::SelectItemSlot(int32_t local)
{
    Log::Info(" SelectItemSlot {}", local);
    const int32_t cell = InventoryLocalSlotPosToGlobalSlotPos(local);
    MouseController& mouse = MouseController::Instance();
    if (!mouse.IsAttached()) return WindowManager::Instance().SetAttachingFlag(UIInventory::HandleItemTap(cell));
    const int32_t srcCell = mouse.GetAttachedSlotNumber();
    if (mouse.GetAttachedSlotType() == SLOT_TYPE_INVENTORY && !IsDragonSoulEquipmentSlot(INVENTORY, srcCell))
        DropSrcItemToDestItemInInventory(mouse.GetAttachedItemIndex(), srcCell, cell);
    mouse.DetachObject();
}

void UIInventoryX::SelectEmptySlot(int32_t local)
{
    if (MouseController::Instance().IsAttached())
        UIInventory::DropIntoCell(InventoryLocalSlotPosToGlobalSlotPos(local));
}

void UIInventoryX::DropSrcItemToDestItemInInventory(int32_t srcItemId, int32_t srcCell, int32_t dstCell)
{
    const MetaData::ItemData* item = srcCell == dstCell ? nullptr : ItemManager::Get(uint32_t(srcItemId));
    if (item && !UIInventory::UseOnOtherItem(*item, srcCell, dstCell)) UseItem(srcCell); // puts it on
}

void UIInventoryX::SendMoveItemPacket(int32_t srcSlotPos, int32_t dstSlotPos, int32_t srcItemCount)
{
    GameRequests::Instance().SendItemMovePacket(srcSlotPos, dstSlotPos, uint8_t(srcItemCount));
}

void UIInventoryX::UseItem(int32_t cell) { GameRequests::Instance().SendItemUsePacket(cell); }

void UIInventoryX::UseItemSlot(int32_t local)
{
    MouseController& mouse = MouseController::Instance();
    if (mouse.GetCursor() == EnumCursorType::SELL) return mouse.DetachObject();
    try
    {
        UseItem(InventoryLocalSlotPosToGlobalSlotPos(local));
        mouse.DetachObject();
        UITooltip::Shared().HideTooltip();
    }
    catch (const std::exception& failure)
    {
        Log::Error("UseItemSlot({})", local);
        Crash::Report(failure);
    }
}
}
