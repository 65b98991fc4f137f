#include "ServerSessionTest.h"
#include "model/GameQuest.h"
#include "model/QuestManager.h"

using namespace GameMain;
using namespace GameMain::Testing;

// Quests and their dialogs. A dialog is recorded as "dialog:VID" with the NPC, or 0 if the quest's button has opened
// it; a quest script without a window as "script".
namespace
{
constexpr uint32_t RedPotion = 27001, CaptainRace = 9006;
constexpr uint8_t NextPage = 254; // the answer to a page without choices

struct ServerQuests : ServerSessionTest
{
    ServerQuests()
    {
        screens.EventOpenQuestWindow.Add(*this, [](EnumQuestSkin skin, int32_t, uint32_t vid) {
            RecordEvent(skin == QUEST_SKIN_NOWINDOW ? "script" : fmt::format("dialog:{}", vid));
        });
        Object::Create("Quests")->Add<QuestManager>();
    }
    ~ServerQuests() override { DestroyNow(QuestManager::Instance().Host()); }
    const GameQuest& quests = GameQuest::Instance();
};
}

TEST_F(ServerQuests, QuestEndsWithLastPage)
{
    constexpr uint8_t Continue = 0, Later = 1; // answers
    constexpr int32_t ForgeQuest = 1;
    constexpr uint32_t Scroll = 25040, Pelt = 90021;
    ASSERT_EQ(quests.GetQuestCount(), 2u);
    EXPECT_EQ(quests.GetQuestData(0).Title, "<{FORGE_TITLE}>");
    EXPECT_EQ(quests.GetQuestData(0).CounterValue, 3);

    game.SendScriptButtonPacket(ForgeQuest);
    game.SendScriptAnswerPacket(Later);
    game.SendScriptAnswerPacket(Continue); // no dialog is open
    EXPECT_EQ(WaitForReplies(), "dialog:0");
    game.SendScriptButtonPacket(ForgeQuest);
    game.SendScriptAnswerPacket(Continue);
    EXPECT_EQ(WaitForReplies(), "dialog:0 dialog:0") << "the quest should need the pelts";
    connection->inventory.Put(Pelt, 3);
    WaitForReplies();
    game.SendScriptAnswerPacket(Continue);
    EXPECT_THAT(WaitForReplies(), testing::EndsWith("dialog:0 script")) << "the last page should remove the button";
    // The quest gives a scroll and 500 gold; the player already had 3 and 250,000.
    EXPECT_EQ(player.GetItemCountById(Scroll), 4u);
    EXPECT_EQ(player.GetGoldAmount(), 250'500);
    EXPECT_FALSE(quests.IsQuest(ForgeQuest));
}

TEST_F(ServerQuests, PlayerSelectsReward)
{
    constexpr int32_t RewardQuest = 2;
    constexpr uint32_t Chest = 50010;
    game.SendScriptButtonPacket(RewardQuest);
    game.SendScriptEventRewardSelectPacket(1); // the first one
    WaitForReplies();
    EXPECT_EQ(player.GetItemCountById(Chest), 2u); // the player already had one
    EXPECT_EQ(player.GetItemCountById(RedPotion), 45u) << "the reward should cost five potions";
}

TEST_F(ServerQuests, NpcsTalkInDialogs)
{
    constexpr uint8_t EnterName = 2;
    const uint32_t captain = NpcVid(CaptainRace);
    game.SendOnClickPacket(captain);
    game.SendScriptAnswerPacket(EnterName);
    game.SendQuestInputStringPacket("Arven");
    game.SendScriptAnswerPacket(NextPage);
    EXPECT_EQ(WaitForReplies(), fmt::format("dialog:{0} dialog:{0} dialog:{0} script", captain));
}

TEST_F(ServerQuests, QuestStartsWithItsNpc)
{
    constexpr int32_t Watchword = 3;
    constexpr int32_t WatchwordInList = Watchword | INT32_MIN; // as the quest list sends it
    constexpr uint8_t EnterName = 2, Wolf = 0, Raven = 1;      // answers
    const uint32_t captain = NpcVid(CaptainRace);
    game.SendScriptButtonPacket(WatchwordInList);
    EXPECT_EQ(WaitForReplies(), "") << "the quest hasn't been given yet";

    game.SendOnClickPacket(captain);
    game.SendScriptAnswerPacket(EnterName);
    game.SendQuestInputStringPacket("Arven");
    WaitForReplies();
    EXPECT_TRUE(quests.IsQuest(Watchword));
    game.SendScriptAnswerPacket(NextPage);
    game.SendScriptButtonPacket(WatchwordInList);
    EXPECT_EQ(WaitForReplies(), "dialog:0") << "the dialog should show the watchword";

    for (const uint8_t answer : {Wolf, Raven}) // the second one is right
    {
        EXPECT_TRUE(quests.IsQuest(Watchword));
        game.SendOnClickPacket(captain);
        game.SendScriptAnswerPacket(answer);
        EXPECT_THAT(WaitForReplies(), testing::HasSubstr(fmt::format("dialog:{}", captain)));
    }
    EXPECT_FALSE(quests.IsQuest(Watchword));
    EXPECT_EQ(player.GetItemCountById(RedPotion), 70u); // 20 are the reward
    game.SendScriptButtonPacket(WatchwordInList);
    EXPECT_EQ(WaitForReplies(), "");
}
