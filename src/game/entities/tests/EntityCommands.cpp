#include "entities/tests/EntityTest.h"
#include "machine/Random.h"

using namespace GameMain;
using namespace GameMain::Testing;
using Platform::Random;

namespace
{
struct EntityCommands : EntityTest
{
    static float Z(const GameEntity& entity) { return entity.GetPixelPosition().z; }
    void Tell(GameEntity& entity, float z, int func, uint32_t arg = 0, float rotation = 90)
    {
        entity.PushTCPState(GetServerTime(), {0, 0, z}, rotation, EnumFunc(func), arg);
    }
};
}

TEST_F(EntityCommands, WalkerOvershootsWithoutNextCommandAndReturns)
{
    GameEntity& wolf = AddMob(Wolf);
    Tell(wolf, -3, FUNC_MOVE);
    AdvanceTime(1.1);
    EXPECT_TRUE(wolf.IsMoving());
    EXPECT_LT(Z(wolf), -3);
    AdvanceTime(0.3);
    EXPECT_LT(Z(wolf), -3.9f);
    AdvanceTime(1);
    EXPECT_TRUE(wolf.IsWaiting());
    EXPECT_FLOAT_EQ(Z(wolf), -3);
    EXPECT_FLOAT_EQ(wolf.GetRotation(), 90);
}

TEST_F(EntityCommands, MoveToSendsActorToPlace)
{
    GameEntity& wolf = AddMob(Wolf);
    wolf.SetPixelPosition({-618, 0, 636.71f}, false);
    AdvanceTime(2);
    wolf.GetActorBody()->MoveTo();
    AdvanceTime(0.3);
    EXPECT_TRUE(wolf.IsMoving());
    AdvanceTime(3);
    EXPECT_FLOAT_EQ(wolf.GetPixelPosition().x, -619.16f);
    EXPECT_FLOAT_EQ(wolf.GetRotation(), 90);
    ElapsedTimer::SetServerTime(ElapsedTimer::GetTime() * 1000); // MoveTo() has changed the server time
}

TEST_F(EntityCommands, FirstMoveFollowsRotation)
{
    GameEntity& other = AddPlayer();
    Tell(other, 0.7f, FUNC_MOVE); // beside the player, because positions are whole units
    AdvanceTime(0.5);
    EXPECT_LT(other.GetPixelPosition().x, -1);
    EXPECT_NEAR(Z(other), 0, 0.1f);
    AdvanceTime(3); // no more commands
    EXPECT_TRUE(other.IsWaiting());
    EXPECT_FLOAT_EQ(Z(other), 0.7f);
}

TEST_F(EntityCommands, RunWithAverageNetworkDelay)
{
    // The delays of two commands in ms, and when the wolf obeys the second one.
    struct Row
    {
        int first, second, dueAfter;
    };
    for (const Row& row : {Row{200, 100, 72 - 100}, {-50, -50, -25 + 50}, {0, 1000, 300 - 1000}, {1000, 0, 210}})
    {
        GameEntity& wolf = AddMob(Wolf);
        AdvanceTime(2);
        wolf.PushTCPState(GetServerTime() - uint64_t(row.first), {0, 0, 0}, 10, FUNC_WAIT, 0);
        wolf.PushTCPState(GetServerTime() - uint64_t(row.second), {0, 0, 0}, 20, FUNC_WAIT, 0);
        const double start = ElapsedTimer::GetServerFrameTime();
        for (int i = 0; i < 1000 && wolf.GetRotation() != 20; ++i)
            AdvanceTime(0.001, 0.001);
        const double first = row.first < 0 ? 50 - 15 : row.first * -0.7; // the second waits behind the first
        EXPECT_NEAR(ElapsedTimer::GetServerFrameTime() - start, std::max({double(row.dueAfter), first, 1.0}), 1.5)
            << row.first << " " << row.second;
    }
}

