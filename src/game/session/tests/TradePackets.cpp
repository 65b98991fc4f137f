#include "SessionTest.h"
#include "model/GameCollection.h"
#include "model/GameExchange.h"
#include "model/GameOfflineShop.h"
#include "model/GamePlayer.h"
#include "model/GameSafeBox.h"
#include "model/GameShop.h"
#include "net/packets/GCPlayer.h"
#include "testing/FakeWorld.h"
#include "testing/GameTables.h"

using namespace GameMain;
using namespace GameMain::Testing;
using DevServer::Testing::NextRequest;
using DevServer::Testing::ScriptedServer;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace
{
struct TradePackets : SessionTest
{
    TradePackets()
    {
        GameShop::Create(shop);
        GameExchange::Create(exchange);
        GameSafeBox::Create(safeBox);
        GameOfflineShop::Create(offlineShop);
        game.SetPhase(Phase_Game);
    }
    GameShop shop;
    GameExchange exchange;
    GameSafeBox safeBox;
    GameOfflineShop offlineShop;
};

PacketGCShop ShopUpdate(uint8_t position, uint32_t item)
{
    return {.Subheader = SHOP_SUBHEADER_GC_UPDATE_ITEM, .ShopUpdateItem = {{position, {.Vnum = item}}}};
}
}

TEST_F(TradePackets, ShopPacketsFillTabs)
{
    RecordOn(model.EventShopStart, "shop");
    RecordOn(model.EventShopRefresh, "refresh");
    RecordOn(model.EventShopError, "error");
    PacketShopTab weapons{"Weapons"}, rare{"Rare", SHOP_COIN_TYPE_SECONDARY_COIN};
    weapons.Items[39] = {.Vnum = 19, .Price = 500, .Count = 2};
    EXPECT_EQ(Receive(PacketGCShop{.Subheader = SHOP_SUBHEADER_GC_START_EX, .ShopStartEx = {{70, {weapons, rare}}}}),
              "shop:70");
    EXPECT_EQ(shop.GetTabCount(), 2);
    EXPECT_EQ(shop.GetTab(1).Name, "Rare");
    EXPECT_EQ(shop.GetTab(1).CoinType, SHOP_COIN_TYPE_SECONDARY_COIN);
    EXPECT_EQ(shop.GetItemPrice(39), 500u);
    EXPECT_EQ(shop.GetShopNpcVID(), 70u);

    EXPECT_EQ(Receive(ShopUpdate(45, 29)), "refresh");
    EXPECT_EQ(shop.GetItemData(1, 5)->Vnum, 29u);
    EXPECT_THAT(log.Take(), IsEmpty());
    EXPECT_EQ(Receive(ShopUpdate(120, 39)), "refresh");
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr(
                                "Out of Index. tabIndex(3) must be less than 3. slotPos(0) must be less than 40")));
    EXPECT_EQ(shop.GetItemData(-1), nullptr);
    EXPECT_EQ(Receive(PacketGCShop{SHOP_SUBHEADER_GC_SOLDOUT}), "error:SOLDOUT");

    log.Take();
    shop.AddPrivateShopItemStock(INVENTORY, 3, 0, 100);
    EXPECT_EQ(Receive(PacketGCShop{.Subheader = SHOP_SUBHEADER_GC_START, .ShopStart = {{71, weapons.Items}}}),
              "shop:71");
    EXPECT_EQ(shop.GetItemId(39), 19u);
    EXPECT_EQ(shop.GetItemId(45), 0u) << "items of the last shop should be gone";
    EXPECT_EQ(shop.GetPrivateShopItemPrice(INVENTORY, 3), 0u);
    shop.SetTabName(1, "none");
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("Out of Index. tabIndex(1) must be less than 1.")));
}

TEST_F(TradePackets, PrivateShopIsSentInWindowOrder)
{
    ScriptedServer server;
    game.Connect("127.0.0.1", server.Port());
    shop.AddPrivateShopItemStock(INVENTORY, 10, 7, 100);
    shop.AddPrivateShopItemStock(INVENTORY, 11, 1, 100);
    shop.AddPrivateShopItemStock(INVENTORY, 11, 2, 300); // replaces the entry above
    shop.AddPrivateShopItemStock(INVENTORY, 12, 5, 100);
    shop.AddPrivateShopItemStock(INVENTORY, 13, 0, 100);
    EXPECT_FALSE(shop.UpdatePrivateShopItemStockPrice(INVENTORY, 13, 0)); // price 0 removes it
    EXPECT_TRUE(shop.UpdatePrivateShopItemStockPrice(INVENTORY, 12, 900));
    shop.BuildPrivateShop("Ilveth's herbs");
    const auto sent = NextRequest<PacketCGMyShop>(server.Client());
    EXPECT_EQ(sent._name, "Ilveth's herbs");
    std::string items;
    for (const ShopItemTable& item : sent._items)
        items += fmt::format("{}:{}:{} ", item.DisplayPos, item.Pos.Cell, item.Price);
    EXPECT_EQ(items, "2:11:300 5:12:900 7:10:100 ");
}

