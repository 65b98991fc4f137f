#include "core/Constants.h"
#include "net/packets/GCPlayer.h"
#include "server/world/MonsterHunts.h"
#include "testing/FightTest.h"

using namespace DevServer;
using namespace DevServer::Testing;
using namespace Platform::Testing;

using MonsterFights = FightTest;

static constexpr uint32_t Thornbush = 501; // a rooted monster

TEST_F(MonsterFights, HuntersStandAroundTheirVictim)
{
    TestPlayer arven(*server, "a");
    std::vector<const WorldEntity*> wolves;
    for (int i = 0; i < 8; ++i)
    {
        WorldEntity& wolf = AddMonster(Wolf, arven);
        wolf.attack = 1; // so that the player survives
        Monsters::Provoke(wolf, arven.connection->Body(), Now());
        wolves.push_back(&wolf);
    }
    RunSeconds(8);
    constexpr float MinDistance = 0.59f, MaxDistance = 4; // units; hunters try to keep 1.2, and half of it is enough
    const glm::vec2 victim = arven.connection->Body().PositionAt(Now());
    std::vector<glm::vec2> occupied{victim};
    for (const WorldEntity* wolf : wolves)
    {
        const glm::vec2 position = wolf->PositionAt(Now());
        for (const glm::vec2 other : occupied)
            EXPECT_GT(glm::distance(position, other), MinDistance);
        EXPECT_LT(glm::distance(position, victim), MaxDistance);
        occupied.push_back(position);
    }
}

