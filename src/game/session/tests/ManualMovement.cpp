#include "ManualCombatTest.h"
#include "TerrainSearch.h"
#include "actors/Actor.h"
#include "entities/Emotion.h"
#include "entities/ObstacleAvoidance.h"
#include "physics/Collider.h"
#include "server/world/Fights.h"
#include "server/world/MonsterHunts.h"
#include "server/world/StatusEffects.h"
#include "world/DistanceField.h"
#include <random>

using namespace GameMain;
using namespace GameMain::Testing;

// How the player's character moves, is interrupted, and obeys again.
namespace
{
struct ManualMovement : ManualCombatTest
{
    static glm::vec2 Position() // x and z
    {
        const glm::vec3 position = Character()->GetPixelPosition();
        return {position.x, position.z};
    }
    glm::vec2 PositionOnServer() const // as other players see it
    {
        return MapManager::Instance().GlobalToLocalPosition(ServerPlayer().Body().PositionAt(DevServer::Now()));
    }
    static auto IsPlaying(EnumAnimationName motion)
    {
        return [motion] { return Character()->GetActor()->GetMotionName() == motion; };
    }
};
}

// ---- paths

// The player runs around houses and ponds. If the path is too long, or there is none, the player is soon told so.
TEST_P(ManualMovement, TapLeadsAroundObstacleOrReportsNoPath)
{
    const struct
    {
        int minSteps, maxSteps; // length of the path; StuckRecovery gives up if the detour is longer than 100 units
        bool isReached;
        double maxSeconds;
    } rows[] = {{25, 60, true, 25}, {101, DistanceField::NotReached, false, 5}};
    const glm::vec3 field = Character()->GetPixelPosition();
    for (const auto& row : rows)
    {
        const auto [start, end] = FindDetour(field, row.minSteps, row.maxSteps);
        MoveCharacterTo(start);
        const auto& dog = SpawnDog({end.x - start.x, end.z - start.z});
        message.clear();
        DoubleTap(dog);
        const double startTime = Clock::Time();
        WaitUntil(30, [&] { return IsHurt(dog) || !message.empty(); });
        EXPECT_EQ(IsHurt(dog), row.isReached) << message;
        EXPECT_EQ(message, row.isReached ? "" : "Your target can't be reached.");
        EXPECT_LT(Clock::Time() - startTime, row.maxSeconds);
        EndFight(dog);
    }
}

namespace
{
// Whispering Grove has a long cliff, and a river with a single bridge.
struct MovementInGrove : ManualMovement
{
    MovementInGrove()
    {
        SimplePlayerInformation& character = server.GameWorld.FindAccount("corvane")->characters[0].info;
        const glm::vec2 square = server.GameWorld.atlas.Find("map_trent/square")->position;
        character.X = int32_t(square.x);
        character.Y = int32_t(square.y);
    }
};
}

TEST_P(MovementInGrove, TapLeadsAroundCliffAndOverBridge)
{
    const struct
    {
        glm::vec2 start, dog;                        // on the map
    } rows[] = {{{179.5f, 99.5f}, {173.5f, 90.5f}},  // past a post at the bridge
                {{87.5f, 103.5f}, {78.5f, 88.5f}},   // at first, the player runs to where the way is longest
                {{135.5f, 87.5f}, {145.5f, 98.5f}}}; // from inside a rock
    for (const auto& row : rows)
    {
        MoveCharacterTo({-row.start.x, 0, row.start.y});
        const auto& dog = SpawnDog({row.start.x - row.dog.x, row.dog.y - row.start.y});
        message.clear();
        DoubleTap(dog);
        EXPECT_TRUE(WaitUntil(60, [&] { return IsHurt(dog) || !message.empty(); }));
        EXPECT_EQ(message, "");
        EndFight(dog);
        PlayFor(1); // the last attack would move the player at the next start
    }
}

