#include "MapTest.h"
#include "app/FollowCamera.h"
#include "assets/Template.h"
#include "drawing/Surface.h"
#include "land/LandView.h"
#include "physics/Queries.h"
#include <random>

using namespace GameMain;
using namespace GameMain::Testing;
using namespace Platform::Testing;

namespace
{
struct LandCameras : MapTest
{
    LandCameras() : MapTest("map_a1") {}

    // Lets the game's camera follow the character, over ground that isn't drawn.
    Ref<FreeLook> FollowCharacter()
    {
        for (const Ref<LandView>& view : Scene::FindAll<LandView>())
            view->SetEnabled(false);
        const Ref<Object> rig = Instantiate(Assets::LoadNow<Template>("GamePlay/Camera/FollowRig.xml"));
        const Ref<FreeLook> camera = rig->FindInChildren<FreeLook>();
        camera->Follow = character;
        return camera;
    }
    void StandAt(glm::vec2 position) const { character->SetPosition({-position.x, HeightAt(position), position.y}); }

    Ref<Object> character = Object::Create("Hero");
};
}

// Walks around the keep at random and turns the camera all the time.
TEST_F(LandCameras, CameraStaysInTheOpenAroundKeep)
{
    ASSERT_TRUE(maps.IsMapReady());
    const Ref<FreeLook> camera = FollowCharacter();
    const glm::vec2 keep(400, 318), start(400, 352);
    ASSERT_FALSE(IsBlocked(start));
    const LayerMask bridges{1u << *Layers::Find("Object_Terrain")}; // the ground is on Object_HeightMap
    std::mt19937 generator(3);
    std::uniform_real_distribution<float> distribution(-1, 1);
    const auto random = [&] { return distribution(generator); };
    glm::vec2 position = start;
    float direction = 0, maxDistance = 0;
    for (int i = 0; i < 10'000; ++i)
    {
        direction += random() * 0.5f;
        const glm::vec2 next = position + glm::vec2(std::sin(direction), std::cos(direction)) * 0.3f;
        if (IsBlocked(next) || glm::distance(next, keep) > 60)
            direction += 2;
        else
        {
            position = next;
            maxDistance = std::max(maxDistance, glm::distance(position, start));
        }
        StandAt(position);
        camera->X.Input = random() * 3;
        camera->Y.Input = random() * 3;
        Frames(1, 0.02);
        const glm::vec3 eye = camera->Host()->Position();
        const glm::vec3 head = character->Position() + glm::vec3(0, camera->LookHeight, 0);
        ASSERT_GE(eye.y, maps.GetTerrainHeight(eye.x, eye.z) - 0.01f)
            << "in the ground, step " << i << " at " << position.x << " " << position.y;
        RayHit hit;
        ASSERT_EQ(RayCast(head, eye - head, glm::distance(eye, head) - 0.05f, bridges, {&hit, 1}), 0u)
            << "behind a bridge, step " << i << " at " << position.x << " " << position.y;
    }
    EXPECT_GT(maxDistance, 30) << "the walk must not get stuck";
}

// The character stands at the foot of hills, and the player turns the camera as fast as possible.
TEST_F(LandCameras, CameraTurnsTowardsSlopesSmoothly)
{
    constexpr float SlopeDistance = 7, SlopeHeight = 3.5f, MaxJump = 1.2f; // units
    const Ref<FreeLook> camera = FollowCharacter();
    camera->Host()->Get<CameraRigZoom>()->SetCameraZoom(20); // the default
    const auto cameraOffset = [&] { return camera->Host()->Position() - character->Position(); };
    std::mt19937 generator(3);
    std::uniform_real_distribution<float> random(60, 960); // the map is 1024 units wide
    for (int tested = 0; tested < 400;)
    {
        const float x = random(generator), y = random(generator);
        const glm::vec2 position(x, y);
        const auto heightBeside = [&](float dx, float dy) { return HeightAt(position + glm::vec2(dx, dy)); };
        const float highest = std::max({heightBeside(SlopeDistance, 0), heightBeside(-SlopeDistance, 0),
                                        heightBeside(0, SlopeDistance), heightBeside(0, -SlopeDistance)});
        if (IsBlocked(position) || highest < HeightAt(position) + SlopeHeight) continue;
        ++tested;
        StandAt(position);
        camera->X.Input = camera->X.Speed = 0;
        Frames(40, 0.02);
        camera->X.Input = 1;
        for (int i = 0; i < 100; ++i)
        {
            const float lastDirection = camera->X.Value;
            const glm::vec3 lastOffset = cameraOffset();
            Frames(1, 0.02);
            const glm::vec3 expected = FromAngles({0, camera->X.Value - lastDirection, 0}) * lastOffset;
            ASSERT_LT(glm::distance(cameraOffset(), expected), MaxJump) << "at " << x << " " << y;
        }
    }
}

TEST_F(LandCameras, WaterRoadsAndGrassHaveTheirColours)
{
    constexpr int Width = 640, Height = 360;
    ASSERT_TRUE(Surface::Open({.width = Width, .height = Height}));
    const Ref<Object> eye = Object::Create("Eye");
    const Ref<Camera> view = eye->Add<Camera>();
    view->Near = 0.4f;
    view->Far = 3000;
    const auto colourAt = [&](glm::vec2 position) {
        const glm::vec3 ground(-position.x, maps.GetTerrainHeight(-position.x, position.y), position.y);
        eye->SetPosition(ground + glm::vec3(3, 60, 6)); // from above
        eye->LookAt(ground);
        Frames(2);
        const glm::ivec2 pixel(view->ToSurface(ground));
        return Surface::Pixels()[size_t((Height - 1 - pixel.y) * Width + pixel.x)];
    };
    const Colour river = colourAt({643, 470}), road = colourAt({690, 490}), meadow = colourAt({498, 566});
    EXPECT_GT(river.b, river.r + 20) << "the river must be blue";
    EXPECT_GT(road.r, road.b + 25) << "the road must be brown";
    EXPECT_GT(meadow.g, meadow.r) << "the meadow must be green";
    DestroyNow(eye);
    Surface::Close();
}