TEST_F(EntityCommands, StartAtOnceOrAfterWalking)
{
    struct Row
    {
        float distance;
        int func;
        uint32_t arg;
        EnumAnimationName motion; // right after it is due
    };
    for (const Row& row : {Row{0.004f, FUNC_WAIT, 0, NAME_WAIT},
                           {0.1f, FUNC_WAIT, 0, NAME_RUN},
                           {0.4f, FUNC_MOB_SKILL, 0, NAME_SPECIAL_1},
                           {0.5f, FUNC_MOB_SKILL, 0, NAME_RUN},
                           {0.4f, 0x85, 3, EnumAnimationName(NAME_SKILL + 5)},
                           {0.5f, 0x85, 3, NAME_RUN},
                           {2, FUNC_MOB_SKILL, 0, NAME_RUN},
                           {0.4f, 100, 0, NAME_WAIT}})
    {
        GameEntity& wolf = AddMob(Wolf);
        AdvanceTime(1.5);
        Tell(wolf, -row.distance, row.func, row.arg);
        AdvanceTime(0.02);
        EXPECT_EQ(wolf.GetActor()->GetMotionName(), row.motion) << row.distance << " " << row.func;
        if (row.func == FUNC_MOB_SKILL && row.motion == NAME_RUN)
        {
            AdvanceTime(row.distance / 3);
            EXPECT_EQ(wolf.GetActor()->GetMotionName(), NAME_SPECIAL_1);
            EXPECT_FLOAT_EQ(Z(wolf), -row.distance);
        }
    }
}

TEST_F(EntityCommands, SkillCommandSetsMotionAndLoops)
{
    GameEntity& other = AddPlayer();
    AdvanceTime(0.1);
    Tell(other, 0, 0x85, 0x13);
    AdvanceTime(0.02);
    EXPECT_EQ(other.GetActor()->GetMotionName(), NAME_SKILL + 5);
    EXPECT_EQ(other.GetActorBody()->GetMotion().LoopCount, 3);
}

TEST_F(EntityCommands, NextCommandsWaitForEndOfSkill)
{
    GameEntity& other = AddPlayer();
    AdvanceTime(0.1);
    Tell(other, 0, 0x85);
    AdvanceTime(0.75);
    ASSERT_TRUE(other.IsUsingSkill());
    // The skill has already ended for its user.
    Tell(other, 0, FUNC_WAIT);
    Tell(other, -3, FUNC_MOVE);
    AdvanceTime(0.3);
    EXPECT_TRUE(other.IsMoving());
}

TEST_F(EntityCommands, DeadEntityDropsOneCommandPerFrame)
{
    GameEntity& wolf = AddMob(Wolf);
    wolf.Die();
    for (int i = 0; i < 3; ++i)
        Tell(wolf, 0, FUNC_WAIT, 0, float(i));
    AdvanceTime(0.04);
    wolf.Revive();
    AdvanceTime(0.02);
    EXPECT_FLOAT_EQ(wolf.GetRotation(), 2);

    GameEntity& main = AddMain();
    log.Take();
    Tell(main, -3, FUNC_MOVE);
    EXPECT_THAT(log.Take(), testing::ElementsAre(testing::HasSubstr("You can't send move packets to yourself!")));
}

TEST_F(EntityCommands, WildCommandsKeepPositionFinite)
{
    GameEntity& wolf = AddMob(Wolf);
    const uint64_t times[] = {0, 1, UINT32_MAX, UINT64_MAX, GetServerTime()};
    for (int i = 0; i < 3000; ++i)
    {
        const glm::vec3 place(Random::Float(-300, 300), 0, Random::Float(-300, 300));
        wolf.PushTCPState(times[Random::Int(0, 5)], place, Random::Float(-1000, 1000), EnumFunc(Random::Int(0, 256)),
                          uint32_t(Random::Int(0, 256)));
        if (i % 10 == 0) AdvanceTime(0.02);
        ASSERT_TRUE(std::isfinite(wolf.GetPixelPosition().x + wolf.GetPixelPosition().z + wolf.GetRotation()));
    }
}

// ---- movement of the player

TEST_F(EntityCommands, PlayerWalksWhereSent)
{
    GameEntity& main = AddMain();
    AdvanceTime(0.1);
    EXPECT_TRUE(main.MoveToDestPixelPositionDirection({-3, 7, 0}));
    AdvanceTime(1.1);
    EXPECT_TRUE(main.IsWaiting());
    EXPECT_NEAR(main.GetPixelPosition().x, -3, 0.1f);
    EXPECT_NEAR(Z(main), 0, 0.01f);

    main.MoveToDirection(0);
    AdvanceTime(1);
    EXPECT_TRUE(main.IsMoving());
    EXPECT_NEAR(Z(main), -3, 0.1f);
    main.Stop();
    EXPECT_TRUE(main.IsWaiting());

    map.IsBlocked = [](float, float z) { return z < -4; };
    main.MoveToDirection(0);
    AdvanceTime(2);
    EXPECT_GE(Z(main), -4);
}

