#include "net/packets/GCPlayer.h"
#include "server/Console.h"
#include "server/SavedGame.h"
#include "testing/Fakes.h"
#include "testing/FightTest.h"

using namespace DevServer;
using namespace DevServer::Testing;
using namespace Platform::Testing;

using PlayerFights = FightTest;

TEST_F(PlayerFights, PlayerRevivesOnTheSpot)
{
    TestPlayer arven(*server, "a");
    constexpr uint32_t DefencePotion = 1000 + POINT_DEF_GRADE_BONUS; // as the command numbers it, which adds 50
    for (const auto& command : {fmt::format("affect {} 600", DefencePotion), std::string("affect POISON 600")})
        EXPECT_EQ(RunCommand(*server, command), "");
    EXPECT_EQ(RunCommand(*server, fmt::format("kill {}", arven.Vid())), "");
    EXPECT_EQ(arven.WaitFor<PacketGCDead>().VID, arven.Vid());
    arven.Send(PacketCGAttack{0, AddMonster(Dog, arven).Vid(), 0}); // dead players can't attack
    arven.Say("/restart_here");
    // Clients ignore new health until this window closes.
    arven.WaitForLine("CloseRestartWindow");
    const int32_t tenth = arven.connection->Point(POINT_MAX_HP) / 10;
    arven.WaitFor<PacketGCPointChange>(
        [&](const auto& packet) { return packet.Type == POINT_HP && packet.Value == tenth; });
    EXPECT_EQ(arven.WaitFor<PacketGCCharacterAdd>().VID, arven.Vid()) << "the player should be announced anew";
    EXPECT_GT(arven.connection->Point(POINT_HP), 0);
    EXPECT_EQ(arven.connection->Point(POINT_DEF_GRADE_BONUS), 50) << "potions outlast death";
    EXPECT_FALSE(arven.connection->Body().HasFlag(AFFECT_POISON));
    RunCommand(*server, "affect POISON 600");
    const int32_t health = arven.connection->Point(POINT_HP);
    Platform::Clock::Skip(1.1);
    EXPECT_TRUE(FramesUntil([&] { return arven.connection->Point(POINT_HP) < health; })) << "poison should hurt";
}

TEST_F(PlayerFights, AnnouncementReachesEverybody)
{
    TestPlayer arven(*server, "a"), ilveth(*server, "b");
    EXPECT_EQ(RunCommand(*server, "announce Hello"), "");
    arven.WaitForLine("Hello");
    ilveth.WaitForLine("Hello");
}

TEST_F(PlayerFights, RevivalInTownIsSaved)
{
    const TemporaryFolder folder;
    const auto savedPosition = [&] {
        SaveGame(server->GameWorld, folder / "characters");
        World restarted = World::Read(Wilds);
        LoadSavedGame(restarted, folder / "characters");
        const SimplePlayerInformation& info = restarted.FindAccount("a")->characters[0].info;
        return glm::ivec2(info.X, info.Y);
    };
    const glm::ivec2 town(server->GameWorld.atlas.StartPositionOf(EMPIRE_A));
    {
        TestPlayer arven(*server, "a");
        EXPECT_NE(savedPosition(), town);
        RunCommand(*server, fmt::format("kill {}", arven.Vid()));
        arven.WaitFor<PacketGCDead>();
        arven.Say("/restart_town");
        EXPECT_EQ(arven.WaitFor<PacketGCCharacterAdd>().VID, arven.Vid());
        EXPECT_EQ(savedPosition(), town) << "even if the server ends at once";
    }
    EXPECT_EQ(savedPosition(), town);
}

