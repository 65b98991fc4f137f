#include "core/UIExtensions.h"
#include "entities/CharacterManager.h"
#include "locale/TR.h"
#include "model/CustomInventory.h"
#include "model/GameItem.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "model/events/ExchangeEvents.h"
#include "model/events/ItemEvents.h"
#include "model/events/PopupEvents.h"
#include "model/events/UpgradeEvents.h"
#include "screens/items/PanelInventory.h"
#include "session/GameRequests.h"
#include "ui/EventSystem.h"
#include "ui/TouchPad.h"
#include "ui/slots/MouseController.h"

// The actions on the selected item.
namespace GameMain
{
void PanelInventory::OnUse()
{
    const MetaData::ItemData* item = ItemManager::Get(GetChosen().Item.Vnum);
    if (item && item->Type == ITEM_TYPE_MEDIUM)
        ItemEvents::Instance().ShowCostumeTransfer();
    else
        GameRequests::Instance().SendItemUsePacket(_selectedItemGlobalIndex);
    ResetSelectedItem();
}

void PanelInventory::OnUpgrade()
{
    UpgradeEvents::Instance().OnShowUpgrade(uint32_t(_selectedItemGlobalIndex));
    ResetSelectedItem();
}

void PanelInventory::OnDrop()
{
    const BagItemSnapshot chosen = GetChosen();
    const MetaData::ItemData* item = ItemManager::Get(chosen.Item.Vnum);
    if (!item) return;
    const std::string name = TR::LocalizeItem(item->GetLocaleName(), false);
    const std::function<void()> drop = [this, chosen] {
        if (!chosen.IsStillThere()) return;
        GameRequests::Instance().SendItemDropPacket(INVENTORY, uint16_t(chosen.Cell), chosen.Item.Count);
        GameItem::Instance().NotifyItemDropped(chosen.Item.Vnum);
        ResetSelectedItem();
    };
    PopupEvents::Instance().OnShowDialog(TR::LocalizeGame("HOW_MANY_ITEM_DO_YOU_DROP1", name), drop,
                                         std::function<void()>([] {}));
}

void PanelInventory::OnUnstack()
{
    const BagItemSnapshot chosen = GetChosen();
    const MetaData::ItemData* item = ItemManager::Get(chosen.Item.Vnum);
    if (!item || chosen.Item.Count < 2) return;
    const std::function<void(uint64_t)> split = [this, chosen, height = item->Size](uint64_t amount) {
        if (!amount || amount >= chosen.Item.Count || !chosen.IsStillThere()) return;
        CustomInventory bag(UIInventory::PageCount, 6, 6);
        bag.SetInventory(GamePlayer::Instance().GetItems());
        const int32_t free = bag.GetEmptyInventory(height);
        if (free < 0)
            return PopupEvents::Instance().OnErrorMessage(TR::LocalizeGame("CANNOT_PICK_ITEM_INVENTORY_FULL"));
        GameRequests::Instance().SendItemMovePacket(chosen.Cell, free, uint8_t(amount));
        ResetSelectedItem();
        ExchangeEvents::Instance().OnDialogMoneyClose();
    };
    const std::function<void()> cancel = [] { ExchangeEvents::Instance().OnDialogMoneyClose(); };
    ExchangeEvents::Instance().OnDialogMoneyOpen(split, cancel, uint64_t(1), int64_t(chosen.Item.Count) - 1);
}

// An item that is dropped on an NPC in the world is given to that NPC.
void PanelInventory::OnTouchUp()
{
    const MouseController& mouse = MouseController::Instance();
    if (mouse.GetAttachedSlotType() != SLOT_TYPE_INVENTORY || mouse.GetAttachedItemIndex() == -1) return;
    const glm::vec2 place = mouse.Place();
    if (const Ref<Object> top = EventSystem::HitTop(place); top && !top->InParents<TouchPad>())
        return; // a window is there
    CharacterManager& people = CharacterManager::Instance();
    people.Pick(glm::vec3(place, 0), {});
    const uint32_t vid = people.GetPickedInstanceVID();
    const Ref<IGameEntity> receiver = vid ? people.GetEntity(vid) : Ref<IGameEntity>();
    const int32_t cell = mouse.GetAttachedSlotNumber();
    if (!receiver || !receiver->IsNPC() || GamePlayer::Instance().IsMainCharacterIndex(vid) ||
        GamePlayer::IsEquipmentSlot(cell))
        return;
    GameRequests::Instance().SendGiveItemPacket(vid, ItemPos(INVENTORY, cell), uint8_t(mouse.GetAttachedItemCount()));
}
}
