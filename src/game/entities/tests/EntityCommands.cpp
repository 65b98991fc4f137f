#include "entities/tests/EntityTest.h"
#include "machine/Random.h"

using namespace GameMain;
using namespace GameMain::Testing;
using Platform::Random;

// Actions that the server commands.
namespace
{
constexpr uint32_t Skill5 = FUNC_SKILL | 5; // the skill with motion 5, which takes a second

struct EntityCommands : EntityTest
{
    static float GetZ(const GameEntity& entity) { return entity.GetPixelPosition().z; }
    void Command(GameEntity& entity, float z, uint32_t func, uint32_t arg = 0, float rotation = 90)
    {
        entity.PushTCPState(GetServerTime(), {0, 0, z}, rotation, EnumFunc(func), arg);
    }
};
}

TEST_F(EntityCommands, WalkerOvershootsWithoutNextCommandAndReturns)
{
    GameEntity& wolf = AddMob(Wolf);
    Command(wolf, -3, FUNC_MOVE);
    AdvanceTime(1.1);
    EXPECT_TRUE(wolf.IsMoving());
    EXPECT_LT(GetZ(wolf), -3);
    AdvanceTime(0.3);
    EXPECT_LT(GetZ(wolf), -3.9f);
    AdvanceTime(1);
    EXPECT_TRUE(wolf.IsWaiting());
    EXPECT_FLOAT_EQ(GetZ(wolf), -3);
    EXPECT_FLOAT_EQ(wolf.GetRotation(), 90);
}

TEST_F(EntityCommands, MoveToSendsActorToPosition)
{
    GameEntity& wolf = AddMob(Wolf);
    wolf.SetPixelPosition({Actor::DebugMove.x + 2, 0, Actor::DebugMove.y}, false);
    AdvanceTime(2);
    wolf.GetActorBody()->MoveTo();
    AdvanceTime(0.3);
    EXPECT_TRUE(wolf.IsMoving());
    AdvanceTime(3);
    EXPECT_FLOAT_EQ(wolf.GetPixelPosition().x, Actor::DebugMove.x);
    EXPECT_FLOAT_EQ(wolf.GetRotation(), Actor::DebugMoveRotation);
    ElapsedTimer::SetServerTime(ElapsedTimer::GetTime() * 1000); // MoveTo() has changed the server time
}

TEST_F(EntityCommands, FirstMoveFollowsRotation)
{
    GameEntity& other = AddPlayer();
    constexpr float RoundedStart = 0.7f; // commands have rounded positions: the real start is 0
    Command(other, RoundedStart, FUNC_MOVE, 0, /*rotation=*/90);
    AdvanceTime(0.5);
    EXPECT_LT(other.GetPixelPosition().x, -1);
    EXPECT_NEAR(GetZ(other), 0, 0.1f);
    AdvanceTime(3); // no more commands
    EXPECT_TRUE(other.IsWaiting());
    EXPECT_FLOAT_EQ(GetZ(other), RoundedStart);
}

// Each new delay counts 30 percent in the average. Commands are executed that much later than the server's time for
// them.
TEST_F(EntityCommands, RunWithAverageNetworkDelay)
{
    struct Row
    {
        int firstDelay, secondDelay; // milliseconds from sending to arrival; negative = the clocks differ
        int expected;                // milliseconds from its arrival until the wolf executes the second command
    };
    for (const Row& row : {Row{.firstDelay = 200, .secondDelay = 100, .expected = 72 - 100},
                           {.firstDelay = -50, .secondDelay = -50, .expected = -25 + 50},
                           {.firstDelay = 0, .secondDelay = 1000, .expected = 300 - 1000},
                           {.firstDelay = 1000, .secondDelay = 0, .expected = 210}})
    {
        GameEntity& wolf = AddMob(Wolf);
        AdvanceTime(2);
        constexpr float FirstRotation = 10, SecondRotation = 20;
        wolf.PushTCPState(GetServerTime() - uint64_t(row.firstDelay), {0, 0, 0}, FirstRotation, FUNC_WAIT, 0);
        wolf.PushTCPState(GetServerTime() - uint64_t(row.secondDelay), {0, 0, 0}, SecondRotation, FUNC_WAIT, 0);
        const double start = ElapsedTimer::GetServerFrameTime();
        for (int i = 0; i < 1000 && wolf.GetRotation() != SecondRotation; ++i)
            AdvanceTime(0.001, 0.001);
        // The second command waits for the first one, and for the next frame.
        const double firstExecuted = row.firstDelay * -0.7; // 30 percent of the delay after sending
        const double expected = std::max({double(row.expected), firstExecuted, 1.0});
        EXPECT_NEAR(ElapsedTimer::GetServerFrameTime() - start, expected, 1.5)
            << row.firstDelay << " " << row.secondDelay;
    }
}

