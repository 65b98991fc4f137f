#include "drawing/FreeLook.h"
#include "drawing/OcclusionFader.h"
#include "physics/Collider.h"
#include "physics/Queries.h"
#include "testing/Testing.h"

using namespace Platform;
using namespace Platform::Testing;

namespace
{
// A hero at the origin, who looks along +z, and the camera that follows.
struct FreeLooks : SceneTest
{
    FreeLooks()
    {
        rig->AvoidsObstacles = true;
        rig->Follow = hero;
        Frames(2);
    }
    glm::vec3 CameraPosition() const { return rig->Host()->Position(); }
    glm::vec3 Chest() const { return hero->Position() + glm::vec3(0, rig->LookHeight, 0); }
    float DistanceToCamera() const { return glm::distance(CameraPosition(), Chest()); }

    // Counts as ground, which the camera avoids.
    Ref<BoxCollider> AddRock(glm::vec3 centre, glm::vec3 size)
    {
        const auto object = Object::Create("rock");
        object->SetPosition(centre);
        object->Layer = *Layers::Find("Object_Terrain");
        const auto box = object->Add<BoxCollider>();
        box->SetSize(size);
        return box;
    }
    Ref<Object> hero = Object::Create("hero");
    Ref<FreeLook> rig = Object::Create("rig")->Add<FreeLook>();
};
}

TEST_F(FreeLooks, CameraStaysOnRingsBehindTarget)
{
    EXPECT_LT(glm::distance(CameraPosition(), {0, 2.5f, -8}), 1e-3f); // on FreeLook::Middle
    rig->Y.Value = 1;                                                 // FreeLook::Top
    rig->X.Value = 90;
    Frames(1);
    EXPECT_LT(glm::distance(CameraPosition(), {-7, 7, 0}), 1e-3f);
    hero->SetAngles({0, 180, 0}); // the camera turns with the target
    Frames(1);
    EXPECT_LT(glm::distance(CameraPosition(), {7, 7, 0}), 1e-3f);
    EXPECT_LT(glm::distance(rig->Host()->Forward(), glm::normalize(glm::vec3(0, 1.3f, 0) - CameraPosition())), 1e-3f);
}

TEST_F(FreeLooks, TrailingCameraKeepsItsDirection)
{
    rig->Binding = FreeLook::BindingMode::SimpleFollowWithWorldUp;
    rig->X.Value = 90;
    for (const int frames : {1, 1, 1, 1, 20})
    {
        Frames(frames);
        EXPECT_LT(glm::distance(CameraPosition(), {-8, 2.5f, 0}), 0.01f);
    }
    hero->SetAngles({0, 180, 0});
    Frames(1);
    EXPECT_LT(glm::distance(CameraPosition(), {-8, 2.5f, 0}), 0.01f) << "the direction of the hero doesn't matter";
    hero->SetPosition({100, 0, 0}); // in another land
    rig->TurnTo({100, 0, 50});
    for (const int frames : {1, 1, 20})
    {
        Frames(frames);
        EXPECT_LT(glm::distance(CameraPosition(), {100, 2.5f, -8}), 0.01f);
    }
}

TEST_F(FreeLooks, ChangeOfBindingKeepsDirection)
{
    hero->SetAngles({0, 30, 0});
    rig->X.Value = 60;
    for (const auto binding :
         {FreeLook::BindingMode::SimpleFollowWithWorldUp, FreeLook::BindingMode::LockToTargetNoRoll})
    {
        Frames(3);
        rig->Binding = binding;
        Frames(3);
        EXPECT_LT(glm::distance(CameraPosition(), {-8, 2.5f, 0}), 0.01f);
    }
}

TEST_F(FreeLooks, CameraComesNearerAtOnceAndReturnsGently)
{
    const auto rock = AddRock({0, 2, -5}, {40, 60, 0.5f});
    Frames(1);
    EXPECT_GT(CameraPosition().z, -4.7f);
    EXPECT_LT(CameraPosition().z, -4);
    Destroy(rock->Host());
    Frames(1);
    EXPECT_GT(CameraPosition().z, -6.5f);
    Frames(50);
    EXPECT_NEAR(CameraPosition().z, -8, 0.05f);
}

TEST_F(FreeLooks, CameraIgnoresHousesAndRisesBeforeSlopes)
{
    const auto rock = AddRock({0, 5, -1.2f}, {20, 12, 1});
    rock->Host()->Layer = *Layers::Find("Object_Collider");
    Frames(1);
    EXPECT_LT(glm::distance(CameraPosition(), {0, 2.5f, -8}), 1e-3f) << "a house fades instead";
    rock->Host()->Layer = *Layers::Find("Object_Terrain");
    Frames(50);
    EXPECT_GT(DistanceToCamera(), 2);
    EXPECT_GT(CameraPosition().y, 3) << "above the hero";
    EXPECT_GT(CameraPosition().z, -0.7f) << "in front of the slope";
    hero->SetPosition({50, 0, 0});
    Frames(50);
    hero->SetPosition({});
    Frames(1);
    EXPECT_GT(DistanceToCamera(), 2) << "at once after the hero has jumped there";

    rock->SetSize({40, 4, 40}); // a gentler slope, through the hero's feet
    rock->Host()->SetPosition({0, -1.73f, -1});
    rock->Host()->SetAngles({30, 0, 0});
    Frames(200);
    EXPECT_GT(DistanceToCamera(), 5);
}

