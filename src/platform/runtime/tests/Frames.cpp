#include "runtime/Clock.h"
#include "runtime/MainQueue.h"
#include "runtime/Routine.h"
#include "testing/Testing.h"

using namespace Platform;
using namespace Platform::Testing;

namespace
{
struct Teller : Component
{
    void FixedUpdate() override { RecordEvent("fixed"); }
    void Update(float) override { RecordEvent("update"); }
    void LateUpdate(float) override { RecordEvent("late"); }
    void Destroyed() override { RecordEvent("destroyed"); }
    Routine Step()
    {
        for (;;)
        {
            co_await FixedStep{};
            RecordEvent("r-fixed");
        }
    }
    Routine Each()
    {
        for (;;)
        {
            co_await NextFrame{};
            RecordEvent("r");
        }
    }
    Routine Last()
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
bool telling = false; // work added to a frame step stays there for later tests
void Tell(const char* step)
{
    if (telling) RecordEvent(step);
}
}

TEST_F(FrameOrder, FrameRunsAllPartsInFixedOrder)
{
    Frame::Fill(FrameStep::Input, [] { Tell("input"); });
    Frame::Fill(FrameStep::Triggers, [] { Tell("triggers"); });
    Frame::Fill(FrameStep::MainQueue, [] { Tell("transfers"); });
    Frame::Fill(FrameStep::Pointer, [] { Tell("pointer"); });
    Frame::Fill(FrameStep::Tweens, [] { Tell("tweens"); });
    Frame::Fill(FrameStep::UiAnimators, [] { Tell("animators"); });
    Frame::Fill(FrameStep::AnimationGraphs, [] { Tell("graphs"); });
    Frame::Fill(FrameStep::Layout, [] { Tell("layout"); });
    Frame::Fill(FrameStep::Labels, [] { Tell("labels"); });
    Frame::Fill(FrameStep::Drawing, [] { Tell("draw"); });
    Frame::Fill(FrameStep::Saving, [] { Tell("save"); });
    auto o = Object::Create("o")->Add<Teller>();
    auto gone = Object::Create("gone")->Add<Teller>();
    gone->SetEnabled(false);
    Start(*o, o->Step());
    Start(*o, o->Each());
    Start(*o, o->Last());
    Frame::OnPhase(Phase::Initialization, 5, *o, [] { RecordEvent("init5"); });
    Frame::OnPhase(Phase::Initialization, -1, *o, [] {
        RecordEvent("init-1");
        throw std::runtime_error("oops");
    });
    Frame::OnPhase(Phase::Presentation, 0, *o, [] { RecordEvent("present"); });
    Clock::SetTime(0);
    telling = true;
    Frame::Run(0.0001);
    TakeEvents();
    log.Take();
    MainQueue::Post([] { RecordEvent("queue"); });
    Destroy(gone);
    Frame::Run(0.02);
    telling = false;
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
