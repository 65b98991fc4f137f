#include "runtime/Clock.h"
#include "runtime/MainQueue.h"
#include "runtime/Routine.h"
#include "testing/Testing.h"

using namespace Platform;
using namespace Platform::Testing;

namespace
{
struct HookRecorder : Component
{
    void FixedUpdate() override { RecordEvent("fixed"); }
    void Update(float) override { RecordEvent("update"); }
    void LateUpdate(float) override { RecordEvent("late"); }
    void Destroyed() override { RecordEvent("destroyed"); }
    Routine EachFixedStep()
    {
        for (;;)
        {
            co_await FixedStep{};
            RecordEvent("r-fixed");
        }
    }
    Routine EachFrame()
    {
        for (;;)
        {
            co_await NextFrame{};
            RecordEvent("r");
        }
    }
    Routine EachEnd()
    {
        for (;;)
        {
            co_await EndOfFrame{};
            RecordEvent("r-end");
        }
    }
};
struct FrameOrder : SceneTest
{
};
bool isRecording = false; // functions can't be removed from a frame step, so they also run in later tests
void RecordStep(const char* step)
{
    if (isRecording) RecordEvent(step);
}
}

TEST_F(FrameOrder, FrameRunsAllPartsInFixedOrder)
{
    Frame::AddToStep(FrameStep::Input, [] { RecordStep("input"); });
    Frame::AddToStep(FrameStep::Triggers, [] { RecordStep("triggers"); });
    Frame::AddToStep(FrameStep::MainQueue, [] { RecordStep("transfers"); }); // after the posted "queue"
    Frame::AddToStep(FrameStep::Pointer, [] { RecordStep("pointer"); });
    Frame::AddToStep(FrameStep::Tweens, [] { RecordStep("tweens"); });
    Frame::AddToStep(FrameStep::UiAnimators, [] { RecordStep("animators"); });
    Frame::AddToStep(FrameStep::AnimationGraphs, [] { RecordStep("graphs"); });
    Frame::AddToStep(FrameStep::Layout, [] { RecordStep("layout"); });
    Frame::AddToStep(FrameStep::Labels, [] { RecordStep("labels"); });
    Frame::AddToStep(FrameStep::Drawing, [] { RecordStep("draw"); });
    Frame::AddToStep(FrameStep::Saving, [] { RecordStep("save"); });
    auto o = Object::Create("o")->Add<HookRecorder>();
    auto destroyed = Object::Create("destroyed")->Add<HookRecorder>();
    destroyed->SetEnabled(false);
    Start(*o, o->EachFixedStep());
    Start(*o, o->EachFrame());
    Start(*o, o->EachEnd());
    Frame::OnPhase(Phase::Initialization, 5, *o, [] { RecordEvent("init5"); });
    Frame::OnPhase(Phase::Initialization, -1, *o, [] {
        RecordEvent("init-1");
        throw std::runtime_error("oops");
    });
    Frame::OnPhase(Phase::Presentation, 0, *o, [] { RecordEvent("present"); });
    Clock::SetTime(0);
    isRecording = true;
    Frame::Run(0.0001);
    TakeEvents();
    log.Take();
    MainQueue::Post([] { RecordEvent("queue"); });
    Destroy(destroyed);
    Frame::Run(0.02);
    isRecording = false;
    EXPECT_EQ(TakeEvents(),
              "input init-1 init5 fixed triggers r-fixed queue transfers pointer update tweens r animators graphs late"
              " layout labels present draw r-end destroyed save");
    EXPECT_EQ(log.Take().size(), 1u) << "a failing handler doesn't stop the others";
}

TEST_F(FrameOrder, GameTimeAdvancesByAtMostAThirdOfASecond)
{
    Clock::SetTime(10);
    const Lifetime life;
    double first = 0;
    Frame::OnPhase(Phase::Initialization, 0, life, [&first] { first = Clock::Time(); });
    Frame::Run(60);
    EXPECT_NEAR(Clock::Time(), 10 + 1.0 / 3, 1e-9);
    EXPECT_EQ(first, Clock::Time()) << "game time is the same during the whole frame";
    EXPECT_FLOAT_EQ(Clock::UnscaledDelta(), 60);
    Clock::TimeScale = 0.5f;
    Frame::Run(0.1);
    EXPECT_FLOAT_EQ(Clock::Delta(), 0.05f);
    Clock::TimeScale = 1;
}
