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
// The land Ravenmoor, as in the client.
struct LandCameras : MapTest
{
    LandCameras() : MapTest("map_a1") { log.Take(); }
    Ref<Object> FollowHero() // over ground that isn't drawn
    {
        for (const Ref<LandView>& view : Scene::FindAll<LandView>())
            view->SetEnabled(false);
        const Ref<Object> rig = Instantiate(Assets::LoadNow<Template>("GamePlay/Camera/FollowRig.xml"));
        rig->InChildren<FreeLook>()->Follow = hero;
        return rig;
    }
    Ref<Object> hero = Object::Create("Hero");
};
}

TEST_F(LandCameras, CameraStaysInTheOpenAroundKeep)
{
    ASSERT_TRUE(maps.IsMapReady());
    const Ref<FreeLook> look = FollowHero()->InChildren<FreeLook>();
    const glm::vec2 keep(400, 318);
    glm::vec2 at(400, 352);
    ASSERT_FALSE(maps.IsPhysicalCollision({-at.x, 0, at.y}));
    const LayerMask bridges{1u << *Layers::Find("Object_Terrain")};
    std::mt19937 dice(3);
    std::uniform_real_distribution<float> roll(-1, 1);
    float turn = 0, farthest = 0;
    for (int i = 0; i < 10'000; ++i)
    {
        turn += roll(dice) * 0.5f;
        const glm::vec2 next = at + glm::vec2(std::sin(turn), std::cos(turn)) * 0.3f;
        if (maps.IsPhysicalCollision({-next.x, 0, next.y}) || glm::distance(next, keep) > 60)
            turn += 2;
        else
        {
            at = next;
            farthest = std::max(farthest, glm::distance(at, {400, 352}));
        }
        hero->SetPosition({-at.x, maps.GetHeight(-at.x, at.y), at.y});
        look->X.Input = roll(dice) * 3;
        look->Y.Input = roll(dice) * 3;
        Frames(1, 0.02);
        const glm::vec3 eye = look->Host()->Position(), head = hero->Position() + glm::vec3(0, look->LookHeight, 0);
        ASSERT_GE(eye.y, maps.GetTerrainHeight(eye.x, eye.z) - 0.01f) << i << ": " << at.x << " " << at.y;
        RayHit hit;
        ASSERT_EQ(RayCast(head, eye - head, glm::distance(eye, head) - 0.05f, bridges, {&hit, 1}), 0u)
            << i << ": behind a bridge at " << at.x << " " << at.y;
    }
    EXPECT_GT(farthest, 30);
}

// The hero stands at the foot of hills, and the player turns the camera as fast as possible.
TEST_F(LandCameras, CameraTurnsTowardsSlopesSmoothly)
{
    const Ref<Object> rig = FollowHero();
    const Ref<FreeLook> look = rig->InChildren<FreeLook>();
    rig->InChildren<CameraRigZoom>()->SetCameraZoom(20);
    std::mt19937 dice(3);
    std::uniform_real_distribution<float> roll(60, 960);
    for (int places = 0; places < 400;)
    {
        const glm::vec3 at(-roll(dice), 0, roll(dice));
        const auto height = [&](float x, float z) { return maps.GetHeight(at.x + x, at.z + z); };
        if (maps.IsPhysicalCollision(at) ||
            std::max({height(7, 0), height(-7, 0), height(0, 7), height(0, -7)}) < height(0, 0) + 3.5f)
            continue;
        ++places;
        hero->SetPosition({at.x, height(0, 0), at.z});
        look->X.Input = look->X.Speed = 0;
        Frames(40, 0.02);
        look->X.Input = 1;
        for (int i = 0; i < 100; ++i)
        {
            const float turn = look->X.Value;
            const glm::vec3 away = look->Host()->Position() - hero->Position();
            Frames(1, 0.02);
            const glm::vec3 expected = FromAngles({0, look->X.Value - turn, 0}) * away;
            ASSERT_LT(glm::distance(look->Host()->Position() - hero->Position(), expected), 1.2f)
                << at.x << " " << at.z;
        }
    }
}

// Water, roads and grass are visible at their positions on the map.
TEST_F(LandCameras, PlacesHaveTheirColours)
{
    ASSERT_TRUE(Surface::Open({.width = 640, .height = 360}));
    const Ref<Object> eye = Object::Create("Eye");
    const Ref<Camera> camera = eye->Add<Camera>();
    camera->Near = 0.4f;
    camera->Far = 3000;
    const auto colourAt = [&](glm::vec2 place) {
        const glm::vec3 at(-place.x, maps.GetTerrainHeight(-place.x, place.y), place.y);
        eye->SetPosition(at + glm::vec3(3, 60, 6)); // from above
        eye->LookAt(at);
        Frames(2);
        const glm::ivec2 pixel(camera->ToSurface(at));
        return Surface::Pixels()[size_t((359 - pixel.y) * 640 + pixel.x)];
    };
    const Colour river = colourAt({643, 470}), road = colourAt({690, 490}), meadow = colourAt({498, 566});
    EXPECT_GT(river.b, river.r + 20) << "water";
    EXPECT_GT(road.r, road.b + 25) << "earth";
    EXPECT_GT(meadow.g, meadow.r) << "grass";
    DestroyNow(eye);
    Surface::Close();
}
