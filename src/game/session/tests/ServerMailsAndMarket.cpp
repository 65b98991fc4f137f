#include "ServerSessionTest.h"
#include "model/GameCollection.h"
#include "model/GameMail.h"
#include "model/GameOfflineShop.h"
#include "server/Console.h"

using namespace GameMain;
using namespace GameMain::Testing;
using DevServer::RunCommand;

using PlayedBooks = ServerSessionTest;

TEST_F(PlayedBooks, MailsBringItems)
{
    const GameMail& mails = GameMail::Instance();
    EXPECT_EQ(mails.GetMail(1).Title, "MAIL_WAGES");
    EXPECT_EQ(mails.GetUntakenRewardsCount(), 3);
    for (int times = 0; times < 2; ++times)
        game.SendChatPacket("/system_mails p 1", CHAT_TYPE_TALKING);
    WaitForReplies();
    EXPECT_EQ(player.GetItemCountById(27004), 55u);
    EXPECT_EQ(mails.GetUntakenRewardsCount(), 2);
}

TEST_F(PlayedBooks, CollectionsAcceptMissingItems)
{
    GameCollection& collections = GameCollection::Instance();
    collections.OnCollectionAddFail.Add(*this, [](uint8_t) { RecordEvent("fail"); });
    constexpr uint32_t Hunter = 1;
    for (const uint32_t item : {90021, 90022, 50014})
        connection->Give(item);
    WaitForReplies();
    const auto handIn = [&](uint32_t item) {
        game.SendCollectionAddPacket(Hunter, uint16_t(player.GetItemById(item).first));
    };
    handIn(27001);
    EXPECT_EQ(WaitForReplies(), "fail");
    handIn(90021);
    handIn(90022);
    WaitForReplies();
    EXPECT_EQ(collections.GetCollectionById(Hunter)->CollectedCount, 2);
    handIn(50014);
    WaitForReplies();
    EXPECT_TRUE(collections.GetCollectionById(Hunter)->IsCompleted);
    EXPECT_EQ(player.GetGoldAmount(), 252'000);
    EXPECT_EQ(player.GetStatus(POINT_ATTBONUS_ANIMAL), 3);
}

TEST_F(PlayedBooks, OfflineShopsSellForTheirOwners)
{
    constexpr uint32_t Brakka = 502;
    const GameOfflineShop& shops = GameOfflineShop::Instance();
    server.Data.offlineShops = {{Brakka, server.Data.offlineShops.at(Brakka)}};
    server.Data.offlineShops.at(Brakka).Items.resize(2);
    server.Data.RefreshViews(); // or the other shops would vanish during the test
    screens.EventErrorMessage.Add(*this, [](const std::string&) { RecordEvent("refused"); });
    game.SendOfflineShopClick(server.Data.offlineShops.at(Brakka).Vid());
    WaitForReplies();
    EXPECT_EQ(shops.GetShop().Items.size(), 2u);
    game.SendOfflineShopBuyItem(Brakka, 1, 1400, 28030, false);
    game.SendOfflineShopBuyItem(Brakka, 2, 9'000'000, 20, false);
    EXPECT_EQ(WaitForReplies(), "refused refused");
    game.SendOfflineShopBuyItem(Brakka, 1, 1500, 28030, false);
    WaitForReplies();
    EXPECT_EQ(shops.GetShop().Items.size(), 1u);
    EXPECT_EQ(player.GetItemCountById(28030), 2u);

    const auto found = [&](DevServer::OfflineshopFilterInfo filter) {
        game.SendOfflineFilterRequest(filter);
        WaitForReplies();
        return shops.GetShop().Items.size();
    };
    EXPECT_EQ(found({}), 1u);
    EXPECT_EQ(found({.Name = "RAVENW", .WearableFlag = WEARABLE_WEAPON}), 1u);
    EXPECT_EQ(found({.Name = "nothing is called so"}), 0u);
    EXPECT_EQ(found({.LevelStart = 90, .LevelEnd = 99}), 0u);
    EXPECT_EQ(found({.WearableFlag = WEARABLE_BODY}), 0u);
    EXPECT_EQ(found({.Attributes = {{{APPLY_CRITICAL_PCT, 1}}}}), 0u);
    connection->SetPoint(POINT_GOLD, 9'000'000);
    game.SendOfflineShopBuyItem(Brakka, 2, 9'000'000, 20, false);
    EXPECT_THAT(WaitForReplies(),
                testing::HasSubstr(fmt::format("DestroyShop({})", server.Data.offlineShops.at(Brakka).Vid())))
        << "an empty shop should vanish";

    game.SendOfflineShopClickOwner();
    WaitForReplies();
    EXPECT_TRUE(shops.IsBuilding());
    game.SendOfflineShopCreate({.Duration = 1440, .Name = "Arven's"}, {{ItemPos(0), {700}}, {ItemPos(1), {800}}});
    WaitForReplies();
    ASSERT_EQ(shops.GetMyShop().Items.size(), 2u);
    game.SendOfflineShopRemoveItem(shops.GetMyShop().Items[0].ItemId);
    game.SendOfflineShopSafeboxOpen();
    WaitForReplies();
    ASSERT_EQ(shops.GetSafebox().Items.size(), 1u);
    game.SendOfflineShopTakeItem(shops.GetSafebox().Items[0].Id);
    WaitForReplies();
    EXPECT_EQ(player.GetItemCountById(27001), 50u);
}

TEST_F(PlayedBooks, ConsoleRunsCommandsAndReportsErrors)
{
    EXPECT_THAT(RunCommand(server, "help"), testing::HasSubstr("\ngive ITEM [COUNT"));
    EXPECT_EQ(RunCommand(server, "who"), fmt::format("{} Arven\n", hero.VID));
    for (const char* line : {"give 27001 5", "point GOLD 7", "skill 5 12", "mail Come home", "say Good evening",
                             "send PacketGCItemSet Cell={WindowType=INVENTORY Cell=90} Vnum=27002 Count=3",
                             "as Arven take 27004 49", "give 14 1 28430 1 0 STR 12 MAX_HP 500"})
        EXPECT_EQ(RunCommand(server, line), "") << line;
    EXPECT_THAT(WaitForReplies(), testing::EndsWith("info:Good evening"));
    EXPECT_EQ(player.GetItemCountById(27001), 55u);
    EXPECT_EQ(player.GetItemCountById(27004), 1u);
    EXPECT_EQ(player.GetItemCount(90), 3u);
    const auto items = player.GetItems();
    const auto jewel = std::ranges::find_if(items, [](const GameItemData& item) { return item.Sockets[0] == 28430; });
    ASSERT_NE(jewel, items.end());
    EXPECT_EQ(jewel->Attr[1], (PlayerItemAttribute{APPLY_MAX_HP, 500}));
    EXPECT_EQ(player.GetGoldAmount(), 7);
    EXPECT_EQ(GameMail::Instance().Mails().size(), 5u);

    const std::pair<const char*, const char*> wrong[] = {
        {"give", "Something is missing\n"},
        {"give 5", "There is no item 5\n"},
        {"give many", "many is no such number\n"},
        {"give 14 1 0 0 0 LUCK 1", "There is no bonus LUCK\n"},
        {"point LUCK 1", "There is no point LUCK\n"},
        {"dance", "There is no command dance, see help\n"},
        {"as Nobody cut", "No such player is in the game\n"},
        {"send PacketGCDead Who=7", "Not all of {\"Who\":7} belongs to it\n"}};
    for (const auto& [line, answer] : wrong)
        EXPECT_EQ(RunCommand(server, line), answer);
}
