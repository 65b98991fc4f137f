#include "entities/tests/EntityTest.h"

using namespace GameMain;
using namespace GameMain::Testing;

// How the player's character walks, around obstacles and other characters.
namespace
{
constexpr float Ahead = 0; // the rotation for walking towards -z

struct PlayerMovement : EntityTest
{
    static float GetZ(const GameEntity& entity) { return entity.GetPixelPosition().z; }

    // Steers the character in one direction, as a joystick does, and returns its position at the end.
    glm::vec3 Steer(GameEntity& main, float rotation, double seconds, double frame = 0.02)
    {
        for (double time = 0; time < seconds; time += frame)
        {
            main.MoveToDirection(rotation);
            AdvanceTime(frame, frame);
        }
        return main.GetPixelPosition();
    }
    glm::vec3 SteerFrom(GameEntity& main, glm::vec3 start, float rotation, double frame = 0.02)
    {
        main.SetPixelPosition(start, false);
        return Steer(main, rotation, 4, frame);
    }
    // Sends the character to a position, as a tap on the ground does, and returns its position at the end.
    glm::vec3 SendFrom(GameEntity& main, glm::vec3 start, glm::vec3 destination, double seconds = 8,
                       double frame = 0.02)
    {
        main.SetPixelPosition(start, false);
        main.MoveToDestPixelPositionDirection(destination);
        AdvanceTime(seconds, frame);
        return main.GetPixelPosition();
    }
};
}

TEST_F(PlayerMovement, PlayerWalksToPositionOrInDirection)
{
    GameEntity& main = AddMain();
    AdvanceTime(0.1);
    EXPECT_TRUE(main.MoveToDestPixelPositionDirection({-3, 7, 0}));
    AdvanceTime(1.1);
    EXPECT_TRUE(main.IsWaiting());
    EXPECT_NEAR(main.GetPixelPosition().x, -3, 0.1f);
    EXPECT_NEAR(GetZ(main), 0, 0.01f);

    main.MoveToDirection(Ahead);
    AdvanceTime(1);
    EXPECT_TRUE(main.IsMoving());
    EXPECT_NEAR(GetZ(main), -3, 0.1f);
    main.Stop();
    EXPECT_TRUE(main.IsWaiting());

    map.IsBlocked = [](float, float z) { return z < -4; };
    main.MoveToDirection(Ahead);
    AdvanceTime(2);
    EXPECT_GE(GetZ(main), -4);
}

TEST_F(PlayerMovement, SteeredPlayerSlidesAlongWallsButNotThrough)
{
    GameEntity& main = AddMain();
    map.IsBlocked = [](float, float z) { return std::floor(z) == -4; }; // a long wall
    EXPECT_GE(SteerFrom(main, {0, 0, 0}, Ahead, /*frame=*/0.7).z, -3)
        << "a long frame must not carry the player across";
    EXPECT_NEAR(SteerFrom(main, {0, 0, 0}, Ahead).x, 0, 0.1f) << "should stop when running straight at it";
    const glm::vec3 alongWall = SteerFrom(main, {0, 0, -2}, 60);
    EXPECT_LT(alongWall.x, -9);
    EXPECT_GE(alongWall.z, -3);

    // A slanting fence.
    map.IsBlocked = [](float x, float z) { return std::floor(z) == std::floor(std::floor(x) * 0.3f) - 4; };
    EXPECT_LT(SteerFrom(main, {0, 0, 0}, Ahead).z, -5);

    // Three stones, with a corner in the player's way.
    map.IsBlocked = [](float x, float z) {
        const float column = std::floor(std::abs(x)), row = std::floor(z);
        return (row == -5 && column == 19) || (row == -6 && (column == 19 || column == 20));
    };
    for (const double frame : {0.02, 0.033, 0.04, 0.05, 0.1, 0.15, 0.2})
        EXPECT_LT(SteerFrom(main, {-20, 0, 0}, Ahead, frame).z, -8) << frame;

    // The corner of a house.
    map.IsBlocked = [](float x, float z) { return std::abs(x) + std::abs(z + 8) < 4; };
    EXPECT_LT(SteerFrom(main, {0, 0, 0}, Ahead).z, -5);

    main.SetPixelPosition({0, 0, -8}, false);
    main.MoveToDirection(Ahead);
    AdvanceTime(0.1);
    EXPECT_FALSE(map.IsBlocked(main.GetPixelPosition().x, GetZ(main))) << "a player inside a wall should be freed";
}

