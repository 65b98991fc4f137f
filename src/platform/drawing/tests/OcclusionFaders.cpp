#include "drawing/Mesh.h"
#include "drawing/OcclusionFader.h"
#include "testing/Testing.h"

using namespace Platform;
using namespace Platform::Testing;
using enum OcclusionFader::Obstruction;

namespace
{
// The camera looks along +z at a character who stands at the origin.
struct OcclusionFaders : SceneTest
{
    static constexpr glm::vec3 Eye{0, 2.5f, -8};

    OcclusionFaders() { OcclusionFader::Target = {0, 1.3f, 0}; }
    void TearDown() override
    {
        OcclusionFader::Target.reset();
        OcclusionFader::TargetVelocity = OcclusionFader::EyeVelocity = {};
        OcclusionFader::EyeOrbitSpeed = 0;
        SceneTest::TearDown();
    }

    // A rectangle that faces the camera.
    static Mesh MakePanel(glm::vec2 low, glm::vec2 high, float z)
    {
        return Mesh("panel", {{{low, z}, {}}, {{high.x, low.y, z}, {}}, {{high, z}, {}}, {{low.x, high.y, z}, {}}},
                    {0, 1, 2, 0, 2, 3});
    }
    static OcclusionFader::Obstruction FindObstruction(const Mesh& mesh)
    {
        return OcclusionFader::Beam(Eye).FindObstruction(mesh, 0, mesh.Indices().size());
    }
    static Ref<FadeGroup> AddBody() { return Object::Create("body")->Add<FadeGroup>(); }
};

// An object that fades completely.
struct FadingObject
{
    OcclusionFader::Fading fading;

    // Returns the opacity after some frames of 0.05 s in which the object is in the way like that.
    float OpacityAfter(int frames, OcclusionFader::Obstruction obstruction)
    {
        float opacity = 1;
        for (int i = 0; i < frames; ++i)
        {
            Frames(1, 0.05);
            if (obstruction != None) fading.MarkObstructing(obstruction);
            opacity = fading.UpdateOpacity(0);
        }
        return opacity;
    }
};
}

// ---- which objects are in the way

TEST_F(OcclusionFaders, ObjectsBetweenCameraAndCharacterAreInTheWay)
{
    for (const auto& [z, isInWay] : {std::pair(-4.0f, true), {-7.9f, true}, {-9, false}, {1, false}})
    {
        const Mesh triangle("wall", {{{-3, 0, z}, {}}, {{3, 0, z}, {}}, {{0, 9, z}, {}}}, {0, 1, 2});
        EXPECT_EQ(FindObstruction(triangle) != None, isInWay) << "a wall at z = " << z;
    }
    const struct
    {
        const char* object;
        glm::vec2 low, high;
        float z;
        bool isInWay;
    } rows[] = {{"a wall over one side of the picture", {0.5f, -1}, {9, 9}, -5.5f, true},
                {"a stall at the edge of the picture", {1.2f, -1}, {9, 9}, -5.5f, false},
                {"a wall behind the character", {0.5f, -1}, {9, 9}, 1, false},
                {"a fence that hides the character's feet", {-2, 0}, {1, 1}, -3.5f, true}};
    for (const auto& row : rows)
        EXPECT_EQ(FindObstruction(MakePanel(row.low, row.high, row.z)) != None, row.isInWay) << row.object;

    for (const auto& [eyeHeight, isInWay] : {std::pair(0.2f, true), {2, false}})
        EXPECT_EQ(OcclusionFader::Beam({0, eyeHeight, -8}).Overlaps({-1, -1, -7}, {1, 0.3f, -6}), isInWay)
            << "a low wall, seen from the height " << eyeHeight;
}

