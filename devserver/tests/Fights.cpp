#include "server/world/Fights.h"
#include "core/Constants.h"
#include "data/MobTables.h"
#include "net/packets/GCPlayer.h"
#include "server/Console.h"
#include "server/SavedGame.h"
#include "server/world/StatusEffects.h"
#include "testing/Fakes.h"
#include "testing/TableTest.h"
#include <random>

using namespace DevServer;
using namespace DevServer::Testing;
using namespace Platform::Testing;

namespace
{
constexpr const char* Wilds = R"({"start": {"gold": 1000, "items": [{"Vnum": 10}]},
  "drops": [{"Race": 102, "Items": [{"Vnum": 1, "Count": 40}]}],
  "accounts": [{"name": "a", "empire": "EMPIRE_A", "characters": [{"name": "Arven", "x": 1614, "y": 1464, "level": 1, "str": 6, "vit": 4, "dex": 3, "int": 3}]},
               {"name": "b", "empire": "EMPIRE_A", "characters": [{"name": "Ilveth", "x": 1614, "y": 1464, "level": 1}]},
               {"name": "c", "empire": "EMPIRE_A", "characters": [{"name": "Berit", "x": 1614, "y": 1464, "level": 1}]}]})";

struct Fighting : TableTest
{
    Fighting() { server.emplace(World::Read(Wilds)); }
    WorldEntity& Put(uint32_t race, GameConnection& beside)
    {
        WorldEntity* made =
            server->GameWorld.monsters.SpawnMonster(server->GameWorld, race, beside.Body().PositionAt(Now()), 0);
        server->GameWorld.RefreshViews();
        return *made;
    }
    // Attacks as fast as a player can, until the monster is dead. Returns the number of hits.
    int Fight(TestPlayer& player, uint32_t vid)
    {
        int blows = 0;
        for (; blows < 100; ++blows)
        {
            const WorldEntity* victim = server->GameWorld.FindEntity(vid);
            if (!victim || Fights::IsDead(*victim)) break;
            const int32_t health = victim->health;
            player.Send(PacketCGAttack{0, vid, 0});
            EXPECT_TRUE(FramesUntil([&] { return victim->health < health; }));
            for (int step = 0; step < 7; ++step)
            {
                Platform::Clock::Skip(0.1);
                Frames(1, 0.1);
            }
        }
        return blows;
    }
};
}

TEST_F(Fighting, HuntersStandAroundTheirVictim)
{
    TestPlayer arven(*server, "a");
    std::vector<WorldEntity*> pack;
    for (int i = 0; i < 8; ++i)
    {
        pack.push_back(&Put(102, *arven.connection)); // all at the player's position
        pack.back()->attack = 1;
        server->GameWorld.monsters.Provoke(*pack.back(), arven.connection->Body(), Now());
    }
    for (int step = 0; step < 80; ++step)
    {
        Platform::Clock::Skip(0.1);
        Frames(1, 0.1);
    }
    std::vector<glm::vec2> places{arven.connection->Body().PositionAt(Now())};
    for (const WorldEntity* one : pack)
    {
        for (const glm::vec2 other : places)
            EXPECT_GT(glm::distance(one->PositionAt(Now()), other), 0.59f);
        EXPECT_LT(glm::distance(one->PositionAt(Now()), places[0]), 4);
        places.push_back(one->PositionAt(Now()));
    }
}

