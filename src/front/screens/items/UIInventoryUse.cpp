#include "core/GameTypes.h"
#include "core/UIExtensions.h"
#include "locale/TR.h"
#include "log/Crash.h"
#include "model/GameAutoPotion.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "model/events/ItemEvents.h"
#include "model/events/PopupEvents.h"
#include "model/events/UpgradeEvents.h"
#include "screens/items/UIInventory.h"
#include "session/GameRequests.h"
#include "ui/Input.h"
#include "ui/slots/MouseController.h"

// Taps, drags and drops in the bag, and the requests that they send.
namespace GameMain
{
namespace
{
using MetaData::ItemData;

// Sockets of an accessory. They hold numbers of jewels, not the jewels themselves.
constexpr int32_t FittedJewelsSocket = 0, OpenedSocketsSocket = 1;
constexpr int32_t WholeStack = 0; // the count of a request that moves all pieces

// Returns true for the use types of items that are used by dropping them on another item.
bool IsUsedOnItems(std::string_view useType)
{
    constexpr std::string_view types[] = {"USE_CLEAN_SOCKET",         "USE_CHANGE_ATTRIBUTE",
                                          "USE_ADD_ATTRIBUTE",        "USE_ADD_ATTRIBUTE2",
                                          "USE_ADD_ACCESSORY_SOCKET", "USE_PUT_INTO_ACCESSORY_SOCKET",
                                          "USE_PUT_INTO_BELT_SOCKET", "USE_PUT_INTO_RING_SOCKET",
                                          "USE_CHANGE_COSTUME_ATTR",  "USE_RESET_COSTUME_ATTR"};
    return std::ranges::find(types, useType) != std::end(types);
}

const ItemData* FindItemKind(int32_t cell) { return ItemManager::Get(GamePlayer::Instance().GetItemIndex(cell)); }

int32_t CountBonuses(int32_t cell, int32_t checkedLines) // among the first bonus lines of the item
{
    int32_t count = 0;
    for (int32_t line = 0; line < checkedLines; ++line)
        count += GamePlayer::Instance().GetItemAttribute(cell, line).Type != APPLY_NONE;
    return count;
}

bool IsAccessory(const ItemData* item)
{
    return item && item->Type == ITEM_TYPE_ARMOR &&
           (item->GetArmorType() == ARMOR_EAR || item->GetArmorType() == ARMOR_NECK ||
            item->GetArmorType() == ARMOR_WRIST);
}

// Only costumes with room for another bonus are marked, although the server changes the bonuses of full ones, too.
bool CanChangeCostume(int32_t cell)
{
    constexpr int32_t MaxBonuses = 3;
    const ItemData* item = FindItemKind(cell);
    return item && item->Type == ITEM_TYPE_COSTUME && CountBonuses(cell, MaxBonuses) < MaxBonuses;
}

void SendUseOnItem(int32_t srcCell, int32_t dstCell)
{
    GameRequests::Instance().SendItemUseToItemPacket(srcCell, dstCell);
}

void ShowError(const std::string& text) { PopupEvents::Instance().OnErrorMessage(text); }

void UseRefineScroll(const ItemData& scroll, int32_t scrollCell, int32_t itemCell)
{
    switch (GamePlayer::Instance().CanRefine(uint32_t(scroll.Id), itemCell))
    {
    case REFINE_OK: return SendUseOnItem(scrollCell, itemCell);
    case REFINE_CANT_REFINE_RUVEK_TO_EQUIPMENT: return ShowError(TR::LocalizeGame("REFINE_FAILURE_EQUIP_ITEM"));
    default: return UIInventory::ShowDoesntFitError();
    }
}
}

// ---- taps and drops

void UIInventory::SelectItemSlot(int32_t local)
{
    const Ref<UISlot> slot = _slotItem->GetSlot(local);
    if (!slot || slot->IsDisabled()) return;
    const int32_t cell = InventoryLocalSlotPosToGlobalSlotPos(local);
    MouseController& mouse = MouseController::Instance();
    if (mouse.IsAttached())
    {
        const int32_t srcCell = mouse.GetAttachedSlotNumber();
        const EnumSlotType srcType = mouse.GetAttachedSlotType();
        if (srcType == SLOT_TYPE_SAFEBOX || srcType == SLOT_TYPE_MALL)
            return DropIntoCell(cell); // the server merges the stacks, or reports why it can't
        if (_slotItem->GetType() != SLOT_TYPE_CUSTOM_INVENTORY && srcType == SLOT_TYPE_INVENTORY &&
            !IsDragonSoulEquipmentSlot(INVENTORY, srcCell))
            DropSrcItemToDestItemInInventory(mouse.GetAttachedItemIndex(), srcCell, cell);
        return mouse.DetachObject();
    }
    if (_isOnlySelectable) return SelectItemSlotEvent(local, cell);
    if (!HandleItemTap(cell)) return;
    _slotItem->SetUseMode(IsDraggingUsableItem());
    SelectItemSlotEvent(local, cell);
}

bool UIInventory::HandleItemTap(int32_t cell)
{
    MouseController& mouse = MouseController::Instance();
    if (mouse.GetCursor() == EnumCursorType::SELL) SellItem(cell);
    if (mouse.GetCursor() == EnumCursorType::SELL || mouse.GetCursor() == EnumCursorType::BUY) return false;
    if (Input::Held(Key::Alt) || Input::Held(Key::Shift)) return false; // such clicks do nothing

    GamePlayer& player = GamePlayer::Instance();
    const uint32_t itemId = player.GetItemIndex(cell);
    if (!Input::Held(Key::Control))
        mouse.AttachObject(SLOT_TYPE_INVENTORY, cell, int32_t(itemId), int32_t(player.GetItemCount(cell)));
    else if (ItemManager::CanAddToQuickSlotItem(itemId))
        player.RequestAddToEmptyLocalQuickSlot(SLOT_TYPE_INVENTORY, uint8_t(cell));
    return mouse.IsAttached();
}

void UIInventory::SelectEmptySlot(int32_t local)
{
    const int32_t cell = InventoryLocalSlotPosToGlobalSlotPos(local);
    MouseController& mouse = MouseController::Instance();
    if (mouse.IsAttached())
    {
        const bool isWornDragonSoul = mouse.GetAttachedSlotType() == SLOT_TYPE_INVENTORY &&
                                      IsDragonSoulEquipmentSlot(INVENTORY, mouse.GetAttachedSlotNumber());
        if (_slotItem->GetType() == SLOT_TYPE_CUSTOM_INVENTORY || isWornDragonSoul) return mouse.DetachObject();
        DropIntoCell(cell);
    }
    SelectEmptySlotEvent(cell);
}

void UIInventory::DropIntoCell(int32_t cell)
{
    constexpr int32_t Money = -1; // dragged in place of an item ID
    MouseController& mouse = MouseController::Instance();
    const EnumSlotType srcType = mouse.GetAttachedSlotType();
    const int32_t srcCell = mouse.GetAttachedSlotNumber();
    const int32_t itemId = mouse.GetAttachedItemIndex();
    const int32_t count = mouse.GetAttachedItemCount();
    mouse.DetachObject();

    GameRequests& requests = GameRequests::Instance();
    switch (srcType)
    {
    case SLOT_TYPE_INVENTORY:
        if (!IsDragonSoulEquipmentSlot(INVENTORY, srcCell)) requests.SendItemMovePacket(srcCell, cell, uint8_t(count));
        break;
    case SLOT_TYPE_SHOP: requests.SendShopBuyPacket(uint16_t(srcCell)); break;
    case SLOT_TYPE_SAFEBOX:
        if (itemId == Money)
        {
            requests.SendSafeboxWithdrawMoneyPacket(count); // sends nothing: the server has no such request
            Log::Error("UIInventory - The safebox gives no money");
        }
        else
            requests.SendSafeboxCheckoutPacket(INVENTORY, cell, srcCell);
        break;
    case SLOT_TYPE_PRIVATE_SHOP: mouse.RunCallback(EnumMouseCallback::Inventory); break; // the game sets none yet
    case SLOT_TYPE_MALL: requests.SendMallCheckoutPacket(uint16_t(srcCell), cell); break;
    default: break;
    }
}

void UIInventory::OverInItem(int32_t local)
{
    _slotItem->SetUsableItem(false);
    const int32_t cell = InventoryLocalSlotPosToGlobalSlotPos(local);
    const MouseController& mouse = MouseController::Instance();
    if (!mouse.IsAttached()) return OverInItemEvent(cell);
    if (mouse.GetAttachedSlotType() == SLOT_TYPE_INVENTORY && mouse.GetAttachedItemIndex() != -1) // -1 = money
        _slotItem->SetUsableItem(
            CanUseSrcItemToDstItem(mouse.GetAttachedItemIndex(), mouse.GetAttachedSlotNumber(), cell));
}

void UIInventory::UseItemSlot(int32_t local)
{
    MouseController& mouse = MouseController::Instance();
    const Ref<UISlot> slot = _slotItem->GetSlot(local); // null for a double tap outside the cells
    if (!slot || slot->IsDisabled() || mouse.GetCursor() == EnumCursorType::SELL) return mouse.DetachObject();
    const int32_t cell = InventoryLocalSlotPosToGlobalSlotPos(local);
    try
    {
        if (!_isRestrictUse) UseItem(cell);
        mouse.DetachObject();
        OverOutItemEvent();
        UseSlotEvent(cell); // a second time after UseItem(), but nobody listens then: see SetRestrictUse()
    }
    catch (const std::exception& failure)
    {
        Crash::Report(failure); // the caller would only log it
    }
}

// ---- requests

void UIInventory::UseItem(int32_t cell)
{
    const ItemData* item = FindItemKind(cell);
    if (!item) return;
    if (item->Type == ITEM_TYPE_MEDIUM && item->GetMediumSubType() == MEDIUM_MOVE_COSTUME_ATTR)
        return ItemEvents::Instance().ShowCostumeTransfer();
    // Waters and dews are drunk automatically. Their window has the settings.
    const auto isAmong = [&](const auto& potions) { return std::ranges::find(potions, item->Id) != std::end(potions); };
    if (isAmong(GameAutoPotion::ArrWatersAll) || isAmong(GameAutoPotion::ArrDews))
        return ItemEvents::Instance().ShowAutoPotionUI();
    GameRequests::Instance().SendItemUsePacket(cell);
    UseSlotEvent(cell);
}

void UIInventory::SendMoveItemPacket(int32_t srcSlotPos, int32_t dstSlotPos, int32_t srcItemCount)
{
    GameRequests::Instance().SendItemMovePacket(srcSlotPos, dstSlotPos, uint8_t(srcItemCount));
}

void UIInventory::SellItem(int32_t cell)
{
    const ItemData* item = FindItemKind(cell);
    if (GamePlayer::IsEquipmentSlot(cell) || !item || item->IsAntiFlag(ANTI_SELL)) return;
    GameRequests::Instance().SendShopSellPacket(cell, uint8_t(GamePlayer::Instance().GetItemCount(cell)), INVENTORY);
}

bool UIInventory::IsUsableItemToItem(int32_t itemId)
{
    const ItemData* item = ItemManager::Get(uint32_t(itemId));
    return item && (item->IsRefineScroll() || item->IsRuvek() || item->IsDetachScroll() || item->IsKey() ||
                    item->HasFlag(ITEM_FLAG_APPLICABLE) || IsUsedOnItems(item->GetUseType()));
}

bool UIInventory::IsDraggingUsableItem()
{
    if (!MouseController::Instantiated()) return false;
    const MouseController& mouse = MouseController::Instance();
    return mouse.GetAttachedSlotType() == SLOT_TYPE_INVENTORY && IsUsableItemToItem(mouse.GetAttachedItemIndex());
}

void UIInventory::ShowDoesntFitError() { ShowError(TR::LocalizeQuest("SAY_DOESNT_FIT")); }

void UIInventory::DropSrcItemToDestItemInInventory(int32_t srcItemId, int32_t srcCell, int32_t dstCell)
{
    if (srcCell == dstCell) return;
    const bool isSameKind = int32_t(GamePlayer::Instance().GetItemIndex(dstCell)) == srcItemId;
    if (isSameKind) return SendMoveItemPacket(srcCell, dstCell, WholeStack);
    const ItemData* item = ItemManager::Get(uint32_t(srcItemId));
    if (item && !UseOnOtherItem(*item, srcCell, dstCell)) UseItem(srcCell); // puts it on
    SelectItemSlotEvent(srcCell, dstCell);
}

bool UIInventory::UseOnOtherItem(const ItemData& item, int32_t srcCell, int32_t dstCell)
{
    if (item.IsSealScroll())
        SendUseOnItem(srcCell, dstCell);
    else if (item.IsRefineScroll())
        UseRefineScroll(item, srcCell, dstCell);
    else if (item.IsRuvek())
        AttachRuvekToItem(srcCell, dstCell);
    else if (item.IsDetachScroll())
        DetachRuvekFromItem(srcCell, dstCell);
    else if (item.IsKey() || item.HasFlag(ITEM_FLAG_APPLICABLE) || IsUsedOnItems(item.GetUseType()))
        SendUseOnItem(srcCell, dstCell);
    else if (GamePlayer::IsEquipmentSlot(dstCell) && (item.IsEquipmentId() || item.Type == ITEM_TYPE_COSTUME))
        return false;
    else
        GameRequests::Instance().SendItemMovePacket(srcCell, dstCell, WholeStack); // the server knows what fits where
    return true;
}

void UIInventory::AttachRuvekToItem(int32_t stoneCell, int32_t itemCell)
{
    const uint32_t stoneId = GamePlayer::Instance().GetItemIndex(stoneCell);
    const std::string name = TR::LocalizeItem(stoneId);
    switch (GamePlayer::Instance().CanAttachRuvek(stoneId, itemCell))
    {
    case ATTACH_RUVEK_OK: return UpgradeEvents::Instance().OpenRuvekAttachDialog(stoneCell, itemCell);
    case ATTACH_RUVEK_NOT_MATCHABLE_ITEM: return ShowError(TR::LocalizeGame("REFINE_FAILURE_CAN_NOT_ATTACH", name));
    case ATTACH_RUVEK_NO_MATCHABLE_SOCKET: return ShowError(TR::LocalizeGame("REFINE_FAILURE_NO_SOCKET", name));
    case ATTACH_RUVEK_NOT_EXIST_GOLD_SOCKET: return ShowError(TR::LocalizeGame("REFINE_FAILURE_NO_GOLD_SOCKET", name));
    case ATTACH_RUVEK_CANT_ATTACH_TO_EQUIPMENT: return ShowError(TR::LocalizeGame("REFINE_FAILURE_EQUIP_ITEM"));
    default: return;
    }
}

void UIInventory::DetachRuvekFromItem(int32_t scrollCell, int32_t itemCell)
{
    const uint32_t scrollId = GamePlayer::Instance().GetItemIndex(scrollCell);
    if (GamePlayer::Instance().CanDetach(scrollId, itemCell)) return SendUseOnItem(scrollCell, itemCell);
    const ItemData* scroll = ItemManager::Get(scrollId);
    const bool isForAcce = scroll && scroll->GetValue(0) == ACCE_CLEAN_ATTR_VALUE0;
    ShowError(TR::LocalizeGame(isForAcce ? "ACCE_FAILURE_CLEAN" : "REFINE_FAILURE_RUVEK_INSEPARABLE_ITEM"));
}

// ---- whether something can be used on the item in a cell

bool UIInventory::CanCleanBrokenRuvekStone(int32_t cell)
{
    const ItemData* item = FindItemKind(cell);
    if (!item || item->Type != ITEM_TYPE_WEAPON) return false; // only weapons are marked
    for (int32_t socket = 0; socket < ITEM_SOCKET_SLOT_MAX_NUM; ++socket)
        if (GamePlayer::Instance().GetItemRuvekSocket(cell, socket) == uint32_t(ERROR_RUVEK_STONE)) return true;
    return false;
}

bool UIInventory::CanAddAccessorySocket(int32_t cell)
{
    return IsAccessory(FindItemKind(cell)) &&
           GamePlayer::Instance().GetItemRuvekSocket(cell, OpenedSocketsSocket) < ACCESSORY_SOCKET_MAX_SIZE;
}

bool UIInventory::CanPutAccessorySocket(int32_t cell, uint32_t materialId)
{
    const ItemData* item = FindItemKind(cell);
    const GamePlayer& player = GamePlayer::Instance();
    return IsAccessory(item) && materialId == GetAccessoryMaterialId(uint32_t(item->Id), item->SubType) &&
           player.GetItemRuvekSocket(cell, FittedJewelsSocket) < player.GetItemRuvekSocket(cell, OpenedSocketsSocket);
}

bool UIInventory::CanUseSrcItemToDstItem(int32_t itemId, int32_t srcCell, int32_t dstCell) const
{
    const ItemData* item = ItemManager::Get(uint32_t(itemId));
    if (srcCell == dstCell || !item) return false;
    const ItemData* target = FindItemKind(dstCell);
    const GamePlayer& player = GamePlayer::Instance();
    const auto id = uint32_t(itemId);
    if (item->IsRefineScroll()) return player.CanRefine(id, dstCell) == REFINE_OK;
    if (item->IsRuvek()) return target && player.CanAttachRuvek(id, dstCell) == ATTACH_RUVEK_OK;
    if (item->IsDetachScroll()) return player.CanDetach(id, dstCell);
    if (item->IsKey()) return player.CanUnlock(id, ItemPos(dstCell));
    if (player.GetItemFlags(srcCell) & ITEM_FLAG_APPLICABLE) return true;

    constexpr int32_t MaxAddableBonuses = 4; // a fifth one needs an item of its own
    const std::string_view use = item->GetUseType();
    const bool isEquipment = target && target->IsEquipment();
    if (use == "USE_CLEAN_SOCKET") return CanCleanBrokenRuvekStone(dstCell);
    // Bonuses fill the lines from the first on, so it doesn't matter how many lines are checked.
    if (use == "USE_CHANGE_ATTRIBUTE") return isEquipment && CountBonuses(dstCell, 3) > 0;
    if (use == "USE_ADD_ATTRIBUTE" || use == "USE_ADD_ATTRIBUTE2")
        return isEquipment && CountBonuses(dstCell, ITEM_ATTRIBUTE_SLOT_NORM_NUM) < MaxAddableBonuses;
    if (use == "USE_ADD_ACCESSORY_SOCKET") return CanAddAccessorySocket(dstCell);
    if (use == "USE_PUT_INTO_ACCESSORY_SOCKET") return CanPutAccessorySocket(dstCell, id);
    if (use == "USE_PUT_INTO_BELT_SOCKET") return target && target->Type == ITEM_TYPE_BELT;
    return (use == "USE_CHANGE_COSTUME_ATTR" || use == "USE_RESET_COSTUME_ATTR") && CanChangeCostume(dstCell);
}
}
