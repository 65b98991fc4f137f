#include "entities/IGameEntity.h"
#include "locale/TR.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "model/events/PopupEvents.h"
#include "net/packets/CGPlay.h"
#include "net/packets/CGTradeAndCommunity.h"
#include "session/GameRequests.h"

namespace GameMain
{
namespace
{
// Returns whether the player can use or move this item now. If not, tells the player why.
bool CanUseOrMove(ItemPos pos)
{
    const GamePlayer& player = GamePlayer::Instance();
    const char* refusal = nullptr;
    if (!GameRequests::CanActMainInstance())
        refusal = "GAME_SHOP_CANNOT_DO_NOW";
    else if (player.GetMainActor()->IsAttacking() && player.IsEquipItemInSlot(pos))
        refusal = "CANNOT_TAKE_OFF_IN_FIGHT";
    if (refusal) PopupEvents::Instance().OnErrorMessage(TR::LocalizeGame(refusal));
    return !refusal;
}
}

bool GameRequests::SendItemPickUpPacket(uint32_t itemVid)
{
    return SendIfCanAct(PacketCGItemPickUp{itemVid}, "SendItemPickUpPacket Error");
}

bool GameRequests::SendItemUsePacket(ItemPos pos)
{
    if (!CanUseOrMove(pos)) return true;
    GamePlayer& player = GamePlayer::Instance();
    const MetaData::ItemData* item = ItemManager::Get(player.GetItemIndex(pos));
    const bool isTeleport =
        item && item->Type == ITEM_TYPE_USE && (item->SubType == USE_TALISMAN || item->SubType == USE_MOVE);
    if (isTeleport && player.IsAutoPlay()) player.SetAutoPlay(false); // auto-hunt belongs to the area that is left
    return SendOrLog(PacketCGItemUse{pos}, "SendItemUsePacket Error");
}

bool GameRequests::SendItemMovePacket(ItemPos srcPos, ItemPos dstPos, uint8_t itemCount)
{
    if (!CanUseOrMove(srcPos)) return true;
    return SendOrLog(PacketCGItemMove{srcPos, dstPos, itemCount}, "SendItemMovePacket Error");
}

bool GameRequests::SendItemUseToItemPacket(ItemPos src, ItemPos dst)
{
    if (!CanUseOrMove(src)) return true;
    return SendOrLog(PacketCGItemUseToItem{src, dst}, "SendItemUseToItemPacket Error");
}

bool GameRequests::SendItemDropPacket(EnumWindow window, uint16_t slotPos, uint8_t count)
{
    if (!CanUseOrMove(ItemPos(window, slotPos))) return false;
    if (slotPos > UINT8_MAX)
        return LogFailure(fmt::format("GameNetworkStream.SendItemDropPacket(slotPos={}) - Strange cell", slotPos));
    return SendOrLog(PacketCGItemDrop{ItemPos(window, slotPos), count}, "SendItemDropPacket Error");
}

bool GameRequests::SendGiveItemPacket(uint32_t vid, ItemPos pos, uint8_t attachedItemCount)
{
    return SendOrLog(PacketCGGiveItem{vid, pos, attachedItemCount}, "SendGiveItemPacket Error");
}

bool GameRequests::SendRefinePacket(uint16_t targetItemPos, uint8_t type)
{
    return SendOrLog(PacketCGRefineItem{targetItemPos, type}, "SendRefinePacket Error");
}

bool GameRequests::SendCollectionAddPacket(uint32_t collectionId, uint16_t itemPos)
{
    return SendOrLog(PacketCGCollectionAdd{collectionId, itemPos}, "SendCollectionAddPacket Error");
}

bool GameRequests::SendQuickSlotAddPacket(uint8_t pos, EnumSlotType slotType, uint16_t slotPos)
{
    return SendIfCanAct(PacketCGQuickSlotAdd{pos, slotType, slotPos}, "SendQuickSlotAddPacket Error");
}

bool GameRequests::SendQuickSlotDelPacket(uint8_t pos)
{
    return SendIfCanAct(PacketCGQuickSlotDel{pos}, "SendQuickSlotDelPacket Error");
}

bool GameRequests::SendQuickSlotMovePacket(uint8_t pos, uint8_t changePos)
{
    return SendIfCanAct(PacketCGQuickSlotSwap{pos, changePos}, "SendQuickSlotMovePacket Error");
}
}
