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

PacketGCShop ShopUpdate(uint8_t cell, uint32_t item) // cells count through all tabs
{
    return {.Subheader = SHOP_SUBHEADER_GC_UPDATE_ITEM, .ShopUpdateItem = {{cell, {.Vnum = item}}}};
}
}

TEST_F(TradePackets, ShopPacketsFillTabs)
{
    RecordOn(model.EventShopStart, "shop");
    RecordOn(model.EventShopRefresh, "refresh");
    RecordOn(model.EventShopError, "error");
    constexpr uint32_t SmithVid = 70;
    constexpr uint8_t LastCell = 39, CellInSecondTab = 45, CellBehindLastTab = 120; // room for 3 tabs of 40
    PacketShopTab weapons{.Name = "Weapons"}, rare{.Name = "Rare", .CoinType = SHOP_COIN_TYPE_SECONDARY_COIN};
    weapons.Items[LastCell] = {.Vnum = 19, .Price = 500, .Count = 2};
    EXPECT_EQ(Receive(PacketGCShop{.Subheader = SHOP_SUBHEADER_GC_START_EX,
                                   .ShopStartEx = {{.OwnerVID = SmithVid, .Tabs = {weapons, rare}}}}),
              "shop:70");
    EXPECT_EQ(shop.GetTabCount(), 2);
    EXPECT_EQ(shop.GetTab(1).Name, "Rare");
    EXPECT_EQ(shop.GetTab(1).CoinType, SHOP_COIN_TYPE_SECONDARY_COIN);
    EXPECT_EQ(shop.GetItemPrice(LastCell), 500u);
    EXPECT_EQ(shop.GetShopNpcVID(), SmithVid);

    EXPECT_EQ(Receive(ShopUpdate(CellInSecondTab, 29)), "refresh");
    EXPECT_EQ(shop.GetItemData(1, 5)->Vnum, 29u);
    EXPECT_THAT(log.Take(), IsEmpty());
    EXPECT_EQ(Receive(ShopUpdate(CellBehindLastTab, 39)), "refresh");
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr(
                                "Out of Index. tabIndex(3) must be less than 3. slotPos(0) must be less than 40")));
    EXPECT_EQ(shop.GetItemData(-1), nullptr);
    EXPECT_EQ(Receive(PacketGCShop{SHOP_SUBHEADER_GC_SOLDOUT}), "error:SOLDOUT");

    log.Take();
    constexpr int32_t BagCell = 3;
    shop.AddPrivateShopItemStock(INVENTORY, BagCell, 0, 100);
    EXPECT_EQ(
        Receive(PacketGCShop{.Subheader = SHOP_SUBHEADER_GC_START, .ShopStart = {{.VID = 71, .Items = weapons.Items}}}),
        "shop:71");
    EXPECT_EQ(shop.GetItemId(LastCell), 19u);
    EXPECT_EQ(shop.GetItemId(CellInSecondTab), 0u) << "items of the last shop should be gone";
    EXPECT_EQ(shop.GetPrivateShopItemPrice(INVENTORY, BagCell), 0u);
    shop.SetTabName(1, "none");
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("Out of Index. tabIndex(1) must be less than 1.")));
}

TEST_F(TradePackets, PrivateShopIsSentInWindowOrder)
{
    ScriptedServer server;
    game.Connect("127.0.0.1", server.Port());
    // Window and cell of the item, cell in the shop, price
    shop.AddPrivateShopItemStock(INVENTORY, 10, 7, 100);
    shop.AddPrivateShopItemStock(INVENTORY, 11, 1, 100);
    shop.AddPrivateShopItemStock(INVENTORY, 11, 2, 300); // replaces the entry above
    shop.AddPrivateShopItemStock(INVENTORY, 12, 5, 100);
    shop.AddPrivateShopItemStock(INVENTORY, 13, 0, 100);
    EXPECT_FALSE(shop.UpdatePrivateShopItemStockPrice(INVENTORY, 13, 0)); // price 0 removes it
    EXPECT_TRUE(shop.UpdatePrivateShopItemStockPrice(INVENTORY, 12, 900));
    shop.BuildPrivateShop("Ilveth's herbs");
    const auto request = NextRequest<PacketCGMyShop>(server.Client());
    EXPECT_EQ(request._name, "Ilveth's herbs");
    std::string items;
    for (const ShopItemTable& item : request._items)
        items += fmt::format("{}:{}:{} ", item.DisplayPos, item.Pos.Cell, item.Price);
    EXPECT_EQ(items, "2:11:300 5:12:900 7:10:100 ");
}