TEST_F(MonsterFights, OnlyCommonMonstersAttackInGroups)
{
    // Race, and how many hunt at once. Walkers have the rank KNIGHT.
    constexpr std::pair<uint32_t, int> Rows[] = {{Wolf, 3}, {Walker, 1}};
    TestPlayer arven(*server, "a");
    arven.connection->SetPoint(POINT_HP, 100'000);
    for (const auto& [race, atOnce] : Rows)
    {
        std::vector<const WorldEntity*> monsters;
        for (int i = 0; i < 5; ++i)
            monsters.push_back(&AddMonster(race, arven));
        RunSeconds(6);
        const auto isHunting = [](const WorldEntity* monster) { return monster->ai->victim != 0; };
        EXPECT_EQ(std::ranges::count_if(monsters, isHunting), atOnce) << race;
        for (const WorldEntity* monster : monsters)
            server->GameWorld.Remove(monster->Vid());
    }
}

TEST_F(MonsterFights, MonsterPushedFarFromHomeFightsOn)
{
    TestPlayer arven(*server, "a");
    WorldEntity& bear = AddMonster(Bear, arven);
    bear.attack = 1;
    bear.ai->home += glm::vec2(100, 0);
    bear.SetPosition(bear.PositionAt(Now()) + glm::vec2(0, 4));
    const auto hasRecovered = [&] { return bear.health == bear.maxHealth; };
    Damage(bear, 5, arven);
    RunSeconds(3);
    EXPECT_FALSE(hasRecovered()) << "the bear should still fight";
    Platform::Clock::Skip(3); // more than 5 seconds since the last hit
    EXPECT_TRUE(FramesUntil(hasRecovered)) << "it gives up a victim that doesn't fight back";
}

TEST_F(MonsterFights, MonsterTurnsToSecondPlayerAfterKillingFirst)
{
    TestPlayer arven(*server, "a"), ilveth(*server, "b");
    WorldEntity& bear = AddMonster(Bear, arven);
    ilveth.connection->Body().SetPosition(bear.Destination() + glm::vec2(5, 0));
    Damage(bear, 1, arven);
    ilveth.Send(PacketCGAttack{0, bear.Vid(), 0});
    ilveth.WaitForServer();
    Fights::ApplyDamage(server->GameWorld, arven.connection->Body(), 10'000, DAMAGE_NORMAL, &bear);
    RunSeconds(1);
    EXPECT_EQ(bear.ai->victim, ilveth.Vid());
    EXPECT_LT(bear.health, bear.maxHealth) << "it should fight on, not go home and recover";
}

TEST_F(MonsterFights, DeadMonsterLeavesGoldAndExperience)
{
    TestPlayer arven(*server, "a");
    // A sword and armour of grade 2, so that the player wins.
    arven.connection->inventory.Put(ItemPos(Equipment_Weapon), MakeItem(12, 1));
    arven.connection->inventory.Put(ItemPos(Equipment_Body), MakeItem(11202, 1));
    WorldEntity& wolf = AddMonster(Wolf, arven);
    const uint32_t vid = wolf.Vid();
    EXPECT_EQ(arven.WaitFor<PacketGCCharacterAdd>([&](const auto& one) { return one.VID == vid; }).StateFlag,
              ADD_CHARACTER_STATE_SPAWN);
    arven.Send(PacketCGTarget{vid});
    EXPECT_EQ(arven.WaitFor<PacketGCTarget>().HpPercent, 100);
    while (!Fights::IsDead(wolf) && !HasFailure())
    {
        const int32_t health = wolf.health;
        arven.Send(PacketCGAttack{0, vid, 0});
        EXPECT_TRUE(FramesUntil([&] { return wolf.health < health; }));
        RunSeconds(0.7); // a player can't attack faster
    }
    arven.WaitFor<PacketGCOwnership>(
        [&](const auto& one) { return one.OwnerVID == arven.Vid() && one.VictimVID == vid; });
    EXPECT_EQ(arven.WaitFor<PacketGCDead>().VID, vid);
    EXPECT_GT(arven.connection->Point(POINT_EXP), 0);
    ASSERT_EQ(server->GameWorld.ground.size(), 1u);
    const uint32_t gold = server->GameWorld.ground.begin()->first;

    TestPlayer ilveth(*server, "b");
    ilveth.Send(PacketCGItemPickUp{gold});
    ilveth.WaitForServer();
    EXPECT_EQ(server->GameWorld.ground.size(), 1u) << "only the owner can pick it up";
    arven.Send(PacketCGItemPickUp{gold});
    EXPECT_TRUE(FramesUntil([&] { return server->GameWorld.ground.empty(); }));
    EXPECT_GT(arven.connection->Point(POINT_GOLD), StartGold);
}

// With gear and usual attributes of the player's level.
TEST_F(MonsterFights, CommonMonsterOfSameLevelTakesFourToSixHits)
{
    TestPlayer arven(*server, "a");
    GameConnection& player = *arven.connection;
    const std::tuple<int32_t, uint32_t, uint32_t> rows[] = {// level, weapon, armour
                                                            {1, 10, 11200},
                                                            {4, 13, 11203},
                                                            {8, 17, 11207},
                                                            {12, 19, 11209}};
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
        using Fights::LevelStats;
        const double damage =
            (status[POINT_MIN_ATK] + status[POINT_MAX_ATK]) / 2.0 - LevelStats::Defence(uint32_t(level));
        const double hits = LevelStats::Health(uint32_t(level)) / damage;
        EXPECT_TRUE(hits > 3.5 && hits <= 6) << "level " << level << ": " << hits;
        // Meanwhile the monster bites twice.
        const double bites = 2.0 * (LevelStats::Attack(uint32_t(level)) - player.Point(POINT_DEF_GRADE));
        const double lostShare = bites / player.Point(POINT_MAX_HP);
        EXPECT_TRUE(lostShare >= 0.02 && lostShare <= 0.08) << "level " << level << ": " << lostShare;
    }
}

// Assumes ten seconds for each monster of the player's level, and no rewards of quests.
TEST(Levels, UpToTenTakeLittleMoreThanAnHour)
{
    double minutes = 0;
    for (uint32_t level = 1; level < 10; ++level)
    {
        minutes +=
            double(Fights::LevelStats::ExperienceToNextLevel(level)) / Fights::LevelStats::Experience(level) * 10 / 60;
        if (level == 1) EXPECT_NEAR(minutes, 1.25, 0.25);
    }
    EXPECT_NEAR(minutes, 78, 8);
}

TEST_F(MonsterFights, LastHitAloneEarnsNothing)
{
    TestPlayer arven(*server, "a"), ilveth(*server, "b");
    GameConnection &fighter = *arven.connection, &thief = *ilveth.connection;
    thief.Body().SetPosition(fighter.Body().Destination());
    WorldEntity& bear = AddMonster(Bear, arven);
    server->GameWorld.RefreshViews();
    Damage(bear, bear.health - 1, arven);
    Damage(bear, 1, ilveth);
    EXPECT_GT(fighter.Point(POINT_EXP), 0);
    EXPECT_EQ(thief.Point(POINT_EXP), 0);
    for (const auto& [vid, item] : server->GameWorld.ground)
        EXPECT_EQ(item.ownerVid, fighter.Body().Vid());
}

TEST_F(MonsterFights, MonsterAppearsOnceButVanishesWithSmokeForEverybody)
{
    TestPlayer arven(*server, "a");
    const WorldEntity& wolf = AddMonster(Wolf, arven);
    RunSeconds(5);
    EXPECT_FALSE(wolf.visibleState.StateFlag & ADD_CHARACTER_STATE_SPAWN);
    EXPECT_TRUE(wolf.HasFlag(AFFECT_SPAWN)) << "clients show the smoke only with this flag";
}

// Clients slow and stop a monster at once, so the server has to do the same.
TEST_F(MonsterFights, SlowedMonsterWalksOnSlowlyAndStunnedOneStops)
{
    TestPlayer arven(*server, "a");
    World& world = server->GameWorld;
    WorldEntity& wolf = AddMonster(Wolf, arven);
    wolf.WalkTo(wolf.Destination() + glm::vec2(20, 0), world.SpeedOf(wolf, !wolf.isInWalkMode), Now());
    const Milliseconds arrival = wolf.Arrival();
    Fights::Slow(world, wolf);
    EXPECT_GT(wolf.Arrival(), arrival + 500);
    Fights::Stun(world, wolf);
    EXPECT_FALSE(wolf.IsWalking(Now()));
}

TEST_F(MonsterFights, StunAndDeathEndAttackOfMonster)
{
    TestPlayer arven(*server, "a");
    GameConnection& player = *arven.connection;
    for (const bool isKilled : {false, true})
    {
        WorldEntity& walker = AddMonster(Walker, arven);
        Monsters::Provoke(walker, player.Body(), Now());
        ASSERT_TRUE(FramesUntil([&] { return walker.ai->attackHitsAt; }));
        if (isKilled)
        {
            Damage(walker, walker.maxHealth, arven);
            Platform::Clock::Skip(3); // until it revives
            ASSERT_TRUE(FramesUntil([&] { return !Fights::IsDead(walker); }));
            RunSeconds(0.2);
        }
        else
        {
            Fights::Stun(server->GameWorld, walker);
            RunSeconds(1.5);
        }
        EXPECT_EQ(player.Point(POINT_HP), player.Point(POINT_MAX_HP)) << (isKilled ? "killed" : "stunned");
        server->GameWorld.Remove(walker.Vid());
    }
}

TEST_F(MonsterFights, MonsterKilledByReturnedDamageStaysDead)
{
    TestPlayer arven(*server, "a");
    GameConnection& player = *arven.connection;
    player.SetPoint(POINT_DX, -2); // never evades
    player.SetPoint(POINT_REFLECT_MELEE, 100);
    WorldEntity& wolf = AddMonster(Wolf, arven);
    wolf.health = 1;
    Monsters::Provoke(wolf, player.Body(), Now());
    ASSERT_TRUE(FramesUntil([&] { return wolf.ai->attackHitsAt; }));
    wolf.ai->nextDecision = wolf.ai->attackHitsAt; // as if it was hit just before
    RunSeconds(2);
    EXPECT_LT(player.Point(POINT_HP), player.Point(POINT_MAX_HP));
    EXPECT_EQ(wolf.health, 0);
}

TEST_F(MonsterFights, MonsterReachesDistantArcherWithoutRecovering)
{
    constexpr float BowRange = 24;
    TestPlayer arven(*server, "a");
    WorldEntity& walker = AddMonster(Walker, arven);
    walker.SetPosition(walker.Destination() - glm::vec2(0, BowRange));
    const auto isHurt = [&player = *arven.connection] { return player.Point(POINT_HP) < player.Point(POINT_MAX_HP); };
    for (int shot = 0; !isHurt() && !HasFailure(); ++shot)
    {
        walker.SetPosition(walker.PositionAt(Now())); // each arrow stops it for a moment
        Damage(walker, 1, arven);
        if (shot < 8) Fights::Stun(server->GameWorld, walker); // for longer than a monster hunts in vain
        const int32_t health = walker.health;
        RunSeconds(0.8); // until the next shot
        EXPECT_EQ(walker.health, health);
    }
}

TEST_F(MonsterFights, RootedMonsterRecoversOnlyAfterLastShot)
{
    TestPlayer arven(*server, "a");
    WorldEntity& bush = AddMonster(Thornbush, arven);
    bush.SetPosition(bush.Destination() - glm::vec2(0, 24));
    for (int shot = 1; shot <= 10; ++shot)
    {
        Damage(bush, 1, arven);
        RunSeconds(0.8); // until the next shot
        EXPECT_EQ(bush.health, bush.maxHealth - shot);
    }
    RunSeconds(6);
    EXPECT_EQ(bush.health, bush.maxHealth);
}

TEST_F(MonsterFights, RootedMonsterForgetsPlayersWhoFightElsewhere)
{
    TestPlayer arven(*server, "a"), ilveth(*server, "b");
    WorldEntity &bush = AddMonster(Thornbush, arven), &star = AddMonster(Star, arven);
    star.SetPosition(bush.Destination() - glm::vec2(0, 50));
    for (const WorldEntity* victim : {&bush, &star, &star, &star, &star})
    {
        for (TestPlayer* player : {&arven, &ilveth})
        {
            player->connection->Body().SetPosition(victim->Destination());
            player->Send(PacketCGAttack{0, victim->Vid(), 0});
            player->WaitForServer();
        }
        EXPECT_LT(victim->health, victim->maxHealth);
        RunSeconds(3);
    }
    EXPECT_EQ(bush.health, bush.maxHealth);
}

// The archer stands behind obstacles, and each arrow stops the monster for a moment.
TEST_F(MonsterFights, MonsterGoesAroundCornersToArcher)
{
    constexpr float Distance = 12;
    TestPlayer arven(*server, "a");
    const Atlas& atlas = server->GameWorld.atlas;
    WorldEntity& body = arven.connection->Body();
    const glm::vec2 field = atlas.Find("map_a1/field-6")->position;
    const auto isBehindCorner = [&](glm::vec2 position) {
        const glm::vec2 goal = position + glm::vec2(Distance, 0), turn = position + glm::vec2(Distance / 2, 5);
        const auto isFree = [&](glm::vec2 from, glm::vec2 to) { return atlas.StopBeforeObstacle(from, to) == to; };
        return !isFree(position, goal) && isFree(position, turn) && isFree(turn, goal);
    };
    glm::vec2 corner = field;
    while (!isBehindCorner(corner))
        corner = field + 0.5f +
                 glm::vec2(server->GameWorld.random.Between(-100, 100), server->GameWorld.random.Between(-100, 100));
    const struct
    {
        const char* name;
        glm::vec2 wolf, archer;
    } rows[] = {{"one corner", corner, corner + glm::vec2(Distance, 0)},
                {"several corners", {1552.9f, 1310.5f}, {1555.5f, 1297.5f}}};
    for (const auto& row : rows)
    {
        WorldEntity& wolf = AddMonster(Wolf, arven);
        wolf.SetPosition(row.wolf);
        wolf.ai->home = row.wolf;
        body.SetPosition(row.archer);
        const auto isThere = [&] { return glm::distance(wolf.PositionAt(Now()), body.Destination()) < 2.5f; };
        for (int shot = 0; !isThere() && !HasFailure(); ++shot)
        {
            wolf.SetPosition(wolf.PositionAt(Now()));
            Damage(wolf, 1, arven);
            const int32_t health = wolf.health;
            RunSeconds(0.8); // until the next shot
            EXPECT_EQ(wolf.health, health) << row.name;
            ASSERT_LT(shot, 20) << row.name << ": the wolf should have arrived";
        }
        server->GameWorld.Remove(wolf.Vid());
    }
}

TEST_F(MonsterFights, MonsterFindsWayHomeAroundCorners)
{
    TestPlayer arven(*server, "a");
    WorldEntity& wolf = AddMonster(Wolf, arven);
    wolf.SetPosition({1555.5f, 1297.5f});
    wolf.ai->home = {1552.9f, 1310.5f};
    for (int turn = 0; turn < 10; ++turn)
    {
        MonsterHunts::GoHome(server->GameWorld, wolf, Now());
        wolf.SetPosition(wolf.Destination());
    }
    EXPECT_LT(glm::distance(wolf.Destination(), wolf.ai->home), 1);
}

TEST_F(MonsterFights, MonsterMovesOnAfterMakingRoomForRevivedPlayer)
{
    TestPlayer arven(*server, "a");
    WorldEntity& wolf = AddMonster(Wolf, arven);
    wolf.ai->nextDecision = Now() + 10'000;
    server->GameWorld.ClearArea(wolf.Destination(), /*radius=*/5, TYPE_ENEMY);
    EXPECT_LE(wolf.ai->nextDecision, Now()) << "clients would show it elsewhere until then";
}

TEST_F(MonsterFights, StarsCallMonstersAndUndeadReviveOnce)
{
    TestPlayer arven(*server, "a");
    World& world = server->GameWorld;
    WorldEntity& star = AddMonster(Star, arven);
    const size_t count = world.entities.size();
    Damage(star, star.maxHealth / 3, arven);
    EXPECT_GT(world.entities.size(), count);
    EXPECT_NE(star.visibleState.AffectFlag[0], 0u) << "it should smoke";
    EXPECT_FALSE(star.HasFlag(AFFECT_INVISIBILITY)) << "its name should stay";

    WorldEntity& walker = AddMonster(Walker, arven);
    const uint32_t vid = walker.Vid();
    const auto kill = [&] { Fights::ApplyDamage(world, walker, walker.maxHealth, DAMAGE_NORMAL, nullptr); };
    kill();
    Platform::Clock::Skip(3.1); // it revives after 3 seconds
    EXPECT_TRUE(FramesUntil([&] { return !Fights::IsDead(walker); }));
    kill();
    Platform::Clock::Skip(5.1); // bodies disappear after 5 seconds
    EXPECT_TRUE(FramesUntil([&] { return !world.FindEntity(vid); }));
}

TEST_F(MonsterFights, FindersPointToStarsAndCapeProvokesMonsters)
{
    constexpr uint32_t Finder = 27989, Cape = 70038;
    constexpr uint32_t FinderUses = 6; // counted in its socket; the last one uses it up
    const ItemPos cell(40);
    TestPlayer arven(*server, "a");
    GameConnection& player = *arven.connection;
    // The second star is nearer: 20 units are distance step 1. It lies at -90 degrees, as the scene's x axis is
    // mirrored.
    AddMonster(Star, arven).SetPosition(player.Body().Destination() + glm::vec2(0, 100));
    AddMonster(Star, arven).SetPosition(player.Body().Destination() + glm::vec2(20, 0));
    player.inventory.Put(cell, MakeItem(Finder, 1));
    for (uint32_t use = 1; use <= FinderUses; ++use)
    {
        arven.Send(PacketCGItemUse{cell});
        const auto command =
            arven.WaitFor<PacketGCChat>([](const auto& line) { return line.Message.starts_with("StoneDetect"); });
        EXPECT_EQ(command.Message, fmt::format("StoneDetect {} 1 -90", arven.Vid()));
        const GameItemData* finder = player.inventory.ItemAt(cell);
        EXPECT_EQ(finder ? finder->Sockets[0] : FinderUses, use);
    }
    WorldEntity &near = AddMonster(Dog, arven), &far = AddMonster(Dog, arven);
    far.SetPosition(player.Body().Destination() + glm::vec2(60, 0));
    player.inventory.Put(cell, MakeItem(Cape, 2));
    arven.Send(PacketCGItemUse{cell});
    EXPECT_TRUE(FramesUntil([&] { return near.ai->victim == arven.Vid(); }));
    EXPECT_NE(far.ai->victim, arven.Vid());
    EXPECT_EQ(player.inventory.ItemAt(cell)->Count, 1);
}
