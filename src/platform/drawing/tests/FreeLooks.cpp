#include "drawing/FreeLook.h"
#include "drawing/Mesh.h"
#include "drawing/OcclusionFader.h"
#include "physics/Collider.h"
#include "physics/Queries.h"
#include "testing/Testing.h"

using namespace Platform;
using namespace Platform::Testing;

namespace
{
struct FreeLooks : SceneTest
{
    FreeLooks()
    {
        rig->AvoidsObstacles = true;
        rig->Follow = hero;
        Frames(2);
    }
    glm::vec3 Place() const { return rig->Host()->Position(); }
    Ref<BoxCollider> Wall(glm::vec3 at, glm::vec3 size)
    {
        const auto object = Object::Create("wall");
        object->SetPosition(at);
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
    EXPECT_LT(glm::distance(Place(), {0, 2.5f, -8}), 1e-3f);
    rig->Y.Value = 1;
    rig->X.Value = 90;
    Frames(1);
    EXPECT_LT(glm::distance(Place(), {-7, 7, 0}), 1e-3f);
    hero->SetAngles({0, 180, 0}); // the camera turns with the target
    Frames(1);
    EXPECT_LT(glm::distance(Place(), {7, 7, 0}), 1e-3f);
    EXPECT_LT(glm::distance(rig->Host()->Forward(), glm::normalize(glm::vec3(0, 1.3f, 0) - Place())), 1e-3f);
}

TEST_F(FreeLooks, TrailingCameraKeepsItsDirection)
{
    rig->Binding = FreeLook::BindingMode::SimpleFollowWithWorldUp;
    rig->X.Value = 90;
    for (const int frames : {1, 1, 1, 1, 20})
    {
        Frames(frames);
        EXPECT_LT(glm::distance(Place(), {-8, 2.5f, 0}), 0.01f);
    }
    hero->SetAngles({0, 180, 0});
    Frames(1);
    EXPECT_LT(glm::distance(Place(), {-8, 2.5f, 0}), 0.01f) << "the direction of the hero doesn't matter";
    hero->SetPosition({100, 0, 0}); // in another land
    rig->TurnTo({100, 0, 50});
    for (const int frames : {1, 1, 20})
    {
        Frames(frames);
        EXPECT_LT(glm::distance(Place(), {100, 2.5f, -8}), 0.01f);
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
        EXPECT_LT(glm::distance(Place(), {-8, 2.5f, 0}), 0.01f);
    }
}

TEST_F(FreeLooks, CameraComesNearerAtOnceAndReturnsGently)
{
    const auto wall = Wall({0, 2, -5}, {40, 60, 0.5f});
    Frames(1);
    EXPECT_GT(Place().z, -4.7f);
    EXPECT_LT(Place().z, -4);
    Destroy(wall->Host());
    Frames(1);
    EXPECT_GT(Place().z, -6.5f);
    Frames(50);
    EXPECT_NEAR(Place().z, -8, 0.05f);
}

TEST_F(FreeLooks, CameraIgnoresHousesAndRisesBeforeSlopes)
{
    const auto distance = [&] { return glm::distance(Place(), hero->Position() + glm::vec3(0, rig->LookHeight, 0)); };
    const auto wall = Wall({0, 5, -1.2f}, {20, 12, 1});
    wall->Host()->Layer = *Layers::Find("Object_Collider");
    Frames(1);
    EXPECT_LT(glm::distance(Place(), {0, 2.5f, -8}), 1e-3f) << "a house fades instead";
    wall->Host()->Layer = *Layers::Find("Object_Terrain");
    Frames(50);
    EXPECT_GT(distance(), 2);
    EXPECT_GT(Place().y, 3) << "above the hero";
    EXPECT_GT(Place().z, -0.7f) << "in front of the slope";
    hero->SetPosition({50, 0, 0});
    Frames(50);
    hero->SetPosition({});
    Frames(1);
    EXPECT_GT(distance(), 2) << "at once after the hero has jumped there";

    wall->SetSize({40, 4, 40}); // a gentler slope, through the hero's feet
    wall->Host()->SetPosition({0, -1.73f, -1});
    wall->Host()->SetAngles({30, 0, 0});
    Frames(200);
    EXPECT_GT(distance(), 5);
}

TEST_F(FreeLooks, CameraKeepsDistanceIfHeroClimbsInSlowFrame)
{
    const auto heights = std::make_shared<std::array<int16_t, 4>>();
    const auto ground = Object::Create("ground");
    ground->Layer = *Layers::Find("Object_HeightMap");
    ground->SetPosition({-20, 0, -20});
    ground->Add<HeightCollider>()->SetSamples({{heights, heights->data()}, 2, 2, 2, {40, 40}});
    Frames(20);
    ground->SetPosition({-20, 1.8f, -20}); // the hero is put onto it a frame later
    Frames(1);
    EXPECT_GT(glm::distance(Place(), hero->Position()), 5);
}

TEST_F(FreeLooks, CameraRisesSteadilyWhileFingerMovesInJerks)
{
    constexpr double Step = 1 / 60.0;
    Wall({0, 0, -4}, {6, 5, 6});
    rig->X.Value = -120;
    Frames(100, Step);
    float trembling = 0, before = 0;
    for (int i = 0; i < 120; ++i)
    {
        const float height = Place().y;
        rig->X.Value += i % 3 ? 0 : 6;
        Frames(1, Step);
        const float change = Place().y - height;
        if (change * before < 0) trembling += std::min(std::abs(change), std::abs(before));
        before = change;
    }
    EXPECT_LT(trembling, 0.7f);
}

TEST_F(FreeLooks, CameraSeesKneesAndStaysOutOfRock)
{
    const glm::vec3 knees(0, 0.7f, 0);
    const auto ground = Wall({0, 0, -2}, {40, 2.4f, 0.5f}); // a ridge
    Frames(50);
    RayHit hit;
    EXPECT_EQ(RayCast(Place(), knees - Place(), glm::distance(Place(), knees), rig->Obstacles, {&hit, 1}), 0u);
    ground->SetSize({40, 60, 20});
    ground->Host()->SetPosition({0, 2, -10.2f});
    Frames(50);
    EXPECT_GT(Place().z, -0.2f);
}

TEST_F(FreeLooks, CameraStaysOutOfGround)
{
    srand(1);
    const auto chance = [](float low, float high) { return low + (high - low) * float(rand()) / float(RAND_MAX); };
    std::vector<Ref<BoxCollider>> walls;
    for (int i = 0; i < 40; ++i)
        walls.push_back(Wall({chance(-30, 30), 5, chance(-30, 30)}, {chance(1, 8), 12, chance(1, 8)}));
    const auto inside = [&](glm::vec3 place, float margin) {
        return std::ranges::any_of(walls, [&](const auto& wall) {
            const glm::vec3 out = glm::abs(place - wall->Host()->Position()) - wall->Size() * 0.5f;
            return std::max({out.x, out.y, out.z}) < margin;
        });
    };
    for (int i = 0; i < 2000; ++i)
    {
        const glm::vec3 step = hero->Position() + glm::vec3(chance(-1, 1), 0, chance(-1, 1));
        if (!inside(step + glm::vec3(0, 1.3f, 0), 0.4f))
            hero->SetPosition(glm::clamp(step, glm::vec3(-30), glm::vec3(30)));
        rig->X.Input = chance(-1, 1);
        rig->Y.Input = chance(-1, 1);
        Frames(1, 0.02);
        const float away = glm::distance(Place(), hero->Position() + glm::vec3(0, rig->LookHeight, 0));
        ASSERT_TRUE(away < 0.1f || !inside(Place(), 0)) << i;
    }
}

TEST_F(FreeLooks, CameraReportsItsMovement)
{
    const auto ahead = [&](glm::vec3 step, float turn) {
        hero->SetPosition(hero->Position() + step);
        rig->X.Value += turn;
        Frames(1, 0.02);
        return OcclusionFader::EyeVelocity;
    };
    for (int i = 0; i < 5; ++i)
        ahead({0, 0, 0.2f}, 0);
    EXPECT_NEAR(ahead({0, 0, 0.2f}, 0).z, 10, 0.1f);
    EXPECT_LT(glm::length(ahead({}, 15)), 2.1f) << "a jerk that is over doesn't count";
}

TEST_F(FreeLooks, ObjectsInTheWayFade)
{
    const auto wallAt = [](float z) {
        return Mesh("wall", {{{-3, 0, z}, {}}, {{3, 0, z}, {}}, {{0, 9, z}, {}}}, {0, 1, 2});
    };
    for (const auto& [z, isInWay] : {std::pair(-4.0f, true), {-7.9f, true}, {-9, false}, {1, false}})
        EXPECT_EQ(OcclusionFader::Beam(Place()).FindObstruction(wallAt(z), 0, 3) != OcclusionFader::Obstruction::None,
                  isInWay)
            << z;
    const auto panel = [](glm::vec2 low, glm::vec2 high, float z) {
        return Mesh("panel", {{{low, z}, {}}, {{high.x, low.y, z}, {}}, {{high, z}, {}}, {{low.x, high.y, z}, {}}},
                    {0, 1, 2, 0, 2, 3});
    };
    for (const auto& [from, z, isInWay] : {std::tuple(0.5f, -5.5f, true), {1.2f, -5.5f, false}, {0.5f, 1.0f, false}})
        EXPECT_EQ(OcclusionFader::Beam(Place()).FindObstruction(panel({from, -1}, {9, 9}, z), 0, 6) !=
                      OcclusionFader::Obstruction::None,
                  isInWay)
            << "a wall over one side of the picture counts, a stall at its edge doesn't: " << from << " " << z;
    EXPECT_TRUE(OcclusionFader::Beam(Place()).FindObstruction(panel({-2, 0}, {1, 1}, -3.5f), 0, 6) !=
                OcclusionFader::Obstruction::None)
        << "it hides the hero's feet";
    EXPECT_TRUE(OcclusionFader::Beam(Place()).FindObstruction(panel({-2.5f, 0}, {-1.5f, 4}, -7), 0, 6) ==
                OcclusionFader::Obstruction::AtCamera);
    for (const auto& [half, way] :
         {std::pair(1.0f, OcclusionFader::Obstruction::Hides), {9.0f, OcclusionFader::Obstruction::Covers}})
        EXPECT_EQ(OcclusionFader::Beam(Place()).FindObstruction(panel(glm::vec2(-half), glm::vec2(half), -4), 0, 6),
                  way)
            << "an object that fills the picture covers it even as a ghost";
    for (const float speed : {0.0f, 9.0f}) // the hero runs to the side, and the camera, too
    {
        OcclusionFader::TargetVelocity = OcclusionFader::EyeVelocity = {speed, 0, 0};
        const OcclusionFader::Beam beam(Place());
        EXPECT_EQ(beam.FindObstruction(panel({0.5f, 0}, {1.5f, 2}, -2), 0, 6) != OcclusionFader::Obstruction::None,
                  speed > 0)
            << "it fades before it hides the hero";
        EXPECT_EQ(beam.FindBodyObstruction({1.4f, 0, -2}, 1.8f),
                  speed > 0 ? OcclusionFader::Obstruction::WillHide : OcclusionFader::Obstruction::None)
            << "people fade in time, too";
    }
    OcclusionFader::TargetVelocity = OcclusionFader::EyeVelocity = {};
    for (const auto& [eye, isInWay] : {std::pair(0.2f, true), {2, false}})
        EXPECT_EQ(OcclusionFader::Beam({0, eye, -8}).Overlaps({-1, -1, -7}, {1, 0.3f, -6}), isInWay)
            << "a low wall, from " << eye;
    EXPECT_TRUE(OcclusionFader::Beam(Place()).IsCrowdedBy({0.5f, 2.5f, -5}, 2.5f)) << "a giant";
    EXPECT_FALSE(OcclusionFader::Beam(Place()).IsCrowdedBy({0.5f, 1, -1}, 1))
        << "a body right beside the hero doesn't crowd the picture";
    for (const bool isAway : {false, true})
        EXPECT_EQ(OcclusionFader::Beam(Place()).IsCrowdedBy({2.1f, 2.5f, -5}, 2.5f, isAway), isAway)
            << "a body at the edge doesn't flicker";
    for (const auto& [feet, covers] :
         {std::pair(glm::vec3(0, 0, -2), true), {{0, 0, -4}, true}, {{1.5f, 0, -2}, false}, {{0, 0, 1.2f}, false}})
        EXPECT_EQ(OcclusionFader::Beam(Place()).FindBodyObstruction(feet, 1.8f) != OcclusionFader::Obstruction::None,
                  covers)
            << feet.x << " " << feet.z;
    using enum OcclusionFader::Obstruction;
    for (const auto& [isSought, strikes, way, left] : {std::tuple(false, false, Hides, 0.3f),
                                                       {false, false, Crowds, 0.65f},
                                                       {true, false, Hides, 0.65f},
                                                       {false, true, Hides, 0.65f}})
    {
        const Ref<FadeGroup> giant = Object::Create("giant")->Add<FadeGroup>();
        giant->StaysVisible = isSought;
        if (strikes) giant->LastThreat = Clock::Time();
        for (int i = 0; i < 20; ++i)
        {
            Frames(1, 0.02);
            for (const bool isGiant : {true, false})
                giant->BeginFade(isGiant, way); // the giant and its sword
            giant->UpdateOpacity();
        }
        EXPECT_NEAR(giant->UpdateOpacity(), left, 0.01f)
            << "an opponent, an attacker and a giant that is only beside the hero stay visible";
    }
    const Ref<FadeGroup> passer = Object::Create("passer")->Add<FadeGroup>();
    passer->IsPeaceful = true;
    passer->UpdateOpacity();
    for (int i = 0; i < 5; ++i)
    {
        Frames(1, 0.02);
        passer->BeginFade(true, OcclusionFader::Obstruction::Crowds);
        passer->UpdateOpacity();
    }
    EXPECT_NEAR(passer->UpdateOpacity(), 0.75f, 0.1f) << "a body that only passes by fades gently";
    const Ref<FadeGroup> foe = Object::Create("foe")->Add<FadeGroup>();
    float before = foe->UpdateOpacity();
    for (int i = 0; i < 60; ++i)
    {
        Frames(1, 0.02);
        foe->BeginFade(i % 20 > 10); // right at the camera now and then, and in front of the hero all the time
        EXPECT_LT(std::abs(foe->UpdateOpacity() - std::exchange(before, foe->UpdateOpacity())), 0.3f)
            << "an enemy doesn't flicker";
    }
    OcclusionFader::Fading fading;
    const auto shareAfter = [&](int frames, bool isInWay,
                                OcclusionFader::Obstruction way = OcclusionFader::Obstruction::Hides) {
        float share = 1;
        for (int i = 0; i < frames; ++i)
        {
            Frames(1, 0.05);
            if (isInWay) fading.Begin(way);
            share = fading.UpdateOpacity(0);
        }
        return share;
    };
    EXPECT_THAT(shareAfter(1, true), testing::AllOf(testing::Gt(0.1f), testing::Lt(0.9f))) << "it fades gradually";
    EXPECT_EQ(shareAfter(3, true), 0);
    EXPECT_EQ(shareAfter(5, false), 0) << "it doesn't come back at once";
    EXPECT_EQ(shareAfter(20, false), 1);
    Frames(20, 0.05);
    EXPECT_EQ(shareAfter(1, true), 0) << "an object that enters the picture has faded already";
    for (const auto& [way, share] : {std::pair(OcclusionFader::Obstruction::Hides, 0.0f),
                                     {OcclusionFader::Obstruction::WillHide, 0.5f},
                                     {OcclusionFader::Obstruction::Crowds, 0.75f}})
    {
        EXPECT_EQ(shareAfter(40, false), 1);
        EXPECT_NEAR(shareAfter(2, true, way), share, 0.1f) << "it fades no faster than necessary";
    }
    for (const auto& [swing, way, isAtOnce] : {std::tuple(60.0f, OcclusionFader::Obstruction::Crowds, false),
                                               {60.0f, OcclusionFader::Obstruction::Hides, true},
                                               {100.0f, OcclusionFader::Obstruction::Crowds, true}})
    {
        EXPECT_EQ(shareAfter(40, false), 1);
        Frames(1, 0.02);
        OcclusionFader::EyeOrbitSpeed = swing;
        fading.Begin(way);
        EXPECT_EQ(fading.UpdateOpacity(0) == 0, isAtOnce)
            << swing << ": objects fade gently while the camera turns, unless they would fill a whole picture";
        Frames(1, 0.02);
        OcclusionFader::EyeOrbitSpeed = swing;
        EXPECT_EQ(fading.UpdateOpacity(0) == 1, swing > 90)
            << swing << ": after a quick turn, everything there is visible";
        OcclusionFader::EyeOrbitSpeed = 0;
    }
    for (const auto& [way, ghost, share] : {std::tuple(Crowds, 0.3f, 0.3f),
                                            {Hides, 0.3f, 0.3f},
                                            {AtCamera, 0.3f, 0.0f},
                                            {Covers, 0.3f, 0.0f},
                                            {Hides, 0.0f, 0.0f}})
    {
        OcclusionFader::Fading thing;
        Frames(5, 0.1);
        thing.Begin(way);
        EXPECT_EQ(thing.UpdateOpacity(ghost), share) << int(way) << " " << ghost;
        Frames(1, 0.1);
        thing.Begin(Hides);
        EXPECT_EQ(thing.UpdateOpacity(ghost), share) << "an object that has disappeared doesn't come back as a ghost";
    }
}

TEST_F(FreeLooks, ShotWithHighestPriorityIsLive)
{
    const auto shot = [](int priority) {
        const auto made = Object::Create("shot")->Add<Shot>();
        made->Priority = priority;
        return made;
    };
    const auto low = shot(1), high = shot(5), later = shot(5);
    EXPECT_EQ(Shot::Live(), later.Get());
    later->Host()->SetActive(false);
    EXPECT_EQ(Shot::Live(), high.Get());
    Destroy(high->Host());
    Frames(1);
    EXPECT_EQ(Shot::Live(), low.Get());
}