TEST_F(EntityCommands, PlayerGlidesAlongWallsButNotThrough)
{
    GameEntity& main = AddMain();
    const auto walk = [&](glm::vec3 from, float rotation, double frame = 0.02) {
        main.SetPixelPosition(from, false);
        for (double time = 0; time < 4; time += frame)
        {
            main.MoveToDirection(rotation);
            AdvanceTime(frame, frame);
        }
        return main.GetPixelPosition();
    };
    map.IsBlocked = [](float, float z) { return std::floor(z) == -4; };
    EXPECT_GE(walk({0, 0, 0}, 0, 0.7).z, -3) << "a long frame must not carry the player across";
    EXPECT_NEAR(walk({0, 0, 0}, 0).x, 0, 0.1f) << "should stop when running straight at it";
    const glm::vec3 along = walk({0, 0, -2}, 60);
    EXPECT_LT(along.x, -9);
    EXPECT_GE(along.z, -3);

    // a slanting fence.
    map.IsBlocked = [](float x, float z) { return std::floor(z) == std::floor(std::floor(x) * 0.3f) - 4; };
    EXPECT_LT(walk({0, 0, 0}, 0).z, -5);

    map.IsBlocked = [](float x, float z) { // stones, with a corner in the player's way
        const float column = std::floor(std::abs(x)), row = std::floor(z);
        return (row == -5 && column == 19) || (row == -6 && (column == 19 || column == 20));
    };
    for (const double frame : {0.02, 0.033, 0.04, 0.05, 0.1, 0.15, 0.2})
        EXPECT_LT(walk({-20, 0, 0}, 0, frame).z, -8) << frame;

    map.IsBlocked = [](float x, float z) { return std::floor(x) == 0 && std::floor(z) == -4; }; // a post
    EXPECT_LT(walk({0.5f, 0, 0}, 0).z, -8);
    const auto send = [&](glm::vec3 to) {
        main.SetPixelPosition({0.5f, 0, 0}, false);
        main.MoveToDestPixelPositionDirection(to);
        AdvanceTime(8);
        return main.GetPixelPosition();
    };
    EXPECT_LT(glm::distance(send({0.5f, 0, -8}), {0.5f, 0, -8}), 0.2f) << "should also arrive when sent there";
    map.IsBlocked = [](float x, float z) { return std::abs(x) < 4 && std::abs(z + 6) < 3; }; // a house
    EXPECT_LT(glm::distance(send({1.5f, 0, -12}), {1.5f, 0, -12}), 0.2f);
    map.IsBlocked = [](float, float z) { return std::floor(z) == -4; };
    const glm::vec3 before = send({0.5f, 0, -8});
    AdvanceTime(1);
    EXPECT_LT(glm::distance(main.GetPixelPosition(), before), 0.1f) << "should stand still at a long wall";
    map.IsBlocked = [](float x, float z) { return std::abs(x) + std::abs(z + 8) < 4; }; // a house's corner
    EXPECT_LT(walk({0, 0, 0}, 0).z, -5);

    main.SetPixelPosition({0, 0, -8}, false);
    main.MoveToDirection(0);
    AdvanceTime(0.1);
    EXPECT_FALSE(map.IsBlocked(main.GetPixelPosition().x, Z(main))) << "a player inside a wall should be freed";
}

TEST_F(EntityCommands, RiderPassesCornersWithSlowFrames)
{
    GameEntity& main = AddMain();
    main.MountHorse(Pony);
    main.SetMoveSpeed(330);
    for (const double frame : {0.02, 0.1, 0.16, 0.25})
    {
        SCOPED_TRACE(frame);
        const auto ride = [&] {
            for (double time = 0; time < 4; time += frame)
            {
                main.MoveToDirection(0);
                AdvanceTime(frame, frame);
            }
            return Z(main);
        };
        map.IsBlocked = [](float x, float z) { return std::abs(x) < 4 && std::abs(z + 8) < 3; }; // a house
        for (const float x : {-3.8f, -2.5f, 2.9f, 3.9f})
        {
            main.SetPixelPosition({x, 0, 4}, false);
            EXPECT_LT(ride(), -12) << x;
            main.Stop();
            main.SetPixelPosition({x, 0, 4}, false);
            main.MoveToDestPixelPositionDirection({x, 0, -16});
            AdvanceTime(4, frame);
            EXPECT_LT(Z(main), -12) << x << ", sent there";
        }
        map.IsBlocked = [](float, float z) { return z < -5; };
        main.SetPixelPosition({0, 0, 4}, false);
        EXPECT_GT(ride(), -4.6f) << "the horse's head must not enter the wall";
        EXPECT_FALSE(main.IsMoving());
    }
}