TEST_F(PlayerFights, DuelNeedsBothPlayersAndEndsWithDeath)
{
    TestPlayer arven(*server, "a"), ilveth(*server, "b");
    const World& world = server->GameWorld;
    EXPECT_FALSE(Fights::CanAttack(world, arven.connection->Body(), ilveth.connection->Body()));
    for (const bool isFirst : {true, false})
    {
        arven.Say(fmt::format("/pvp {}", ilveth.Vid()));
        ilveth.WaitFor<PacketGCChat>([](const auto& line) { return line.Message == "<{SAY_DUEL}{Arven}>"; });
        EXPECT_EQ(ilveth.WaitFor<PacketGCPVP>().Mode, PVP_MODE_AGREE);
        if (!isFirst) break;
        Platform::Clock::Skip(31); // the challenge has expired, and can be repeated
        EXPECT_EQ(arven.WaitFor<PacketGCPVP>([](const auto& packet) { return packet.Mode == PVP_MODE_NONE; }).SrcVID,
                  arven.Vid());
    }
    ilveth.Say(fmt::format("/pvp {}", arven.Vid()));
    arven.WaitFor<PacketGCPVP>([](const auto& packet) { return packet.Mode == PVP_MODE_FIGHT; });
    EXPECT_TRUE(Fights::CanAttack(world, arven.connection->Body(), ilveth.connection->Body()));
    const glm::vec2 start = ilveth.connection->Body().Destination(), pushed = start + glm::vec2(2, 0);
    arven.Send(PacketCGSyncPosition{{{ilveth.Vid(), int32_t(pushed.x) * 100, int32_t(pushed.y) * 100}}});
    EXPECT_EQ(ilveth.WaitFor<PacketGCSyncPosition>().Elements.at(0).VID, ilveth.Vid())
        << "the server should also tell the pushed player";
    EXPECT_LT(glm::distance(ilveth.connection->Body().Destination(), pushed), 1);
    EXPECT_LT(glm::distance(ilveth.connection->Body().Destination(), start), 1.5) << "farther, players fall";

    glm::vec2 wall = pushed;
    while (!world.atlas.HasAttribute(wall, GameMain::AttrFlags::Block))
        wall.x += 1;
    for (const TestPlayer* player : {&arven, &ilveth})
        player->connection->Body().SetPosition(wall - glm::vec2(1, 0));
    arven.Send(PacketCGSyncPosition{{{ilveth.Vid(), int32_t(wall.x) * 100, int32_t(wall.y) * 100}}});
    const PacketGCSyncPositionElement shown = ilveth.WaitFor<PacketGCSyncPosition>().Elements.at(0);
    EXPECT_FALSE(world.atlas.HasAttribute({shown.X, shown.Y}, GameMain::AttrFlags::Block))
        << "others should see the player before the wall";
    RunCommand(*server, fmt::format("kill {}", arven.Vid()));
    EXPECT_EQ(ilveth.WaitFor<PacketGCPVP>([](const auto& packet) { return packet.Mode == PVP_MODE_NONE; }).SrcVID,
              arven.Vid());
}

TEST_F(PlayerFights, HitPushesVictimEvenIfAttackerDiesMeanwhile)
{
    TestPlayer arven(*server, "a"), ilveth(*server, "b");
    const WorldEntity& bear = AddMonster(Bear, arven);
    arven.Send(PacketCGAttack{0, bear.Vid(), 0});
    arven.WaitFor<PacketGCDamageInfo>();
    RunCommand(*server, fmt::format("kill {}", arven.Vid()));
    const glm::ivec2 pushed = bear.Destination() + glm::vec2(2, 0);
    arven.Send(PacketCGSyncPosition{{{bear.Vid(), pushed.x * 100, pushed.y * 100}}});
    EXPECT_EQ(ilveth.WaitFor<PacketGCSyncPosition>().Elements.at(0).VID, bear.Vid());
}