TEST_F(PlayerMovement, PlayerWalksAroundObstaclesToDestination)
{
    GameEntity& main = AddMain();
    constexpr glm::vec3 Start(0.5f, 0, 0), BehindPost(0.5f, 0, -8), BehindHouse(1.5f, 0, -12);
    map.IsBlocked = [](float x, float z) { return std::floor(x) == 0 && std::floor(z) == -4; }; // a post
    EXPECT_LT(SteerFrom(main, Start, Ahead).z, -8);
    EXPECT_LT(glm::distance(SendFrom(main, Start, BehindPost), BehindPost), 0.2f);
    map.IsBlocked = [](float x, float z) { return std::abs(x) < 4 && std::abs(z + 6) < 3; }; // a house
    EXPECT_LT(glm::distance(SendFrom(main, Start, BehindHouse), BehindHouse), 0.2f);

    map.IsBlocked = [](float, float z) { return std::floor(z) == -4; }; // a long wall
    const glm::vec3 atWall = SendFrom(main, Start, BehindPost);
    AdvanceTime(1);
    EXPECT_LT(glm::distance(main.GetPixelPosition(), atWall), 0.1f) << "should stand still at a long wall";
    EXPECT_TRUE(main.IsWaiting()) << "should not run in place";
}

// The way to the destination just touches the corner of a post. From one of the starts, a step would end inside it.
TEST_F(PlayerMovement, PlayerPassesCornerThatIsBarelyInTheWay)
{
    constexpr float Overlap = 5e-4f, StepLength = 0.05f;
    GameEntity& main = AddMain();
    map.IsBlocked = [](float x, float z) { return std::floor(x) == 1 && std::floor(z) == 0; };
    const glm::vec3 destination(3, 0, -2 + Overlap);
    for (float start = 0.5f; start < 0.5f + StepLength; start += Overlap)
    {
        SendFrom(main, {start, 0, 1 - start + Overlap}, destination, 0);
        for (int frame = 0; frame < 100; ++frame)
        {
            AdvanceTime(0.02);
            EXPECT_FALSE(map.IsBlocked(main.GetPixelPosition().x, GetZ(main)))
                << "a player inside the corner might be moved through a wall";
        }
        EXPECT_LT(glm::distance(main.GetPixelPosition(), destination), 0.2f) << start;
    }
}

TEST_F(PlayerMovement, RiderPassesCornersWithSlowFrames)
{
    GameEntity& main = AddMain();
    main.MountHorse(Pony);
    main.SetMoveSpeed(330); // percent; up to 2.5 units in one of the frames below
    for (const double frame : {0.02, 0.1, 0.16, 0.25})
    {
        SCOPED_TRACE(frame);
        map.IsBlocked = [](float x, float z) { return std::abs(x) < 4 && std::abs(z + 8) < 3; }; // a house
        for (const float x : {-3.8f, -2.5f, 2.9f, 3.9f})
        {
            EXPECT_LT(SteerFrom(main, {x, 0, 4}, Ahead, frame).z, -12) << x;
            main.Stop();
            EXPECT_LT(SendFrom(main, {x, 0, 4}, {x, 0, -16}, 4, frame).z, -12) << x << ", sent there";
        }
        map.IsBlocked = [](float, float z) { return z < -5; };
        EXPECT_GT(SteerFrom(main, {0, 0, 4}, Ahead, frame).z, -4.6f) << "the horse's head must not enter the wall";
        EXPECT_FALSE(main.IsMoving());
    }
}

TEST_F(PlayerMovement, PlayerRunsSteadilyAlongSlantingWall)
{
    GameEntity& main = AddMain();
    for (const float slope : {0.3f, 0.5f, 0.8f, 1.0f, 1.7f, 3.0f})
    {
        map.IsBlocked = [&](float x, float z) { return std::floor(z) < slope * std::floor(x) - 5; };
        main.SetPixelPosition({0, 0, 0}, false);
        float turned = 0, lastRotation = 0; // degrees
        for (int i = 0; i < 300; ++i)
        {
            Steer(main, Ahead, 0.02);
            turned += std::abs(std::remainder(main.GetRotation() - lastRotation, 360.0f));
            lastRotation = main.GetRotation();
        }
        EXPECT_LT(turned, 100) << slope;
        EXPECT_LT(GetZ(main), -7) << slope;
    }
}

