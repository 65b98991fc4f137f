#include "app/CameraController.h"
#include "app/TouchInfo.h"
#include "testing/Fingers.h"

using namespace GameMain;
using namespace Platform::Testing;

namespace
{
struct CameraControllers : SceneTest
{
    CameraControllers()
    {
        Input::Clear();
        TouchInfo::Create(touch);
        cameraObject->Add<Camera>();
        controller = cameraObject->Add<CameraController>();
        cameraObject->SetActive(true);
        Frames(1);
    }
    ~CameraControllers() override { Input::Clear(); }
    TouchInfo touch;
    Ref<Object> cameraObject = Object::Create("Camera", {}, false), character = Object::Create("Character");
    Ref<CameraController> controller;
};
}

TEST_F(CameraControllers, CameraRestsUntilItHasTarget)
{
    Frames(5);
    EXPECT_EQ(cameraObject->Position(), glm::vec3(0));
    controller->SetTarget(character);
    Frames(1);
    EXPECT_EQ(cameraObject->Position(), glm::vec3(0)) << "the camera should move from the second frame on";
    Frames(20);
    EXPECT_GT(glm::distance(cameraObject->Position(), character->Position()), 4);
    const glm::vec3 chest = character->Position() + glm::vec3(0, 1, 0);
    EXPECT_GT(glm::dot(cameraObject->Forward(), glm::normalize(chest - cameraObject->Position())), 0.9f)
        << "the camera should look at the character";
}

TEST_F(CameraControllers, ZoomStaysWithinLimitsOfMode)
{
    controller->SetTarget(character);
    Frames(10);
    const auto zoomAfterSpreading = [&](float pixels) {
        Finger firstFinger{1}, secondFinger{2};
        firstFinger.Down({100, 100});
        touch.OnPointerDown({});
        secondFinger.Down({200, 100});
        touch.OnPointerDown({});
        secondFinger.Move({200 + pixels, 100});
        touch.Update();
        Frames(1);
        const float zoom = controller->View().Zoom;
        firstFinger.Up();
        secondFinger.Up();
        touch.OnPointerUp({});
        return zoom;
    };
    // The nearest zooms of AutoCamera() and QuarterViewCamera().
    EXPECT_FLOAT_EQ(zoomAfterSpreading(5000), 1.536f);
    controller->ChangeNewState(EnumCameraMode::Camera2D);
    Frames(10);
    EXPECT_FLOAT_EQ(zoomAfterSpreading(5000), 0.8f);
}

TEST_F(CameraControllers, ShakeDurationDependsOnLevel)
{
    const auto secondsOfShake = [&](int32_t level) {
        constexpr double Step = 0.05;
        controller->DoShake(level, false);
        Frames(1, Step);
        double seconds = 0;
        while (cameraObject->Position() != glm::vec3(0) && seconds < 2.5)
        {
            Frames(1, Step);
            seconds += Step;
        }
        return seconds;
    };
    constexpr double Tolerance = 0.06; // a little more than a frame
    EXPECT_NEAR(secondsOfShake(10), 0.8, Tolerance);
    EXPECT_NEAR(secondsOfShake(5), 0.8, Tolerance) << "an unknown level should repeat the last one";
    EXPECT_NEAR(secondsOfShake(1), 0.1, Tolerance);
}