TEST_F(TradePackets, ExchangePacketsFillBothSides)
{
    constexpr uint32_t BrakkaVid = 9, HiddenVid = 8, Potion = 27001;
    constexpr bool IsMe = true;
    FakeEntity partner{BrakkaVid, "Brakka"};
    partner.Level = 40;
    world.Add(partner);
    player.SetName("Ilveth");
    RecordOn(model.EventExchangeStart, "start");
    RecordOn(model.EventExchangeItemAdd, "item");
    model.EventExchangeGoldAdd.Add(*this, [this](uint32_t, bool) { exchange.Clear(); });
    RecordOn(model.EventExchangeGoldAdd, "gold"); // still gets the amount
    RecordOn(model.EventExchangeAccept, "accept");
    model.EventExchangeEnd.Add(*this, [this] { RecordEvent(exchange.IsTrading() ? "end" : "already-ended"); });

    EXPECT_EQ(Receive(PacketGCExchange{.Subheader = EXCHANGE_SUBHEADER_GC_START, .Arg1 = BrakkaVid}), "start");
    EXPECT_EQ(exchange.Self.Name, "Ilveth");
    EXPECT_EQ(exchange.Target.Name, "Brakka");
    EXPECT_EQ(exchange.Target.Level, 40u);
    constexpr uint32_t Count = 0x105; // only the low byte counts
    EXPECT_EQ(Receive(PacketGCExchange{.Subheader = EXCHANGE_SUBHEADER_GC_ITEM_ADD,
                                       .Arg1 = Potion,
                                       .Arg2 = ItemPos(3),
                                       .Arg3 = Count,
                                       .Values = {1, 2, 3}}),
              "item:3:false");
    EXPECT_EQ(exchange.Target.GetItem(3)->ToGameItemData().Count, 5);
    EXPECT_EQ(exchange.Target.GetItem(3)->ItemSocket[2], 3u);
    EXPECT_EQ(exchange.Self.GetItem(3)->ItemId, 0u);
    constexpr int32_t NoSuchCell = 12; // changes nothing
    EXPECT_EQ(Receive(PacketGCExchange{EXCHANGE_SUBHEADER_GC_ITEM_ADD, IsMe, Potion, ItemPos(NoSuchCell), 1}),
              "item:12:true");
    EXPECT_EQ(Receive(PacketGCExchange{EXCHANGE_SUBHEADER_GC_ELK_ADD, IsMe, 1000}), "gold:1000:true");
    // Any Arg1 but 0 means accepted.
    EXPECT_EQ(Receive(PacketGCExchange{.Subheader = EXCHANGE_SUBHEADER_GC_ACCEPT, .Arg1 = 2}), "accept:true:false");
    EXPECT_EQ(Receive(PacketGCExchange{EXCHANGE_SUBHEADER_GC_END}), "end");
    EXPECT_FALSE(exchange.IsTrading());

    EXPECT_EQ(Receive(PacketGCExchange{.Subheader = EXCHANGE_SUBHEADER_GC_START, .Arg1 = HiddenVid}), "start");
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
    constexpr uint32_t Armour = 11200, UnknownItem = 99999; // takes one cell
    const auto store = [this](uint32_t item, int cell) {
        PacketGCSafeboxSet packet;
        packet.Vnum = item;
        packet.Cell = ItemPos(SAFEBOX, cell);
        packet.Sockets = {4, 5, 6};
        return Receive(packet);
    };
    EXPECT_EQ(store(Armour, 3), "got:3") << "items may arrive before the storage is opened";
    constexpr uint8_t Rows = 18;
    EXPECT_EQ(Receive(PacketGCSafeboxSize{Rows}), "open:18");
    EXPECT_EQ(safeBox.GetCurrentSafeBoxSize(), 108);
    EXPECT_EQ(store(Armour, 300), "got:44") << "only the low byte of the cell should count";
    EXPECT_EQ(safeBox.GetItemRuvekSocket(44, 1), 5u);
    EXPECT_EQ(safeBox.GetItemRuvekSocket(45, 1) + safeBox.GetItemFlags(300) + safeBox.GetItemAttribute(-1, 0).Type, 0u);
    log.Take();
    EXPECT_EQ(store(Armour, 108), "");
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("GameSafeBox.SetItemData(slotIndex=108) - Strange slot index")));
    EXPECT_EQ(safeBox.GetSlotItemId(43), 0u);
    EXPECT_EQ(safeBox.GetItemData(43), nullptr);
    EXPECT_EQ(Receive(PacketGCItemDel{44}), "lost:44");

    for (int cell = 0; cell < 30; ++cell)
        store(UnknownItem, cell);
    EXPECT_EQ(safeBox.GetEmptyInventory(1), 30);
    EXPECT_EQ(safeBox.GetEmptyInventory(2), 36) << "an item must not span two pages";
    Receive(PacketGCSafeboxSize{255});
    for (int cell = 0; cell < 252; ++cell) // 7 pages; a byte can't name all cells of the next one
        store(UnknownItem, cell);
    EXPECT_EQ(safeBox.GetEmptyInventory(1), -1) << "cells that no request can name should not be offered";

    Receive(PacketGCMallOpen{10});
    PacketGCMallSet bought;
    bought.Vnum = Armour;
    bought.Cell = ItemPos(MALL, 9);
    EXPECT_EQ(Receive(bought), "bought:9");
    EXPECT_EQ(safeBox.GetMallItemData(9)->Vnum, Armour);
}