TEST_F(PlayerMovement, PlayerWalksOnlyThroughDeadEntities)
{
    GameEntity& main = AddMain();
    GameEntity& wolf = AddMob(Wolf, {.PosZ = -3});
    const auto getSmallestDistance = [&] {
        main.SetPixelPosition({0, 0, 0}, false);
        float smallest = 9;
        for (int i = 0; i < 100; ++i)
        {
            Steer(main, Ahead, 0.02);
            smallest = std::min(smallest, main.GetDistance(wolf));
        }
        return smallest;
    };
    AdvanceTime(0.1);
    EXPECT_NEAR(getSmallestDistance(), 0.8f, 0.15f); // both bodies have a radius of 0.4
    wolf.Die();
    EXPECT_LT(getSmallestDistance(), 0.1f);
    EXPECT_LT(GetZ(main), -5);
}

TEST_F(PlayerMovement, SteeredPlayerSlidesPastOtherPlayers)
{
    GameEntity& main = AddMain();
    GameEntity& other = AddPlayer({.PosZ = -3});
    for (const float aside : {0.0f, 0.001f, 0.1f, 0.3f, -0.1f})
    {
        other.SetPixelPosition({aside, 0, -3}, false);
        EXPECT_LT(SteerFrom(main, {0, 0, 0}, Ahead).z, -6) << "the other one stands " << aside << " units aside";
        main.Stop();
    }
}

TEST_F(PlayerMovement, PlayerThrownAgainstAnotherStartsNoWalk)
{
    GameEntity& main = AddMain({.PosX = 20});
    AddPlayer({.PosX = 20.1f, .PosZ = 1.5f}); // behind the player
    AdvanceTime(0.1);
    main.GetActor()->InterceptOnceMotion(NAME_DAMAGE_FLYING, 0);
    for (int i = 0; i < 100; ++i)
    {
        AdvanceTime(0.02);
        ASSERT_FALSE(main.IsMoving()) << "after " << i << " frames";
    }
}

TEST_F(PlayerMovement, PlayerWalksAroundStandingEntities)
{
    GameEntity& main = AddMain();
    for (const auto& [race, position] : {std::pair(Smith, glm::vec2(0, -5)),
                                         {Smith, {0.4f, -5.5f}}, // near the centre of a cell
                                         {Smith, {-0.5f, -5.5f}},
                                         {Star, {0, -5}},
                                         {Door, {0.3f, -5.2f}},
                                         {Wall, {0.3f, -5.2f}}})
    {
        GameEntity& obstacle = AddMob(race, {.PosX = position.x, .PosZ = position.y});
        AdvanceTime(0.02);
        EXPECT_FALSE(obstacle.TryEscapeBlockedArea()) << "should stay where the server has put it";
        float smallestDistance = 9;
        const auto update = [&](double seconds, auto steer) { // calls `steer` in each frame
            for (double time = 0; time < seconds; time += 0.02)
            {
                steer();
                AdvanceTime(0.02);
                smallestDistance = std::min(smallestDistance, main.GetDistance(obstacle));
            }
        };
        main.SetPixelPosition({0, 0, 0}, false);
        update(4, [&] { main.MoveToDirection(Ahead); });
        EXPECT_LT(GetZ(main), -8) << "should pass when steered by hand";
        main.Stop();
        main.SetPixelPosition({0, 0, 0}, false);
        main.MoveToDestPixelPositionDirection({0, 0, -9});
        update(5, [] {});
        EXPECT_LT(glm::distance(main.GetPixelPosition(), {0, 0, -9}), 0.2f) << "should reach a position behind";
        main.SetPixelPosition({0, 0, 0}, false);
        update(3, [&] { main.MoveToDestEntityDirection(obstacle); });
        EXPECT_LT(main.GetDistance(obstacle), 1.6f) << "should reach the entity itself";
        EXPECT_GT(smallestDistance, 0.44f); // outside its body, which has a radius of 0.4

        main.SetPixelPosition(obstacle.GetPixelPosition(), false); // as after a login at this position
        update(1, [&] { main.MoveToDirection(Ahead); });
        EXPECT_GT(main.GetDistance(obstacle), 1) << "should be able to leave";
        characters.DestroyEntity(obstacle.GetVID());
    }
}

TEST_F(PlayerMovement, RotationsPointBackwards)
{
    const auto getRotation = GameEntity::GetAdvancingRotationFromDirPixelPosition;
    EXPECT_FLOAT_EQ(getRotation({0, 5, -1}), Ahead);
    EXPECT_FLOAT_EQ(getRotation({1, 0, 0}), 270);
    EXPECT_FLOAT_EQ(getRotation({0, 1, 0}), 180) << "without a direction on the ground";
}
