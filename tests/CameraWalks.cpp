// Walks over the maps at random and looks whether the camera always shows the character well.
#include "CameraTest.h"
#include "scenes/tests/PlayedScene.h"
#include "server/Console.h"
#include <random>

using namespace GameMain;
using namespace GameMain::Testing;
using namespace Platform::Testing;

namespace
{
struct Area
{
    const char *map, *name;
    glm::vec2 centre; // of the village, keep or floor
    float radius;
};

// The character walks and rides at random, and the player looks around.
struct CameraWalks : testing::WithParamInterface<Area>, CameraTest
{
    CameraWalks() : CameraTest(GetParam().map) {}

    // Returns the centre of the square with the most high trees.
    glm::vec2 DensestWood() const
    {
        const Asset<DrawnLand> drawn = DrawnMap();
        const Landscape& land = drawn->land;
        const int row = land.PlantSquares().x, margin = Landscape::PlantMargin / Landscape::Plant::SquareSize;
        size_t maxTrees = 0, densest = 0;
        for (int y = margin + 1; y < land.PlantSquares().y - margin - 1; ++y)
            for (int x = margin + 1; x < row - margin - 1; ++x)
            {
                const size_t square = size_t(y * row + x);
                const size_t trees =
                    size_t(std::ranges::count_if(land.plants[square], [&](const Landscape::Plant& plant) {
                        return land.kinds[plant.kind].trunkHeight > 3;
                    }));
                if (trees <= maxTrees) continue;
                maxTrees = trees;
                densest = square;
            }
        return (glm::vec2(densest % size_t(row), densest / size_t(row)) + 0.5f) * float(Landscape::Plant::SquareSize) -
               float(Landscape::PlantMargin);
    }

    void WalkAround(const std::string& name, glm::vec2 centre, float radius, float speed, float seconds)
    {
        std::mt19937 generator(3);
        std::uniform_real_distribution<float> random(-1, 1);
        glm::vec2 position = centre;
        while (IsBlocked(position))
        {
            const float x = random(generator), y = random(generator);
            position += glm::vec2(x, y) * 2.0f;
        }
        CameraMonitor monitor(*camera, character);
        float direction = 0; // radians
        for (float time = 0; time < seconds; time += FrameTime)
        {
            direction += random(generator) * 0.1f;
            const glm::vec2 next = position + glm::vec2(std::sin(direction), std::cos(direction)) * speed * FrameTime;
            if (IsBlocked(next) || glm::distance(next, centre) > radius)
                direction += 1.7f;
            else
                position = next;
            StandAt(position);
            const bool isTurning = std::fmod(time, 6.0f) < 1; // one second out of six
            camera->X.Input = isTurning ? std::sin(time) : 0;
            camera->Y.Input = isTurning ? random(generator) * 0.3f : 0;
            Frames(1, FrameTime);
            monitor.Record();
        }
        monitor.ExpectGoodView(name);
    }
    void WalkAndRide(float seconds)
    {
        const auto& [map_, name, centre, radius] = GetParam();
        for (const auto& [mode, speed] : {std::pair("on foot", WalkingSpeed), {"mounted", RidingSpeed}})
        {
            WalkAround(fmt::format("{}, {}", name, mode), centre, radius, speed, seconds);
            if (std::string_view(name).starts_with("village"))
                WalkAround(fmt::format("wood, {}", mode), DensestWood(), 40, speed, seconds);
        }
    }
};

// Maps with hills and banks.
struct CameraHills : testing::WithParamInterface<std::string>, CameraTest
{
    CameraHills() : CameraTest(GetParam()) {}
};

struct CameraBesideRidges : CameraTest
{
    CameraBesideRidges() : CameraTest("map_n_snowm_01") {}
};

// The character stands among twelve fighters, who attack each other, and three bosses, who attack the character. The
// player looks around.
struct CameraFights : PlayedScene
{
    void Fight(float seconds)
    {
        constexpr float Step = 0.03f; // seconds
        EnterWorld();
        const auto runCommand = [this](const std::string& command) {
            EXPECT_EQ(DevServer::RunCommand(server, command), "");
        };
        runCommand("warp map_a1/field-1");
        ASSERT_TRUE(RunUntil([] { return !LocalPlayer(); }));
        ASSERT_TRUE(RunUntilPlaying());
        for (const char* command : {"point MAX_HP 900000", "point HP 900000", "crowd 12", "spawn 602 3"})
            runCommand(command);
        const Ref<FreeLook> camera = Scene::Find("FollowRig")->FindInChildren<FreeLook>();
        ASSERT_TRUE(camera && camera->Follow);
        Frames(30, Step);
        CameraMonitor monitor(*camera, camera->Follow);
        for (float time = 0; time < seconds; time += Step)
        {
            camera->X.Input = std::sin(time / 2);
            Frames(1, Step);
            monitor.Record();
        }
        monitor.ExpectGoodView("fight");
    }
};
}

