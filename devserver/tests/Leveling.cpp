#include "core/Constants.h"
#include "data/SkillData.h"
#include "server/connections/GameConnection.h"
#include "testing/TableTest.h"

using namespace DevServer;
using namespace DevServer::Testing;
using namespace Platform::Testing;

namespace
{
struct SkillPathRow
{
    EnumRace race;
    uint8_t skillGroup;
};

struct Leveling : TableTest, testing::WithParamInterface<SkillPathRow>
{
    Leveling()
    {
        server.emplace(World::Load("devserver/world.json"));
        server->GameWorld.monsters.spawns.clear();
    }
    void CreateCharacter()
    {
        TestAccount newcomer(*server, "newcomer");
        newcomer.Send(PacketCGEmpire{EMPIRE_A});
        // Without stats, the server takes those of the class.
        newcomer.Send(PacketCGPlayerCreate{0, "Wren", uint16_t(GetParam().race), 0, 0, 0, 0, 0});
        newcomer.WaitFor<PacketGCPlayerCreateSuccess>();
    }
    // Raises the player to this level, with one kill for each level.
    void Grow(TestPlayer& player, int32_t level)
    {
        constexpr uint32_t Dog = 101;
        GameConnection& connection = *player.connection;
        WorldEntity& dog =
            *server->GameWorld.monsters.SpawnMonster(server->GameWorld, Dog, connection.Body().Destination(), 0);
        while (connection.Point(POINT_LEVEL) < level)
        {
            dog.level = uint32_t(connection.Point(POINT_LEVEL));
            dog.experience = connection.Point(POINT_NEXT_EXP) - connection.Point(POINT_EXP);
            connection.experience.Share(dog);
            if (!connection.skillPath.IsChoosing()) continue;
            const uint8_t group = GetParam().skillGroup;
            player.Send(PacketCGScriptAnswer{uint8_t(group - 1)});
            // Confirms the choice. "Yes" isn't where the path was, so that a double tap doesn't confirm it.
            player.Send(PacketCGScriptAnswer{uint8_t(2 - group)});
            ASSERT_TRUE(FramesUntil([&] { return connection.CurrentCharacter()->info.SkillGroup == group; }));
        }
        server->GameWorld.Remove(dog.Vid());
    }
    static void Command(TestPlayer& player, const std::string& command, auto hasEffect)
    {
        player.Say(command);
        EXPECT_TRUE(FramesUntil(hasEffect)) << command << " should have had an effect";
    }
};

// Returns the commands that make the client offer something.
std::set<std::string> OffersTo(const TestPlayer& player)
{
    std::set<std::string> offers;
    for (const auto& packet : player.packets)
        if (packet->OpCode == PacketGCChat::Header)
            if (const auto& line = packet->As<PacketGCChat>(); line.Type == CHAT_TYPE_COMMAND)
                offers.insert(line.Message);
    return offers;
}
}

// The characters of the world's file begin at a high level. A character that has grown from level 1 must have
// everything that they have.
TEST_P(Leveling, GivesEverythingThatPredefinedCharactersHave)
{
    SimplePlayerInformation& info = server->GameWorld.FindAccount("corvane")->characters[0].info;
    info.Job = GetParam().race;
    info.SkillGroup = GetParam().skillGroup;
    TestPlayer ready(*server, "corvane");
    ASSERT_NO_FATAL_FAILURE(CreateCharacter());
    {
        TestPlayer young(*server, "newcomer");
        ASSERT_NO_FATAL_FAILURE(Grow(young, info.Level));
    }
    TestPlayer grown(*server, "newcomer");
    EXPECT_TRUE(FramesUntil([&] { return !OffersTo(ready).empty() && OffersTo(grown) == OffersTo(ready); }));

    GameConnection &readyPlayer = *ready.connection, &grownPlayer = *grown.connection;
    const auto& skills = grownPlayer.CurrentCharacter()->skills;
    for (size_t id = 0; id < skills.size(); ++id)
        for (int32_t missing = readyPlayer.CurrentCharacter()->skills[id].Level - skills[id].Level; missing > 0;
             --missing)
        {
            const int level = skills[id].Level;
            Command(grown, fmt::format("/skillup {}", id), [&] { return skills[id].Level > level; });
            if (skills[id].Level == level) break;
        }
    const auto sumOfStats = [](const GameConnection& player) { // with those that can still be raised
        int32_t sum = player.Point(POINT_STAT);
        for (int point = POINT_REAL_ST; point < POINT_REAL_ST + 4; ++point)
            sum += player.Point(EnumPointTypes(point));
        return sum;
    };
    EXPECT_GE(sumOfStats(grownPlayer), sumOfStats(readyPlayer));
    for (const EnumPointTypes unspent : {POINT_SUB_SKILL, POINT_HORSE_SKILL, POINT_STAT_RESET_COUNT})
        EXPECT_GE(grownPlayer.Point(unspent), readyPlayer.Point(unspent)) << unspent;
    for (TestPlayer* player : {&ready, &grown})
        Command(*player, "/user_horse_ride", [&] { return player->connection->Body().visibleState.MountVnum != 0; });
    EXPECT_EQ(grownPlayer.Body().visibleState.MountVnum, readyPlayer.Body().visibleState.MountVnum);
}

INSTANTIATE_TEST_SUITE_P(AllPaths, Leveling,
                         testing::Values(SkillPathRow{MAIN_RACE_WARRIOR_M, 1}, SkillPathRow{MAIN_RACE_WARRIOR_W, 2},
                                         SkillPathRow{MAIN_RACE_ASSASSIN_W, 1}, SkillPathRow{MAIN_RACE_ASSASSIN_M, 2},
                                         SkillPathRow{MAIN_RACE_SURA_M, 1}, SkillPathRow{MAIN_RACE_SURA_W, 2},
                                         SkillPathRow{MAIN_RACE_SHAMAN_W, 1}, SkillPathRow{MAIN_RACE_SHAMAN_M, 2},
                                         SkillPathRow{MAIN_RACE_WOLFMAN_M, 1}));

TEST_F(TableTest, PlayerWithoutSkillPointsIsTold)
{
    constexpr std::pair<EnumPointTypes, uint32_t> SkillsByPoints[] = {{POINT_SUB_SKILL, SkillIndex_Tongsol},
                                                                      {POINT_HORSE_SKILL, SkillIndex_HorseDash}};
    server.emplace(World::Load("devserver/world.json"));
    TestPlayer arven(*server, "corvane");
    for (const auto& [points, skill] : SkillsByPoints)
    {
        arven.connection->SetPoint(points, 0);
        arven.Say(fmt::format("/skillup {}", skill));
        arven.WaitForLine("SAY_NO_POINTS");
    }
}