TEST_F(TradePackets, PacketsUpdateOfflineShopWindows)
{
    GameTables tables{{{"LocaleGame", "name,en\nGAME_SHOP_CANNOT_DO_NOW,Not now.\n"}}};
    tables.Use();
    RecordOn(model.EventOfflineShopRefresh, "refresh");
    RecordOn(model.EventShowOfflineShop, "show");
    RecordOn(model.EventCloseOfflineShop, "close");
    RecordOn(model.EventRefreshFilterResultOfflineShop, "results");
    RecordOn(screens.EventErrorMessage, "error");

    // "show" tells whether the shop is the player's own, and whether the player has none yet.
    EXPECT_EQ(Receive(PacketGCNewOfflineshop{SUBHEADER_GC_SHOP_OPEN_OWNER_NO_SHOP}), "show:true:true");
    EXPECT_TRUE(offlineShop.IsBuilding());
    // Cell in the bag and price
    offlineShop.AddTempItem({ItemPos(1), {100}});
    offlineShop.AddTempItem({ItemPos(2), {200}});
    offlineShop.AddTempItem({ItemPos(1), {300}}); // replaces the first item
    offlineShop.UpdateTempItem({ItemPos(3), {400}});
    EXPECT_EQ(offlineShop.GetTempItems().size(), 2u);
    EXPECT_EQ(offlineShop.GetTempItems()[1].PriceInfo.Gold, 300u);
    offlineShop.AddTempItem(offlineShop.GetTempItems()[0]); // a reference into the list itself
    EXPECT_EQ(offlineShop.GetTempItems()[1].PriceInfo.Gold, 200u);

    // "refresh" tells whether the own shop is open. Only SHOP_OPEN_OWNER raises it before it has set that.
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
    EXPECT_EQ(offlineShop.GetMyShop().Shop.Name, "Herbs");
    EXPECT_EQ(offlineShop.GetShop().Shop.Name, "Blades");

    offlineShop.SetFilterResult(
        {{.OwnerId = 1, .ItemId = 2}, {.OwnerId = 1, .ItemId = 3}, {.OwnerId = 2, .ItemId = 2}});
    EXPECT_EQ(Receive(PacketGCNewOfflineshop{.SubHeader = SUBHEADER_GC_SHOP_BUY_ITEM_FROM_SEARCH,
                                             .BuyItemFromSearch = {{.OwnerId = 1, .ItemId = 3}}}),
              "results");
    EXPECT_EQ(offlineShop.GetShop().Items.size(), 2u);
    EXPECT_EQ(offlineShop.GetShop().Items[1].OwnerId, 2u);

    constexpr auto UnknownError = EnumOfflineShopError(40); // has no text
    const auto fail = [this](EnumOfflineShopError error, bool isClose) {
        return Receive(PacketGCNewOfflineshop{.SubHeader = SUBHEADER_GC_SHOP_ERROR, .ShopError = {{error, isClose}}});
    };
    EXPECT_EQ(fail(ERROR_CANNOT_DO_NOW, false), "error:Not now.");
    EXPECT_EQ(fail(UnknownError, false), "");
    EXPECT_EQ(fail(UnknownError, true), "close");
}

