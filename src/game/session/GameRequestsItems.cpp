#include "entities/IGameEntity.h"
#include "locale/TR.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "model/events/PopupEvents.h"
#include "net/packets/CGPlay.h"
#include "net/packets/CGTrade.h"
#include "session/GameRequests.h"

namespace GameMain
{
namespace
{
// Returns whether the player can use or move this item now; if not, tells them why. Equipment can't be taken off during
// an attack.
bool CanTouch(ItemPos pos)
{
    const GamePlayer& player = GamePlayer::Instance();
    const char* reason = !GameRequests::CanActMainInstance() ? "GAME_SHOP_CANNOT_DO_NOW"
                         : player.GetMainActor()->IsAttacking() && player.IsEquipItemInSlot(pos)
                             ? "CANNOT_TAKE_OFF_IN_FIGHT"
                             : nullptr;
    if (reason) PopupEvents::Instance().OnErrorMessage(TR::LocalizeGame(reason));
    return !reason;
}
}

bool GameRequests::SendItemPickUpPacket(uint32_t itemId)
{
    return !CanActMainInstance() || Ask(PacketCGItemPickUp{itemId}, "SendItemPickUpPacket Error");
}

bool GameRequests::SendItemUsePacket(ItemPos pos)
{
    if (!CanTouch(pos)) return true;
    GamePlayer& player = GamePlayer::Instance();
    const MetaData::ItemData* kind = ItemManager::Get(player.GetItemIndex(pos));
    const bool isJourney =
        kind && kind->Type == ITEM_TYPE_USE && (kind->SubType == USE_TALISMAN || kind->SubType == USE_MOVE);
    if (isJourney && player.IsAutoPlay()) player.SetAutoPlay(false); // the player leaves this place, so auto-hunt ends
    return Ask(PacketCGItemUse{pos}, "SendItemUsePacket Error");
}

bool GameRequests::SendItemMovePacket(ItemPos srcPos, ItemPos dstPos, uint8_t itemCount)
{
    return !CanTouch(srcPos) || Ask(PacketCGItemMove{srcPos, dstPos, itemCount}, "SendItemMovePacket Error");
}

bool GameRequests::SendItemUseToItemPacket(ItemPos src, ItemPos dst)
{
    return !CanTouch(src) || Ask(PacketCGItemUseToItem{src, dst}, "SendItemUseToItemPacket Error");
}

bool GameRequests::SendItemDropPacket(EnumWindow window, uint16_t slotPos, uint8_t count)
{
    if (!CanTouch(ItemPos(window, slotPos))) return false;
    if (slotPos > 255)
        return Failed(fmt::format("GameNetworkStream.SendItemDropPacket(slotPos={}) - Strange cell", slotPos));
    return Ask(PacketCGItemDrop{ItemPos(window, slotPos), count}, "SendItemDropPacket Error");
}

bool GameRequests::SendGiveItemPacket(uint32_t vid, ItemPos pos, uint8_t attachedItemCount)
{
    return Ask(PacketCGGiveItem{vid, pos, attachedItemCount}, "SendGiveItemPacket Error");
}

bool GameRequests::SendRefinePacket(uint16_t targetItemPos, uint8_t type)
{
    return Ask(PacketCGRefineItem{targetItemPos, type}, "SendRefinePacket Error");
}

bool GameRequests::SendCollectionAddPacket(uint32_t collectionId, uint16_t itemPos)
{
    return Ask(PacketCGCollectionAdd{collectionId, itemPos}, "SendCollectionAddPacket Error");
}

bool GameRequests::SendQuickSlotAddPacket(uint8_t pos, EnumSlotType slotType, uint16_t slotPos)
{
    return !CanActMainInstance() || Ask(PacketCGQuickSlotAdd{pos, slotType, slotPos}, "SendQuickSlotAddPacket Error");
}

bool GameRequests::SendQuickSlotDelPacket(uint8_t pos)
{
    return !CanActMainInstance() || Ask(PacketCGQuickSlotDel{pos}, "SendQuickSlotDelPacket Error");
}

bool GameRequests::SendQuickSlotMovePacket(uint8_t pos, uint8_t changePos)
{
    return !CanActMainInstance() || Ask(PacketCGQuickSlotSwap{pos, changePos}, "SendQuickSlotMovePacket Error");
}
}
