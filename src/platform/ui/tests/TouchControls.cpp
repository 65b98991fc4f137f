#include "machine/Device.h"
#include "testing/Fingers.h"
#include "ui/Canvas.h"
#include "ui/Gestures.h"
#include "ui/InputAction.h"
#include "ui/Joystick.h"
#include "ui/Panel.h"
#include "ui/TouchPad.h"
#include <fmt/format.h>

namespace Platform::Testing
{
struct TouchControls : SceneTest
{
    void SetUp() override { Canvas::SetScreen({2560, 1440}); }
    void TearDown() override
    {
        Input::Clear();
        SceneTest::TearDown();
    }
    template<class T> Ref<T> Make(const char* rectangle)
    {
        const auto object = Object::Create("Control", top);
        Rectangle::GetOrAdd(*object).Read(rectangle);
        return object->Add<T>();
    }
    Ref<Object> top = Object::Create("Canvas")->Add<Canvas>()->Host();
    Finger finger, other{1};
    Lifetime Life;
};

TEST_F(TouchControls, JoystickAndKeysDriveInputActions)
{
    const auto stick = Make<Joystick>("bottom left 0 0 176x176");
    InputAction::Find("Horizontal")->Moved.Add(*this, [](float v) { RecordEvent(fmt::format("{:g}", v)); });
    stick->TouchEnded.Add(*this, [] { RecordEvent("end"); });
    EXPECT_EQ(stick->PointerId(), Joystick::NoPointer);
    finger.Down({176, 176});
    EXPECT_FALSE(stick->IsDragged());
    finger.Move({900, 176});
    EXPECT_TRUE(stick->IsDragged());
    EXPECT_EQ(stick->PointerId(), 0);
    EXPECT_EQ(stick->Axes(), glm::vec2(1, 0));
    Frames(1);
    finger.Up();
    EXPECT_EQ(TakeEvents(), "1 1 end 0"); // in each frame, and once when released
    Frames(3);
    Input::Post({.kind = InputEvent::KeyDown, .key = Key::A});
    Frames(1);
    EXPECT_EQ(TakeEvents(), "-1");
    EXPECT_EQ(InputAction::Find("Jump"), nullptr);
    Input::Clear();
    Frames(1);
    TakeEvents();

    finger.Down({176, 176});
    finger.Move({0, 176});
    stick->Reset();
    finger.Move({20, 176});
    EXPECT_EQ(stick->Axes(), glm::vec2(0, 0));
    finger.Up();
    TakeEvents();

    finger.Down({176, 176});
    finger.Move({0, 176});
    stick->Host()->SetActive(false);
    EXPECT_EQ(stick->Axes(), glm::vec2(0, 0));
    stick->Host()->SetActive(true);
    EXPECT_EQ(stick->Axes(), glm::vec2(-1, 0)) << "the finger has stayed on the stick";
    stick->Host()->SetActive(false);
    finger.Up();
    stick->Host()->SetActive(true);
    EXPECT_FALSE(stick->IsDragged());

    const auto cover = Make<Panel>("fill");
    finger.Down({176, 176});
    finger.Move({0, 176});
    Frames(1);
    EXPECT_FALSE(stick->IsDragged());
    cover->Host()->SetActive(false);
    Frames(2);
    EXPECT_EQ(stick->Axes(), glm::vec2(-1, 0)) << "the finger came down before the stick was uncovered";
    finger.Up();
    EXPECT_FALSE(stick->IsDragged());
    TakeEvents();
}

TEST_F(TouchControls, TouchPadTurnsMovementIntoAxes)
{
    const auto pad = Make<TouchPad>("fill");
    pad->Sensitivity = {2, 1};
    pad->Tapped.Add(*this, [](glm::vec2 at) { RecordEvent(fmt::format("tap {}", at.x)); });
    finger.Down({100, 100});
    finger.Move({120, 90});
    EXPECT_EQ(pad->Axes(), glm::vec2(20, -5)); // two pixels are a unit
    EXPECT_EQ(pad->TouchPosition(), glm::vec2(120, 90));
    Frames(1);
    EXPECT_EQ(pad->Axes(), glm::vec2(0, 0));
    pad->Inertia = true;
    finger.Move({140, 90});
    finger.Up();
    EXPECT_GT(pad->Axes().x, 1);
    Frames(20);
    EXPECT_EQ(pad->Axes(), glm::vec2(0, 0));
    EXPECT_EQ(pad->TouchPosition(), glm::vec2(0, 0));
    EXPECT_EQ(TakeEvents(), "") << "looking around is no tap";
    for (const auto kind : {InputEvent::FingerDown, InputEvent::FingerUp})
        Input::Post({.kind = kind, .position = {100, 100}});
    Frames(1);
    EXPECT_EQ(TakeEvents(), "tap 100") << "a tap between two frames counts";
}

TEST_F(TouchControls, GesturesIgnoreFingersOnScreens)
{
    Make<TouchPad>("left 0 0 200x200");
    const auto zoom = top->Add<PinchZoom>();
    const auto turn = Object::Create("Camera")->Add<PitchYaw>();
    Device::Dpi = 400;       // twice the reference, so movements count half
    finger.Down({100, 720}); // on the pad
    other.Down({1000, 100});
    other.Move({1080, 100});
    EXPECT_EQ(Gestures::Fingers().size(), 1u);
    EXPECT_EQ(Gestures::ScaledDelta(Gestures::Fingers()), glm::vec2(40, 0));
    EXPECT_FLOAT_EQ(turn->Yaw, 10); // 40 * YawSensitivity
    Finger third{2};
    third.Down({1180, 100});
    third.Move({1280, 100}); // the distance grows from 100 to 200, which halves the zoom of 50
    EXPECT_FLOAT_EQ(zoom->Zoom, 25);
    Device::Dpi = 0;
}
}