TEST_F(TradePackets, PacketsCreateAndRemoveOfflineShops)
{
    FakeMap map;
    EXPECT_EQ(Receive(PacketGCNewOfflineshop{.SubHeader = SUBHEADER_GC_INSERT_SHOP_ENTITY,
                                             .InsertShopEntity = {{.VID = 60, .Name = "Herbs"}}}),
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
    constexpr uint32_t Hunter = 7, UnknownCollection = 55;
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
    const auto state = [&] { // "1 - x": one item is collected, it is the second; "!" = completed
        std::string text = fmt::format("{}{}", hunter.CollectedCount, hunter.IsCompleted ? "!" : "");
        for (const auto& item : hunter.ListItem)
            text += item.IsCollected ? " x" : " -";
        return text;
    };
    EXPECT_EQ(hunter.CollectionName, "HUNTER") << "the collections should have the order of the table";
    EXPECT_EQ(hunter.ListApply.at(0).ApplyValue, 40);
    EXPECT_EQ(book.GetCollectionItemById(4)->ItemSocket0, 8);
    EXPECT_EQ(book.GetCollectionDataByItemId(2)->Id, 3);

    QueuePacket(
        PacketGCCollection{.Type = EnumCollectionSubHeaders(99)}); // is ignored and doesn't block the next packet
    EXPECT_EQ(Receive(PacketGCCollection{.Type = COLLECTION_SUBHEADER_PROGRESS,
                                         .Collections = {{.CollectionId = Hunter, .Items = {4}},
                                                         {.CollectionId = UnknownCollection, .Items = {1}}}}),
              "hunter progress:2");
    EXPECT_EQ(state(), "1 - x");
    EXPECT_EQ(Receive(PacketGCCollection{.Type = COLLECTION_SUBHEADER_ADDED, .CollectionId = Hunter, .ItemId = 2}),
              "added:7:2"); // this item belongs to another collection
    EXPECT_EQ(state(), "1 - x");
    EXPECT_EQ(Receive(PacketGCCollection{.Type = COLLECTION_SUBHEADER_COMPLETED, .CollectionId = Hunter}),
              "hunter completed:7");
    EXPECT_EQ(state(), "1! x x") << "completion should not change the count";
    EXPECT_EQ(Receive(PacketGCCollection{.Type = COLLECTION_SUBHEADER_ADD_FAIL, .Reason = 2}), "refused:2");
    book.Clear();
    EXPECT_EQ(state() + TakeEvents(), "0 - -");
}
