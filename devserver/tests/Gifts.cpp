#include "core/GameTypes.h"
#include "net/packets/CGTradeAndCommunity.h"
#include "net/packets/GCQuest.h"
#include "testing/Fakes.h"
#include "testing/TableTest.h"

using namespace DevServer;
using namespace DevServer::Testing;
using namespace Platform::Testing;

namespace
{
constexpr uint32_t RedPotion = 27001, LargePotion = 27002, Stone = 28030, Wreath = 45002, Sword = 40101;

// Rewards of mails, collections and quests, and the reasons why players don't get them.
struct Gifts : TableTest
{
    Gifts() { StartServer(); }
    void StartServer()
    {
        server.emplace(World::Read(
            R"({"accounts": [{"name": "a", "empire": "EMPIRE_A", "characters": [{"name": "Arven", "level": 9, "gold": 500}],
            "mails": [{"Title": "Wages", "Rewards": [{"Vnum": 27001, "Count": 5}]}]}],
            "quests": [{"Index": 2, "Pages": [{"Script": "[SELECT_REWARD]", "Rewards": [
                {"ItemId": 45002, "Count": 1, "RequiredGold": 100, "LimitType": "REWARD_LIMIT_TYPE_COUNT", "Limit": 1},
                {"ItemId": 40101, "Count": 1, "LimitType": "REWARD_LIMIT_TYPE_TIME", "Limit": 7200}]}]}]})"));
    }
    static int32_t CountIn(const TestPlayer& player, uint32_t vnum) // in the bag
    {
        return player.connection->inventory.ContainerOf(INVENTORY)->Count(vnum);
    }
    static void FillBag(const TestPlayer& player)
    {
        while (player.connection->inventory.Put(Stone))
        {
        }
    }
    static std::vector<QuestRewardItem> OpenRewards(TestPlayer& player) // returns the choice of rewards
    {
        player.Send(PacketCGScriptButton{2});
        return player.WaitFor<PacketGCScriptBinary>().QuestRewardItems;
    }
    const TemporaryFolder folder;
    const std::string file = folder / "characters";
    CapturedLog log;
};
}

TEST_F(Gifts, MailKeepsRewardWhileBagIsFull)
{
    TestPlayer arven(*server, "a");
    const auto takeReward = [&](const char* answer = "") { // returns whether it is taken then
        arven.Say("/system_mails p 1");
        if (*answer) arven.WaitForLine(answer);
        return arven
            .WaitFor<PacketGCMail>(
                [](const auto& packet) { return packet.Mails.size() == 1 && packet.Mails[0].IsRead; })
            .Mails[0]
            .IsTaken;
    };
    FillBag(arven);
    EXPECT_FALSE(takeReward(NoRoom));
    EXPECT_EQ(CountIn(arven, RedPotion), 0);
    EXPECT_TRUE(server->GameWorld.ground.empty());
    arven.connection->inventory.Take(Stone, 1);
    EXPECT_TRUE(takeReward());
    EXPECT_EQ(CountIn(arven, RedPotion), 5);
    takeReward();
    EXPECT_EQ(CountIn(arven, RedPotion), 5) << "a mail gives its reward once";
}

TEST_F(Gifts, FullBagBlocksLastItemOfCollection)
{
    constexpr uint32_t Hunter = 1, Hide = 90021, Pelt = 90022, Mane = 50014;
    TestPlayer arven(*server, "a");
    const auto handIn = [&](uint32_t vnum) {
        for (const auto& [cell, item] : arven.connection->inventory.ContainerOf(INVENTORY)->Items)
            if (item.Vnum == vnum) return void(arven.Send(PacketCGCollectionAdd{Hunter, uint16_t(cell)}));
    };
    for (const uint32_t vnum : {Hide, Pelt, Mane})
        arven.connection->inventory.Put(vnum, 2); // two, so that handing in one frees no cell
    FillBag(arven);
    for (const uint32_t vnum : {Hide, Pelt, Mane})
        handIn(vnum);
    arven.WaitForLine(NoRoom);
    EXPECT_EQ(CountIn(arven, Mane), 2);
    arven.connection->inventory.Take(Stone, 1);
    handIn(Mane);
    arven.WaitFor<PacketGCCollection>([](const auto& packet) { return packet.Type == COLLECTION_SUBHEADER_COMPLETED; });
    EXPECT_EQ(CountIn(arven, LargePotion), 1); // the collection's reward
    EXPECT_TRUE(server->GameWorld.ground.empty());
}

TEST_F(Gifts, UnknownCollectionGetsNoRecord)
{
    constexpr uint32_t Unknown = 999'999;
    TestPlayer arven(*server, "a");
    arven.Send(PacketCGCollectionAdd{Unknown, 0});
    arven.WaitFor<PacketGCCollection>([](const auto& reply) { return reply.Type == COLLECTION_SUBHEADER_ADD_FAIL; });
    EXPECT_TRUE(arven.connection->CurrentCharacter()->collections.empty());
}

// The wreath can be chosen once, the sword only two hours after the world's first start.
TEST_F(Gifts, RewardOfferObeysCountAndTimeLimits)
{
    server->LoadAndAutosave(file);
    {
        TestPlayer arven(*server, "a");
        EXPECT_EQ(OpenRewards(arven).at(0).Limit, 1);
        arven.Send(PacketCGQuestRewardSelect{1}); // the first reward, the wreath
        EXPECT_TRUE(FramesUntil([&] { return CountIn(arven, Wreath) == 1; }));
        OpenRewards(arven);
        arven.Send(PacketCGQuestRewardSelect{2});
        arven.WaitForLine("SAY_NOT_NOW");
    }
    Platform::Clock::Skip(3600);
    StartServer();
    server->LoadAndAutosave(file);
    TestPlayer arven(*server, "a");
    const auto offers = OpenRewards(arven);
    EXPECT_EQ(offers.at(0).Limit, 0) << "the limit outlasts a restart";
    EXPECT_NEAR(offers.at(1).Limit, 3600, 30);
    Platform::Clock::Skip(3600);
    OpenRewards(arven);
    arven.Send(PacketCGQuestRewardSelect{2});
    EXPECT_TRUE(FramesUntil([&] { return CountIn(arven, Sword) == 1; }));
}

TEST_F(Gifts, LoginRemovesUnknownItemAndTellsPlayer)
{
    constexpr uint32_t UnknownVnum = 999'999;
    Character& character = server->GameWorld.accounts[0].characters[0];
    character.hasPlayed = true;
    character.items.Items[Equipment_Weapon] = {.Vnum = UnknownVnum, .Count = 1};
    TestPlayer arven(*server, "a");
    arven.WaitForLine("<{SAY_ITEM_UNKNOWN}{999999}>");
    EXPECT_EQ(arven.connection->inventory.CountOwned(UnknownVnum), 0u);
    EXPECT_EQ(log.Take().size(), 1u);
}

TEST_F(Gifts, WornSwordStaysOnWhenMovedToItsOwnSlot)
{
    constexpr uint32_t RecruitsSword = 10;
    const ItemPos hand(INVENTORY, Equipment_Weapon);
    TestPlayer arven(*server, "a");
    arven.connection->inventory.Put(hand, MakeItem(RecruitsSword, 1));
    arven.Send(PacketCGItemMove{hand, hand, 1});
    arven.Say("/nothing");
    arven.WaitForLine("SAY_UNKNOWN_COMMAND"); // now the server has handled the move, too
    EXPECT_TRUE(arven.connection->inventory.ItemAt(hand));
}
