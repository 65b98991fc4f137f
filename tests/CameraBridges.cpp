// Checks the camera on, beside and below bridges and piers.
#include "CameraTest.h"
#include "drawing/Model.h"
#include "physics/Queries.h"
#include <numeric>
#include <random>

using namespace GameMain;
using namespace GameMain::Testing;
using namespace Platform::Testing;

namespace
{
// The middle of a bridge's boards, from one end to the other.
struct BridgeLine
{
    glm::vec2 start, end, ahead;
    explicit BridgeLine(const std::vector<glm::vec3>& deck) // its first two and last two corners are the ends
    {
        const glm::vec3 first = (deck[0] + deck[1]) * 0.5f;
        const glm::vec3 last = (deck[deck.size() - 2] + deck[deck.size() - 1]) * 0.5f;
        start = {-first.x, first.z};
        end = {-last.x, last.z};
        ahead = glm::normalize(end - start);
    }
    float Length() const { return glm::distance(start, end); }
};

struct CameraCrossings : testing::WithParamInterface<std::string>, CameraTest
{
    CameraCrossings() : CameraTest(GetParam()) {}

    // Walks over the bridge or along the pier, and rides back.
    void Cross(const BridgeLine& bridge) const
    {
        constexpr float Approach = 3; // units before the boards
        const auto isBlocked = [&](float distance) { return IsBlocked(bridge.start + bridge.ahead * distance); };
        float first = bridge.Length() / 2, last = first; // the free part of the path
        while (first > -Approach && !isBlocked(first - 0.1f))
            first -= 0.1f;
        while (last < bridge.Length() + Approach && !isBlocked(last + 0.1f))
            last += 0.1f;
        CameraMonitor monitor(*camera, character);
        float distance = first, time = 0;
        const auto move = [&](float speed) { // for one frame
            distance += speed * FrameTime;
            time += FrameTime;
            StandAt(bridge.start + bridge.ahead * distance);
            camera->X.Input = std::sin(time);
            Frames(1, FrameTime);
            monitor.Record();
        };
        while (time < 1)
            move(0);
        while (distance < last)
            move(WalkingSpeed);
        while (distance > first)
            move(-RidingSpeed);
        monitor.ExpectGoodView(
            fmt::format("{}, over the boards from {:.0f} {:.0f}", map, bridge.start.x, bridge.start.y));
    }

    // Adds colliders for the drawn surfaces that carry people, so that rays on the first layer hit them.
    void AddBridgeColliders() const
    {
        const Asset<DrawnLand> land = DrawnMap();
        std::vector<glm::vec3> corners;
        for (const DrawnLand::Block& block : land->blocks)
            for (const DrawnLand::Block::Part& part : block.near.parts)
            {
                if (!land->pieces[part.piece].isWalkable) continue;
                for (size_t i = part.firstIndex; i < part.firstIndex + part.indexCount; ++i)
                    corners.push_back(block.near.mesh->Vertices()[block.near.mesh->Indices()[i]].position);
            }
        std::vector<uint32_t> indices(corners.size());
        std::iota(indices.begin(), indices.end(), 0);
        Object::Create("Bridges")->Add<MeshCollider>()->SetSurface(std::make_shared<TriangleMesh>(corners, indices));
    }
    bool IsHiddenByBridge() const // needs AddBridgeColliders()
    {
        RayHit hit;
        return RayCast(camera->Host()->Position(), -glm::normalize(CameraOffset()), glm::length(CameraOffset()), {1},
                       {&hit, 1}) > 0;
    }

    // Rides along the water beside the bridge and up to its end, while the camera is on the other side of the bridge.
    // `inwards` points from the end along the bridge.
    void RideUpTo(glm::vec2 end, glm::vec2 inwards, glm::vec2 aside) const
    {
        constexpr float MaxMove = 0.8f; // units that the camera may move around the character per frame
        constexpr int MaxHiddenFrames = 1;
        const glm::vec2 path[] = {end + aside * 20.0f + inwards * 11.0f, end + aside * 9.0f + inwards * 6.0f,
                                  end - inwards};
        int hidden = 0;
        std::optional<glm::vec3> lastOffset; // empty at the start and after a blocked position
        for (size_t i = 0; i + 1 < std::size(path); ++i)
            for (float share = 0; share < 1; share += RidingSpeed * FrameTime / glm::distance(path[i], path[i + 1]))
            {
                const glm::vec2 position = glm::mix(path[i], path[i + 1], share);
                StandAt(position);
                if (IsBlocked(position))
                {
                    lastOffset.reset();
                    continue;
                }
                camera->TurnTo(character->Position() + glm::vec3(-aside.x, 0, aside.y));
                Frames(lastOffset ? 1 : 60, FrameTime);
                const glm::vec3 offset = CameraOffset();
                hidden += IsHiddenByBridge();
                EXPECT_LT(glm::distance(lastOffset.value_or(offset), offset), MaxMove)
                    << map << " at " << position.x << " " << position.y;
                lastOffset = offset;
            }
        EXPECT_LE(hidden, MaxHiddenFrames) << map << ", at the end at " << end.x << " " << end.y;
    }