TEST_F(PlayerFights, MurderVictimCanStartDuelWithoutConsent)
{
    TestPlayer arven(*server, "a"), ilveth(*server, "b");
    Damage(ilveth.connection->Body(), 100'000, arven);
    for (TestPlayer* player : {&arven, &ilveth})
        EXPECT_EQ(
            player->WaitFor<PacketGCPVP>([](const auto& packet) { return packet.Mode == PVP_MODE_REVENGE; }).SrcVID,
            arven.Vid());
    ilveth.Say(fmt::format("/pvp {}", arven.Vid()));
    arven.WaitFor<PacketGCPVP>([](const auto& packet) { return packet.Mode == PVP_MODE_FIGHT; });
}

// Clients forget revenge with each change of maps and each duel, so the server has to repeat it.
TEST_F(PlayerFights, RevengeLastsUntilOnePlayerKillsTheOther)
{
    std::optional<TestPlayer> murderer, victim, other;
    murderer.emplace(*server, "a");
    victim.emplace(*server, "b");
    other.emplace(*server, "c");
    const uint32_t vid = victim->Vid();
    const auto kill = [this](const TestPlayer& killed, const TestPlayer& attacker) {
        Damage(killed.connection->Body(), 100'000, attacker);
        killed.connection->recovery.Revive(/*isInTown=*/false);
    };
    const auto waitForMode = [vid](TestPlayer& player, EnumPVPMode wanted, const char* when) {
        SCOPED_TRACE(when);
        player.WaitFor<PacketGCPVP>([=](const auto& packet) {
            return packet.Mode == wanted && (packet.SrcVID == vid || packet.DstVID == vid);
        });
    };
    const auto travel = [this](std::optional<TestPlayer>& player, const char* account) {
        player->connection->travel.Warp({4100, 1030}); // to another map
        player.reset();
        player.emplace(*server, account);
    };
    const auto takeRevenge = [&] { victim->Say(fmt::format("/pvp {}", murderer->Vid())); };
    kill(*victim, *murderer);
    travel(victim, "b");
    waitForMode(*victim, PVP_MODE_REVENGE, "after the victim has changed maps");
    travel(murderer, "a");
    waitForMode(*murderer, PVP_MODE_REVENGE, "after the murderer has changed maps");
    kill(*murderer, *other);
    takeRevenge();
    waitForMode(*victim, PVP_MODE_FIGHT, "although another player has killed the murderer");
    travel(murderer, "a");
    waitForMode(*victim, PVP_MODE_REVENGE, "after the murderer has left the duel");
    takeRevenge();
    waitForMode(*victim, PVP_MODE_FIGHT, "again");
    kill(*murderer, *victim);
    waitForMode(*victim, PVP_MODE_NONE, "after the revenge");
    takeRevenge();
    waitForMode(*murderer, PVP_MODE_AGREE, "an ordinary challenge");

    kill(*victim, *murderer);
    waitForMode(*victim, PVP_MODE_REVENGE, "once more");
    Platform::Clock::Skip(601);
    waitForMode(*victim, PVP_MODE_NONE, "too late");
}

TEST_F(PlayerFights, ThornsHurtOnlyMeleeAttackers)
{
    constexpr uint32_t Sword = 10, Bow = 2000;
    constexpr struct
    {
        uint32_t weapon;
        float distance; // units
        bool isHurt;
    } Rows[] = {{Sword, 1, true}, {Bow, 1, false}, {Sword, 20, false}}; // the last one hits from afar, as a skill can
    TestPlayer arven(*server, "a"), ilveth(*server, "b");
    GameConnection &attacker = *arven.connection, &victim = *ilveth.connection;
    victim.SetPoint(POINT_HP, 10'000);
    victim.SetPoint(POINT_DX, -2); // never evades; at 0, the chance is still 1 percent
    victim.SetPoint(POINT_REFLECT_MELEE, 50);
    for (const auto& [weapon, distance, isHurt] : Rows)
    {
        attacker.inventory.Put(ItemPos(Equipment_Weapon), MakeItem(weapon, 1));
        attacker.Body().SetPosition(victim.Body().Destination() + glm::vec2(distance, 0));
        const int32_t health = attacker.Point(POINT_HP);
        Fights::Hit(server->GameWorld, attacker.Body(), victim.Body(), 100);
        EXPECT_EQ(attacker.Point(POINT_HP) < health, isHurt) << weapon << " from " << distance;
    }
}
