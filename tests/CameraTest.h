#pragma once
#include "CameraMonitor.h"
#include "MapTest.h"
#include "app/FollowCamera.h"
#include "assets/Template.h"
#include "drawing/OcclusionFader.h"
#include "land/DrawnLand.h"
#include "land/LandView.h"

namespace GameMain::Testing
{
constexpr float WalkingSpeed = 4.5f, RidingSpeed = 9; // units a second
constexpr float FrameTime = 1 / 30.0f;

// A character on a map that the game's camera follows.
struct CameraTest : MapTest
{
    explicit CameraTest(const std::string& map_) : MapTest(map_), map(map_)
    {
        using namespace Platform;
        const Ref<Object> rig = Instantiate(Assets::LoadNow<Template>("GamePlay/Camera/FollowRig.xml"));
        rig->FindInChildren<CameraRigZoom>()->SetCameraZoom(20); // the default
        camera = rig->FindInChildren<FreeLook>();
        camera->Follow = camera->LookAt = character;
        character->Add<FadeGroup>();
    }

    Platform::Asset<Platform::DrawnLand> DrawnMap() const
    {
        return Platform::Assets::LoadNow<Platform::DrawnLand>(fmt::format("{0}/{0}.land", map));
    }
    void HideLand() const // for tests that only need the colliders
    {
        for (const Platform::Ref<Platform::LandView>& view : Platform::Scene::FindAll<Platform::LandView>())
            view->SetEnabled(false);
    }
    void StandAt(glm::vec2 position) const { character->SetPosition({-position.x, HeightAt(position), position.y}); }
    glm::vec3 CameraOffset() const // from the character's chest
    {
        return camera->Host()->Position() - character->Position() - glm::vec3(0, camera->LookHeight, 0);
    }

    // Turns the view by half a circle, starting from each of four sides. The camera may not jump, and `isHidden` may be
    // true only for a moment.
    void LookAround(glm::vec2 position, auto isHidden) const
    {
        constexpr float MaxJump = 2.2f; // units that the camera may move besides turning
        constexpr float MaxTurn = 5;    // degrees a frame
        constexpr int TurningFrames = 36, MaxHiddenFrames = 4;
        StandAt(position);
        for (const float start : {0.0f, 90.0f, 180.0f, 270.0f})
        {
            camera->X.Value = start;
            Platform::Testing::Frames(60, FrameTime);
            int hidden = 0;
            glm::vec3 lastOffset = CameraOffset();
            for (int i = 0; i < TurningFrames; ++i)
            {
                const float turn = std::min(float(i + 1), MaxTurn);
                camera->X.Value += turn;
                Platform::Testing::Frames(1, FrameTime);
                hidden += isHidden();
                const glm::vec3 offset = CameraOffset(), expected = Platform::FromAngles({0, turn, 0}) * lastOffset;
                EXPECT_LT(glm::distance(offset, expected), MaxJump)
                    << "jump on " << map << " at " << position.x << " " << position.y << ", view " << camera->X.Value;
                lastOffset = offset;
            }
            EXPECT_LE(hidden, MaxHiddenFrames)
                << "hidden on " << map << " at " << position.x << " " << position.y << ", view from " << start;
        }
    }

    const std::string map;
    Platform::Ref<Platform::Object> character = Platform::Object::Create("Hero");
    Platform::Ref<Platform::FreeLook> camera;
};
}
