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

// The requests of taps, drags and drops.
namespace GameMain
{
namespace
{
using MetaData::ItemData;

bool IsOneOf(std::string_view useType) // used on other items when dropped on them
{
    constexpr std::string_view types[] = {"USE_CLEAN_SOCKET",         "USE_CHANGE_ATTRIBUTE",
                                          "USE_ADD_ATTRIBUTE",        "USE_ADD_ATTRIBUTE2",
                                          "USE_ADD_ACCESSORY_SOCKET", "USE_PUT_INTO_ACCESSORY_SOCKET",
                                          "USE_PUT_INTO_BELT_SOCKET", "USE_PUT_INTO_RING_SOCKET",
                                          "USE_CHANGE_COSTUME_ATTR",  "USE_RESET_COSTUME_ATTR"};
    return std::ranges::find(types, useType) != std::end(types);
}

const ItemData* KindIn(int32_t cell) { return ItemManager::Get(GamePlayer::Instance().GetItemIndex(cell)); }

int32_t BonusesIn(int32_t cell, int32_t among) // how many of the first `among` bonuses are used
{
    int32_t count = 0;
    for (int32_t i = 0; i < among; ++i)
        count += GamePlayer::Instance().GetItemAttribute(cell, i).Type != APPLY_NONE;
    return count;
}

bool IsAccessory(const ItemData* item)
{
    return item && item->Type == ITEM_TYPE_ARMOR &&
           (item->GetArmorType() == ARMOR_EAR || item->GetArmorType() == ARMOR_NECK ||
            item->GetArmorType() == ARMOR_WRIST);
}
bool CanChangeCostume(int32_t cell)
{
    const ItemData* item = KindIn(cell);
    return item && item->Type == ITEM_TYPE_COSTUME && BonusesIn(cell, 3) < 3;
}
void UseOnItem(int32_t src, int32_t dst) { GameRequests::Instance().SendItemUseToItemPacket(src, dst); }
}

// ---- taps

void UIInventory::SelectItemSlot(int32_t local)
{
    const Ref<UISlot> slot = _slotItem->GetSlot(local);
    if (!slot || slot->IsDisabled()) return;
    const int32_t cell = InventoryLocalSlotPosToGlobalSlotPos(local);
    MouseController& mouse = MouseController::Instance();
    if (mouse.IsAttached())
    {
        const int32_t from = mouse.GetAttachedSlotNumber();
        const EnumSlotType type = mouse.GetAttachedSlotType();
        if (type == SLOT_TYPE_SAFEBOX || type == SLOT_TYPE_MALL)
            return PutDownAttached(cell); // the server merges the stacks, or reports why it can't
        if (_slotItem->GetType() != SLOT_TYPE_CUSTOM_INVENTORY && type == SLOT_TYPE_INVENTORY &&
            !IsDragonSoulEquipmentSlot(INVENTORY, from))
            DropSrcItemToDestItemInInventory(mouse.GetAttachedItemIndex(), from, cell);
        return mouse.DetachObject();
    }
    if (_isOnlySelectable) return SelectItemSlotEvent(local, cell);
    if (!PickUp(cell)) return;
    _slotItem->SetUseMode(HoldsTool());
    SelectItemSlotEvent(local, cell);
}

bool UIInventory::PickUp(int32_t cell)
{
    MouseController& mouse = MouseController::Instance();
    if (mouse.GetCursor() == EnumCursorType::SELL) SellItem(cell);
    if (mouse.GetCursor() == EnumCursorType::SELL || mouse.GetCursor() == EnumCursorType::BUY) return false;
    if (Input::Held(Key::Alt) || Input::Held(Key::Shift)) return false;

    GamePlayer& player = GamePlayer::Instance();
    const uint32_t item = player.GetItemIndex(cell);
    if (!Input::Held(Key::Control))
        mouse.AttachObject(SLOT_TYPE_INVENTORY, cell, int32_t(item), int32_t(player.GetItemCount(cell)));
    else if (ItemManager::CanAddToQuickSlotItem(item))
        player.RequestAddToEmptyLocalQuickSlot(SLOT_TYPE_INVENTORY, uint8_t(cell));
    return mouse.IsAttached();
}

void UIInventory::SelectEmptySlot(int32_t local)
{
    const int32_t cell = InventoryLocalSlotPosToGlobalSlotPos(local);
    MouseController& mouse = MouseController::Instance();
    if (mouse.IsAttached())
    {
        if (_slotItem->GetType() == SLOT_TYPE_CUSTOM_INVENTORY) return mouse.DetachObject();
        if (mouse.GetAttachedSlotType() == SLOT_TYPE_INVENTORY &&
            IsDragonSoulEquipmentSlot(INVENTORY, mouse.GetAttachedSlotNumber()))
            return mouse.DetachObject();
        PutDownAttached(cell);
    }
    SelectEmptySlotEvent(cell);
}

void UIInventory::PutDownAttached(int32_t cell)
{
    MouseController& mouse = MouseController::Instance();
    const int32_t from = mouse.GetAttachedSlotNumber(), item = mouse.GetAttachedItemIndex(),
                  count = mouse.GetAttachedItemCount();
    const EnumSlotType type = mouse.GetAttachedSlotType();
    mouse.DetachObject();
    GameRequests& requests = GameRequests::Instance();
    switch (type)
    {
    case SLOT_TYPE_INVENTORY:
        if (!IsDragonSoulEquipmentSlot(INVENTORY, from)) requests.SendItemMovePacket(from, cell, uint8_t(count));
        break;
    case SLOT_TYPE_SHOP: requests.SendShopBuyPacket(uint16_t(from)); break;
    case SLOT_TYPE_SAFEBOX:
        if (item == -1)
        {
            requests.SendSafeboxWithdrawMoneyPacket(count);
            Log::Error("UIInventory - The safebox gives no money");
        }
        else
            requests.SendSafeboxCheckoutPacket(INVENTORY, cell, from);
        break;
    case SLOT_TYPE_PRIVATE_SHOP: mouse.RunCallback(EnumMouseCallback::Inventory); break;
    case SLOT_TYPE_MALL: requests.SendMallCheckoutPacket(uint16_t(from), cell); break;
    default: break;
    }
}

void UIInventory::OverInItem(int32_t local)
{
    _slotItem->SetUsableItem(false);
    const int32_t cell = InventoryLocalSlotPosToGlobalSlotPos(local);
    const MouseController& mouse = MouseController::Instance();
    if (!mouse.IsAttached()) return OverInItemEvent(cell);
    if (mouse.GetAttachedSlotType() == SLOT_TYPE_INVENTORY && mouse.GetAttachedItemIndex() != -1)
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
        UseSlotEvent(cell);
    }
    catch (const std::exception& failure)
    {
        Crash::Report(failure);
    }
}