TEST_F(TradePackets, ExchangePacketsFillBothSides)
{
    FakeEntity partner{9, "Brakka"};
    partner.Level = 40;
    world.Add(partner);
    player.SetName("Ilveth");
    RecordOn(model.EventExchangeStart, "start");
    RecordOn(model.EventExchangeItemAdd, "item");
    // The next listener still hears the amount.
    model.EventExchangeGoldAdd.Add(*this, [this](uint32_t, bool) { exchange.Clear(); });
    RecordOn(model.EventExchangeGoldAdd, "gold");
    RecordOn(model.EventExchangeAccept, "accept");
    model.EventExchangeEnd.Add(*this, [this] { RecordEvent(exchange.IsTrading() ? "end" : "already-ended"); });

    EXPECT_EQ(Receive(PacketGCExchange{EXCHANGE_SUBHEADER_GC_START, false, 9}), "start");
    EXPECT_EQ(exchange.Self.Name + exchange.Target.Name + std::to_string(exchange.Target.Level), "IlvethBrakka40");
    EXPECT_EQ(Receive(PacketGCExchange{EXCHANGE_SUBHEADER_GC_ITEM_ADD, false, 27001, ItemPos(3), 0x105, {1, 2, 3}}),
              "item:3:false");
    EXPECT_EQ(exchange.Target.GetItem(3)->ToGameItemData().Count, 5);
    EXPECT_EQ(exchange.Target.GetItem(3)->ItemSocket[2], 3u);
    EXPECT_EQ(exchange.Self.GetItem(3)->ItemId, 0u);
    // Changes nothing
    EXPECT_EQ(Receive(PacketGCExchange{EXCHANGE_SUBHEADER_GC_ITEM_ADD, true, 27001, ItemPos(12), 1}), "item:12:true");
    EXPECT_EQ(Receive(PacketGCExchange{EXCHANGE_SUBHEADER_GC_ELK_ADD, true, 1000}), "gold:1000:true");
    EXPECT_EQ(Receive(PacketGCExchange{EXCHANGE_SUBHEADER_GC_ACCEPT, false, 2}), "accept:true:false");
    EXPECT_EQ(Receive(PacketGCExchange{EXCHANGE_SUBHEADER_GC_END}), "end");
    EXPECT_FALSE(exchange.IsTrading());

    EXPECT_EQ(Receive(PacketGCExchange{EXCHANGE_SUBHEADER_GC_START, false, 8}), "start"); // with somebody out of view
    EXPECT_EQ(exchange.Target.Name, "");
    EXPECT_EQ(exchange.Target.GetItem(3)->ItemId, 0u);
}