TEST_P(MovementInGrove, PlayerStaysOnDetourWhileEnemyWanders)
{
    const glm::vec2 start(87.5f, 99.5f), enemy(75.5f, 70.5f); // on the map
    MoveCharacterTo({-start.x, 0, start.y});
    const auto& dog = SpawnDog({start.x - enemy.x, enemy.y - start.y});
    DoubleTap(dog);
    PlayFor(3); // the player has found the way around the cliff
    DevServer::MonsterHunts::Go(server.GameWorld, *server.GameWorld.FindEntity(dog.Vid()),
                                dog.Destination() + glm::vec2(5, 0), /*isRunning=*/false, DevServer::Now());
    const auto grids = MapManager::Instance().GetMap()->Grids();
    const DistanceField toEnemy = DijkstraMap(*grids, Character()->GetPixelPosition(), {-enemy.x, 0, enemy.y}, {});
    for (int second = 0; second < 5; ++second)
    {
        const int steps = toEnemy.StepsAt(CellAt(Character()->GetPixelPosition()));
        PlayFor(1);
        EXPECT_LT(toEnemy.StepsAt(CellAt(Character()->GetPixelPosition())), steps - 2) << "the player should run on";
    }
}

TEST_P(MovementInGrove, AutoHuntCrossesRiverAlsoOutOfSightOfEnemy)
{
    const glm::vec2 start(88.5f, 84.5f), enemy(70.5f, 106.5f); // on the map
    MoveCharacterTo({-start.x, 0, start.y});
    const auto& dog = SpawnDog({start.x - enemy.x, enemy.y - start.y});
    GamePlayer::Instance().SetAutoPlay(true);
    EXPECT_TRUE(IsHurtWithin(40, dog)) << "the only bridge is far away";
    GamePlayer::Instance().SetAutoPlay(false);
}

TEST_P(ManualMovement, DetourEndsWhenItsGoalDisappears)
{
    const auto [start, end] = FindDetour(Character()->GetPixelPosition(), 25, 60);
    MoveCharacterTo(start);
    const uint32_t dog = SpawnDog({end.x - start.x, end.z - start.z}).Vid();
    DoubleTap(*server.GameWorld.FindEntity(dog));
    PlayFor(1);
    ASSERT_TRUE(Character()->IsMoving());
    server.GameWorld.Remove(dog);
    PlayFor(2);
    EXPECT_FALSE(Character()->IsMoving());
}

TEST_P(ManualMovement, AutoHuntGetsAroundObstacle)
{
    const auto [start, end] = FindDetour(Character()->GetPixelPosition(), 25, 60);
    MoveCharacterTo(start);
    const auto& dog = SpawnDog({end.x - start.x, end.z - start.z});
    GamePlayer::Instance().SetAutoPlay(true);
    EXPECT_TRUE(IsHurtWithin(15, dog));
    GamePlayer::Instance().SetAutoPlay(false);
}

TEST_P(ManualMovement, AutoHuntGetsPastObjectsThatMapLacks)
{
    const glm::vec3 field = Character()->GetPixelPosition();
    const auto crate = Object::Create("Crate")->Add<BoxCollider>();
    crate->Host()->Layer = Actor::Layer_Object_Collider;
    crate->Host()->SetPosition(field + glm::vec3(0, 0, 5));
    crate->SetSize({2, 10, 1});
    const auto& dog = SpawnDog({0, 10});
    GamePlayer::Instance().SetAutoPlay(true);
    EXPECT_TRUE(IsHurtWithin(15, dog));
    GamePlayer::Instance().SetAutoPlay(false);
    Destroy(crate->Host());
}

TEST_P(ManualMovement, AutoHuntLeavesEnemyThatCannotBeReached)
{
    MoveCharacterTo({-290.5f, 0, 737.5f});
    SpawnDog({0, 10}); // on a cliff
    const auto& other = SpawnDog({0, -18});
    GamePlayer::Instance().SetAutoPlay(true);
    EXPECT_TRUE(IsHurtWithin(20, other));
    GamePlayer::Instance().SetAutoPlay(false);
}

// Riders who stand close together stop a player who rides into them, but must not hold the player there.
TEST_P(ManualMovement, RiderGetsOutOfCrowdOfRiders)
{
    constexpr uint32_t Charger = 20109;
    const glm::vec3 field = Character()->GetPixelPosition();
    MountHorse();
    MoveCharacterTo(field);
    for (int i = 0; i < 3; ++i)
    {
        auto& rider =
            server.GameWorld.Add(TYPE_PC, MAIN_RACE_WARRIOR_M, ServerPosition({i, 5}), server.GameWorld.NewVid());
        rider.visibleState.MountVnum = Charger;
        server.GameWorld.RefreshViews();
        ASSERT_TRUE(WaitUntil([&] { return IsShown(rider); }));
    }
    frameTime = 1 / 60.0;
    int stops = 0;
    for (float x = 0; x < 2; x += 0.2f)
    {
        MoveCharacterTo(field + glm::vec3(x, 0, 0));
        PushStick();
        PlayFor(1.5);
        const float stopZ = Position().y;
        if (stopZ > field.z + 8) continue; // has found a gap
        ++stops;
        PushStick(TowardsCamera);
        PlayFor(0.5);
        EXPECT_LT(Position().y, stopZ - 2) << x;
    }
    EXPECT_GT(stops, 0);
}

