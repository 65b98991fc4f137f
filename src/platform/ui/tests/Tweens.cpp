#include "runtime/Clock.h"
#include "testing/Testing.h"
#include "ui/Tween.h"
#include <fmt/format.h>

namespace Platform::Testing
{
struct Tweens : SceneTest
{
    Tween Move(float to, float seconds)
    {
        return Tween::Run(*object, [this] { return value; }, to, seconds, [this](float v) { value = v; });
    }
    Ref<Object> object = Object::Create("Target");
    float value = 1;
};

TEST_F(Tweens, TweenEndsExactlyAtGoalOrWithItsTarget)
{
    const Tween tween = Move(0.7f, 0.3f).With(Ease::Linear).Then(*object, [] { RecordEvent("done"); });
    object->SetActive(false); // continues while hidden
    Frames(2);
    EXPECT_NEAR(value, 0.8f, 1e-5f);
    EXPECT_TRUE(tween.IsRunning());
    Frames(1);
    EXPECT_EQ(value, 0.7f);
    EXPECT_EQ(TakeEvents(), "done");
    EXPECT_FALSE(tween.IsRunning());

    Move(5, 0.2f);
    const Tween other = Move(6, 1).Delay(0.2f).OnRealTime();
    other.Kill();
    Clock::TimeScale = 0;
    Frames(5);
    EXPECT_EQ(value, 0.7f);
    Clock::TimeScale = 1;
    Tween::KillAll(*object);
    Frames(5);
    EXPECT_EQ(value, 0.7f);
    Move(5, 0.2f);
    Destroy(object);
    Frames(5);
    EXPECT_EQ(value, 0.7f);
}

TEST_F(Tweens, SequenceRunsTweensInOrder)
{
    Sequence sequence;
    sequence.Append(Move(2, 0.1f)).Append(Move(4, 0.2f).Delay(0.3f).With(Ease::Linear)).Then(*object, [] {
        RecordEvent("end");
    });
    Frames(5);
    EXPECT_EQ(value, 1);
    sequence.Play();
    Frames(1);
    EXPECT_EQ(value, 2);
    Frames(3);
    EXPECT_NEAR(value, 2, 1e-4f);
    Frames(1);
    EXPECT_NEAR(value, 3, 1e-4f);
    EXPECT_EQ(TakeEvents(), "");
    Frames(1);
    EXPECT_EQ(value, 4);
    EXPECT_EQ(TakeEvents(), "end");

    Sequence cut;
    cut.Append(Move(9, 1)).Append(Move(10, 1)).Play();
    Frames(1);
    Destroy(object);
    Frames(1);
    EXPECT_FALSE(cut.IsRunning());
}
}
