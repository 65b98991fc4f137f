#include "ServerSessionTest.h"
#include "model/GameChat.h"

using namespace GameMain;
using namespace GameMain::Testing;

using ServerChat = ServerSessionTest;
constexpr uint32_t Ilveth = 501; // VID of a companion

TEST_F(ServerChat, MessagesReachPlayers)
{
    hero.AnswerIsPC = true;
    game.SendChatPacket("Good morning", CHAT_TYPE_TALKING);
    EXPECT_EQ(WaitForReplies(), "Hero.ChatMessage(Good morning)");
    game.SendWhisperPacket("Nobody", "Are you there?");
    WaitForReplies();
    EXPECT_EQ(GameChat::Instance().GetWhisperList().size(), 1u); // with the answer that there is no such player
}

TEST_F(ServerChat, CompanionsAnswerWhispers)
{
    game.SendWhisperPacket("Brakka", "Are you there?");
    WaitForReplies();
    const auto& lines = GameChat::Instance().GetWhisper("Brakka")->Chats;
    ASSERT_EQ(lines.size(), 1u);
    EXPECT_FALSE(lines[0].IsSelf);
}

TEST_F(ServerChat, CommandsRaiseStatsAndSkills)
{
    constexpr uint8_t SkillLevel = 5; // from level 20 on, only books would raise it
    connection->CurrentCharacter()->skills[1] = {0, SkillLevel};
    const int32_t strength = player.GetStatus(POINT_ST);
    // The player has 3 free points of each kind. "/stat" and "/skillup" spend one, "/stat-" gives one back.
    for (const char* command : {"/stat st", "/stat st", "/stat- dx", "/skillup 1", "/skillup 999"})
        game.SendChatPacket(command, CHAT_TYPE_COMMAND);
    WaitForReplies();
    EXPECT_EQ(player.GetStatus(POINT_ST), strength + 2);
    EXPECT_EQ(player.GetStatus(POINT_STAT), 2) << "of the free stat points, two should be left";
    EXPECT_EQ(player.GetStatus(POINT_SKILL), 2) << "of the free skill points, two should be left";
}

TEST_F(ServerChat, SkillKindsCostSeparatePoints)
{
    player.ClearSkillData(true);
    const auto raise = [&](int32_t skill) { // returns the points left for each kind of skill, 3 at first
        GameRequests::SendCommand(fmt::format("/skillup {}", skill));
        WaitForReplies();
        return std::array{player.GetStatus(POINT_SKILL), player.GetStatus(POINT_SUB_SKILL),
                          player.GetStatus(POINT_HORSE_SKILL)};
    };
    connection->CurrentCharacter()->skills[3] = {0, 19};
    EXPECT_EQ(raise(3), (std::array{2, 3, 3})) << "a skill of the player's path";
    EXPECT_EQ(player.GetSkillGrade(3), 1);
    EXPECT_EQ(raise(16), (std::array{2, 3, 3})) << "the skill belongs to the other path";
    EXPECT_EQ(raise(131), (std::array{2, 2, 3})) << "a support skill";
    EXPECT_EQ(raise(138), (std::array{2, 2, 2})) << "a skill on horseback";
}

TEST_F(ServerChat, CommandsPlayEmotions)
{
    FakeEntity ilveth(Ilveth, "Ilveth");
    world.Add(ilveth);
    RecordOn(model.EventServerCommand, "command");
    for (const char* command : {"/clap", "/slap Ilveth", "/autoplay_off", "/fly"})
        GameRequests::SendCommand(command);
    // An emotion for two is recorded with the partner's motion first. "/autoplay_off" gets no reply.
    EXPECT_EQ(WaitForReplies(),
              fmt::format("Hero.ActEmotion({}) Hero.ActDualEmotion({},{},{}) "
                          "info:Nobody here knows /fly",
                          int(NAME_CLAP), Ilveth, int(NAME_SLAP_HURT_START), int(NAME_SLAP_HIT_START)));
}

TEST_F(ServerChat, EmotionsForTwoNeedAnotherPlayerNearby)
{
    const glm::vec2 outOfReach = connection->Body().Destination() + glm::vec2(20, 0); // but still in sight
    server.GameWorld.FindEntity(Ilveth)->SetPosition(outOfReach);
    constexpr const char* Refusal = "info:No such player is here.";
    for (const std::string& partner : {std::string(), std::string("Nobody"), player.GetName(), std::string("Ilveth")})
    {
        GameRequests::SendCommand("/kiss " + partner);
        EXPECT_EQ(WaitForReplies(), Refusal) << "partner: " << partner;
    }
}
