#include "model/GameItem.h"
#include "model/GamePlayer.h"
#include "model/events/ItemEvents.h"
#include "net/packets/GCItems.h"
#include "net/packets/GCPlayer.h"
#include "session/GameNetworkStream.h"
#include "world/MapManager.h"

namespace GameMain
{
namespace
{
void SetItem(ItemPos pos, const GameItemData& item)
{
    GamePlayer::Instance().SetItemData(pos, item);
    ItemEvents::Instance().OnReceiveItem(pos);
    ItemEvents::Instance().OnRefreshInventory();
}
}

template<> void GameNetworkStream::Recv(const PacketGCItemSet& packet)
{
    SetItem(packet.Cell,
            {.Vnum = packet.Vnum, .Count = packet.Count, .Sockets = packet.Sockets, .Attr = packet.Attributes});
}

template<> void GameNetworkStream::Recv(const PacketGCItemSet2& packet)
{
    SetItem(packet.Cell, {.Vnum = packet.Vnum,
                          .Count = packet.Count,
                          .Flags = packet.Flags,
                          .AntiFlags = packet.AntiFlags,
                          .Sockets = packet.Sockets,
                          .Attr = packet.Attributes});
    if (packet.Highlight) ItemEvents::Instance().OnHighlightItem(packet.Cell.WindowType, packet.Cell.Cell);
}

template<> void GameNetworkStream::Recv(const PacketGCItemUpdate& packet)
{
    GamePlayer& player = GamePlayer::Instance();
    player.SetItemCount(packet.Cell, packet.Count);
    for (int32_t i = 0; i < ITEM_SOCKET_SLOT_MAX_NUM; ++i)
        player.SetItemRuvekSocket(packet.Cell, i, uint64_t(packet.Sockets[size_t(i)]));
    for (int32_t i = 0; i < ITEM_ATTRIBUTE_SLOT_MAX_NUM; ++i)
        player.SetItemAttribute(packet.Cell, i, packet.Attributes[size_t(i)].Type, packet.Attributes[size_t(i)].Value);
    ItemEvents::Instance().OnRefreshInventory();
    ItemEvents::Instance().OnUpdateItem(packet.Cell);
}

template<> void GameNetworkStream::Recv(const PacketGCItemGroundAdd& packet)
{
    const glm::vec2 position = MapManager::Instance().GlobalToLocalPosition({packet.X, packet.Y});
    GameItem::Instance().CreateItem(packet.VID, packet.Vnum, {position.x, packet.Z, position.y});
}
template<> void GameNetworkStream::Recv(const PacketGCItemGroundDel& packet)
{
    GameItem::Instance().DeleteItem(packet.VID);
}
template<> void GameNetworkStream::Recv(const PacketGCItemOwnership& packet)
{
    GameItem::Instance().SetOwnership(packet.VID, packet.OwnerVID, packet.Name);
}

// ---- the quick bar

template<> void GameNetworkStream::Recv(const PacketGCQuickSlotAdd& packet)
{
    GamePlayer::Instance().AddQuickSlot(packet.Pos, packet.Slot.Type, packet.Slot.Position);
}
template<> void GameNetworkStream::Recv(const PacketGCQuickSlotDel& packet)
{
    GamePlayer::Instance().DeleteQuickSlot(packet.Pos);
}
template<> void GameNetworkStream::Recv(const PacketGCQuickSlotSwap& packet)
{
    GamePlayer::Instance().MoveQuickSlot(packet.Pos, packet.ChangePos);
}

// ---- information for screens

template<> void GameNetworkStream::Recv(const PacketGCRefineInformationNew& packet)
{
    ItemEvents::Instance().OnRefineInformation(packet.Type, packet.Pos, packet.RefineTable);
}

template<> void GameNetworkStream::Recv(const PacketGCViewEquip& packet)
{
    ItemEvents::Instance().OnViewEquip(packet.VID, std::vector(packet.Equips.begin(), packet.Equips.end()));
}

void GameNetworkStream::RegisterItemHandlers()
{
    On<PacketGCItemSet>({Phase_Game});
    On<PacketGCItemSet2>({Phase_Game});
    On<PacketGCItemUpdate>({Phase_Game});
    On<PacketGCItemGroundAdd>({Phase_Game});
    On<PacketGCItemGroundDel>({Phase_Game});
    On<PacketGCItemOwnership>({Phase_Game});
    On<PacketGCQuickSlotAdd>({Phase_Game});
    On<PacketGCQuickSlotDel>({Phase_Game});
    On<PacketGCQuickSlotSwap>({Phase_Game});
    On<PacketGCRefineInformationNew>({Phase_Game});
    On<PacketGCViewEquip>({Phase_Game});
}
}