TEST_P(CameraWalks, CameraKeepsCharacterInSight) { WalkAndRide(5); }
TEST_P(CameraWalks, DISABLED_CameraKeepsCharacterInSightForMinutes) { WalkAndRide(150); }
INSTANTIATE_TEST_SUITE_P(On, CameraWalks,
                         testing::Values(Area{"map_a1", "village_a", {470, 532}, 45},
                                         Area{"map_b1", "village_b", {420, 532}, 45},
                                         Area{"map_c1", "village_c", {510, 528}, 45},
                                         Area{"map_a1", "keep", {400, 345}, 45},
                                         Area{"map_deviltower1", "tower", {175, 650}, 60}),
                         [](const auto& info) { return std::string(info.param.name); });

TEST_F(CameraFights, CameraKeepsCharacterInSight) { Fight(8); }
TEST_F(CameraFights, DISABLED_CameraKeepsCharacterInSightForMinutes) { Fight(300); }

TEST_F(CameraBesideRidges, CameraPassesRidgesSmoothly)
{
    constexpr float MaxMove = 0.5f; // units per frame, relative to the character
    const glm::vec2 start(196, 66), end(150, 110);
    for (int view = -180; view < 180; view += 15) // degrees
    {
        StandAt(start);
        camera->X.Value = float(view);
        Frames(90, FrameTime);
        glm::vec3 lastOffset = CameraOffset();
        for (float share = 0; share < 1; share += WalkingSpeed * FrameTime / glm::distance(start, end))
        {
            StandAt(glm::mix(start, end, share));
            Frames(1, FrameTime);
            const glm::vec3 offset = CameraOffset();
            EXPECT_LT(glm::distance(lastOffset, offset), MaxMove)
                << "view " << view << ", after " << share << " of the path";
            lastOffset = offset;
        }
    }
}

// The character walks straight on, and the player doesn't turn the camera.
TEST_P(CameraHills, CameraTiltsGently)
{
    constexpr float MaxDistance = 60, MaxTilt = 9; // units; degrees within ten frames
    std::mt19937 generator(5);
    std::uniform_real_distribution<float> random(0, 1);
    for (int walk = 0; walk < 100; ++walk)
    {
        const float x = random(generator), y = random(generator);
        glm::vec2 position = glm::vec2(DrawnMap()->land.size) * glm::vec2(x, y);
        const float direction = random(generator) * 6.28f, speed = walk % 2 ? RidingSpeed : WalkingSpeed;
        const glm::vec2 ahead(std::sin(direction), std::cos(direction));
        if (IsBlocked(position)) continue;
        StandAt(position);
        camera->X.Value = std::remainder(glm::degrees(std::atan2(-ahead.x, ahead.y)), 360.0f);
        Frames(90, FrameTime);
        std::deque<float> tilts; // of the last ten frames
        for (float distance = 0; distance < MaxDistance && !IsBlocked(position); distance += speed * FrameTime)
        {
            StandAt(position);
            Frames(1, FrameTime);
            tilts.push_back(std::remainder(camera->Host()->Angles().x, 360.0f));
            if (tilts.size() > 10) tilts.pop_front();
            EXPECT_LT(std::abs(tilts.back() - tilts.front()), MaxTilt)
                << "at " << position.x << " " << position.y << ", speed " << speed;
            position += ahead * speed * FrameTime;
        }
    }
}

// The character stands, and the player turns the camera.
TEST_P(CameraHills, CameraTurnsSmoothly)
{
    std::mt19937 generator(5);
    std::uniform_real_distribution<float> random(0, 1);
    for (int i = 0; i < 60; ++i)
    {
        const float x = random(generator), y = random(generator);
        const glm::vec2 position = glm::vec2(DrawnMap()->land.size) * glm::vec2(x, y);
        if (!IsBlocked(position)) LookAround(position, [] { return false; });
    }
}
INSTANTIATE_TEST_SUITE_P(On, CameraHills,
                         testing::Values("map_a1", "map_b1", "map_c1", "map_n_snowm_01", "map_n_desert_01"));
