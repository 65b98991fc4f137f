#include "ServerSessionTest.h"
#include "model/GameChat.h"
#include "model/GameQuest.h"
#include "model/QuestManager.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct PlayedQuests : ServerSessionTest
{
    PlayedQuests()
    {
        screens.EventOpenQuestWindow.Add(*this, [](EnumQuestSkin skin, int32_t, uint32_t vid) {
            RecordEvent(fmt::format("dialog:{}:{}", skin, vid));
        });
        Object::Create("Quests")->Add<QuestManager>();
    }
    ~PlayedQuests() override { DestroyNow(QuestManager::Instance().Host()); }
};
}

TEST_F(PlayedQuests, QuestEndsWithLastPage)
{
    constexpr uint32_t Scroll = 25040, Pelt = 90021;
    const GameQuest& quests = GameQuest::Instance();
    ASSERT_EQ(quests.GetQuestCount(), 2u);
    EXPECT_EQ(quests.GetQuestData(0).Title, "<{FORGE_TITLE}>");
    EXPECT_EQ(quests.GetQuestData(0).CounterValue, 3);

    game.SendScriptButtonPacket(1);
    game.SendScriptAnswerPacket(1); // "later"
    game.SendScriptAnswerPacket(0); // no dialog is open
    EXPECT_EQ(WaitForReplies(), "dialog:1:0");
    game.SendScriptButtonPacket(1);
    game.SendScriptAnswerPacket(0);
    EXPECT_EQ(WaitForReplies(), "dialog:1:0 dialog:1:0") << "the quest should need the pelts";
    connection->Give(Pelt, 3);
    WaitForReplies();
    game.SendScriptAnswerPacket(0);
    EXPECT_THAT(WaitForReplies(), testing::EndsWith("dialog:1:0 dialog:0:0"))
        << "the last page should remove the button";
    EXPECT_EQ(player.GetItemCountById(Scroll), 4u);
    EXPECT_EQ(player.GetGoldAmount(), 250'500);
    EXPECT_FALSE(quests.IsQuest(1));

    game.SendScriptButtonPacket(2);
    game.SendScriptEventRewardSelectPacket(1);
    WaitForReplies();
    EXPECT_EQ(player.GetItemCountById(50010), 2u);
    EXPECT_EQ(player.GetItemCountById(27001), 45u);
}

TEST_F(PlayedQuests, PeopleTalkInDialogs)
{
    const uint32_t Captain = Person(9006);
    game.SendOnClickPacket(Captain);
    game.SendScriptAnswerPacket(2);
    game.SendQuestInputStringPacket("Arven");
    game.SendScriptAnswerPacket(254);
    EXPECT_EQ(WaitForReplies(), fmt::format("dialog:1:{0} dialog:1:{0} dialog:1:{0} dialog:0:0", Captain));
}

TEST_F(PlayedQuests, QuestStartsWithItsNpc)
{
    constexpr int32_t Watchword = 3, Listed = Watchword | INT32_MIN;
    constexpr uint32_t Potion = 27001;
    const uint32_t Captain = Person(9006);
    const GameQuest& quests = GameQuest::Instance();
    game.SendScriptButtonPacket(Listed);
    EXPECT_EQ(WaitForReplies(), "") << "the quest hasn't been given yet";
    game.SendOnClickPacket(Captain);
    game.SendScriptAnswerPacket(2);
    game.SendQuestInputStringPacket("Arven");
    WaitForReplies();
    EXPECT_TRUE(quests.IsQuest(Watchword));
    game.SendScriptAnswerPacket(254);
    game.SendScriptButtonPacket(Listed);
    EXPECT_EQ(WaitForReplies(), "dialog:1:0") << "the dialog should show the watchword";
    for (const uint8_t answer : {0, 1}) // wolf, raven
    {
        EXPECT_TRUE(quests.IsQuest(Watchword));
        game.SendOnClickPacket(Captain);
        game.SendScriptAnswerPacket(answer);
        EXPECT_THAT(WaitForReplies(), testing::HasSubstr(fmt::format("dialog:1:{}", Captain)));
    }
    EXPECT_FALSE(quests.IsQuest(Watchword));
    EXPECT_EQ(player.GetItemCountById(Potion), 70u);
    game.SendScriptButtonPacket(Listed);
    EXPECT_EQ(WaitForReplies(), "");
}

TEST_F(PlayedQuests, ChatReachesPeopleAndCommandsReachServer)
{
    hero.AnswerIsPC = true;
    RecordOn(model.EventServerCommand, "command");
    game.SendChatPacket("Good morning", CHAT_TYPE_TALKING);
    EXPECT_EQ(WaitForReplies(), "Hero.ChatMessage(Good morning)");
    game.SendWhisperPacket("Nobody", "Are you there?");
    WaitForReplies();
    EXPECT_EQ(GameChat::Instance().GetWhisperList().size(), 1u);

    connection->Playing()->skills[1] = {0, 5}; // at a higher level, only a book would raise it
    const int32_t strength = player.GetStatus(POINT_ST);
    for (const char* line : {"/stat st", "/stat st", "/stat- dx", "/skillup 1", "/skillup 999"})
        game.SendChatPacket(line, CHAT_TYPE_COMMAND);
    WaitForReplies();
    EXPECT_EQ(player.GetStatus(POINT_ST), strength + 2);
    EXPECT_EQ(player.GetStatus(POINT_STAT), 2);
    EXPECT_EQ(player.GetStatus(POINT_SKILL), 2);
    FakeEntity ilveth(501, "Ilveth");
    world.Add(ilveth);
    game.SendChatPacket("/clap", CHAT_TYPE_TALKING);
    game.SendChatPacket("/slap Ilveth", CHAT_TYPE_TALKING);
    game.SendChatPacket("/autoplay_off", CHAT_TYPE_TALKING);
    game.SendChatPacket("/fly", CHAT_TYPE_TALKING);
    EXPECT_EQ(WaitForReplies(), "Hero.ActEmotion(306) Hero.ActDualEmotion(501,327,321) info:Nobody here knows /fly");
}