TEST_P(ManualMovement, OthersSeePlayerWalkAroundHouse)
{
    constexpr uint32_t GuildHall = 14013;
    const glm::vec3 field = Character()->GetPixelPosition(), offset(9, 0, 1), goal = field - offset;
    MoveCharacterTo(field + offset);
    const DevServer::WorldEntity& hall = server.GameWorld.Add(
        TYPE_BUILDING, GuildHall, ServerPosition({-offset.x, -offset.z}), server.GameWorld.NewVid());
    server.GameWorld.RefreshViews();
    ASSERT_TRUE(WaitUntil([&] { return IsShown(hall); }));
    PlayFor(0.3);

    GamePlayer::Instance().OnPressGround(*Character(), goal);
    int frames = 0, framesInsideHouse = 0;
    PlayUntil(10, [&] {
        const glm::vec2 seenPosition = PositionOnServer();
        framesInsideHouse += IsBlocked(seenPosition.x, seenPosition.y);
        return ++frames > 20 && !Character()->IsMoving();
    });
    EXPECT_LT(glm::distance(Position(), glm::vec2(goal.x, goal.z)), 0.5f);
    // Not 0: reported positions are whole units, and the straight lines between them cut corners.
    EXPECT_LT(framesInsideHouse, 0.1 * frames);
}

TEST_P(ManualMovement, PetKeepsUpWithPlayer)
{
    constexpr uint32_t Egg = 55001;
    constexpr float MaxDistance = 6;
    GamePlayer& player = GamePlayer::Instance();
    ASSERT_NO_FATAL_FAILURE(GiveItem(Egg));
    UseItem(Egg);
    ASSERT_TRUE(WaitUntil(5, [&] { return player.HasPet(); }));
    const auto averageDistance = [&](double seconds, auto steer) {
        float sum = 0, frames = 0;
        for (double time = 0; time < seconds; time += frameTime, ++frames)
        {
            steer(time);
            PlayFor(frameTime);
            const auto pet = player.FindPickPetActor();
            sum += pet ? Character()->GetDistance(*pet) : 99;
        }
        return sum / frames;
    };
    const auto runAhead = [](double) { PushStick(); };
    // In turn towards the camera and to the right: 0.1, because exactly 0 is no direction.
    const auto turnEachSecond = [](double time) { PushStick(int(time) % 2 ? 0.1f : TowardsCamera); };
    const auto letRun = [](double) {};

    for (const std::string_view pace : {"on foot", "mounted", "on a fast horse"})
    {
        if (pace == "mounted") GameRequests::SendCommand("/user_horse_ride"); // while running
        if (pace == "on a fast horse")
        {
            ServerPlayer().SetPoint(POINT_MOV_SPEED, 150);
            ServerPlayer().appearance.Update();
        }
        const glm::vec3 start = Character()->GetPixelPosition();
        EXPECT_LT(averageDistance(5, runAhead), MaxDistance) << pace;
        EXPECT_LT(averageDistance(4, turnEachSecond), MaxDistance) << pace << ", with sharp turns";
        ReleaseStick();
        player.Stop();
        Character()->MoveToDestPixelPositionDirection(start);
        EXPECT_LT(averageDistance(4, letRun), MaxDistance) << pace << ", running to a position";
        EXPECT_EQ(player.IsMountingHorse(), pace != "on foot");
    }
}

// ---- interruptions

