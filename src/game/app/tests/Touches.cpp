#include "app/TouchInfo.h"
#include "testing/Fingers.h"
#include "ui/Joystick.h"

using namespace GameMain;
using namespace Platform::Testing;

namespace
{
struct Touches : SceneTest
{
    Touches() { Input::Clear(); }
    ~Touches() override { Input::Clear(); }
    void Down(Finger& finger, glm::vec2 position)
    {
        finger.Down(position);
        touch.OnPointerDown({});
        touch.Update();
    }
    void Move(Finger& finger, glm::vec2 position)
    {
        finger.Move(position);
        touch.Update();
    }
    std::string State() const
    {
        if (touch.DragByTouch()) return "drag";
        if (touch.ZoomByTouch()) return "zoom";
        return touch.Touching() ? "touch" : "none";
    }
    TouchInfo touch;
    Finger firstFinger{1}, secondFinger{2}, thirdFinger{3};
};
}

TEST_F(Touches, OnlyFastMovementIsDrag)
{
    Down(firstFinger, {100, 100});
    for (int x = 1; x <= 20; ++x)
        Move(firstFinger, {100 + x, 100});
    EXPECT_EQ(State(), "touch") << "a pixel per frame should not be a drag";
    Move(firstFinger, {123, 100});
    EXPECT_EQ(State(), "drag");
    touch.TouchEnd();
    EXPECT_EQ(State(), "drag") << "a drag should last until the finger is lifted";
    firstFinger.Up();
    touch.OnPointerUp({});
    EXPECT_EQ(State(), "none");
}

TEST_F(Touches, TwoFingersZoomAndThreeDoNothing)
{
    Down(firstFinger, {100, 100});
    Down(secondFinger, {300, 100});
    EXPECT_EQ(State(), "zoom");
    Move(secondFinger, {350, 100});
    EXPECT_EQ(touch.ZoomDelta(), 50);
    touch.OnPointerUp({}); // ends the zoom, although both fingers are still down
    Down(thirdFinger, {0, 0});
    EXPECT_EQ(State(), "none");
}

TEST_F(Touches, QuickSecondTouchIsDoubleClick)
{
    EXPECT_FALSE(touch.IsDoubleClick());
    touch.OnPointerDown({});
    Frames(3);
    touch.OnPointerDown({});
    EXPECT_TRUE(touch.IsDoubleClick()) << "0.3 seconds should be quick enough";
    Frames(5);
    touch.OnPointerDown({});
    EXPECT_FALSE(touch.IsDoubleClick()) << "0.5 seconds should be too slow";
}