TEST_F(TradePackets, StoragePacketsFillCells)
{
    GameTables tables{{{"ItemData", "Id,Size\n11200,2\n"}}};
    RecordOn(model.EventSafeBoxOpen, "open");
    RecordOn(safeBox.EventSafeboxItemReceived, "got");
    RecordOn(safeBox.EventSafeboxItemRemoved, "lost");
    RecordOn(safeBox.EventSafeboxMallItemReceived, "bought");
    const auto put = [](uint32_t item, int cell) {
        PacketGCSafeboxSet packet;
        packet.Vnum = item;
        packet.Cell = ItemPos(SAFEBOX, cell);
        packet.Sockets = {4, 5, 6};
        return packet;
    };
    EXPECT_EQ(Receive(put(11200, 3)), "got:3"); // before it was ever opened
    EXPECT_EQ(Receive(PacketGCSafeboxSize{18}), "open:18");
    EXPECT_EQ(safeBox.GetCurrentSafeBoxSize(), 108);
    EXPECT_EQ(Receive(put(11200, 300)), "got:44") << "only the low byte of the cell should count";
    EXPECT_EQ(safeBox.GetItemRuvekSocket(44, 1), 5u);
    EXPECT_EQ(safeBox.GetItemRuvekSocket(45, 1) + safeBox.GetItemFlags(300) + safeBox.GetItemAttribute(-1, 0).Type, 0u);
    log.Take();
    EXPECT_EQ(Receive(put(11200, 108)), "");
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("GameSafeBox.SetItemData(slotIndex=108) - Strange slot index")));
    EXPECT_EQ(safeBox.GetSlotItemId(43), 0u);
    EXPECT_EQ(safeBox.GetItemData(43), nullptr);
    EXPECT_EQ(Receive(PacketGCItemDel{44}), "lost:44");

    for (int cell = 0; cell < 30; ++cell)
        Receive(put(99999, cell)); // unknown: one cell each
    EXPECT_EQ(safeBox.GetEmptyInventory(1), 30);
    EXPECT_EQ(safeBox.GetEmptyInventory(2), 36) << "an item must not span two pages";
    Receive(PacketGCSafeboxSize{255});
    for (int cell = 0; cell < 252; ++cell)
        Receive(put(99999, cell));
    EXPECT_EQ(safeBox.GetEmptyInventory(1), -1) << "cells that no request can name should not be offered";

    Receive(PacketGCMallOpen{10});
    PacketGCMallSet bought;
    bought.Vnum = 11200;
    bought.Cell = ItemPos(MALL, 9);
    EXPECT_EQ(Receive(bought), "bought:9");
    EXPECT_EQ(safeBox.GetMallItemData(9)->Vnum, 11200u);
}

TEST_F(TradePackets, OfflineShopPacketsUpdateWindows)
{
    GameTables tables{{{"LocaleGame", "name,en\nGAME_SHOP_CANNOT_DO_NOW,Not now.\n"}}};
    tables.Use();
    FakeMap map{{1000, 200}};
    RecordOn(model.EventOfflineShopRefresh, "refresh");
    RecordOn(model.EventShowOfflineShop, "show");
    RecordOn(model.EventCloseOfflineShop, "close");
    RecordOn(model.EventRefreshFilterResultOfflineShop, "results");
    RecordOn(screens.EventErrorMessage, "error");
    const auto failure = [](int id, bool isClose) {
        return PacketGCNewOfflineshop{.SubHeader = SUBHEADER_GC_SHOP_ERROR,
                                      .ShopError = {{EnumOfflineShopError(id), isClose}}};
    };

    EXPECT_EQ(Receive(PacketGCNewOfflineshop{SUBHEADER_GC_SHOP_OPEN_OWNER_NO_SHOP}), "show:true:true");
    EXPECT_TRUE(offlineShop.IsBuilding());
    offlineShop.AddTempItem({ItemPos(1), {100}});
    offlineShop.AddTempItem({ItemPos(2), {200}});
    offlineShop.AddTempItem({ItemPos(1), {300}}); // replaces the first item
    offlineShop.UpdateTempItem({ItemPos(3), {400}});
    EXPECT_EQ(offlineShop.GetTempItems().size(), 2u);
    EXPECT_EQ(offlineShop.GetTempItems()[1].PriceInfo.Gold, 300u);
    offlineShop.AddTempItem(offlineShop.GetTempItems()[0]); // a reference into the list itself
    EXPECT_EQ(offlineShop.GetTempItems()[1].PriceInfo.Gold, 200u);

    const PacketOfflineshopSubShopOpenOwner own{{.Name = "Herbs"}, {{.OwnerId = 1, .ItemId = 2}}};
    EXPECT_EQ(Receive(PacketGCNewOfflineshop{.SubHeader = SUBHEADER_GC_SHOP_OPEN_OWNER, .ShopOpenOwner = own}),
              "refresh:false show:true:false");
    EXPECT_EQ(offlineShop.GetMyShop().Shop.Name, "Herbs");
    EXPECT_THAT(offlineShop.GetTempItems(), IsEmpty());
    EXPECT_EQ(Receive(PacketGCNewOfflineshop{.SubHeader = SUBHEADER_GC_SHOP_REFRESH_OWNER, .ShopOpenOwner = own}),
              "refresh:true");
    const PacketOfflineshopSubShopOpen other{{.Name = "Blades"}};
    EXPECT_EQ(Receive(PacketGCNewOfflineshop{.SubHeader = SUBHEADER_GC_SHOP_OPEN, .ShopOpen = other}),
              "refresh:false show:false:false");
    EXPECT_EQ(offlineShop.GetMyShop().Shop.Name + offlineShop.GetShop().Shop.Name, "HerbsBlades");

    offlineShop.SetFilterResult(
        {{.OwnerId = 1, .ItemId = 2}, {.OwnerId = 1, .ItemId = 3}, {.OwnerId = 2, .ItemId = 2}});
    EXPECT_EQ(Receive(PacketGCNewOfflineshop{.SubHeader = SUBHEADER_GC_SHOP_BUY_ITEM_FROM_SEARCH,
                                             .BuyItemFromSearch = {{1, 3}}}),
              "results");
    EXPECT_EQ(offlineShop.GetShop().Items.size(), 2u);
    EXPECT_EQ(offlineShop.GetShop().Items[1].OwnerId, 2u);

    EXPECT_EQ(Receive(failure(25, false)), "error:Not now.");
    EXPECT_EQ(Receive(failure(40, false)), "");
    EXPECT_EQ(Receive(failure(40, true)), "close");
    EXPECT_EQ(Receive(PacketGCNewOfflineshop{.SubHeader = SUBHEADER_GC_INSERT_SHOP_ENTITY,
                                             .InsertShopEntity = {{60, "Herbs", 1, 900, 250, 7}}}),
              "CreateShop(60,Herbs)");
    EXPECT_EQ(Receive(PacketGCNewOfflineshop{.SubHeader = SUBHEADER_GC_REMOVE_SHOP_ENTITY, .RemoveShopEntity = 60}),
              "DestroyShop(60)");
}

