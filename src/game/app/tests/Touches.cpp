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
    void Down(Finger& finger, glm::vec2 at)
    {
        finger.Down(at);
        touch.OnPointerDown({});
        touch.Update();
    }
    void Move(Finger& finger, glm::vec2 to)
    {
        finger.Move(to);
        touch.Update();
    }
    std::string State() const
    {
        return touch.DragByTouch() ? "drag" : touch.ZoomByTouch() ? "zoom" : touch.Touching() ? "touch" : "none";
    }
    TouchInfo touch;
    Finger one{1}, two{2}, three{3};
};
}

TEST_F(Touches, OnlyFastMovementIsDrag)
{
    Down(one, {100, 100});
    for (int x = 1; x <= 20; ++x)
        Move(one, {100 + x, 100});
    EXPECT_EQ(State(), "touch") << "a pixel per frame should not be a drag";
    Move(one, {123, 100});
    EXPECT_EQ(State(), "drag");
    touch.TouchEnd();
    EXPECT_EQ(State(), "drag") << "a drag should last until the finger is lifted";
    one.Up();
    touch.OnPointerUp({});
    EXPECT_EQ(State(), "none");
}

TEST_F(Touches, TwoFingersZoomAndThreeDoNothing)
{
    Down(one, {100, 100});
    Down(two, {300, 100});
    EXPECT_EQ(State(), "zoom");
    Move(two, {350, 100});
    EXPECT_EQ(touch.ZoomDelta(), 50);
    touch.OnPointerUp({});
    Down(three, {0, 0});
    EXPECT_EQ(State(), "none");
}

TEST_F(Touches, QuickSecondTouchIsDoubleClick)
{
    EXPECT_FALSE(touch.IsDoubleClick());
    touch.OnPointerDown({});
    Frames(3);
    touch.OnPointerDown({});
    EXPECT_TRUE(touch.IsDoubleClick());
    Frames(5);
    touch.OnPointerDown({});
    EXPECT_FALSE(touch.IsDoubleClick());
}
