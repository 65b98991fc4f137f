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
        eye->Add<Camera>();
        camera = eye->Add<CameraController>();
        eye->SetActive(true);
        Frames(1);
    }
    ~CameraControllers() override { Input::Clear(); }
    TouchInfo touch;
    Ref<Object> eye = Object::Create("eye", {}, false), hero = Object::Create("hero");
    Ref<CameraController> camera;
};
}

TEST_F(CameraControllers, CameraRestsUntilItHasTarget)
{
    Frames(5);
    EXPECT_EQ(eye->Position(), glm::vec3(0));
    camera->SetTarget(hero);
    Frames(1);
    EXPECT_EQ(eye->Position(), glm::vec3(0)) << "the first frame only takes it over";
    Frames(20);
    EXPECT_GT(glm::distance(eye->Position(), hero->Position()), 4);
    EXPECT_GT(glm::dot(eye->Forward(), glm::normalize(hero->Position() + glm::vec3(0, 1, 0) - eye->Position())), 0.9f);
}

TEST_F(CameraControllers, ZoomStaysWithinLimitsOfMode)
{
    camera->SetTarget(hero);
    Frames(10);
    const auto pinch = [&](float span) {
        Finger one{1}, two{2};
        one.Down({100, 100});
        touch.OnPointerDown({});
        two.Down({200, 100});
        touch.OnPointerDown({});
        two.Move({200 + span, 100});
        touch.Update();
        Frames(1);
        const float zoom = camera->View().Zoom;
        one.Up();
        two.Up();
        touch.OnPointerUp({});
        return zoom;
    };
    EXPECT_FLOAT_EQ(pinch(5000), 1.536f);
    camera->ChangeNewState(EnumCameraMode::Camera2D);
    Frames(10);
    EXPECT_FLOAT_EQ(pinch(5000), 0.8f);
}

TEST_F(CameraControllers, ShakeDurationDependsOnLevel)
{
    const auto shakes = [&](int32_t level) {
        camera->DoShake(level, false);
        int frames = 0;
        for (Frames(1, 0.05); eye->Position() != glm::vec3(0) && frames < 50; Frames(1, 0.05))
            ++frames;
        return frames;
    };
    EXPECT_NEAR(shakes(10), 16, 1);
    EXPECT_NEAR(shakes(5), 16, 1) << "an unknown level should repeat the last one";
    EXPECT_NEAR(shakes(1), 2, 1);
}