// ---- requests

void UIInventory::UseItem(int32_t cell)
{
    const ItemData* item = KindIn(cell);
    if (!item) return;
    const auto isAmong = [&](const auto& potions) { return std::ranges::find(potions, item->Id) != std::end(potions); };
    if (item->Type == ITEM_TYPE_MEDIUM && !item->SubType) return ItemEvents::Instance().ShowCostumeTransfer();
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
    const ItemData* item = KindIn(cell);
    if (GamePlayer::IsEquipmentSlot(cell) || !item || item->IsAntiFlag(ANTI_SELL)) return;
    GameRequests::Instance().SendShopSellPacket(cell, uint8_t(GamePlayer::Instance().GetItemCount(cell)), INVENTORY);
}

bool UIInventory::IsUsableItemToItem(int32_t itemId)
{
    const ItemData* item = ItemManager::Get(uint32_t(itemId));
    return item && (item->IsRefineScroll() || item->IsRuvek() || item->IsDetachScroll() || item->IsKey() ||
                    item->HasFlag(ITEM_FLAG_APPLICABLE) || IsOneOf(item->GetUseType()));
}

bool UIInventory::HoldsTool()
{
    if (!MouseController::Instantiated()) return false;
    const MouseController& mouse = MouseController::Instance();
    return mouse.GetAttachedSlotType() == SLOT_TYPE_INVENTORY && IsUsableItemToItem(mouse.GetAttachedItemIndex());
}

void UIInventory::TellItDoesntFit() { PopupEvents::Instance().OnErrorMessage(TR::LocalizeQuest("SAY_DOESNT_FIT")); }

void UIInventory::DropSrcItemToDestItemInInventory(int32_t srcItemId, int32_t src, int32_t dst)
{
    if (src == dst) return;
    if (int32_t(GamePlayer::Instance().GetItemIndex(dst)) == srcItemId) return SendMoveItemPacket(src, dst, 0);
    if (const ItemData* item = ItemManager::Get(uint32_t(srcItemId)); item && !UseOnAnother(*item, src, dst))
        UseItem(src);
    SelectItemSlotEvent(src, dst);
}

bool UIInventory::UseOnAnother(const ItemData& item, int32_t src, int32_t dst)
{
    if (item.IsSealScroll())
        UseOnItem(src, dst);
    else if (item.IsRefineScroll())
    {
        const EnumRefineStatus status = GamePlayer::Instance().CanRefine(uint32_t(item.Id), dst);
        if (status == REFINE_OK)
            UseOnItem(src, dst);
        else if (status == REFINE_CANT_REFINE_RUVEK_TO_EQUIPMENT)
            PopupEvents::Instance().OnErrorMessage(TR::LocalizeGame("REFINE_FAILURE_EQUIP_ITEM"));
        else
            TellItDoesntFit();
    }
    else if (item.IsRuvek())
        AttachRuvekToItem(src, dst);
    else if (item.IsDetachScroll())
        DetachRuvekFromItem(src, dst);
    else if (item.IsKey() || item.HasFlag(ITEM_FLAG_APPLICABLE) || IsOneOf(item.GetUseType()))
        UseOnItem(src, dst);
    else if (GamePlayer::IsEquipmentSlot(dst) && (item.IsEquipmentId() || item.Type == ITEM_TYPE_COSTUME))
        return false;
    else
        GameRequests::Instance().SendItemMovePacket(src, dst, 0); // the server knows what fits where
    return true;
}