TEST_P(ManualMovement, FishingEndsWhenInterrupted)
{
    constexpr uint32_t Rod = 27400;
    GamePlayer& player = GamePlayer::Instance();
    MoveCharacterTo(FindShore(Character()->GetPixelPosition()));
    ASSERT_NO_FATAL_FAILURE(GiveItem(Rod));
    UseItem(Rod);
    ASSERT_TRUE(WaitUntil(5, [] { return Character()->IsFishingMode(); }));

    PlayFor(1);
    player.Fishing();
    player.Fishing(); // a second tap, before the server has answered
    EXPECT_TRUE(WaitUntil(15, IsPlaying(NAME_FISHING_REACT)));
    player.CancelFishing();
    ASSERT_TRUE(WaitUntil(5, IsPlaying(NAME_WAIT)));

    PlayFor(1);
    player.Fishing();
    ASSERT_TRUE(WaitUntil(5, IsPlaying(NAME_FISHING_WAIT)));
    player.HandleQuickSlot({SLOT_TYPE_EMOTION, EMOTION_CLAP});
    ASSERT_TRUE(WaitUntil(5, IsPlaying(NAME_CLAP)));
    ASSERT_TRUE(WaitUntil(5, IsPlaying(NAME_WAIT)));
    player.Fishing();
    EXPECT_TRUE(WaitUntil(3, IsPlaying(NAME_FISHING_WAIT))) << "the first tap should start fishing";
    player.CancelFishing();
    ASSERT_TRUE(WaitUntil(5, IsPlaying(NAME_WAIT)));

    PushStick(TowardsCamera);
    PlayFor(0.2);
    player.Fishing(); // the player runs on, which ends it
    PlayFor(0.2);
    ReleaseStick();
    EXPECT_TRUE(WaitUntil(5, IsPlaying(NAME_WAIT)));
}

TEST_P(ManualMovement, AttackStopsWhenTargetIsGivenUp)
{
    GamePlayer& player = GamePlayer::Instance();
    const auto stepBack = [&] {
        player.SetSingleDIKKeyState(Key::S, true);
        PlayFor(0.3);
        player.SetSingleDIKKeyState(Key::S, false);
    };
    const struct
    {
        const char* name;
        bool isAutoHunt;
        std::function<void()> giveUp;
    } rows[] = {{"target board closed", false, [&] { player.ClearTarget(); }},
                {"step back", false, stepBack},
                {"auto-hunt stopped", true, [&] { player.SetAutoPlay(false); }}};
    const glm::vec3 field = Character()->GetPixelPosition();
    for (const auto& row : rows)
    {
        SCOPED_TRACE(row.name);
        MoveCharacterTo(field);
        const auto& dog = SpawnDog({0, 2});
        if (row.isAutoHunt)
            player.SetAutoPlay(true);
        else
            DoubleTap(dog);
        ASSERT_TRUE(IsHurtWithin(3, dog));
        row.giveUp();
        PlayFor(1); // an attack that had begun may still hit
        EXPECT_FALSE(LosesHealthWithin(2, dog));
        EndFight(dog);
    }
}

TEST_P(ManualMovement, PlayerRevivesWhereCharacterDied)
{
    GamePlayer::Instance().OnPressGround(*Character(), Character()->GetPixelPosition() + glm::vec3(0, 0, 20));
    PlayFor(1);
    DevServer::RunCommand(server, fmt::format("kill {}", Character()->GetVID()));
    ASSERT_TRUE(WaitUntil(3, [] { return Character()->IsDead(); }));
    const glm::vec2 deathPosition = Position();
    PlayFor(3);
    GameRequests::SendCommand("/restart_here");
    ASSERT_TRUE(WaitUntil(5, [] { return Character() && !Character()->IsDead(); }));
    EXPECT_LT(glm::distance(Position(), deathPosition), 2);
}

