#include "app/RTSCameraTargetController.h"
#include "runtime/Clock.h"
#include "testing/Fingers.h"

using namespace GameMain;
using namespace Platform::Testing;

namespace
{
struct BuildingCameras : SceneTest
{
    BuildingCameras()
    {
        Input::Clear();
        const auto shot = Object::Create("shot");
        controller->VirtualCamera = shot->Add<Shot>();
        framing = shot->Add<Framing>();
        framing->Follow = controller->CameraTarget = building;
        framing->Distance = 50;
        SetMode(Mode::Drag);
        controller->OnMouseDragHandled.Add(*building, [this](const auto& args) { isMoving = args.isMoving; });
        Frames(1);
    }
    ~BuildingCameras() override
    {
        Clock::TimeScale = 1;
        Input::Clear();
    }
    enum class Mode : uint8_t { Drag, Rotate };
    void SetMode(Mode mode) const // as the screen does: with one finger, the player either moves or turns the building
    {
        controller->AllowDragMove = mode == Mode::Drag;
        controller->AllowRotate = mode == Mode::Rotate;
        controller->AllowTiltRotate = controller->AllowKeysMove = controller->AllowScreenSideMove =
            controller->AllowHeightOffsetChange = false;
    }
    Ref<RTSCameraTargetController> controller = Object::Create("Controller")->Add<RTSCameraTargetController>();
    Ref<Object> building = Object::Create("Building");
    Ref<Framing> framing;
    Finger firstFinger{1}, secondFinger{2};
    bool isMoving = false;
};
}

TEST_F(BuildingCameras, BuildingMovesWhileFingerIsAwayFromItsStart)
{
    firstFinger.Down({600, 300});
    firstFinger.Move({604, 300});
    EXPECT_EQ(building->Position().x, 0) << "4 pixels are too little for a drag";
    EXPECT_FALSE(isMoving);
    firstFinger.Move({620, 300});
    const float step = building->Position().x; // of one frame
    EXPECT_GT(step, 0);
    Clock::TimeScale = 0; // the game is paused, but building goes on
    Frames(1);
    EXPECT_NEAR(building->Position().x, 2 * step, 1e-3f);
    EXPECT_TRUE(isMoving);
    controller->BoundaryMaxX = 2.5f * step;
    Frames(3);
    EXPECT_EQ(building->Position().x, controller->BoundaryMaxX);
    EXPECT_LT(glm::distance(framing->Host()->Position() + framing->Host()->Forward() * framing->Distance,
                            building->Position()),
              1e-3f)
        << "the camera should look at the building";
}

TEST_F(BuildingCameras, ZoomGoesOnWhileFingersAreApart)
{
    std::vector<float> targetDistances;
    controller->OnZoomHandled.Add(*building,
                                  [&](const auto& args) { targetDistances.push_back(args.targetZoomValue); });
    firstFinger.Down({500, 300});
    secondFinger.Down({700, 300});
    targetDistances.clear();
    secondFinger.Move({800, 300}); // spreading the fingers moves the camera away
    Frames(2);
    ASSERT_EQ(targetDistances.size(), 3u); // Move() runs a frame, too
    // 100 pixels * CameraZoomSpeed / 500 pixels per step = 0.8
    for (size_t i = 0; i < 3; ++i)
        EXPECT_NEAR(targetDistances[i], 50.8f + 0.8f * float(i), 1e-3f) << "each frame should change it by 0.8";
    secondFinger.Move({5000, 300});
    Frames(60);
    EXPECT_LE(targetDistances.back(), controller->CameraZoomMax);
}

TEST_F(BuildingCameras, CameraAndBuildingTurnTogether)
{
    SetMode(Mode::Rotate);
    firstFinger.Down({600, 300});
    firstFinger.Move({700, 500});
    Frames(20);
    const float yaw = building->Angles().y;
    EXPECT_GT(yaw, 5);
    EXPECT_NEAR(framing->Host()->Angles().y, yaw, 0.1f);
    // At the start, the tilt is in the middle between CameraTiltMin and CameraTiltMax.
    EXPECT_NEAR(framing->Host()->Angles().x, 45, 0.1f) << "tilting wasn't allowed";
    controller->AllowTiltRotate = true;
    for (int i = 0; i < 9; ++i) // far more than the camera may tilt
        firstFinger.Move({700, i % 2 ? 500 : 5000});
    Frames(20);
    EXPECT_GE(framing->Host()->Angles().x, controller->CameraTiltMin - 0.1f);
    EXPECT_EQ(building->Position(), glm::vec3(0)) << "turning should not move the building";
}