TEST_F(OcclusionFaders, ObjectsThatFillThePictureDisappear)
{
    EXPECT_TRUE(FindObstruction(MakePanel({-2.5f, 0}, {-1.5f, 4}, -7)) == AtCamera);
    EXPECT_TRUE(FindObstruction(MakePanel(glm::vec2(-1), glm::vec2(1), -4)) == Hides);
    EXPECT_TRUE(FindObstruction(MakePanel(glm::vec2(-9), glm::vec2(9), -4)) == Covers);
}

TEST_F(OcclusionFaders, ObjectsFadeBeforeTheyHideRunningCharacter)
{
    const Mesh pillar = MakePanel({0.5f, 0}, {1.5f, 2}, -2);
    constexpr glm::vec3 Feet(1.4f, 0, -2); // of a person beside the line of sight
    for (const float speed : {0.0f, 9.0f}) // to the side; the camera follows
    {
        OcclusionFader::TargetVelocity = OcclusionFader::EyeVelocity = {speed, 0, 0};
        const bool isRunning = speed > 0;
        EXPECT_EQ(FindObstruction(pillar) != None, isRunning);
        EXPECT_TRUE(OcclusionFader::Beam(Eye).FindBodyObstruction(Feet, 1.8f) == (isRunning ? WillHide : None));
    }
}

TEST_F(OcclusionFaders, BodiesAreInTheWayIfTheyHideCharacterOrCrowdPicture)
{
    const OcclusionFader::Beam beam(Eye);
    for (const auto& [feet, isInWay] :
         {std::pair(glm::vec3(0, 0, -2), true), {{0, 0, -4}, true}, {{1.5f, 0, -2}, false}, {{0, 0, 1.2f}, false}})
        EXPECT_EQ(beam.FindBodyObstruction(feet, 1.8f) != None, isInWay) << "at " << feet.x << ", " << feet.z;

    EXPECT_TRUE(beam.IsCrowdedBy({0.5f, 2.5f, -5}, 2.5f)) << "a giant fills the picture";
    EXPECT_FALSE(beam.IsCrowdedBy({0.5f, 1, -1}, 1)) << "a person right beside the character doesn't";
    for (const bool hasFaded : {false, true})
        EXPECT_EQ(beam.IsCrowdedBy({2.1f, 2.5f, -5}, 2.5f, hasFaded), hasFaded)
            << "a giant at the edge should stay as it is, or it would flicker";
}

// ---- how bodies fade

TEST_F(OcclusionFaders, GiantFadesToGhostOnlyIfItHidesCharacterAndIsHarmless)
{
    constexpr float Ghost = OcclusionFader::GhostOpacity, Glass = 0.65f; // Glass: GlassGiant in OcclusionFader.cpp
    const struct
    {
        bool isOpponent, attacks;
        OcclusionFader::Obstruction obstruction;
        float opacity;
    } rows[] = {{false, false, Hides, Ghost},
                {false, false, Crowds, Glass},
                {true, false, Hides, Glass},
                {false, true, Hides, Glass}};
    for (const auto& row : rows)
    {
        const Ref<FadeGroup> giant = AddBody();
        giant->StaysVisible = row.isOpponent;
        if (row.attacks) giant->LastThreat = Clock::Time();
        for (int i = 0; i < 20; ++i)
        {
            Frames(1, 0.02);
            giant->MarkObstructing(true, row.obstruction);
            giant->MarkObstructing(false, row.obstruction); // its sword, which isn't giant
            giant->UpdateOpacity();
        }
        EXPECT_NEAR(giant->UpdateOpacity(), row.opacity, 0.01f)
            << "opponent: " << row.isOpponent << ", attacks: " << row.attacks;
    }
}