TEST_F(EntityCommands, PlayerRunsSteadilyAlongSlantingWall)
{
    GameEntity& main = AddMain();
    for (const float slant : {0.3f, 0.5f, 0.8f, 1.0f, 1.7f, 3.0f})
    {
        map.IsBlocked = [&](float x, float z) { return std::floor(z) < slant * std::floor(x) - 5; };
        main.SetPixelPosition({0, 0, 0}, false);
        float turned = 0, before = 0;
        for (int i = 0; i < 300; ++i)
        {
            main.MoveToDirection(0);
            AdvanceTime(0.02);
            const float now = main.GetRotation();
            turned += std::abs(std::remainder(now - std::exchange(before, now), 360.0f));
        }
        EXPECT_LT(turned, 100) << slant;
        EXPECT_LT(Z(main), -7) << slant;
    }
}

TEST_F(EntityCommands, PlayerWalksOnlyThroughDeadEntities)
{
    GameEntity& main = AddMain();
    EntityCreateData ahead;
    ahead.PosZ = -3;
    GameEntity& wolf = AddMob(Wolf, ahead);
    const auto closest = [&] {
        main.SetPixelPosition({0, 0, 0}, false);
        float found = 9;
        for (int i = 0; i < 100; ++i)
        {
            main.MoveToDirection(0);
            AdvanceTime(0.02);
            found = std::min(found, main.GetDistance(wolf));
        }
        return found;
    };
    AdvanceTime(0.1);
    EXPECT_NEAR(closest(), 0.8f, 0.15f);
    wolf.Die();
    EXPECT_LT(closest(), 0.1f);
    EXPECT_LT(Z(main), -5);
}

TEST_F(EntityCommands, PlayerWalksAroundStandingEntities)
{
    GameEntity& main = AddMain();
    for (const auto& [race, place] : {std::pair(Smith, glm::vec2(0, -5)), // in a cell
                                      {Smith, {0.4f, -5.5f}},             // and between cells
                                      {Smith, {-0.5f, -5.5f}},
                                      {Star, {0, -5}},
                                      {Door, {0.3f, -5.2f}},
                                      {Wall, {0.3f, -5.2f}}})
    {
        EntityCreateData ahead;
        ahead.PosX = place.x;
        ahead.PosZ = place.y;
        GameEntity& smith = AddMob(race, ahead);
        float closest = 9;
        const auto pass = [&](double seconds, auto steer) {
            for (double time = 0; time < seconds; time += 0.02)
            {
                steer();
                AdvanceTime(0.02);
                closest = std::min(closest, main.GetDistance(smith));
            }
        };
        main.SetPixelPosition({0, 0, 0}, false);
        pass(4, [&] { main.MoveToDirection(0); });
        EXPECT_LT(Z(main), -8) << "should pass when steered by hand";
        main.Stop();
        main.SetPixelPosition({0, 0, 0}, false);
        main.MoveToDestPixelPositionDirection({0, 0, -9});
        pass(5, [] {});
        EXPECT_LT(glm::distance(main.GetPixelPosition(), {0, 0, -9}), 0.2f) << "should reach a place behind";
        main.SetPixelPosition({0, 0, 0}, false);
        pass(3, [&] { main.MoveToDestEntityDirection(smith); });
        EXPECT_LT(main.GetDistance(smith), 1.6f) << "should reach the entity itself";
        EXPECT_GT(closest, 0.44f);

        main.SetPixelPosition(smith.GetPixelPosition(), false); // as after a login at this place
        pass(1, [&] { main.MoveToDirection(0); });
        EXPECT_GT(main.GetDistance(smith), 1);
        characters.DestroyEntity(smith.GetVID());
    }
}

TEST_F(EntityCommands, EscapesFromWallToNearestFreePlace)
{
    GameEntity& wolf = AddMob(Wolf);
    EXPECT_FALSE(wolf.TryEscapeBlockedArea());
    int probes = -1; // the first is where it stands
    map.IsBlocked = [&](float, float) { return ++probes >= 0; };
    EXPECT_FALSE(wolf.TryEscapeBlockedArea());
    EXPECT_EQ(probes, 41 * 8);
    map.IsBlocked = [](float x, float z) { return x < 1.95f && z < 1.85f; };
    EXPECT_TRUE(wolf.TryEscapeBlockedArea());
    EXPECT_NEAR(Z(wolf), 1.9f, 0.001f);
    EXPECT_FLOAT_EQ(wolf.GetPixelPosition().x, 0);
}

TEST_F(EntityCommands, FacingsPointBackwards)
{
    const auto facing = GameEntity::GetAdvancingRotationFromDirPixelPosition;
    EXPECT_FLOAT_EQ(facing({0, 5, -1}), 0);
    EXPECT_FLOAT_EQ(facing({1, 0, 0}), 270);
    EXPECT_FLOAT_EQ(facing({0, 1, 0}), 180);
}
