#include "ServerSessionTest.h"
#include "model/GameCollection.h"
#include "model/GameMail.h"
#include "server/Console.h"

using namespace GameMain;
using namespace GameMain::Testing;
using DevServer::RunCommand;

// Items from mails, collections and the server's console. Arven starts with 50 red potions, 50 blue ones and 250'000
// gold.
namespace
{
using ServerGifts = ServerSessionTest;
}

TEST_F(ServerGifts, MailGivesItsRewardsOnce)
{
    constexpr uint32_t BluePotion = 27004;
    const GameMail& mails = GameMail::Instance();
    EXPECT_EQ(mails.GetMail(1).Title, "MAIL_WAGES");
    EXPECT_EQ(mails.GetUntakenRewardsCount(), 3);
    GameRequests::SendCommand("/system_mails p 1");
    GameRequests::SendCommand("/system_mails p 1");
    WaitForReplies();
    EXPECT_EQ(player.GetItemCountById(BluePotion), 55u); // with the 5 from the mail
    EXPECT_EQ(mails.GetUntakenRewardsCount(), 2);
}

TEST_F(ServerGifts, FullMailboxArrivesWhole)
{
    constexpr int Count = 300;
    DevServer::Account& account = *server.GameWorld.FindAccount("corvane");
    for (int i = 0; i < Count; ++i)
        account.AddMail({.Message = std::string(200, 'a')});
    account.mails[0].ExpirtTime = 1;
    connection->mailbox.DropOldMails(); // sends all others
    WaitForReplies();
    EXPECT_EQ(GameMail::Instance().Mails().size(), account.mails.size());
}

TEST_F(ServerGifts, CollectionsAcceptMissingItems)
{
    constexpr uint32_t Hunter = 1; // the collection with these three items
    constexpr uint32_t Items[] = {90021, 90022, 50014}, OtherItem = 27001;
    GameCollection& collections = GameCollection::Instance();
    collections.OnCollectionAddFail.Add(*this, [](uint8_t) { RecordEvent("refused"); });
    for (const uint32_t item : Items)
        connection->inventory.Put(item);
    WaitForReplies();
    const auto addItem = [&](uint32_t item) {
        game.SendCollectionAddPacket(Hunter, uint16_t(player.GetItemById(item).first));
        return WaitForReplies();
    };
    EXPECT_EQ(addItem(OtherItem), "refused");
    addItem(Items[0]);
    addItem(Items[1]);
    EXPECT_EQ(collections.GetCollectionById(Hunter)->CollectedCount, 2);
    addItem(Items[2]);
    EXPECT_TRUE(collections.GetCollectionById(Hunter)->IsCompleted);
    EXPECT_EQ(player.GetGoldAmount(), 252'000);            // with the collection's reward
    EXPECT_EQ(player.GetStatus(POINT_ATTBONUS_ANIMAL), 3); // the bonus of the complete collection
}

TEST_F(ServerGifts, ConsoleChangesPlayer)
{
    constexpr uint32_t RedPotion = 27001, BluePotion = 27004, Jewel = 28430;
    EXPECT_THAT(RunCommand(server, "help"), testing::HasSubstr("\ngive ITEM [COUNT"));
    EXPECT_EQ(RunCommand(server, "who"), fmt::format("{} Arven\n", hero.VID));
    for (const char* command : {"give 27001 5", "point GOLD 7", "skill 5 12", "mail Come home", "say Good evening",
                                "send PacketGCItemSet Cell={WindowType=INVENTORY Cell=90} Vnum=27002 Count=3",
                                "as Arven take 27004 49", "give 14 1 28430 1 0 STR 12 MAX_HP 500"})
        EXPECT_EQ(RunCommand(server, command), "") << command;
    EXPECT_THAT(WaitForReplies(), testing::EndsWith("info:Good evening"));
    EXPECT_EQ(player.GetItemCountById(RedPotion), 55u);
    EXPECT_EQ(player.GetItemCountById(BluePotion), 1u);
    EXPECT_EQ(player.GetItemCount(90), 3u);
    EXPECT_EQ(player.GetGoldAmount(), 7);
    EXPECT_EQ(GameMail::Instance().Mails().size(), 5u); // Arven had four before

    const auto items = player.GetItems();
    const auto sword = std::ranges::find_if(items, [](const GameItemData& item) { return item.Sockets[0] == Jewel; });
    ASSERT_NE(sword, items.end());
    EXPECT_EQ(sword->Attr[1], (PlayerItemAttribute{APPLY_MAX_HP, 500}));
}

TEST_F(ServerGifts, ConsoleReportsErrors)
{
    const std::pair<const char*, const char*> rows[] = {
        {"give", "Something is missing\n"},
        {"give 5", "There is no item 5\n"},
        {"give many", "many is no such number\n"},
        {"give 14 1 0 0 0 LUCK 1", "There is no bonus LUCK\n"},
        {"point LUCK 1", "There is no point LUCK\n"},
        {"dance", "There is no command dance, see help\n"},
        {"as Nobody cut", "No such player is in the game\n"},
        {"send PacketGCDead Who=7", "Not all of {\"Who\":7} belongs to it\n"}};
    for (const auto& [command, error] : rows)
        EXPECT_EQ(RunCommand(server, command), error);
}