// A running player who is stunned, masked or pushed stops at the same position on all clients.
TEST_P(ManualMovement, InterruptedRunnerStopsWhereOthersSeeIt)
{
    enum class Interruption { Stun, Mask, Push };
    const struct
    {
        const char* name;
        bool isChasing; // runs to an enemy; false = the stick is pushed
        Interruption interruption;
    } rows[] = {{"stunned", false, Interruption::Stun},
                {"stunned while chasing an enemy", true, Interruption::Stun},
                {"masked while chasing an enemy", true, Interruption::Mask},
                {"pushed", false, Interruption::Push}};
    const glm::vec3 field = Character()->GetPixelPosition();
    for (const auto& row : rows)
    {
        MoveCharacterTo(field);
        const uint32_t dog = SpawnDog({0, 15}).Vid();
        if (row.isChasing)
            DoubleTap(*server.GameWorld.FindEntity(dog));
        else
            PushStick();
        PlayFor(1);

        switch (row.interruption)
        {
        case Interruption::Stun:
            DevServer::Fights::Stun(server.GameWorld, ServerPlayer().Body());
            ASSERT_TRUE(WaitUntil(1, [] { return Character()->IsAffect(AFFECT_STUN); }));
            break;
        case Interruption::Push: Character()->SyncPixelPosition(Position().x + 1, Position().y); break;
        case Interruption::Mask:
            server.GameWorld.Remove(dog);
            server.GameWorld.RefreshViews(); // otherwise the masked player may still see the dog, and run on
            WearMask();
            ASSERT_TRUE(WaitUntil(1, [] { return Character()->GetRace() == Dog; }));
            break;
        }
        PlayFor(0.2);
        if (!row.isChasing) ReleaseStick();
        PlayFor(row.interruption == Interruption::Push ? 1.2 : 0.5); // a push takes a second

        const glm::vec2 stopPosition = Position();
        EXPECT_LT(glm::distance(PositionOnServer(), stopPosition), 2) << row.name;
        PlayFor(0.4);
        EXPECT_LT(glm::distance(Position(), stopPosition), 0.1f) << row.name << ": the character should stay there";
        ReleaseAllControls();
        server.GameWorld.Remove(dog);
        PlayFor(1);
    }
}

TEST_P(ManualMovement, SlowFramesDoNotThrowRunnerBack)
{
    PushStick(); // towards +z
    float lastZ = PositionOnServer().y, largestStepBack = 0;
    for (int slowFrame = 0; slowFrame < 5; ++slowFrame)
    {
        frameTime = 0.3;
        PlayFor(frameTime);
        frameTime = NormalFrameTime;
        PlayUntil(0.7 + slowFrame * frameTime, [&] { // not always at the same time after a report
            const float z = PositionOnServer().y;
            largestStepBack = std::max(largestStepBack, lastZ - z);
            lastZ = z;
            return false;
        });
    }
    EXPECT_LT(largestStepBack, 0.1f) << "other players should see a steady run";
}

TEST_P(ManualMovement, OthersSeeRiderInWeddingDressMoveSteadily)
{
    constexpr uint32_t Tailcoat = 11901;
    ASSERT_NO_FATAL_FAILURE(MountHorse());
    ASSERT_NO_FATAL_FAILURE(GiveItem(Tailcoat));
    UseItem(Tailcoat);
    PlayFor(1);
    PushStick();
    PlayFor(0.5);
    const DevServer::WorldEntity& body = ServerPlayer().Body();
    DevServer::Milliseconds lastTime = DevServer::Now();
    glm::vec2 last = body.PositionAt(lastTime);
    float largestHop = 0; // units beyond a walk in the same time, which is long on a busy machine
    PlayUntil(3, [&] {
        constexpr float MaxSpeed = 0.002f; // units a millisecond
        const DevServer::Milliseconds time = DevServer::Now();
        const glm::vec2 position = body.PositionAt(time);
        const float walk = MaxSpeed * float(time - std::exchange(lastTime, time));
        largestHop = std::max(largestHop, glm::distance(position, std::exchange(last, position)) - walk);
        return false;
    });
    EXPECT_LT(largestHop, 0.1f) << "the horse should walk, not hop";
}

// ---- random events

namespace
{
struct RandomEvents : ManualMovement
{
    using Event = std::pair<const char*, std::function<void()>>;

    uint32_t Random(uint32_t end) { return uint32_t(_random() % end); } // 0 to end - 1
    DevServer::WorldEntity& Body() const { return ServerPlayer().Body(); }