TEST_F(EntityCommands, StartAtOnceOrAfterWalking)
{
    constexpr auto SkillMotion = EnumAnimationName(NAME_SKILL + 5);
    constexpr uint32_t UnknownFunc = 100;
    struct Row
    {
        float distance; // from the wolf to the position of the command
        uint32_t func;
        EnumAnimationName motion; // right after the command is due
    };
    for (const Row& row : {Row{0.004f, FUNC_WAIT, NAME_WAIT},
                           {0.1f, FUNC_WAIT, NAME_RUN},
                           {0.4f, FUNC_MOB_SKILL, NAME_SPECIAL_1},
                           {0.5f, FUNC_MOB_SKILL, NAME_RUN},
                           {0.4f, Skill5, SkillMotion},
                           {0.5f, Skill5, NAME_RUN},
                           {2, FUNC_MOB_SKILL, NAME_RUN},
                           {0.4f, UnknownFunc, NAME_WAIT}})
    {
        SCOPED_TRACE(fmt::format("function {} at a distance of {}", row.func, row.distance));
        GameEntity& wolf = AddMob(Wolf);
        AdvanceTime(1.5);
        Command(wolf, -row.distance, row.func);
        AdvanceTime(0.02);
        EXPECT_EQ(wolf.GetActor()->GetMotionName(), row.motion);
        if (row.func == FUNC_MOB_SKILL && row.motion == NAME_RUN)
        {
            constexpr float Speed = 3;
            AdvanceTime(row.distance / Speed);
            EXPECT_EQ(wolf.GetActor()->GetMotionName(), NAME_SPECIAL_1);
            EXPECT_FLOAT_EQ(GetZ(wolf), -row.distance);
        }
    }
}

TEST_F(EntityCommands, SkillCommandSetsMotionAndLoops)
{
    constexpr uint32_t LoopCount = 3, MovesUser = 16;
    GameEntity& other = AddPlayer();
    AdvanceTime(0.1);
    Command(other, 0, Skill5, LoopCount | MovesUser);
    AdvanceTime(0.02);
    EXPECT_EQ(other.GetActor()->GetMotionName(), NAME_SKILL + 5);
    EXPECT_EQ(other.GetActorBody()->GetMotion().LoopCount, int(LoopCount));
}

TEST_F(EntityCommands, NextCommandsWaitForEndOfSkill)
{
    GameEntity& other = AddPlayer();
    AdvanceTime(0.1);
    Command(other, 0, Skill5);
    AdvanceTime(0.75);
    ASSERT_TRUE(other.IsUsingSkill());
    // The skill has already ended for its user.
    Command(other, 0, FUNC_WAIT);
    Command(other, -3, FUNC_MOVE);
    AdvanceTime(0.3);
    EXPECT_TRUE(other.IsMoving());
}

TEST_F(EntityCommands, FallenEntityGetsUpAndGoesToWhereItsPlayerStands)
{
    GameEntity& other = AddPlayer();
    AdvanceTime(0.1);
    other.GetActorBody()->InterceptOnceMotion(NAME_DAMAGE_FLYING, 0);
    other.GetActorBody()->PushLoopMotion(NAME_WAIT, 0);
    ASSERT_TRUE(other.GetActorBody()->IsKnockDown());
    Command(other, -2, FUNC_WAIT);
    AdvanceTime(1.4);
    EXPECT_TRUE(other.IsWaiting()) << "its player may still report where the fall has ended";
    AdvanceTime(2);
    EXPECT_FLOAT_EQ(GetZ(other), -2);
}

TEST_F(EntityCommands, DeadEntityDropsOneCommandPerFrame)
{
    GameEntity& wolf = AddMob(Wolf);
    wolf.Die();
    for (const float rotation : {0.0f, 1.0f, 2.0f})
        Command(wolf, 0, FUNC_WAIT, 0, rotation);
    AdvanceTime(0.04); // two frames
    wolf.Revive();
    AdvanceTime(0.02);
    EXPECT_FLOAT_EQ(wolf.GetRotation(), 2);
}

TEST_F(EntityCommands, MainCharacterRefusesMoves)
{
    GameEntity& main = AddMain();
    log.Take();
    Command(main, -3, FUNC_MOVE);
    EXPECT_THAT(log.Take(), testing::ElementsAre(testing::HasSubstr("You can't send move packets to yourself!")));
}

TEST_F(EntityCommands, RandomCommandsKeepPositionFinite)
{
    GameEntity& wolf = AddMob(Wolf);
    const uint64_t times[] = {0, 1, UINT32_MAX, UINT64_MAX, GetServerTime()};
    for (int i = 0; i < 3000; ++i)
    {
        const glm::vec3 position(Random::Float(-300, 300), 0, Random::Float(-300, 300));
        wolf.PushTCPState(times[Random::Int(0, std::size(times))], position, Random::Float(-1000, 1000),
                          EnumFunc(Random::Int(0, 256)), uint32_t(Random::Int(0, 256)));
        if (i % 10 == 0) AdvanceTime(0.02);
        ASSERT_TRUE(std::isfinite(wolf.GetPixelPosition().x + wolf.GetPixelPosition().z + wolf.GetRotation()));
    }
}

TEST_F(EntityCommands, EntityEscapesFromWallToNearestFreePosition)
{
    GameEntity& wolf = AddMob(Wolf);
    EXPECT_FALSE(wolf.TryEscapeBlockedArea()) << "a free entity shouldn't move";

    int testedPositions = -1; // without the entity's own one
    map.IsBlocked = [&](float, float) {
        ++testedPositions;
        return true;
    };
    constexpr int DistanceCount = 41, DirectionCount = 8;
    EXPECT_FALSE(wolf.TryEscapeBlockedArea());
    EXPECT_EQ(testedPositions, DistanceCount * DirectionCount);

    map.IsBlocked = [](float x, float z) { return x < 1.95f && z < 1.85f; };
    EXPECT_TRUE(wolf.TryEscapeBlockedArea());
    EXPECT_NEAR(GetZ(wolf), 1.9f, 0.001f);
    EXPECT_FLOAT_EQ(wolf.GetPixelPosition().x, 0);
}