TEST_F(TradePackets, CollectionPacketsUpdateBook)
{
    GameTables tables{
        {{"Collection", "Id,Name,RewardGoldAmount,RewardItemId\n7,HUNTER,2000,27002\n3,ANGLER,0,0\n"},
         {"CollectionItem", "Id,CollectionId,ItemId,ItemSocket0\n1,7,90021,0\n2,3,50014,0\n4,7,50014,8\n"},
         {"CollectionRewardBuff", "CollectionId,ApplyType,ApplyValue\n7,APPLY_MAX_SP,40\n"}}};
    GameCollection book;
    GameCollection::Create(book);
    book.OnCollectionProgress.Add(*this, [](const std::vector<PacketCollectionItem>& all) {
        RecordEvent(fmt::format("progress:{}", all.size()));
    });
    RecordOn(book.OnCollectionAdded, "added");
    RecordOn(book.OnCollectionCompleted, "completed");
    RecordOn(book.OnCollectionAddFail, "refused");
    const CollectionData& hunter = book.GetAllCollections().front();
    RecordOn(const_cast<CollectionData&>(hunter).OnCollectionUpdated, "hunter");
    const auto state = [&] {
        std::string all = fmt::format("{}{}", hunter.CollectedCount, hunter.IsCompleted ? "!" : "");
        for (const auto& item : hunter.ListItem)
            all += item.IsCollected ? " x" : " -";
        return all;
    };
    EXPECT_EQ(hunter.CollectionName, "HUNTER") << "the collections should have the order of the table";
    EXPECT_EQ(hunter.ListApply.at(0).ApplyValue, 40);
    EXPECT_EQ(book.GetCollectionItemById(4)->ItemSocket0, 8);
    EXPECT_EQ(book.GetCollectionDataByItemId(2)->Id, 3);

    QueuePacket(
        PacketGCCollection{.Type = EnumCollectionSubHeaders(99)}); // is ignored and doesn't block the next packet
    EXPECT_EQ(Receive(PacketGCCollection{.Type = COLLECTION_SUBHEADER_PROGRESS,
                                         .Collections = {{7, false, {4}}, {55, true, {1}}}}),
              "hunter progress:2");
    EXPECT_EQ(state(), "1 - x");
    EXPECT_EQ(Receive(PacketGCCollection{.Type = COLLECTION_SUBHEADER_ADDED, .CollectionId = 7, .ItemId = 2}),
              "added:7:2"); // this item belongs to another collection
    EXPECT_EQ(state(), "1 - x");
    EXPECT_EQ(Receive(PacketGCCollection{.Type = COLLECTION_SUBHEADER_COMPLETED, .CollectionId = 7}),
              "hunter completed:7");
    EXPECT_EQ(state(), "1! x x") << "completion should not change the count";
    EXPECT_EQ(Receive(PacketGCCollection{.Type = COLLECTION_SUBHEADER_ADD_FAIL, .Reason = 2}), "refused:2");
    book.Clear();
    EXPECT_EQ(state() + TakeEvents(), "0 - -");
}