    std::vector<Event> MakeEvents()
    {
        GamePlayer& player = GamePlayer::Instance();
        const glm::vec3 field = Character()->GetPixelPosition();
        const std::array slots{PrepareSkill(ThreefoldCut), PrepareSkill(BattleRage), PrepareSkill(Ram)};
        return {
            {"stunned", [this] { DevServer::Fights::Stun(server.GameWorld, Body()); }},
            {"thrown down", [] { ThrowDown(); }},
            {"pushed", [] { Character()->SyncPixelPosition(Position().x + 1, Position().y); }},
            {"killed",
             [this] {
                 const int32_t health = DevServer::Fights::HealthOf(Body());
                 DevServer::Fights::ApplyDamage(server.GameWorld, Body(), health, DAMAGE_NORMAL, nullptr);
             }},
            {"revived", [] { GameRequests::SendCommand("/restart_here"); }},
            {"horse button",
             [&player] { GameRequests::SendCommand(player.IsMountingHorse() ? "/ride" : "/user_horse_ride"); }},
            {"stick",
             [this] {
                 const bool isPushed = Random(3) != 0;
                 SetStick(isPushed, float(Random(360)) + 1); // 1 to 360 degrees: exactly 0 is no direction
             }},
            {"tap on the ground", [&player, field] { player.OnPressGround(*Character(), field); }},
            {"tap on an enemy",
             [this] {
                 const auto aside = float(Random(5)), ahead = float(Random(9));
                 DoubleTap(SpawnDog({aside, ahead}));
             }},
            {"attack button", [this, &player] { player.SetAttackKeyState(Random(2) != 0); }},
            {"skill", [this, &player, slots] { player.ClickSkillSlot(slots[Random(uint32_t(slots.size()))]); }},
            {"emotion", [&player] { player.HandleEmotion(EMOTION_CLAP); }},
            {"mask",
             [this, &player] {
                 if (!player.IsMountingHorse()) WearMask();
             }},
            {"mask removed",
             [this] { DevServer::StatusEffects::EndType(server.GameWorld, Body(), NEW_AFFECT_POLYMORPH); }},
        };
    }
    static void ThrowDown()
    {
        const Ref<IActor> actor = Character()->GetActor();
        if (actor->InterceptOnceMotion(NAME_DAMAGE_FLYING, 0.1f, 0, 1)) actor->PushOnceMotion(NAME_STAND_UP, 0.1f, 1);
    }

    void ExpectControl() // after the player has released all controls
    {
        const glm::vec2 restPosition = Position();
        PlayFor(1);
        EXPECT_LT(glm::distance(Position(), restPosition), 0.1f) << "the character should stand still";

        GameRequests::SendCommand("/restart_here");
        EXPECT_TRUE(WaitUntil(5, [] { return !Character()->IsDead() && Character()->IsWaiting(); }));
        PushStick();
        EXPECT_TRUE(WaitUntil(1, [&] { return glm::distance(Position(), restPosition) > 0.5f; }))
            << "the character should follow the stick";
        ReleaseStick();
        PlayFor(0.6);
        // 9: units a second on horseback. The two positions may be a frame apart.
        EXPECT_LT(glm::distance(Position(), PositionOnServer()), 2 + 9 * frameTime)
            << "others should see the character at the same position";

        const auto& dog = SpawnDog({0, 2});
        Select(dog);
        HoldAttackButton();
        EXPECT_TRUE(IsHurtWithin(4, dog)) << message;
        ReleaseAllControls();
    }
    void ResetPlayer()
    {
        std::erase_if(server.GameWorld.entities, [](const auto& creature) { return creature.second->race == Dog; });
        ServerPlayer().SetPoint(POINT_HP, 30'000);
        GameRequests::SendCommand("/dismount");
        Clock::Skip(100); // seconds; ends all cooldowns
        PlayFor(0.3);
    }

private:
    std::mt19937 _random{5};
};
}

TEST_P(RandomEvents, PlayerStaysInControl)
{
    constexpr int Rounds = 8, EventsPerRound = 7;
    const glm::vec3 field = Character()->GetPixelPosition();
    const std::vector<Event> events = MakeEvents();
    for (int round = 0; round < Rounds; ++round)
    {
        MoveCharacterTo(field);
        frameTime = std::array{0.02, 0.07, 0.2}[Random(3)];
        std::string history;
        for (int i = 0; i < EventsPerRound; ++i)
        {
            const auto& [name, run] = events[Random(uint32_t(events.size()))];
            history += std::string(name) + ", ";
            run();
            PlayFor(Random(6) * 0.15);
        }
        SCOPED_TRACE(history);
        ReleaseAllControls();
        PlayFor(3);
        ExpectControl();
        ResetPlayer();
    }
}

INSTANTIATE_TEST_SUITE_P(Warrior, ManualMovement, testing::Values(Warrior));
INSTANTIATE_TEST_SUITE_P(Warrior, MovementInGrove, testing::Values(Warrior));
INSTANTIATE_TEST_SUITE_P(Warrior, RandomEvents, testing::Values(Warrior));