TEST_F(OcclusionFaders, BodiesFadeGently)
{
    const Ref<FadeGroup> passer = AddBody();
    passer->IsPeaceful = true;
    passer->UpdateOpacity();
    for (int i = 0; i < 5; ++i)
    {
        Frames(1, 0.02);
        passer->MarkObstructing(true, Crowds);
        passer->UpdateOpacity();
    }
    EXPECT_NEAR(passer->UpdateOpacity(), 0.75f, 0.1f) << "after a quarter of the time";

    const Ref<FadeGroup> enemy = AddBody();
    float lastOpacity = enemy->UpdateOpacity();
    for (int i = 0; i < 60; ++i)
    {
        Frames(1, 0.02);
        // The enemy hides the character all the time. Now and then it is right at the camera, where it counts as a
        // giant.
        const bool isAtCamera = i % 20 > 10;
        enemy->MarkObstructing(isAtCamera);
        const float opacity = enemy->UpdateOpacity();
        EXPECT_LT(std::abs(opacity - lastOpacity), 0.3f) << "an enemy shouldn't flicker";
        lastOpacity = opacity;
    }
}

// ---- how one object fades

TEST_F(OcclusionFaders, ObjectFadesGraduallyAndReturnsLater)
{
    FadingObject object;
    EXPECT_THAT(object.OpacityAfter(1, Hides), testing::AllOf(testing::Gt(0.1f), testing::Lt(0.9f)));
    EXPECT_EQ(object.OpacityAfter(3, Hides), 0);
    EXPECT_EQ(object.OpacityAfter(5, None), 0) << "it shouldn't return at once";
    EXPECT_EQ(object.OpacityAfter(20, None), 1);
    Frames(20, 0.05); // out of the picture, where nothing updates it
    EXPECT_EQ(object.OpacityAfter(1, Hides), 0) << "an object that enters the picture should have faded already";
}

TEST_F(OcclusionFaders, ObjectFadesNoFasterThanNecessary)
{
    FadingObject object;
    for (const auto& [obstruction, opacity] : {std::pair(Hides, 0.0f), {WillHide, 0.5f}, {Crowds, 0.75f}})
    {
        EXPECT_EQ(object.OpacityAfter(40, None), 1);
        EXPECT_NEAR(object.OpacityAfter(2, obstruction), opacity, 0.1f) << int(obstruction);
    }
}

TEST_F(OcclusionFaders, ObjectFadesAtOnceWhileCameraTurnsQuickly)
{
    const struct
    {
        float orbitSpeed; // quick from 42 on for objects that hide the character, from 90 on for others
        OcclusionFader::Obstruction obstruction;
        bool fadesAtOnce, returnsAtOnce;
    } rows[] = {{60, Crowds, false, false}, {60, Hides, true, false}, {100, Crowds, true, true}};
    FadingObject object;
    for (const auto& row : rows)
    {
        EXPECT_EQ(object.OpacityAfter(40, None), 1);
        OcclusionFader::EyeOrbitSpeed = row.orbitSpeed;
        Frames(1, 0.02);
        object.fading.MarkObstructing(row.obstruction);
        EXPECT_EQ(object.fading.UpdateOpacity(0) == 0, row.fadesAtOnce) << row.orbitSpeed;
        Frames(1, 0.02);
        EXPECT_EQ(object.fading.UpdateOpacity(0) == 1, row.returnsAtOnce) << row.orbitSpeed;
        OcclusionFader::EyeOrbitSpeed = 0;
    }
}

TEST_F(OcclusionFaders, VanishedObjectDoesNotReturnAsGhost)
{
    const struct
    {
        OcclusionFader::Obstruction obstruction;
        float ghostOpacity, opacity;
    } rows[] = {{Crowds, 0.3f, 0.3f}, {Hides, 0.3f, 0.3f}, {AtCamera, 0.3f, 0}, {Covers, 0.3f, 0}, {Hides, 0, 0}};
    for (const auto& row : rows)
    {
        OcclusionFader::Fading fading;
        Frames(5, 0.1);
        fading.MarkObstructing(row.obstruction);
        EXPECT_EQ(fading.UpdateOpacity(row.ghostOpacity), row.opacity) << int(row.obstruction);
        Frames(1, 0.1);
        fading.MarkObstructing(Hides);
        EXPECT_EQ(fading.UpdateOpacity(row.ghostOpacity), row.opacity) << int(row.obstruction);
    }
}