void UIInventory::AttachRuvekToItem(int32_t src, int32_t dst)
{
    const uint32_t stone = GamePlayer::Instance().GetItemIndex(src);
    const std::string name = TR::LocalizeItem(stone);
    const auto fail = [](std::string text) { PopupEvents::Instance().OnErrorMessage(text); };
    switch (GamePlayer::Instance().CanAttachRuvek(stone, dst))
    {
    case ATTACH_RUVEK_OK: return UpgradeEvents::Instance().OpenRuvekAttachDialog(src, dst);
    case ATTACH_RUVEK_NOT_MATCHABLE_ITEM: return fail(TR::LocalizeGame("REFINE_FAILURE_CAN_NOT_ATTACH", name));
    case ATTACH_RUVEK_NO_MATCHABLE_SOCKET: return fail(TR::LocalizeGame("REFINE_FAILURE_NO_SOCKET", name));
    case ATTACH_RUVEK_NOT_EXIST_GOLD_SOCKET: return fail(TR::LocalizeGame("REFINE_FAILURE_NO_GOLD_SOCKET", name));
    case ATTACH_RUVEK_CANT_ATTACH_TO_EQUIPMENT: return fail(TR::LocalizeGame("REFINE_FAILURE_EQUIP_ITEM"));
    default: return;
    }
}

void UIInventory::DetachRuvekFromItem(int32_t src, int32_t dst)
{
    constexpr int32_t OfCostumes = 7;
    const uint32_t scroll = GamePlayer::Instance().GetItemIndex(src);
    if (GamePlayer::Instance().CanDetach(scroll, dst)) return UseOnItem(src, dst);
    const ItemData* item = ItemManager::Get(scroll);
    const bool isOfCostumes = item && item->GetValue(0) == OfCostumes;
    PopupEvents::Instance().OnErrorMessage(
        TR::LocalizeGame(isOfCostumes ? "ACCE_FAILURE_CLEAN" : "REFINE_FAILURE_RUVEK_INSEPARABLE_ITEM"));
}

// ---- whether something can be used on the item in a cell

bool UIInventory::CanCleanBrokenRuvekStone(int32_t cell)
{
    const ItemData* item = KindIn(cell);
    if (!item || item->Type != ITEM_TYPE_WEAPON) return false;
    for (int32_t i = 0; i < ITEM_SOCKET_SLOT_MAX_NUM; ++i)
        if (GamePlayer::Instance().GetItemRuvekSocket(cell, i) == uint32_t(ERROR_RUVEK_STONE)) return true;
    return false;
}

bool UIInventory::CanAddAccessorySocket(int32_t cell)
{
    return IsAccessory(KindIn(cell)) && GamePlayer::Instance().GetItemRuvekSocket(cell, 1) < 3;
}

bool UIInventory::CanPutAccessorySocket(int32_t cell, uint32_t materialId)
{
    const ItemData* item = KindIn(cell);
    const GamePlayer& player = GamePlayer::Instance();
    return IsAccessory(item) && materialId == GetAccessoryMaterialId(uint32_t(item->Id), item->SubType) &&
           player.GetItemRuvekSocket(cell, 0) < player.GetItemRuvekSocket(cell, 1);
}

bool UIInventory::CanUseSrcItemToDstItem(int32_t itemId, int32_t src, int32_t dst) const
{
    const ItemData* item = ItemManager::Get(uint32_t(itemId));
    const ItemData* target = KindIn(dst);
    if (src == dst || !item) return false;
    const GamePlayer& player = GamePlayer::Instance();
    const auto id = uint32_t(itemId);
    if (item->IsRefineScroll()) return player.CanRefine(id, dst) == REFINE_OK;
    if (item->IsRuvek()) return target && player.CanAttachRuvek(id, dst) == ATTACH_RUVEK_OK;
    if (item->IsDetachScroll()) return player.CanDetach(id, dst);
    if (item->IsKey()) return player.CanUnlock(id, ItemPos(dst));
    if (player.GetItemFlags(src) & ITEM_FLAG_APPLICABLE) return true;

    const std::string_view use = item->GetUseType();
    const bool isGear = target && target->IsEquipment();
    if (use == "USE_CLEAN_SOCKET") return CanCleanBrokenRuvekStone(dst);
    if (use == "USE_CHANGE_ATTRIBUTE") return isGear && BonusesIn(dst, 3) > 0;
    if (use == "USE_ADD_ATTRIBUTE" || use == "USE_ADD_ATTRIBUTE2") return isGear && BonusesIn(dst, 5) < 4;
    if (use == "USE_ADD_ACCESSORY_SOCKET") return CanAddAccessorySocket(dst);
    if (use == "USE_PUT_INTO_ACCESSORY_SOCKET") return CanPutAccessorySocket(dst, id);
    if (use == "USE_PUT_INTO_BELT_SOCKET") return target && target->Type == ITEM_TYPE_BELT;
    return (use == "USE_CHANGE_COSTUME_ATTR" || use == "USE_RESET_COSTUME_ATTR") && CanChangeCostume(dst);
}
}
