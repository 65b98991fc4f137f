#include "core/Constants.h"
#include "net/packets/GCPlayer.h"
#include "server/Console.h"
#include "server/SavedGame.h"
#include "server/world/StatusEffects.h"
#include "testing/Fakes.h"
#include "testing/FightTest.h"

using namespace DevServer;
using namespace DevServer::Testing;
using namespace Platform::Testing;

using SkillUses = FightTest;

TEST_F(SkillUses, PlayerLearnsToRideAtLevel40)
{
    TestPlayer arven(*server, "a");
    GameConnection& player = *arven.connection;
    const PlayerSkill& riding = player.CurrentCharacter()->skills[SkillIndex_Riding];
    player.SetPoint(POINT_LEVEL, 39);
    player.SetPoint(POINT_NEXT_EXP, 1);
    EXPECT_EQ(riding.Level, 0);
    WorldEntity& wolf = AddMonster(Wolf, arven);
    wolf.health = 1;
    Fights::Hit(server->GameWorld, player.Body(), wolf, 100);
    EXPECT_EQ(player.Point(POINT_LEVEL), 40);
    // All at once, because the client allows skills on horseback only from level 20 on.
    EXPECT_EQ(riding.Level, 21) << "skills can't be used on horseback without it";
}

TEST_F(SkillUses, HorseDependsOnSkillAndCostume)
{
    TestPlayer arven(*server, "a"), ilveth(*server, "b");
    arven.Say("/user_horse_ride");
    constexpr uint32_t Horse = 20106, FightingHorse = 20109, HorseOfCostume = 20107; // races
    const auto waitForMount = [&](uint32_t race) {                                   // as other players see it
        ilveth.WaitFor<PacketGCCharacterAdditionalInfo>(
            [&](const auto& packet) { return packet.VID == arven.Vid() && packet.MountVnum == race; });
    };
    waitForMount(Horse);
    GameConnection& player = *arven.connection;
    for (const auto& [point, value] : {std::pair(POINT_LEVEL, 39), {POINT_NEXT_EXP, 1}, {POINT_HP, 0}})
        player.SetPoint(point, value);
    player.experience.Share(AddMonster(Wolf, arven)); // reaches level 40 while dead, and learns to ride
    player.SetPoint(POINT_HP, 100);
    arven.Say("/dismount");
    EXPECT_TRUE(FramesUntil([&] { return !player.Body().visibleState.MountVnum; }));
    arven.Say("/user_horse_ride");
    waitForMount(FightingHorse);

    constexpr uint32_t HorseCostume = 52001, PolymorphMarble = 70104;
    const ItemPos cell(40);
    player.inventory.Put(cell, {.Vnum = HorseCostume, .Count = 1});
    arven.Send(PacketCGItemUse{cell});
    waitForMount(HorseOfCostume);

    const auto waitFor = [&](uint32_t mask, uint32_t mount) {
        const WorldEntity& body = player.Body();
        return FramesUntil([&] { return body.mask == mask && body.visibleState.MountVnum == mount; });
    };
    player.inventory.Put(cell, {.Vnum = PolymorphMarble, .Count = 1, .Sockets = {Dog}});
    arven.Send(PacketCGItemUse{cell});
    EXPECT_TRUE(waitFor(/*mask=*/Dog, /*mount=*/0)) << "polymorphed players can't ride";
    arven.Say("/user_horse_ride");
    EXPECT_TRUE(waitFor(/*mask=*/0, /*mount=*/HorseOfCostume));
    EXPECT_EQ(RunCommand(*server, "as Arven warp map_b1/square"), "");
    EXPECT_EQ(arven.WaitFor<PacketGCWarp>().Port, server->GamePort());
    EXPECT_EQ(server->GameWorld.atlas.MapAt(arven.connection->Body().Destination()), "map_b1");
}

// A mask shows the enemy that its owner has killed last, but as a star nobody could walk or fight.
TEST_F(SkillUses, MasksNeverShowStars)
{
    constexpr uint32_t Mask = 70103;
    TestPlayer arven(*server, "a");
    GameConnection& player = *arven.connection;
    for (const uint32_t race : {Bear, Star})
        player.experience.Share(AddMonster(race, arven));
    player.inventory.Put(Mask);
    const auto& items = player.inventory.ContainerOf(INVENTORY)->Items;
    EXPECT_TRUE(std::ranges::any_of(
        items, [](const auto& entry) { return entry.second.Vnum == Mask && entry.second.Sockets[0] == Bear; }));
}