    void LookAroundBeside(glm::vec2 position) const // skips positions in the railing
    {
        if (IsBlocked(position)) return;
        StandAt(position);
        // A part of the bridge is less than a unit away on this side: the character stands within the railing.
        const auto isBridgeNear = [&](glm::vec3 side) {
            RayHit hit;
            return RayCast(character->Position() + glm::vec3(0, 0.5f, 0) + side, -side, glm::length(side), {1},
                           {&hit, 1}) > 0;
        };
        constexpr glm::vec3 Sides[] = {{1, 0, 0}, {-1, 0, 0}, {0, 0, 1}, {0, 0, -1}};
        if (std::ranges::none_of(Sides, isBridgeNear)) LookAround(position, [this] { return IsHiddenByBridge(); });
    }

    // Rides past an end of the bridge or onto it, with the camera in any direction.
    void RideBeside(glm::vec2 end, float frameTime) const
    {
        constexpr float MinCameraDistance = 7, StartRadius = 14, MaxRide = 25; // units
        for (unsigned ride = 0; ride < 40; ++ride)
        {
            std::mt19937 generator(ride);
            std::uniform_real_distribution<float> distribution(-1, 1);
            const auto random = [&] { return distribution(generator); };
            const auto randomVector = [&] {
                const float x = random(), y = random();
                return glm::vec2(x, y);
            };
            glm::vec2 position = end + randomVector() * StartRadius;
            const glm::vec2 ahead = glm::normalize(end + randomVector() * 3.0f - position);
            camera->X.Value = random() * 180;
            if (IsBlocked(position)) continue;
            StandAt(position);
            Frames(int(2 / frameTime), frameTime);
            for (float ridden = 0; ridden < MaxRide && !IsBlocked(position); ridden += RidingSpeed * frameTime)
            {
                StandAt(position);
                Frames(1, frameTime);
                EXPECT_GT(glm::distance(camera->Host()->Position(), character->Position()), MinCameraDistance)
                    << map << " at " << position.x << " " << position.y << ", " << 1 / frameTime << " frames a second";
                position += ahead * RidingSpeed * frameTime;
            }
        }
    }
};

struct CameraBeforeBridges : CameraTest
{
    CameraBeforeBridges() : CameraTest("map_a1") {}
};
}

TEST_P(CameraCrossings, CameraShowsGroundBelowCharacter)
{
    const Asset<DrawnLand> land = DrawnMap();
    ASSERT_FALSE(land->land.decks.empty());
    for (const std::vector<glm::vec3>& deck : land->land.decks)
        Cross(BridgeLine(deck));
}

TEST_P(CameraCrossings, CameraKeepsDistanceFromRiderBesideBridge)
{
    HideLand();
    const Asset<DrawnLand> land = DrawnMap();
    for (const std::vector<glm::vec3>& deck : land->land.decks)
        for (const glm::vec3 end : {deck.front(), deck.back()})
            for (const float frameTime : {1 / 6.0f, 1 / 30.0f})
                RideBeside({-end.x, end.z}, frameTime);
}

TEST_P(CameraCrossings, BridgeNeverHidesRiderBesideIt)
{
    HideLand();
    AddBridgeColliders();
    const Asset<DrawnLand> land = DrawnMap();
    for (const std::vector<glm::vec3>& deck : land->land.decks)
    {
        const BridgeLine bridge(deck);
        const glm::vec2 right(bridge.ahead.y, -bridge.ahead.x);
        for (const glm::vec2 side : {right, -right})
        {
            RideUpTo(bridge.start, bridge.ahead, side);
            RideUpTo(bridge.end, -bridge.ahead, side);
        }
    }
}

TEST_P(CameraCrossings, CameraTurnsSmoothlyBesideBridge)
{
    constexpr int Radius = 12, Step = 4; // units
    HideLand();
    AddBridgeColliders();
    const Asset<DrawnLand> land = DrawnMap();
    for (const std::vector<glm::vec3>& deck : land->land.decks)
        for (const glm::vec3 end : {deck.front(), deck.back()})
            for (int x = -Radius; x <= Radius; x += Step)
                for (int y = -Radius; y <= Radius; y += Step)
                    LookAroundBeside({-end.x + float(x), end.z + float(y)});
}
INSTANTIATE_TEST_SUITE_P(On, CameraCrossings, testing::Values("map_a1", "map_b1", "map_c1", "map_trent"),
                         [](const auto& info) { return info.param.substr(4); });

TEST_F(CameraBeforeBridges, CharacterBehindBridgeIsVisible)
{
    StandAt({651, 494});
    CameraMonitor monitor(*camera, character);
    for (int i = 0; i < 60; ++i)
    {
        Frames(1, FrameTime);
        monitor.Record();
    }
    monitor.ExpectGoodView("behind a bridge");
}

TEST_F(CameraBeforeBridges, CameraPassesBridgeSmoothly)
{
    // Through the water, and around the end of the bridge onto it.
    const glm::vec2 path[] = {{655, 525}, {645, 511}, {649, 498.5f}, {658, 487.5f}, {644, 485}};
    StandAt(path[0]);
    CameraMonitor monitor(*camera, character);
    Frames(30, FrameTime);
    for (size_t i = 0; i + 1 < std::size(path); ++i)
        for (float share = 0; share < 1; share += RidingSpeed * FrameTime / glm::distance(path[i], path[i + 1]))
        {
            StandAt(glm::mix(path[i], path[i + 1], share));
            Frames(1, FrameTime);
            monitor.Record();
        }
    monitor.ExpectGoodView("past a bridge");
}