TEST_F(Fighting, OnlyCommonMonstersAttackInGroups)
{
    constexpr std::pair<uint32_t, int> Rows[] = {{102, 3}, {601, 1}}; // race, how many hunt at once
    TestPlayer arven(*server, "a");
    arven.connection->SetPoint(POINT_HP, 100'000);
    for (const auto& [race, atOnce] : Rows)
    {
        std::vector<WorldEntity*> all;
        for (int i = 0; i < 5; ++i)
            all.push_back(&Put(race, *arven.connection));
        for (int step = 0; step < 60; ++step)
        {
            Platform::Clock::Skip(0.1);
            Frames(1, 0.1);
        }
        EXPECT_EQ(std::ranges::count_if(all, [](const WorldEntity* one) { return one->ai->victim != 0; }), atOnce)
            << race;
        for (const WorldEntity* one : all)
            server->GameWorld.Remove(one->Vid());
    }
}

TEST_F(Fighting, MonsterPushedFarFromHomeFightsOn)
{
    TestPlayer arven(*server, "a");
    WorldEntity& bear = Put(105, *arven.connection);
    bear.attack = 1;
    bear.ai->home += glm::vec2(100, 0);
    bear.SetPosition(bear.PositionAt(Now()) + glm::vec2(0, 4));
    const auto isFresh = [&] { return bear.health == bear.maxHealth; };
    Fights::ApplyDamage(server->GameWorld, bear, 5, DAMAGE_NORMAL, &arven.connection->Body());
    for (int step = 0; step < 30; ++step)
    {
        Platform::Clock::Skip(0.1);
        Frames(1, 0.1);
    }
    EXPECT_FALSE(isFresh());
    Platform::Clock::Skip(3);
    EXPECT_TRUE(FramesUntil(isFresh)) << "it gives up a victim that doesn't fight back";
}

TEST_F(Fighting, DeadMonsterLeavesGoldAndExperience)
{
    TestPlayer arven(*server, "a");
    arven.connection->inventory.Put(ItemPos(Equipment_Weapon), MakeItem(12, 1));
    arven.connection->inventory.Put(ItemPos(Equipment_Body), MakeItem(11202, 1));
    WorldEntity& wolf = Put(102, *arven.connection);
    const uint32_t vid = wolf.Vid();
    EXPECT_EQ(arven.WaitFor<PacketGCCharacterAdd>([&](const auto& one) { return one.VID == vid; }).StateFlag,
              ADD_CHARACTER_STATE_SPAWN);
    arven.Send(PacketCGTarget{vid});
    EXPECT_EQ(arven.WaitFor<PacketGCTarget>().HpPercent, 100);
    Fight(arven, vid);
    arven.WaitFor<PacketGCOwnership>(
        [&](const auto& one) { return one.OwnerVID == arven.Vid() && one.VictimVID == vid; });
    EXPECT_EQ(arven.WaitFor<PacketGCDead>().VID, vid);
    EXPECT_GT(arven.connection->Point(POINT_EXP), 0);
    ASSERT_EQ(server->GameWorld.ground.size(), 1u);
    const uint32_t gold = server->GameWorld.ground.begin()->first;

    TestPlayer ilveth(*server, "b");
    ilveth.Send(PacketCGItemPickUp{gold});
    ilveth.connection->RecordOnly<PacketCGPong>();
    ilveth.connection->Ping();
    NextRequest<PacketCGPong>(*ilveth.connection);
    EXPECT_EQ(server->GameWorld.ground.size(), 1u) << "only the owner can pick it up";
    arven.Send(PacketCGItemPickUp{gold});
    EXPECT_TRUE(FramesUntil([&] { return server->GameWorld.ground.empty(); }));
    EXPECT_GT(arven.connection->Point(POINT_GOLD), 1000);
}

TEST_F(Fighting, BonusesWorkAsDescribed)
{
    TestPlayer arven(*server, "a");
    GameConnection& player = *arven.connection;
    const auto strike = [&](int32_t health) {
        WorldEntity& wolf = Put(102, player);
        wolf.health = health;
        wolf.defence = 0;
        Fights::Hit(server->GameWorld, player.Body(), wolf, 100);
        return health - wolf.health;
    };
    EXPECT_EQ(strike(1000), 100);
    player.SetPoint(POINT_ATTBONUS_ANIMAL, 30);
    player.SetPoint(POINT_STEAL_HP, 10);
    player.SetPoint(POINT_HP, 50);
    EXPECT_EQ(strike(1000), 130);
    EXPECT_EQ(player.Point(POINT_HP), 63);

    WorldEntity& wolf = Put(102, player);
    wolf.defence = 1000;
    const auto bite = [&](int32_t attack = 60) {
        player.SetPoint(POINT_HP, 90);
        Fights::Hit(server->GameWorld, wolf, player.Body(), attack + player.Point(POINT_DEF_GRADE));
        return 90 - player.Point(POINT_HP);
    };
    player.SetPoint(POINT_DX, -2); // never evades
    EXPECT_EQ(bite(), 60);
    player.SetPoint(POINT_DEF_GRADE_BONUS, 80 - player.Point(POINT_DEF_GRADE));
    EXPECT_EQ(bite(0), 10) << "no armour stops all of it";
    for (const EnumPointTypes shield : {POINT_BLOCK, POINT_DODGE})
    {
        player.SetPoint(shield, 100);
        EXPECT_EQ(bite(), 0);
        player.SetPoint(shield, 0);
    }
    player.SetPoint(POINT_PENETRATE_PCT, 100);
    player.SetPoint(POINT_SLOW_PCT, 100);
    wolf.health = 1000;
    Fights::Hit(server->GameWorld, player.Body(), wolf, 100);
    EXPECT_EQ(wolf.health, 870);
    EXPECT_TRUE(wolf.HasFlag(AFFECT_SLOW));

    player.SetPoint(POINT_NEXT_EXP, 1'000'000);
    strike(1);
    const int32_t once = player.Point(POINT_EXP);
    player.SetPoint(POINT_EXP_DOUBLE_BONUS, 100);
    strike(1);
    EXPECT_EQ(player.Point(POINT_EXP), 3 * once);

    const ItemPos ring(Equipment_Unique1);
    player.inventory.Put(ring, MakeItem(71001, 1)); // lasts for an hour of wearing
    player.PassTime(1800);
    EXPECT_TRUE(player.inventory.ItemAt(ring));
    player.PassTime(1800);
    EXPECT_FALSE(player.inventory.ItemAt(ring));
}

TEST_F(Fighting, PlayerLearnsToRideAtLevel40)
{
    TestPlayer arven(*server, "a");
    GameConnection& player = *arven.connection;
    const PlayerSkill& riding = player.CurrentCharacter()->skills[SkillIndex_Riding];
    player.SetPoint(POINT_LEVEL, 39);
    player.SetPoint(POINT_NEXT_EXP, 1);
    EXPECT_EQ(riding.Level, 0);
    WorldEntity& wolf = Put(102, player);
    wolf.health = 1;
    Fights::Hit(server->GameWorld, player.Body(), wolf, 100);
    EXPECT_EQ(player.Point(POINT_LEVEL), 40);
    EXPECT_EQ(riding.Level, 21) << "skills can't be used on horseback without it";
}

// With gear of the player's level.
TEST_F(Fighting, CommonMonsterOfSameLevelTakesFourToSixHits)
{
    TestPlayer arven(*server, "a");
    GameConnection& player = *arven.connection;
    const std::tuple<int32_t, uint32_t, uint32_t> rows[] = {
        {1, 10, 11200}, {4, 13, 11203}, {8, 17, 11207}, {12, 19, 11209}};
    for (const auto& [level, weapon, armour] : rows)
    {
        for (const auto& [point, value] : {std::pair(POINT_LEVEL, level),
                                           {POINT_ST, 5 + level * 3 / 2},
                                           {POINT_HT, 4 + level},
                                           {POINT_DX, 3 + level / 2}})
            player.SetPoint(point, value);
        player.SetPoint(POINT_MAX_HP, 600 + 40 * player.Point(POINT_HT));
        player.inventory.Put(ItemPos(Equipment_Weapon), MakeItem(weapon, 1));
        player.inventory.Put(ItemPos(Equipment_Body), MakeItem(armour, 1));
        const BattleStatusSnapshot status = player.combat.Status();
        const double blow =
            (status[POINT_MIN_ATK] + status[POINT_MAX_ATK]) / 2.0 - Fights::LevelStats::Defence(uint32_t(level));
        const double blows = Fights::LevelStats::Health(uint32_t(level)) / blow;
        EXPECT_TRUE(blows > 3.5 && blows <= 6) << "level " << level << ": " << blows;
        // Two bites meanwhile.
        const double lost = 2.0 * (Fights::LevelStats::Attack(uint32_t(level)) - player.Point(POINT_DEF_GRADE)) /
                            player.Point(POINT_MAX_HP);
        EXPECT_TRUE(lost >= 0.02 && lost <= 0.08) << "level " << level << ": " << lost;
    }
}

// Counts ten seconds for each monster of the player's level, and no rewards of quests.
TEST(Levels, UpToTenTakeLittleMoreThanAnHour)
{
    double minutes = 0;
    for (uint32_t level = 1; level < 10; ++level)
    {
        minutes += double(Fights::LevelStats::NextLevel(level)) / Fights::LevelStats::Experience(level) / 6;
        if (level == 1) EXPECT_NEAR(minutes, 1.25, 0.25);
    }
    EXPECT_NEAR(minutes, 78, 8);
}

TEST_F(Fighting, PlayerRevivesOnTheSpot)
{
    TestPlayer arven(*server, "a");
    constexpr uint32_t Defence = 1000 + POINT_DEF_GRADE_BONUS;
    for (const auto& word : {fmt::format("affect {} 600", Defence), std::string("affect POISON 600")})
        EXPECT_EQ(RunCommand(*server, word), "");
    EXPECT_EQ(RunCommand(*server, fmt::format("kill {}", arven.Vid())), "");
    EXPECT_EQ(arven.WaitFor<PacketGCDead>().VID, arven.Vid());
    arven.Send(PacketCGAttack{0, Put(101, *arven.connection).Vid(), 0}); // dead players can't attack
    arven.Send(PacketCGChat{CHAT_TYPE_TALKING, "/restart_here"});
    arven.WaitFor<PacketGCChat>([](const auto& line) { return line.Message == "CloseRestartWindow"; });
    const int32_t tenth = arven.connection->Point(POINT_MAX_HP) / 10; // clients ignore it while the player is a soul
    arven.WaitFor<PacketGCPointChange>([&](const auto& told) { return told.Type == POINT_HP && told.Value == tenth; });
    EXPECT_EQ(arven.WaitFor<PacketGCCharacterAdd>().VID, arven.Vid()) << "announced anew";
    EXPECT_GT(arven.connection->Point(POINT_HP), 0);
    EXPECT_EQ(arven.connection->Point(POINT_DEF_GRADE_BONUS), 50) << "potions outlast death";
    EXPECT_FALSE(arven.connection->Body().HasFlag(AFFECT_POISON));
}

TEST_F(Fighting, RevivalInTownIsSaved)
{
    const TemporaryFolder folder;
    const auto kept = [&] {
        SaveGame(server->GameWorld, folder / "characters");
        World again = World::Read(Wilds);
        LoadSavedGame(again, folder / "characters");
        const SimplePlayerInformation& info = again.FindAccount("a")->characters[0].info;
        return glm::ivec2(info.X, info.Y);
    };
    const glm::ivec2 town(server->GameWorld.atlas.StartPositionOf(EMPIRE_A));
    {
        TestPlayer arven(*server, "a");
        EXPECT_NE(kept(), town);
        RunCommand(*server, fmt::format("kill {}", arven.Vid()));
        arven.WaitFor<PacketGCDead>();
        arven.Send(PacketCGChat{CHAT_TYPE_TALKING, "/restart_town"});
        EXPECT_EQ(arven.WaitFor<PacketGCCharacterAdd>().VID, arven.Vid());
        EXPECT_EQ(kept(), town) << "even if the server ends at once";
    }
    EXPECT_EQ(kept(), town);
}

TEST_F(Fighting, DuelNeedsBothPlayersAndEndsWithDeath)
{
    TestPlayer arven(*server, "a"), ilveth(*server, "b");
    const World& world = server->GameWorld;
    EXPECT_FALSE(Fights::CanAttack(world, arven.connection->Body(), ilveth.connection->Body()));
    for (const bool isFirst : {true, false})
    {
        arven.Send(PacketCGChat{CHAT_TYPE_TALKING, fmt::format("/pvp {}", ilveth.Vid())});
        ilveth.WaitFor<PacketGCChat>([](const auto& line) { return line.Message == "<{SAY_DUEL}{Arven}>"; });
        EXPECT_EQ(ilveth.WaitFor<PacketGCPVP>().Mode, PVP_MODE_AGREE);
        if (!isFirst) break;
        Platform::Clock::Skip(31); // the challenge has expired, and can be repeated
        EXPECT_EQ(arven.WaitFor<PacketGCPVP>([](const auto& told) { return told.Mode == PVP_MODE_NONE; }).SrcVID,
                  arven.Vid());
    }
    ilveth.Send(PacketCGChat{CHAT_TYPE_TALKING, fmt::format("/pvp {}", arven.Vid())});
    arven.WaitFor<PacketGCPVP>([](const auto& told) { return told.Mode == PVP_MODE_FIGHT; });
    EXPECT_TRUE(Fights::CanAttack(world, arven.connection->Body(), ilveth.connection->Body()));
    const glm::vec2 pushed = ilveth.connection->Body().Destination() + glm::vec2(2, 0);
    arven.Send(PacketCGSyncPosition{{{ilveth.Vid(), int32_t(pushed.x) * 100, int32_t(pushed.y) * 100}}});
    EXPECT_EQ(ilveth.WaitFor<PacketGCSyncPosition>().Elements.at(0).VID, ilveth.Vid())
        << "the pushed player has to be told, too";
    EXPECT_LT(glm::distance(ilveth.connection->Body().Destination(), pushed), 1);
    RunCommand(*server, fmt::format("kill {}", arven.Vid()));
    EXPECT_EQ(ilveth.WaitFor<PacketGCPVP>([](const auto& told) { return told.Mode == PVP_MODE_NONE; }).SrcVID,
              arven.Vid());
}

TEST_F(Fighting, MurderVictimCanStartDuelWithoutConsent)
{
    TestPlayer arven(*server, "a"), ilveth(*server, "b");
    Fights::ApplyDamage(server->GameWorld, ilveth.connection->Body(), 100'000, DAMAGE_NORMAL,
                        &arven.connection->Body());
    for (TestPlayer* one : {&arven, &ilveth})
        EXPECT_EQ(one->WaitFor<PacketGCPVP>([](const auto& told) { return told.Mode == PVP_MODE_REVENGE; }).SrcVID,
                  arven.Vid());
    ilveth.Send(PacketCGChat{CHAT_TYPE_TALKING, fmt::format("/pvp {}", arven.Vid())});
    arven.WaitFor<PacketGCPVP>([](const auto& told) { return told.Mode == PVP_MODE_FIGHT; });
}

// Clients forget revenge with each change of maps and each duel, so the server has to repeat it.
TEST_F(Fighting, RevengeLastsUntilOnePlayerKillsTheOther)
{
    std::optional<TestPlayer> murderer, victim, other;
    murderer.emplace(*server, "a");
    victim.emplace(*server, "b");
    other.emplace(*server, "c");
    const uint32_t vid = victim->Vid();
    const auto kill = [this](TestPlayer& one, TestPlayer& by) {
        Fights::ApplyDamage(server->GameWorld, one.connection->Body(), 100'000, DAMAGE_NORMAL, &by.connection->Body());
        one.connection->recovery.Revive(false);
    };
    const auto hears = [vid](TestPlayer& one, EnumPVPMode wanted, const char* when) {
        SCOPED_TRACE(when);
        one.WaitFor<PacketGCPVP>(
            [=](const auto& told) { return told.Mode == wanted && (told.SrcVID == vid || told.DstVID == vid); });
    };
    const auto travel = [this](std::optional<TestPlayer>& one, const char* account) {
        one->connection->travel.Warp({4100, 1030});
        one.reset();
        one.emplace(*server, account);
    };
    const auto avenge = [&] { victim->Send(PacketCGChat{CHAT_TYPE_TALKING, fmt::format("/pvp {}", murderer->Vid())}); };
    kill(*victim, *murderer);
    travel(victim, "b");
    hears(*victim, PVP_MODE_REVENGE, "after the victim has changed maps");
    travel(murderer, "a");
    hears(*murderer, PVP_MODE_REVENGE, "after the murderer has changed maps");
    kill(*murderer, *other);
    avenge();
    hears(*victim, PVP_MODE_FIGHT, "although another player has killed the murderer");
    travel(murderer, "a");
    hears(*victim, PVP_MODE_REVENGE, "after the murderer has left the duel");
    avenge();
    hears(*victim, PVP_MODE_FIGHT, "again");
    kill(*murderer, *victim);
    hears(*victim, PVP_MODE_NONE, "after the revenge");
    avenge();
    hears(*murderer, PVP_MODE_AGREE, "an ordinary challenge");

    kill(*victim, *murderer);
    hears(*victim, PVP_MODE_REVENGE, "once more");
    Platform::Clock::Skip(601);
    hears(*victim, PVP_MODE_NONE, "too late");
}

TEST_F(Fighting, HorseDependsOnSkillAndCostume)
{
    TestPlayer arven(*server, "a"), ilveth(*server, "b");
    arven.Send(PacketCGChat{CHAT_TYPE_TALKING, "/user_horse_ride"});
    EXPECT_EQ(ilveth
                  .WaitFor<PacketGCCharacterAdditionalInfo>(
                      [&](const auto& one) { return one.VID == arven.Vid() && one.MountVnum; })
                  .MountVnum,
              20106u);
    GameConnection& player = *arven.connection;
    for (const auto& [point, value] : {std::pair(POINT_LEVEL, 39), {POINT_NEXT_EXP, 1}, {POINT_HP, 0}})
        player.SetPoint(point, value);
    player.experience.Share(Put(102, player)); // learns to ride while dead
    player.SetPoint(POINT_HP, 100);
    arven.Send(PacketCGChat{CHAT_TYPE_TALKING, "/dismount"});
    EXPECT_TRUE(FramesUntil([&] { return !player.Body().visibleState.MountVnum; }));
    arven.Send(PacketCGChat{CHAT_TYPE_TALKING, "/user_horse_ride"});
    EXPECT_EQ(
        ilveth.WaitFor<PacketGCCharacterAdditionalInfo>([](const auto& one) { return one.MountVnum == 20109; }).VID,
        arven.Vid())
        << "a fighting horse";
    constexpr int32_t Cell = 40;
    arven.connection->CurrentCharacter()->items.Items[Cell] = {.Vnum = 52001, .Count = 1};
    arven.Send(PacketCGItemUse{ItemPos(Cell)});
    EXPECT_EQ(
        ilveth.WaitFor<PacketGCCharacterAdditionalInfo>([](const auto& one) { return one.MountVnum == 20107; }).VID,
        arven.Vid())
        << "the costume has it";
    const auto looks = [&] {
        return std::pair(uint32_t(arven.connection->Body().mask),
                         uint32_t(arven.connection->Body().visibleState.MountVnum));
    };
    arven.connection->CurrentCharacter()->items.Items[Cell] = {.Vnum = 70104, .Count = 1, .Sockets = {101}};
    arven.Send(PacketCGItemUse{ItemPos(Cell)});
    EXPECT_TRUE(FramesUntil([&] { return looks() == std::pair(101u, 0u); })) << "polymorphed players can't ride";
    arven.Send(PacketCGChat{CHAT_TYPE_TALKING, "/user_horse_ride"});
    EXPECT_TRUE(FramesUntil([&] { return looks() == std::pair(0u, 20107u); }));
    EXPECT_EQ(RunCommand(*server, "as Arven warp map_b1/square"), "");
    EXPECT_EQ(arven.WaitFor<PacketGCWarp>().Port, server->GamePort());
    EXPECT_EQ(server->GameWorld.atlas.MapAt(arven.connection->Body().Destination()), "map_b1");
}

TEST_F(Fighting, EffectsOutlastTravelAndRestart)
{
    const auto wear = [](GameConnection& player) {
        return std::pair(player.Body().mask, player.Point(POINT_ATT_GRADE_BONUS));
    };
    const auto affect = [this](uint32_t type, EnumPointTypes point, uint32_t flag) {
        GameConnection& arven = *server->GameWorld.players.front();
        StatusEffects::Add(server->GameWorld, arven.Body(),
                           {.type = type, .point = point, .value = 101, .flag = flag, .end = Now() + 60'000});
    };
    {
        TestPlayer arven(*server, "a");
        affect(NEW_AFFECT_POLYMORPH, POINT_NONE, AFFECT_POLYMORPH);
        affect(NEW_AFFECT_MALL, POINT_ATT_GRADE_BONUS, AFFECT_NUM);
        EXPECT_EQ(wear(*arven.connection), std::pair(uint16_t(101), 101));
        arven.Send(PacketCGChat{CHAT_TYPE_TALKING, "/PKMode 2"});
        EXPECT_TRUE(FramesUntil([&] { return arven.connection->Body().visibleState.PkMode == PK_MODE_FREE; }));
        arven.connection->travel.Warp(server->GameWorld.atlas.Find("map_b1/square")->position);
    }
    const TemporaryFolder folder;
    for (const char* when : {"in another land", "after a login"})
    {
        const TestPlayer arven(*server, "a");
        EXPECT_EQ(wear(*arven.connection), std::pair(uint16_t(101), 101)) << when;
        EXPECT_EQ(arven.connection->Body().visibleState.PkMode, PK_MODE_FREE) << when;
    }
    SaveGame(server->GameWorld, folder / "characters");
    World again = World::Read(Wilds);
    LoadSavedGame(again, folder / "characters");
    EXPECT_EQ(again.FindAccount("a")->characters[0].effects.size(), 2u) << "effects are saved";
    EXPECT_EQ(again.FindAccount("a")->characters[0].pkMode, PK_MODE_FREE);
    Platform::Clock::Skip(61);
    const TestPlayer arven(*server, "a");
    EXPECT_EQ(wear(*arven.connection), std::pair(uint16_t(0), 0)) << "the effects have expired";
}

TEST_F(Fighting, SkillsHaveCostPauseAndDuration)
{
    constexpr uint8_t Cut = 1, Rage = 3;
    TestPlayer arven(*server, "a");
    GameConnection& player = *arven.connection;
    for (const uint8_t skill : {Cut, Rage})
        player.CurrentCharacter()->skills[skill] = {1, 20};
    player.SetPoint(POINT_MAX_SP, 500);
    player.SetPoint(POINT_SP, 500);
    arven.Send(PacketCGUseSkill{Rage, 0});
    EXPECT_EQ(arven.WaitFor<PacketGCAffectAdd>().Affect.PointIdxApplyOn, POINT_ATT_SPEED);
    EXPECT_TRUE(player.Body().HasFlag(AFFECT_JEONGWI));
    const int32_t left = player.Point(POINT_SP);
    EXPECT_LT(left, 500);

    WorldEntity& bear = Put(105, player);
    const auto answered = [&] {
        player.RecordOnly<PacketCGPong>();
        player.Ping();
        NextRequest<PacketCGPong>(player);
    };
    arven.Send(PacketCGUseSkill{Rage, 0});
    arven.Send(PacketCGAttack{Cut, bear.Vid(), 0});
    answered();
    EXPECT_EQ(player.Point(POINT_SP), left) << "the skill isn't ready yet";
    EXPECT_EQ(bear.health, bear.maxHealth) << "a skill that isn't active can't hit";
    arven.Send(PacketCGUseSkill{Cut, bear.Vid()});
    for (int i = 0; i < 3; ++i)
        for (const int by : {int(Cut), 0})
            arven.Send(PacketCGAttack{uint8_t(by), bear.Vid(), 0});
    for (int i = 0; i < 2; ++i)
        answered(); // then the client has got the answers, too
    const auto isBlow = [&](const auto& packet) {
        return packet->OpCode == PacketGCDamageInfo::Header &&
               packet->template As<PacketGCDamageInfo>().VID == bear.Vid();
    };
    EXPECT_EQ(std::ranges::count_if(arven.packets, isBlow), 2)
        << "one hit with the skill and one without; the others come too fast";

    player.SetPoint(POINT_CASTING_SPEED, 200); // the pause of 12 seconds becomes 6
    for (const auto& [pause, isReady] : {std::pair(12, true), {5, false}, {1, true}})
    {
        Platform::Clock::Skip(pause);
        const int32_t before = player.Point(POINT_SP);
        arven.Send(PacketCGUseSkill{Cut, bear.Vid()});
        answered();
        EXPECT_EQ(player.Point(POINT_SP) < before, isReady) << pause;
    }
    Platform::Clock::Skip(200);
    EXPECT_TRUE(FramesUntil([&] { return !player.Body().HasFlag(AFFECT_JEONGWI); }));
}

TEST_F(Fighting, SkillBonusIsNotSaved)
{
    constexpr uint8_t IronBody = 19;
    const TemporaryFolder folder;
    server->AutosaveTo(folder / "characters");
    TestPlayer arven(*server, "a");
    arven.connection->CurrentCharacter()->skills[IronBody] = {1, 20};
    arven.connection->SetPoint(POINT_SP, 500);
    const int32_t before = arven.connection->Point(POINT_DEF_GRADE);
    arven.Send(PacketCGUseSkill{IronBody, 0});
    arven.WaitFor<PacketGCAffectAdd>();
    EXPECT_GT(arven.connection->Point(POINT_DEF_GRADE), before);
    SaveGame(server->GameWorld, folder / "characters");
    World again = World::Read(Wilds);
    LoadSavedGame(again, folder / "characters");
    EXPECT_EQ(again.FindAccount("a")->characters[0].points[POINT_DEF_GRADE_BONUS], 0);
}

// They count while the item is worn, and only once after several logins.
TEST_F(Fighting, WornBonusesStonesAndJewelsCount)
{
    constexpr uint32_t Sword = 10, Stone = 28030, Bracelet = 14000;
    GameItemData sword{.Vnum = Sword, .Count = 1, .Sockets = {Stone}};
    sword.Attr[0] = {APPLY_ATTBONUS_ANIMAL, 10};
    for (const GameItemData& item : {sword, GameItemData{.Vnum = Bracelet, .Count = 1, .Sockets = {2, 3, 100}}})
        server->GameWorld.FindAccount("a")->characters[0].items.Items[EquipmentCellFor(*FindItemKind(item.Vnum))] =
            item;
    for (int visit = 0; visit < 2; ++visit)
    {
        TestPlayer arven(*server, "a");
        GameConnection& player = *arven.connection;
        const auto gain = [&](EnumPointTypes point) { return player.Point(point) - player.PermanentPoints()[point]; };
        EXPECT_EQ(player.Point(POINT_ATTBONUS_ANIMAL), 10);
        EXPECT_EQ(player.Point(POINT_ATT_GRADE_BONUS), 5);
        EXPECT_EQ(gain(POINT_MAX_HP), 4) << "two jewels give a fifth of the bracelet's 20";
        if (!visit) continue;
        player.inventory.TakeOwned(Sword, 1); // the one in the bag comes first
        player.inventory.TakeOwned(Sword, 1);
        EXPECT_EQ(player.Point(POINT_ATTBONUS_ANIMAL) + player.Point(POINT_ATT_GRADE_BONUS), 0);
    }
}

TEST_F(Fighting, LastHitAloneEarnsNothing)
{
    TestPlayer arven(*server, "a"), ilveth(*server, "b");
    GameConnection &fighter = *arven.connection, &thief = *ilveth.connection;
    thief.Body().SetPosition(fighter.Body().Destination());
    WorldEntity& bear = Put(105, fighter);
    server->GameWorld.RefreshViews();
    Fights::ApplyDamage(server->GameWorld, bear, bear.health - 1, 0, &fighter.Body());
    Fights::ApplyDamage(server->GameWorld, bear, 1, 0, &thief.Body());
    EXPECT_GT(fighter.Point(POINT_EXP), 0);
    EXPECT_EQ(thief.Point(POINT_EXP), 0);
    for (const auto& [vid, lying] : server->GameWorld.ground)
        EXPECT_EQ(lying.ownerVid, fighter.Body().Vid());
}

TEST_F(Fighting, SkillPathIsOfferedAfterFight)
{
    server->GameWorld.skillPathDialog.resize(9);
    TestPlayer arven(*server, "a");
    GameConnection& player = *arven.connection;
    WorldEntity &wolf = Put(102, player), &bear = Put(105, player);
    bear.ai->victim = player.Body().Vid();
    player.SetPoint(POINT_LEVEL, 4);
    player.SetPoint(POINT_NEXT_EXP, 1);
    player.experience.Share(wolf);
    EXPECT_GE(player.Point(POINT_LEVEL), 5);
    EXPECT_FALSE(player.skillPath.IsChoosing()) << "the bear is still there";
    const auto moves = [&](uint8_t func) {
        arven.Send(PacketCGMove{
            .Func = func, .X = int32_t(player.Body().Destination().x), .Y = int32_t(player.Body().Destination().y)});
        EXPECT_TRUE(FramesUntil([&] { return player.Body().moveFunction == func; }));
        return player.skillPath.IsChoosing();
    };
    bear.health = 1;
    arven.Send(PacketCGAttack{0, bear.Vid(), 0});
    EXPECT_TRUE(FramesUntil([&] { return Fights::IsDead(bear); }));
    EXPECT_FALSE(moves(FUNC_MOVE)) << "the player may still tap the attack button";
    server->GameWorld.Remove(wolf.Vid());
    Fights::ApplyDamage(server->GameWorld, Put(8001, player), 1, 0,
                        &player.Body()); // the star forgets the player after 5 seconds
    Platform::Clock::Skip(5.1);
    EXPECT_FALSE(moves(FUNC_COMBO)) << "not during an attack";
    EXPECT_TRUE(moves(FUNC_MOVE));
    std::vector<DialogPage> talk(1);
    talk[0].Next = {0};
    const uint32_t speaker = Put(105, player).Vid();
    player.dialogs.OpenPages(talk, speaker); // an NPC speaks to the player at the same moment
    Platform::Clock::Skip(3.1);
    EXPECT_FALSE(moves(FUNC_WAIT)) << "the NPC's dialog comes first";
    server->GameWorld.Remove(speaker);
    Platform::Clock::Skip(8.1);
    EXPECT_TRUE(FramesUntil([&] { return player.skillPath.IsChoosing(); }))
        << "the choice is offered again after a while, even without a step";
}

TEST_F(Fighting, ChargingPlayerRunsUntilHit)
{
    constexpr uint8_t Ram = 5;
    TestPlayer arven(*server, "a");
    GameConnection& player = *arven.connection;
    player.CurrentCharacter()->skills[Ram] = {1, 20};
    player.SetPoint(POINT_SP, 500);
    WorldEntity& bear = Put(105, player);
    arven.Send(PacketCGUseSkill{Ram, 0});
    ASSERT_TRUE(FramesUntil([&] { return player.Body().HasFlag(AFFECT_DASH); }));
    arven.Send(PacketCGUseSkill{Ram, bear.Vid()});
    arven.Send(PacketCGAttack{Ram, bear.Vid(), 0});
    EXPECT_TRUE(FramesUntil([&] { return bear.health < bear.maxHealth; }));
    EXPECT_FALSE(player.Body().HasFlag(AFFECT_DASH));
}

TEST_F(Fighting, HealingSkillWorksOnCompanion)
{
    constexpr uint8_t HealingHands = 109;
    TestPlayer ilveth(*server, "b");
    GameConnection& player = *ilveth.connection;
    player.CurrentCharacter()->skills[HealingHands] = {1, 20};
    player.SetPoint(POINT_SP, 500);
    WorldEntity& torvek =
        server->GameWorld.Add(TYPE_PC, MAIN_RACE_SURA_M, player.Body().Destination(), server->GameWorld.NewVid());
    torvek.maxHealth = 1500;
    torvek.health = 500;
    torvek.empire = player.Body().empire;
    ilveth.Send(PacketCGUseSkill{HealingHands, torvek.Vid()});
    EXPECT_TRUE(FramesUntil([&] { return torvek.health > 500; }));
}

TEST_F(Fighting, BowsNeedArrows)
{
    constexpr uint32_t Bow = 2000, Arrow = 8000;
    TestPlayer ilveth(*server, "b");
    GameConnection& player = *ilveth.connection;
    player.inventory.Put(ItemPos(Equipment_Weapon), MakeItem(Bow, 1));
    WorldEntity& bear = Put(105, player);
    bear.SetPosition(bear.Destination() + glm::vec2(20, 0));
    const auto shoot = [&] {
        ilveth.Send(PacketCGFlyTargeting{bear.Vid(), 0, 0});
        ilveth.Send(PacketCGShoot{0});
        player.RecordOnly<PacketCGPong>();
        player.Ping();
        NextRequest<PacketCGPong>(player);
    };
    shoot();
    EXPECT_EQ(bear.health, bear.maxHealth);
    player.inventory.Put(ItemPos(Equipment_Arrow), MakeItem(Arrow, 20));
    shoot();
    EXPECT_LT(bear.health, bear.maxHealth);
    EXPECT_EQ(player.inventory.ItemAt(ItemPos(Equipment_Arrow))->Count, 19);
}

TEST_F(Fighting, StarsCallMonstersAndUndeadReviveOnce)
{
    TestPlayer arven(*server, "a");
    World& world = server->GameWorld;
    WorldEntity& star = Put(8001, *arven.connection);
    const size_t before = world.entities.size();
    Fights::ApplyDamage(world, star, star.maxHealth / 3, DAMAGE_NORMAL, &arven.connection->Body());
    EXPECT_GT(world.entities.size(), before);
    EXPECT_NE(star.visibleState.AffectFlag[0], 0u) << "it smokes";

    WorldEntity& walker = Put(601, *arven.connection);
    const uint32_t vid = walker.Vid();
    const auto kill = [&] { Fights::ApplyDamage(world, walker, walker.maxHealth, DAMAGE_NORMAL, nullptr); };
    kill();
    Platform::Clock::Skip(3.1);
    EXPECT_TRUE(FramesUntil([&] { return !Fights::IsDead(walker); }));
    kill();
    Platform::Clock::Skip(5.1);
    EXPECT_TRUE(FramesUntil([&] { return !world.FindEntity(vid); }));
}

TEST_F(Fighting, BelongingsOfPlayersAreSaved)
{
    const TemporaryFolder folder;
    const std::string file = folder / "characters";
    server->AutosaveTo(file);
    {
        TestPlayer arven(*server, "a");
        arven.connection->SetPoint(POINT_GOLD, 204711); // a guild costs most of it
        arven.connection->inventory.Put(ItemPos(Equipment_Weapon), MakeItem(17, 1));
        arven.connection->CurrentCharacter()->friends.insert("Ilveth \"the tall\"");
        arven.Send(PacketCGGuildAnswerMake{"Night Owls"});
        arven.Send(PacketCGChat{CHAT_TYPE_TALKING, "/setblockmode 8"});
        arven.WaitFor<PacketGCChat>([](const PacketGCChat& told) { return told.Message == "setblockmode 8"; });
        server->GameWorld.Add(TYPE_BUILDING, 14013, {100.5f, 200}, server->GameWorld.NewVid()).fixedAngle = 90;
        arven.connection->travel.Warp(server->GameWorld.atlas.Find("map_b1/square")->position);
        OfflineShop& shop = server->GameWorld.offlineShops[arven.connection->Id()];
        shop.Info.Name = "Arven@Blades";
        shop.Earned = 5'000'000'000;
        for (const uint32_t id : {7u, 700u})
            shop.Items.push_back({.ItemId = id, .PriceInfo = {900}, .Item = {.Vnum = 18, .Count = 1}});
        shop.ReturnToOwner(7);
    }
    server.reset();
    server.emplace(World::Read(Wilds));
    server->AutosaveTo(file);
    TestPlayer arven(*server, "a");
    EXPECT_EQ(arven.connection->Point(POINT_GOLD), 4711);
    EXPECT_EQ(arven.connection->inventory.ItemAt(ItemPos(Equipment_Weapon))->Vnum, 17u);
    EXPECT_TRUE(arven.connection->CurrentCharacter()->friends.contains("Ilveth \"the tall\""));
    EXPECT_EQ(server->GameWorld.atlas.MapAt(arven.connection->Body().Destination()), "map_b1");
    const OfflineShop& shop = server->GameWorld.offlineShops[arven.connection->Id()];
    EXPECT_EQ(shop.Earned, 5'000'000'000u);
    arven.WaitFor<PacketGCChat>([](const PacketGCChat& told) { return told.Message == "<{SAY_SHOP_SOLD}>"; });
    EXPECT_TRUE(shop.Items.size() == 1 && shop.Items[0].Item.Vnum == 18 && shop.Returned.size() == 1 &&
                shop.Returned[0].Id == 7);
    EXPECT_GT(server->GameWorld.NewId(), 700u) << "new offers get new IDs";
    EXPECT_EQ(server->GameWorld.guilds.Of(arven.connection->CurrentCharacter()->info.Id),
              server->GameWorld.guilds.Find("Night Owls"));
    const auto isBuilt = [](const auto& one) {
        return one.second->type == TYPE_BUILDING && one.second->fixedAngle == 90 &&
               one.second->Destination().x == 100.5f;
    };
    EXPECT_EQ(std::ranges::count_if(server->GameWorld.entities, isBuilt), 1);
    TestPlayer ilveth(*server, "b");
    EXPECT_NE(ilveth.Vid(), arven.Vid());
    ilveth.Send(PacketCGWhisper{"Arven", "Are you there?"});
    EXPECT_EQ(ilveth.WaitFor<PacketGCWhisper>().Type, WHISPER_TYPE_TARGET_BLOCKED);
}

// An unfinished card game is paid out, even when the server ends. Expired mails are deleted.
TEST_F(Fighting, LeavingPlayerGetsCardPrize)
{
    const TemporaryFolder folder;
    constexpr uint32_t Deck = 79505, Prize = 27001;
    server->AutosaveTo(folder / "characters");
    {
        TestPlayer arven(*server, "a");
        arven.connection->SetPoint(POINT_GOLD, 40'000);
        arven.connection->inventory.Give(Deck);
        arven.Send(PacketCGChat{CHAT_TYPE_TALKING, "/cards o"});
        arven.WaitFor<PacketGCChat>([](const PacketGCChat& told) { return told.Message == "cards open"; });
        for (const char* title : {"Old", "New"})
            arven.connection->mailbox.SendMail({.Title = title});
        server->GameWorld.FindAccount("a")->mails[0].ExpirtTime = 1;
        server.reset();
    }
    server.emplace(World::Read(Wilds));
    server->AutosaveTo(folder / "characters");
    TestPlayer arven(*server, "a");
    EXPECT_EQ(arven.connection->inventory.CountOwned(Prize), 10u);
    const auto& mails = server->GameWorld.FindAccount("a")->mails;
    EXPECT_TRUE(mails.size() == 1 && mails[0].Title == "New");
    arven.connection->mailbox.SendMail({.Title = "Newest"});
    EXPECT_NE(mails[0].MailId, mails[1].MailId);
}

TEST_F(Fighting, CardMovesWaitWhileFieldIsFull)
{
    TestPlayer arven(*server, "a");
    arven.connection->SetPoint(POINT_GOLD, 40'000);
    arven.connection->inventory.Give(79505);
    for (const char* line : {"o", "a 0", "a 1", "a 2", "p"})
        arven.Send(PacketCGChat{CHAT_TYPE_TALKING, std::string("/cards ") + line});
    arven.WaitFor<PacketGCChat>([](const PacketGCChat& told) { return told.Message == "cards remaincard 16"; });
}

TEST_F(Fighting, PrivateShopRefusesItemsThatCantBeGiven)
{
    TestPlayer arven(*server, "a");
    // a crate, a potion.
    for (const auto& [vnum, answer] :
         {std::pair(50011u, SUBHEADER_GC_SHOP_ERROR), std::pair(27001u, SUBHEADER_GC_SHOP_OPEN_OWNER)})
    {
        arven.connection->inventory.ContainerOf(INVENTORY)->Items = {{0, MakeItem(vnum, 1)}};
        arven.Send(PacketCGMyShop{"Things", {{vnum, 1, ItemPos(0), 100, 0}}});
        arven.WaitFor<PacketGCNewOfflineshop>(
            [&](const PacketGCNewOfflineshop& told) { return told.SubHeader == answer; });
    }
}

TEST_F(Fighting, PartyMembersShareLoot)
{
    TestPlayer arven(*server, "a"), ilveth(*server, "b");
    const auto pickUp = [&] {
        server->GameWorld.DropOnGround(MakeItem(27001, 1), arven.connection->Body().Destination(),
                                       arven.connection->Body());
        ilveth.Send(PacketCGItemPickUp{server->GameWorld.ground.rbegin()->first});
    };
    pickUp();
    ilveth.WaitFor<PacketGCChat>(
        [](const PacketGCChat& told) { return told.Message.find("SAY_NOT_YOURS") != std::string::npos; });
    server->GameWorld.parties.all.push_back(
        {.leader = arven.connection->Id(), .members = {{arven.connection->Id(), {}}, {ilveth.connection->Id(), {}}}});
    pickUp();
    EXPECT_TRUE(FramesUntil([&] { return ilveth.connection->inventory.CountOwned(27001) == 1; }));
}

TEST_F(Fighting, WorldFileNamesOnlyExistingThings)
{
    const World world = World::Load("devserver/world.json");
    const auto isPlace = [&](const std::string& name) { return world.atlas.Find(name).has_value(); };
    const auto isMob = [](uint32_t race) {
        return GameMain::MetaData::MobData::GetEntityByKeyKey_Id(int32_t(race)) != nullptr;
    };
    for (const Spawn& spawn : world.monsters.spawns)
        EXPECT_TRUE(isPlace(spawn.Place) && isMob(spawn.Race)) << spawn.Place << " " << spawn.Race;
    for (const Gate& gate : world.gates)
        EXPECT_TRUE(isPlace(gate.Place) && isPlace(gate.To) && isMob(gate.Race)) << gate.Place;
    for (const uint32_t race :
         {MAIN_RACE_WARRIOR_M, MAIN_RACE_ASSASSIN_W, MAIN_RACE_SURA_M, MAIN_RACE_SHAMAN_W, MAIN_RACE_WOLFMAN_M})
        for (const EnumItemType type : {ITEM_TYPE_WEAPON, ITEM_TYPE_ARMOR})
        {
            const auto suits = [&](const GivenItem& item) {
                return FindItemKind(item.Vnum)->Type == type && FindItemKind(item.Vnum)->CanBeUsedBy(race, 1);
            };
            EXPECT_TRUE(std::ranges::any_of(world.start.items, suits)) << "a new character of race " << race;
        }
    for (const Drop& drop : world.monsters.drops)
        for (const DropItem& item : drop.Items)
            EXPECT_TRUE(isMob(drop.Race) && FindItemKind(item.Vnum)) << drop.Race << " " << item.Vnum;
    for (const Npc& npc : world.npcs)
    {
        EXPECT_TRUE(isMob(npc.Race) && std::ranges::all_of(npc.Places, isPlace)) << npc.Race;
        for (const PacketShopTab& tab : npc.Shop)
            for (const GameShopItemData& item : tab.Items)
                EXPECT_TRUE(!item.Vnum || FindItemKind(item.Vnum)) << npc.Race << " " << item.Vnum;
    }
}

TEST_F(Fighting, RandomRequestsEarnNothing)
{
    TestPlayer arven(*server, "a");
    WorldEntity& wolf = Put(102, *arven.connection);
    wolf.SetPosition(wolf.Destination() + glm::vec2(60, 0));
    std::mt19937 random(7);
    const auto any = [&](uint32_t most) { return uint32_t(random() % most); };
    const auto vid = [&] { return any(2) ? wolf.Vid() : any(2) ? any(3000) : uint32_t(random()); };
    for (int i = 0; i < 20'000; ++i)
    {
        switch (any(9))
        {
        case 0: arven.Send(PacketCGAttack{uint8_t(any(256)), vid(), any(9)}); break;
        case 1: arven.Send(PacketCGUseSkill{int32_t(random()), vid()}); break;
        case 2: arven.Send(PacketCGItemPickUp{vid()}); break;
        case 3: arven.Send(PacketCGShoot{uint8_t(any(256))}); break;
        case 4:
            arven.Send(PacketCGMove{uint8_t(any(256)), uint8_t(any(256)), uint8_t(any(256)), int32_t(random()),
                                    int32_t(random()), any(99), any(99)});
            break;
        case 5: arven.Send(PacketCGSyncPosition{{{vid(), int32_t(any(INT32_MAX)), int32_t(any(INT32_MAX))}}}); break;
        case 6: arven.Send(PacketCGFlyTargeting{vid(), int32_t(random()), int32_t(random())}); break;
        case 7:
            arven.Send(
                PacketCGItemMove{{INVENTORY, int32_t(any(300))}, {INVENTORY, int32_t(any(300))}, uint8_t(any(256))});
            break;
        default:
            arven.Send(PacketCGChat{CHAT_TYPE_TALKING, std::array{"/pvp 1", "/ride", "/user_horse_ride", "/PKMode 9",
                                                                  "/restart_town"}[any(5)]});
        }
        if (i % 500 == 0) Frames(2);
    }
    arven.connection->RecordOnly<PacketCGPong>();
    arven.connection->Ping();
    NextRequest<PacketCGPong>(*arven.connection);
    EXPECT_EQ(arven.connection->Point(POINT_GOLD), 1000);
    EXPECT_EQ(arven.connection->Point(POINT_EXP), 0);
}

TEST_F(Fighting, FindersPointToStarsAndCapeProvokesMonsters)
{
    constexpr uint32_t Finder = 27989, Cape = 70038, Star = 8001;
    constexpr int32_t Cell = 40;
    TestPlayer arven(*server, "a");
    GameConnection& player = *arven.connection;
    // Straight ahead in the scene, whose x axis is mirrored.
    Put(Star, player).SetPosition(player.Body().Destination() + glm::vec2(0, 100));
    Put(Star, player).SetPosition(player.Body().Destination() + glm::vec2(20, 0));
    player.inventory.Put(ItemPos(Cell), MakeItem(Finder, 1));
    for (uint32_t use = 1; use <= 6; ++use)
    {
        arven.Send(PacketCGItemUse{ItemPos(Cell)});
        const auto told =
            arven.WaitFor<PacketGCChat>([](const auto& line) { return line.Message.starts_with("StoneDetect"); });
        EXPECT_EQ(told.Message, fmt::format("StoneDetect {} 1 -90", arven.Vid()));
        EXPECT_EQ(player.inventory.ItemAt(ItemPos(Cell)) ? player.inventory.ItemAt(ItemPos(Cell))->Sockets[0] : 6, use);
    }
    WorldEntity &near = Put(101, player), &far = Put(101, player);
    far.SetPosition(player.Body().Destination() + glm::vec2(60, 0));
    player.inventory.Put(ItemPos(Cell), MakeItem(Cape, 2));
    arven.Send(PacketCGItemUse{ItemPos(Cell)});
    EXPECT_TRUE(FramesUntil([&] { return near.ai->victim == arven.Vid(); }));
    EXPECT_NE(far.ai->victim, arven.Vid());
    EXPECT_EQ(player.inventory.ItemAt(ItemPos(Cell))->Count, 1);
}