// Clients move a masked player like the monster. A player whom the server moves more slowly is put back after a minute.
TEST_F(SkillUses, MaskedPlayerRunsLikeMonster)
{
    TestPlayer arven(*server, "a");
    World& world = server->GameWorld;
    WorldEntity& body = arven.connection->Body();
    StatusEffects::Add(world, body, {.type = NEW_AFFECT_POLYMORPH, .value = Wolf, .end = Now() + 60'000});
    EXPECT_EQ(world.SpeedOf(body, true), world.SpeedOf(AddMonster(Wolf, arven), true));
}

TEST_F(SkillUses, MaskedArcherBitesWithoutArrows)
{
    constexpr uint32_t Bow = 2000;
    TestPlayer arven(*server, "a");
    GameConnection& player = *arven.connection;
    player.inventory.Put(ItemPos(Equipment_Weapon), MakeItem(Bow, 1));
    StatusEffects::Add(server->GameWorld, player.Body(),
                       {.type = NEW_AFFECT_POLYMORPH, .value = Wolf, .end = Now() + 60'000});
    const WorldEntity& bear = AddMonster(Bear, arven);
    arven.Send(PacketCGAttack{0, bear.Vid(), 0});
    arven.WaitForServer();
    EXPECT_LT(bear.health, bear.maxHealth);
}

TEST_F(SkillUses, MaskedPlayerBitesOnTheSpot)
{
    TestPlayer arven(*server, "a");
    WorldEntity& body = arven.connection->Body();
    StatusEffects::Add(server->GameWorld, body, {.type = NEW_AFFECT_POLYMORPH, .value = Wolf, .end = Now() + 60'000});
    const glm::vec2 position = body.Destination();
    for (int bite = 0; bite < 2; ++bite)
        arven.Send(PacketCGMove{.Func = FUNC_COMBO, .X = int32_t(position.x), .Y = int32_t(position.y)});
    arven.WaitForServer();
    EXPECT_EQ(body.Destination(), position) << "others would see steps";
}

TEST_F(SkillUses, EffectsOutlastTravelAndRestart)
{
    const auto maskAndBonus = [](GameConnection& player) {
        return std::pair(player.Body().mask, player.Point(POINT_ATT_GRADE_BONUS));
    };
    // Both effects have the same value: the race of the mask, and the number that is added to the point.
    const auto addEffect = [this](uint32_t type, EnumPointTypes point, uint32_t flag) {
        GameConnection& arven = *server->GameWorld.players.front();
        StatusEffects::Add(server->GameWorld, arven.Body(),
                           {.type = type, .point = point, .value = Dog, .flag = flag, .end = Now() + 60'000});
    };
    {
        TestPlayer arven(*server, "a");
        addEffect(NEW_AFFECT_POLYMORPH, POINT_NONE, AFFECT_POLYMORPH);
        addEffect(NEW_AFFECT_MALL, POINT_ATT_GRADE_BONUS, AFFECT_NUM);
        EXPECT_EQ(maskAndBonus(*arven.connection), std::pair(uint16_t(Dog), int32_t(Dog)));
        arven.Say("/PKMode 2");
        EXPECT_TRUE(FramesUntil([&] { return arven.connection->Body().visibleState.PkMode == PK_MODE_FREE; }));
        arven.connection->travel.Warp(server->GameWorld.atlas.Find("map_b1/square")->position);
    }
    const TemporaryFolder folder;
    for (const char* when : {"in another land", "after a login"})
    {
        const TestPlayer arven(*server, "a");
        EXPECT_EQ(maskAndBonus(*arven.connection), std::pair(uint16_t(Dog), int32_t(Dog))) << when;
        EXPECT_EQ(arven.connection->Body().visibleState.PkMode, PK_MODE_FREE) << when;
    }
    SaveGame(server->GameWorld, folder / "characters");
    World restarted = World::Read(Wilds);
    LoadSavedGame(restarted, folder / "characters");
    EXPECT_EQ(restarted.FindAccount("a")->characters[0].effects.size(), 2u) << "effects are saved";
    EXPECT_EQ(restarted.FindAccount("a")->characters[0].pkMode, PK_MODE_FREE);
    Platform::Clock::Skip(61);
    const TestPlayer arven(*server, "a");
    EXPECT_EQ(maskAndBonus(*arven.connection), std::pair(uint16_t(0), 0)) << "the effects have expired";
}

TEST_F(SkillUses, SkillsHaveCostPauseAndDuration)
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
    EXPECT_EQ(player.Body().effects.back().skill, uint32_t(Rage)) << "the buff belongs to its skill";
    EXPECT_EQ(player.Body().effects.back().nextDamage, 0) << "a buff does no damage";
    const int32_t spirit = player.Point(POINT_SP);
    EXPECT_LT(spirit, 500);

    WorldEntity& bear = AddMonster(Bear, arven);
    arven.Send(PacketCGUseSkill{Rage, 0});
    arven.Send(PacketCGAttack{Cut, bear.Vid(), 0});
    arven.WaitForServer();
    EXPECT_EQ(player.Point(POINT_SP), spirit) << "the skill isn't ready yet";
    EXPECT_EQ(bear.health, bear.maxHealth) << "a skill that isn't active can't hit";
    arven.Send(PacketCGUseSkill{Cut, bear.Vid()});
    for (int i = 0; i < 3; ++i)
        for (const uint8_t attack : {Cut, uint8_t(0)}) // 0 = without a skill
            arven.Send(PacketCGAttack{attack, bear.Vid(), 0});
    for (int i = 0; i < 2; ++i)
        arven.WaitForServer(); // the second time, the client has got the replies, too
    const auto isHit = [&](const auto& packet) {
        return packet->OpCode == PacketGCDamageInfo::Header &&
               packet->template As<PacketGCDamageInfo>().VID == bear.Vid();
    };
    EXPECT_EQ(std::ranges::count_if(arven.packets, isHit), 2)
        << "one hit with the skill and one without; the others come too fast";

    player.SetPoint(POINT_CASTING_SPEED, 200); // the pause of 12 seconds becomes 6
    for (const auto& [pause, isReady] : {std::pair(12, true), {5, false}, {1, true}})
    {
        Platform::Clock::Skip(pause);
        const int32_t before = player.Point(POINT_SP);
        arven.Send(PacketCGUseSkill{Cut, bear.Vid()});
        arven.WaitForServer();
        EXPECT_EQ(player.Point(POINT_SP) < before, isReady) << pause;
    }
    Platform::Clock::Skip(200);
    EXPECT_TRUE(FramesUntil([&] { return !player.Body().HasFlag(AFFECT_JEONGWI); }));
}

TEST_F(SkillUses, SkillBonusIsNotSaved)
{
    constexpr uint8_t IronBody = 19;
    const TemporaryFolder folder;
    server->LoadAndAutosave(folder / "characters");
    TestPlayer arven(*server, "a");
    arven.connection->CurrentCharacter()->skills[IronBody] = {1, 20};
    arven.connection->SetPoint(POINT_SP, 500);
    const int32_t before = arven.connection->Point(POINT_DEF_GRADE);
    arven.Send(PacketCGUseSkill{IronBody, 0});
    arven.WaitFor<PacketGCAffectAdd>();
    EXPECT_GT(arven.connection->Point(POINT_DEF_GRADE), before);
    SaveGame(server->GameWorld, folder / "characters");
    World restarted = World::Read(Wilds);
    LoadSavedGame(restarted, folder / "characters");
    EXPECT_EQ(restarted.FindAccount("a")->characters[0].points[POINT_DEF_GRADE_BONUS], 0);
}

TEST_F(SkillUses, SkillPathIsOfferedAfterFight)
{
    server->GameWorld.skillPathDialog.resize(9); // empty pages are enough; the first five are those of the classes
    TestPlayer arven(*server, "a");
    GameConnection& player = *arven.connection;
    WorldEntity &wolf = AddMonster(Wolf, arven), &bear = AddMonster(Bear, arven);
    bear.ai->victim = player.Body().Vid();
    player.SetPoint(POINT_LEVEL, 4);
    player.SetPoint(POINT_NEXT_EXP, 1);
    player.experience.Share(wolf);
    EXPECT_GE(player.Point(POINT_LEVEL), 5);
    EXPECT_FALSE(player.skillPath.IsChoosing()) << "the bear is still there";
    const auto isOfferedAfter = [&](uint8_t function) { // of a movement
        player.Body().moveFunction = FUNC_EMOTION;      // so that the new one can be waited for
        arven.Send(PacketCGMove{.Func = function,
                                .X = int32_t(player.Body().Destination().x),
                                .Y = int32_t(player.Body().Destination().y)});
        EXPECT_TRUE(FramesUntil([&] { return player.Body().moveFunction == function; }));
        return player.skillPath.IsChoosing();
    };
    bear.health = 1;
    arven.Send(PacketCGAttack{0, bear.Vid(), 0});
    EXPECT_TRUE(FramesUntil([&] { return Fights::IsDead(bear); }));
    EXPECT_FALSE(isOfferedAfter(FUNC_MOVE)) << "the player may still tap the attack button";
    server->GameWorld.Remove(wolf.Vid());
    Damage(AddMonster(Star, arven), 1, arven); // the star forgets the player after 5 seconds
    Platform::Clock::Skip(5.1);
    EXPECT_FALSE(isOfferedAfter(FUNC_COMBO)) << "not during an attack";
    EXPECT_FALSE(isOfferedAfter(FUNC_WAIT)) << "the player may still read the dialog of a quest";
    EXPECT_TRUE(isOfferedAfter(FUNC_MOVE));
    std::vector<DialogPage> pages(1);
    pages[0].Next = {0};
    const uint32_t speaker = AddMonster(Bear, arven).Vid();
    player.dialogs.OpenPages(pages, speaker); // somebody speaks to the player at the same moment
    Platform::Clock::Skip(3.1); // from 3 seconds after the offer on, a step means that the player ignores it
    EXPECT_FALSE(isOfferedAfter(FUNC_MOVE)) << "the NPC's dialog comes first";
    server->GameWorld.Remove(speaker);
    Platform::Clock::Skip(8.1); // the server waits 8 seconds for a step
    EXPECT_TRUE(FramesUntil([&] { return player.skillPath.IsChoosing(); }))
        << "the choice is offered again after a while, even without a step";
}

TEST_F(SkillUses, ChargingPlayerRunsUntilHit)
{
    constexpr uint8_t Ram = 5;
    TestPlayer arven(*server, "a");
    GameConnection& player = *arven.connection;
    player.CurrentCharacter()->skills[Ram] = {1, 20};
    player.SetPoint(POINT_SP, 500);
    WorldEntity& bear = AddMonster(Bear, arven);
    arven.Send(PacketCGUseSkill{Ram, 0});
    ASSERT_TRUE(FramesUntil([&] { return player.Body().HasFlag(AFFECT_DASH); }));
    arven.Send(PacketCGUseSkill{Ram, bear.Vid()});
    arven.Send(PacketCGAttack{Ram, bear.Vid(), 0});
    EXPECT_TRUE(FramesUntil([&] { return bear.health < bear.maxHealth; }));
    EXPECT_FALSE(player.Body().HasFlag(AFFECT_DASH));
}

TEST_F(SkillUses, HealingSkillWorksOnCompanion)
{
    constexpr uint8_t HealingHands = 109;
    TestPlayer ilveth(*server, "b");
    GameConnection& player = *ilveth.connection;
    player.CurrentCharacter()->skills[HealingHands] = {1, 20};
    player.SetPoint(POINT_SP, 500);
    WorldEntity& companion =
        server->GameWorld.Add(TYPE_PC, MAIN_RACE_SURA_M, player.Body().Destination(), server->GameWorld.NewVid());
    companion.maxHealth = 1500;
    companion.health = 500;
    companion.empire = player.Body().empire;
    ilveth.Send(PacketCGUseSkill{HealingHands, companion.Vid()});
    EXPECT_TRUE(FramesUntil([&] { return companion.health > 500; }));
}

TEST_F(SkillUses, BowsNeedArrows)
{
    constexpr uint32_t Bow = 2000, Arrow = 8000;
    TestPlayer ilveth(*server, "b");
    GameConnection& player = *ilveth.connection;
    player.inventory.Put(ItemPos(Equipment_Weapon), MakeItem(Bow, 1));
    WorldEntity& bear = AddMonster(Bear, ilveth);
    bear.SetPosition(bear.Destination() + glm::vec2(20, 0));
    const auto shoot = [&] {
        ilveth.Send(PacketCGFlyTargeting{bear.Vid(), 0, 0});
        ilveth.Send(PacketCGShoot{0});
        ilveth.WaitForServer();
    };
    shoot();
    EXPECT_EQ(bear.health, bear.maxHealth);
    player.inventory.Put(ItemPos(Equipment_Arrow), MakeItem(Arrow, 20));
    shoot();
    EXPECT_LT(bear.health, bear.maxHealth);
    EXPECT_EQ(player.inventory.ItemAt(ItemPos(Equipment_Arrow))->Count, 19);
}
