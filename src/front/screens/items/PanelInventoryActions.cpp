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
    const MetaData::ItemData* kind = ItemManager::Get(GetSelectedItem().Item.Vnum);
    if (kind && kind->Type == ITEM_TYPE_MEDIUM)
        ItemEvents::Instance().ShowCostumeTransfer();
    else
        GameRequests::Instance().SendItemUsePacket(_selectedCell); // unlike a double tap, also drinks waters and dews
    ResetSelectedItem();
}

void PanelInventory::OnUpgrade()
{
    UpgradeEvents::Instance().OnShowUpgrade(uint32_t(_selectedCell));
    ResetSelectedItem();
}

void PanelInventory::OnDrop()
{
    const BagItemSnapshot selected = GetSelectedItem();
    const MetaData::ItemData* kind = ItemManager::Get(selected.Item.Vnum);
    if (!kind) return;
    const std::function<void()> drop = [this, selected] {
        if (!selected.IsStillThere()) return;
        GameRequests::Instance().SendItemDropPacket(INVENTORY, uint16_t(selected.Cell), selected.Item.Count);
        GameItem::Instance().NotifyItemDropped(selected.Item.Vnum);
        ResetSelectedItem();
    };
    const std::function<void()> cancel = [] {};
    const std::string name = TR::LocalizeItem(kind->GetLocaleName(), false);
    PopupEvents::Instance().OnShowDialog(TR::LocalizeGame("HOW_MANY_ITEM_DO_YOU_DROP1", name), drop, cancel);
}

void PanelInventory::OnUnstack()
{
    const BagItemSnapshot selected = GetSelectedItem();
    const MetaData::ItemData* kind = ItemManager::Get(selected.Item.Vnum);
    if (!kind || selected.Item.Count < 2) return;
    const std::function<void(uint64_t)> split = [this, selected, height = kind->Size](uint64_t count) {
        if (!count || count >= selected.Item.Count || !selected.IsStillThere()) return;
        const int32_t freeCell = UIInventory::CopyBagGrid().GetEmptyInventory(height);
        if (freeCell < 0)
            return PopupEvents::Instance().OnErrorMessage(TR::LocalizeGame("CANNOT_PICK_ITEM_INVENTORY_FULL"));
        GameRequests::Instance().SendItemMovePacket(selected.Cell, freeCell, uint8_t(count));
        ResetSelectedItem();
        ExchangeEvents::Instance().OnDialogMoneyClose();
    };
    const std::function<void()> cancel = [] { ExchangeEvents::Instance().OnDialogMoneyClose(); };
    // The dialog for amounts of money asks for the count.
    constexpr uint64_t InitialCount = 1;
    const int64_t maxCount = int64_t(selected.Item.Count) - 1;
    ExchangeEvents::Instance().OnDialogMoneyOpen(split, cancel, InitialCount, maxCount);
}

// Gives the dragged item to an NPC if it is dropped on one in the world.
void PanelInventory::OnTouchUp()
{
    const MouseController& mouse = MouseController::Instance();
    if (mouse.GetAttachedSlotType() != SLOT_TYPE_INVENTORY || mouse.GetAttachedItemIndex() == -1) return; // -1 = money
    const glm::vec2 position = mouse.GetFingerPosition();
    const Ref<Object> touched = EventSystem::HitTop(position);
    const bool isWorld = !touched || touched->FindInParents<TouchPad>();
    if (!isWorld) return;

    CharacterManager& characters = CharacterManager::Instance();
    characters.Pick(glm::vec3(position, 0), {});
    const uint32_t vid = characters.GetPickedInstanceVID();
    const Ref<IGameEntity> receiver = vid ? characters.GetEntity(vid) : Ref<IGameEntity>();
    if (!receiver || !receiver->IsNPC() || GamePlayer::Instance().IsMainCharacterIndex(vid)) return;
    const int32_t cell = mouse.GetAttachedSlotNumber();
    if (GamePlayer::IsEquipmentSlot(cell)) return;
    GameRequests::Instance().SendGiveItemPacket(vid, ItemPos(INVENTORY, cell), uint8_t(mouse.GetAttachedItemCount()));
}
}
