#include "screens/items/UIInventoryX.h"
#include "core/GameTypes.h"
#include "log/Crash.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "screens/items/UIInventory.h"
#include "screens/items/UITooltip.h"
#include "session/GameRequests.h"
#include "ui/logic/WindowManager.h"
#include "ui/slots/MouseController.h"

namespace GameMain
{
namespace
{
int32_t ShownCount(int32_t cell) // 0 for a single piece, which shows no number
{
    const uint32_t count = GamePlayer::Instance().GetItemCount(cell);
    return count > 1 ? int32_t(count) : 0;
}
}

// ---- worn items

void UIInventoryEquipment::Created()
{
    UILogicWindow::Created();
    for (const InventoryEquipment& entry : _slots)
    {
        entry.Slot->SetSlotNumber(int32_t(entry.SlotType));
        entry.Slot->SetItemSize(entry.Slot->GetWidth(), entry.Slot->GetWidth());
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
    Wire(*_slotItem);
    if (_windowEquipment) Wire(_windowEquipment->GetSlotLogic());
}

void UIInventoryX::Wire(UILogicSlotList& list)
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
    return UIInventory::IsFixedCell(local) ? local : local + UIInventory::PageSize * _inventoryPageIndex;
}

void UIInventoryX::RefreshItemSlot()
{
    RefreshBagSlotWindow();
    RefreshEquipSlotWindow();
}

void UIInventoryX::RefreshBagSlotWindow()
{
    std::array<int32_t, 6> below{}; // for each column, the rows that a tall item still covers
    for (int32_t local = 0; local < UIInventory::PageSize; ++local)
    {
        const int32_t cell = InventoryLocalSlotPosToGlobalSlotPos(local);
        const uint32_t id = GamePlayer::Instance().GetItemIndex(cell);
        _slotItem->SetItem(local, int32_t(id), ShownCount(cell));
        int32_t& rows = below[size_t(local) % below.size()];
        _slotItem->GetSlot(local)->ShowGround(rows < 1);
        const MetaData::ItemData* kind = id ? ItemManager::Get(id) : nullptr;
        rows = kind ? kind->Size - 1 : rows - 1;
    }
}

void UIInventoryX::RefreshEquipSlotWindow()
{
    if (!_windowEquipment) return;
    const auto show = [this](int32_t first, int32_t last) {
        for (int32_t cell = first; cell <= last; ++cell)
            _windowEquipment->SetItem(cell, int32_t(GamePlayer::Instance().GetItemIndex(cell)), ShownCount(cell));
    };
    show(216, 227);
    show(237, 239);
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
    if (!mouse.IsAttached()) return WindowManager::Instance().SetAttachingFlag(UIInventory::PickUp(cell));
    const int32_t from = mouse.GetAttachedSlotNumber();
    if (mouse.GetAttachedSlotType() == SLOT_TYPE_INVENTORY && !IsDragonSoulEquipmentSlot(INVENTORY, from))
        DropSrcItemToDestItemInInventory(mouse.GetAttachedItemIndex(), from, cell);
    mouse.DetachObject();
}

void UIInventoryX::SelectEmptySlot(int32_t local)
{
    if (MouseController::Instance().IsAttached())
        UIInventory::PutDownAttached(InventoryLocalSlotPosToGlobalSlotPos(local));
}

void UIInventoryX::DropSrcItemToDestItemInInventory(int32_t srcItemId, int32_t src, int32_t dst)
{
    const MetaData::ItemData* item = src == dst ? nullptr : ItemManager::Get(uint32_t(srcItemId));
    if (item && !UIInventory::UseOnAnother(*item, src, dst)) UseItem(src);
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