TEST_F(FreeLooks, CameraKeepsDistanceIfHeroClimbsInSlowFrame)
{
    const auto heights = std::make_shared<std::array<int16_t, 4>>();
    const auto ground = Object::Create("ground");
    ground->Layer = *Layers::Find("Object_HeightMap");
    ground->SetPosition({-20, 0, -20});
    ground->Add<HeightCollider>()->SetSamples({{heights, heights->data()}, 2, 2, 2, {40, 40}}); // flat, 40 x 40 units
    Frames(20);
    ground->SetPosition({-20, 1.8f, -20}); // the hero is put onto it a frame later
    Frames(1);
    EXPECT_GT(glm::distance(CameraPosition(), hero->Position()), 5);
}

TEST_F(FreeLooks, CameraRisesSteadilyWhileFingerMovesInJerks)
{
    constexpr double Step = 1 / 60.0;
    AddRock({0, 0, -4}, {6, 5, 6});
    rig->X.Value = -120;
    Frames(100, Step);
    float trembling = 0, lastChange = 0; // trembling: sum of all movements up and down again
    for (int i = 0; i < 120; ++i)
    {
        const float height = CameraPosition().y;
        rig->X.Value += i % 3 ? 0 : 6;
        Frames(1, Step);
        const float change = CameraPosition().y - height;
        if (change * lastChange < 0) trembling += std::min(std::abs(change), std::abs(lastChange));
        lastChange = change;
    }
    EXPECT_LT(trembling, 0.7f);
}

TEST_F(FreeLooks, CameraSeesKneesAndStaysOutOfRock)
{
    const glm::vec3 knees(0, 0.7f, 0);
    const auto ridge = AddRock({0, 0, -2}, {40, 2.4f, 0.5f});
    Frames(50);
    RayHit hit;
    EXPECT_EQ(RayCast(CameraPosition(), knees - CameraPosition(), glm::distance(CameraPosition(), knees),
                      rig->Obstacles, {&hit, 1}),
              0u);
    ridge->SetSize({40, 60, 20}); // now a cliff right behind the hero
    ridge->Host()->SetPosition({0, 2, -10.2f});
    Frames(50);
    EXPECT_GT(CameraPosition().z, -0.2f);
}

TEST_F(FreeLooks, CameraStaysOutOfGround)
{
    srand(1);
    const auto random = [](float low, float high) { return low + (high - low) * float(rand()) / float(RAND_MAX); };
    std::vector<Ref<BoxCollider>> rocks;
    for (int i = 0; i < 40; ++i)
        rocks.push_back(AddRock({random(-30, 30), 5, random(-30, 30)}, {random(1, 8), 12, random(1, 8)}));
    const auto isInRock = [&](glm::vec3 position, float margin) {
        return std::ranges::any_of(rocks, [&](const auto& rock) {
            const glm::vec3 outside = glm::abs(position - rock->Host()->Position()) - rock->Size() * 0.5f;
            return std::max({outside.x, outside.y, outside.z}) < margin;
        });
    };
    for (int i = 0; i < 2000; ++i)
    {
        const glm::vec3 step = hero->Position() + glm::vec3(random(-1, 1), 0, random(-1, 1));
        if (!isInRock(step + glm::vec3(0, 1.3f, 0), 0.4f))
            hero->SetPosition(glm::clamp(step, glm::vec3(-30), glm::vec3(30)));
        rig->X.Input = random(-1, 1);
        rig->Y.Input = random(-1, 1);
        Frames(1, 0.02);
        ASSERT_TRUE(DistanceToCamera() < 0.1f || !isInRock(CameraPosition(), 0)) << "in frame " << i;
    }
}

TEST_F(FreeLooks, CameraReportsItsMovement)
{
    const auto velocityAfter = [&](glm::vec3 step, float turn) {
        hero->SetPosition(hero->Position() + step);
        rig->X.Value += turn;
        Frames(1, 0.02);
        return OcclusionFader::EyeVelocity;
    };
    for (int i = 0; i < 5; ++i)
        velocityAfter({0, 0, 0.2f}, 0);
    EXPECT_NEAR(velocityAfter({0, 0, 0.2f}, 0).z, 10, 0.1f);
    // The hero stands still, and of a quick turn only 2 units per second count.
    EXPECT_LT(glm::length(velocityAfter({}, 15)), 2.1f) << "a quick turn should count little";
}
