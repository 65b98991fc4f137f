#include "entities/CharacterManager.h"
#include "model/GameCollection.h"
#include "model/GameExchange.h"
#include "model/GamePlayer.h"
#include "model/GameSafeBox.h"
#include "model/GameShop.h"
#include "model/events/ExchangeEvents.h"
#include "model/events/ShopEvents.h"
#include "model/events/StorageEvents.h"
#include "net/packets/GCPlayer.h"
#include "session/GameNetworkStream.h"

// Shops, exchanges, storage and collections.
namespace GameMain
{
namespace
{
void OpenShop(const std::vector<PacketShopTab>& tabs, uint32_t ownerVID)
{
    GameShop& shop = GameShop::Instance();
    shop.Clear();
    shop.SetTabCount(uint8_t(tabs.size()));
    for (int32_t index = 0; index < int32_t(tabs.size()); ++index)
    {
        const PacketShopTab& tab = tabs[size_t(index)];
        shop.SetTabCoinType(index, tab.CoinType);
        shop.SetTabName(index, tab.Name);
        for (int32_t slot = 0; slot < GameShop::TabSize; ++slot)
            shop.SetItemData(index, slot, tab.Items[size_t(slot)]);
    }
    shop.SetShopNpcVID(ownerVID);
    ShopEvents::Instance().OnShopStart(ownerVID);
}

GameItemData ToItemData(const PacketGCItemSet2& packet)
{
    return {.Vnum = packet.Vnum,
            .Count = packet.Count,
            .Flags = packet.Flags,
            .AntiFlags = packet.AntiFlags,
            .Sockets = packet.Sockets,
            .Attr = packet.Attributes};
}

void StartExchange(uint32_t partnerVID)
{
    GameExchange& exchange = GameExchange::Instance();
    const GamePlayer& player = GamePlayer::Instance();
    exchange.Clear();
    exchange.Start();
    exchange.IsRequester = std::exchange(exchange.RequestedVID, 0) == partnerVID;
    exchange.Self.Name = player.GetName();
    exchange.Self.Level = uint32_t(player.GetStatus(POINT_LEVEL));
    if (const auto partner = CharacterManager::Instance().GetEntity(partnerVID))
    {
        exchange.Target.Name = partner->GetName();
        exchange.Target.Level = partner->GetLevel();
    }
    ExchangeEvents::Instance().OnExchangeStart();
}
}

template<> void GameNetworkStream::Recv(const PacketGCShop& packet)
{
    const auto& events = ShopEvents::Instance();
    GameShop& shop = GameShop::Instance();
    switch (packet.Subheader)
    {
    case SHOP_SUBHEADER_GC_START: OpenShop({{.Items = packet.ShopStart->Items}}, packet.ShopStart->VID); break;
    case SHOP_SUBHEADER_GC_START_EX: OpenShop(packet.ShopStartEx->Tabs, packet.ShopStartEx->OwnerVID); break;
    case SHOP_SUBHEADER_GC_END: events.OnShopEnd(); break;
    case SHOP_SUBHEADER_GC_UPDATE_ITEM:
        shop.SetItemData(packet.ShopUpdateItem->Pos, packet.ShopUpdateItem->Item);
        events.OnShopRefresh();
        break;
    case SHOP_SUBHEADER_GC_NOT_ENOUGH_MONEY: events.OnShopError("NOT_ENOUGH_MONEY"); break;
    case SHOP_SUBHEADER_GC_SOLDOUT: events.OnShopError("SOLDOUT"); break;
    case SHOP_SUBHEADER_GC_INVENTORY_FULL: events.OnShopError("INVENTORY_FULL"); break;
    case SHOP_SUBHEADER_GC_INVALID_POS: events.OnShopError("INVALID_POS"); break;
    case SHOP_SUBHEADER_GC_NOT_ENOUGH_MONEY_EX: events.OnShopError("NOT_ENOUGH_MONEY_EX"); break;
    default: break;
    }
}

template<> void GameNetworkStream::Recv(const PacketGCExchange& packet)
{
    const auto& events = ExchangeEvents::Instance();
    GameExchange& exchange = GameExchange::Instance();
    Trade& side = exchange.Side(packet.IsMe);
    switch (packet.Subheader)
    {
    case EXCHANGE_SUBHEADER_GC_START: StartExchange(packet.Arg1); break;
    case EXCHANGE_SUBHEADER_GC_ITEM_ADD:
        if (TradeItem* item = side.GetItem(packet.Arg2.Cell))
        {
            *item = {.ItemId = packet.Arg1, .ItemCount = uint8_t(packet.Arg3), .ItemAttribute = packet.Attributes};
            std::ranges::copy(packet.Values, item->ItemSocket.begin());
        }
        events.OnExchangeItemAdd(packet.Arg2.Cell, packet.IsMe);
        break;
    case EXCHANGE_SUBHEADER_GC_ITEM_DEL:
        if (TradeItem* item = side.GetItem(packet.Arg1)) *item = {};
        events.OnExchangeItemDel(packet.Arg1, packet.IsMe);
        break;
    case EXCHANGE_SUBHEADER_GC_ELK_ADD:
        side.Gold = packet.Arg1;
        events.OnExchangeGoldAdd(packet.Arg1, packet.IsMe); // not side.Gold: an event handler may clear it
        break;
    case EXCHANGE_SUBHEADER_GC_ACCEPT:
        side.Accept = packet.Arg1 != 0;
        events.OnExchangeAccept(packet.Arg1 != 0, packet.IsMe);
        break;
    case EXCHANGE_SUBHEADER_GC_END:
        events.OnExchangeEnd();
        exchange.End();
        break;
    default: break;
    }
}

template<> void GameNetworkStream::Recv(const PacketGCSafeboxSize& packet)
{
    GameSafeBox::Instance().OpenSafeBox(packet.Size);
    StorageEvents::Instance().SafeBoxOpen(packet.Size);
}
template<> void GameNetworkStream::Recv(const PacketGCSafeboxMoneyChange& packet)
{
    GameSafeBox::Instance().SetMoney(packet.Money);
    StorageEvents::Instance().SafeBoxMoneyUpdate();
}
template<> void GameNetworkStream::Recv(const PacketGCSafeboxWrongPassword&)
{
    StorageEvents::Instance().SafeBoxError();
}
template<> void GameNetworkStream::Recv(const PacketGCSafeboxSet& packet)
{
    GameSafeBox::Instance().SetItemData(uint8_t(packet.Cell.Cell), ToItemData(packet));
}
// Despite its name, the packet is only about the storage.
template<> void GameNetworkStream::Recv(const PacketGCItemDel& packet)
{
    GameSafeBox::Instance().DelItemData(packet.Pos);
}

template<> void GameNetworkStream::Recv(const PacketGCMallOpen& packet)
{
    GameSafeBox::Instance().OpenMall(packet.Size);
    StorageEvents::Instance().MallOpen(packet.Size);
}
template<> void GameNetworkStream::Recv(const PacketGCMallSet& packet)
{
    GameSafeBox::Instance().SetMallItemData(uint8_t(packet.Cell.Cell), ToItemData(packet));
}
template<> void GameNetworkStream::Recv(const PacketGCMallDel& packet)
{
    GameSafeBox::Instance().DelMallItemData(packet.Pos);
}

template<> void GameNetworkStream::Recv(const PacketGCCollection& packet)
{
    GameCollection& collections = GameCollection::Instance();
    switch (packet.Type)
    {
    case COLLECTION_SUBHEADER_PROGRESS: collections.OnProgress(packet.Collections); break;
    case COLLECTION_SUBHEADER_ADDED: collections.OnAdded(packet.CollectionId, packet.ItemId); break;
    case COLLECTION_SUBHEADER_COMPLETED: collections.OnCompleted(packet.CollectionId); break;
    case COLLECTION_SUBHEADER_ADD_FAIL: collections.OnAddFail(packet.Reason); break;
    default: break;
    }
}

void GameNetworkStream::RegisterTradeHandlers()
{
    On<PacketGCShop>({Phase_Game});
    On<PacketGCExchange>({Phase_Game});
    On<PacketGCSafeboxSize>({Phase_Game});
    On<PacketGCSafeboxMoneyChange>({Phase_Game});
    On<PacketGCSafeboxWrongPassword>({Phase_Game});
    On<PacketGCSafeboxSet>({Phase_Game});
    On<PacketGCItemDel>({Phase_Game});
    On<PacketGCMallOpen>({Phase_Game});
    On<PacketGCMallSet>({Phase_Game});
    On<PacketGCMallDel>({Phase_Game});
    On<PacketGCCollection>({Phase_Game});
}
}
