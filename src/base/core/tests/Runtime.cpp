#include "core/Async.h"
#include "core/AsyncThread.h"
#include "core/AsyncWorker.h"
#include "core/Results.h"
#include "core/Timer.h"
#include "testing/Fakes.h"
#include "ui/Label.h"

using namespace Platform::Testing;
using testing::ElementsAre;

namespace GameMain
{
using Runtime = SceneTest;

TEST_F(Runtime, ClocksFollowTheServer)
{
    SteppedClock clock;
    Timer timer;
    EXPECT_EQ(timer.GetTime(), 0);
    clock.Step(0.5);
    ElapsedTimer::SetServerTime(-500);
    EXPECT_EQ(ElapsedTimer::GetServerTime(), 4294966796u); // -500, wrapped
    clock.Step(0.5);
    ElapsedTimer::SetServerTime(5000.5);
    EXPECT_EQ(ElapsedTimer::GetServerTime(), 5000u) << "half a millisecond is rounded to the even offset";
    ElapsedTimer::SetServerTime(5001.5);
    EXPECT_EQ(ElapsedTimer::GetServerTime(), 5002u);
    ElapsedTimer::SetServerTime(0); // ignored
    EXPECT_EQ(ElapsedTimer::GetServerTime(), 5002u);

    ElapsedTimer::SetFrameTime();
    timer.Advance();
    clock.Step(1 / 60.0);
    EXPECT_EQ(ElapsedTimer::GetServerFrameTime(), 5001.5) << "the frame time stands still during a frame";
    timer.Advance();
    EXPECT_NEAR(timer.GetElapsedTime(), 0.0167, 0.0001);
    timer.SetBaseTime();
    EXPECT_EQ(timer.GetCurrentTime(), 0);
    clock.Step(1 / 60.0);
    timer.Advance();
    EXPECT_NEAR(timer.GetElapsedTime(), 0.0167, 0.0001) << "a new base doesn't change the elapsed time";
    EXPECT_NEAR(timer.GetCurrentTime(), 1.0333, 0.0001) << "the base lasts only until the next Advance()";
    clock.start -= std::chrono::hours(1);
    EXPECT_EQ(timer.GetTimeMilliseconds(), 1033u) << "setting the calendar back changes nothing";

    clock.now = std::chrono::days(40);
    ElapsedTimer::SetServerTime(5e9 + 7);
    clock.Step(0.001);
    EXPECT_EQ(ElapsedTimer::GetServerTime(), uint32_t(5'000'000'008)) << "still exact to the millisecond after 40 days";
}

TEST_F(Runtime, WorkerThreadsReportToMainThread)
{
    AsyncWorker::QueueOnMainThread({});
    TaskSource<> done;
    AsyncWorker::QueueOnSubThread([] { throw std::runtime_error("broken"); }, [&] { done.Set(); });
    WaitFor(done.Task());
    EXPECT_THAT(log.Take(), ElementsAre(testing::HasSubstr("broken")));

    std::atomic<int> sum = 0;
    WaitFor(Async::ParallelForEach(std::vector{1, 2, 3}, [&](int i) {
        sum += i;
        if (i == 2) throw std::runtime_error("two");
    }));
    EXPECT_EQ(sum, 6) << "a failure doesn't stop the others";
}

// Each step takes `seconds`.
AsyncRoutine Steps(std::string name, int count, SteppedClock* clock, double seconds)
{
    while (count--)
    {
        RecordEvent(name);
        clock->Step(seconds);
        co_yield {};
    }
}

// The steps of all routines may take 25 ms in a frame.
TEST_F(Runtime, RoutineStepsKeepBudgetAndOrder)
{
    SteppedClock clock;
    Async::Run(Steps("", 1, &clock, 0)); // starts Async, whose first frame begins the first budget
    Frames(1);
    for (int i = 0; i < 100; ++i)
        Async::Run(Steps("x", 1, &clock, 0.001));
    std::string perFrame;
    for (std::string made = TakeEvents(); !made.empty(); made = TakeEvents())
    {
        perFrame += std::to_string(std::ranges::count(made, 'x')) + " ";
        Frames(1);
    }
    EXPECT_EQ(perFrame, "25 25 25 25 ") << "first steps count for the frame in which they run";
    Frames(1);

    Async::Run(Steps("a", 2, &clock, 0.025));
    Async::Run(Steps("b", 2, &clock, 0));
    EXPECT_EQ(TakeEvents(), "a") << "a budget that is spent exactly allows no further step";
    Frames(1);
    EXPECT_EQ(TakeEvents(), "a") << "a postponed routine queues after those that already wait";
    Frames(2);
    EXPECT_EQ(TakeEvents(), "b b");

    Async::ThrottleGameLoopExecutionTime = false;
    for (int i = 0; i < 100; ++i)
        Async::Run(Steps("x", 1, &clock, 0.001));
    EXPECT_EQ(TakeEvents().size(), 199u) << "100 steps, separated by spaces";
    Async::ThrottleGameLoopExecutionTime = true;
}

AsyncRoutine Failing()
{
    RecordEvent("failing");
    co_yield Until{[]() -> bool { throw std::runtime_error("broken test"); }};
    RecordEvent("never");
}
// Counts its steps on pool threads.
AsyncRoutine ChangingThreads(std::atomic<int>* poolSteps, std::atomic<int>* sum, int* ready)
{
    RecordEvent("start");
    co_yield Async::ToAsync;
    *poolSteps += Async::Context() == ExecutionContext::Async;
    co_yield {};
    *poolSteps += Async::Context() == ExecutionContext::Async;
    co_yield Async::ParallelForEach(std::vector{1, 2, 3}, [=](int i) { *sum += i; });
    co_yield Async::ToGame;
    RecordEvent(Async::Context() == ExecutionContext::Game ? "game" : "pool");
    co_yield Until{[=] { return *ready > 0; }};
    RecordEvent("ready");
    co_yield Failing();
    RecordEvent("end");
}

TEST_F(Runtime, RoutinesChangeThreadsAndWait)
{
    std::atomic<int> poolSteps = 0, sum = 0;
    int ready = 0;
    const RoutineHandle run = Async::Run(ChangingThreads(&poolSteps, &sum, &ready));
    EXPECT_EQ(TakeEvents(), "start") << "the first step runs inside the call";
    ASSERT_TRUE(FramesUntil([] { return recordedEvents == "game"; }));
    TakeEvents();
    EXPECT_EQ(poolSteps, 2);
    EXPECT_EQ(sum, 6);
    EXPECT_EQ(Async::Counters(),
              "Active routines: 1\nActive game loop: 0\nWaiting for condition: 1\nWaiting for other routines: 0\n"
              "Waiting for fixed update: 0");
    ready = 1;
    ASSERT_TRUE(FramesUntil([&] { return !run; }));
    EXPECT_EQ(TakeEvents(), "ready failing end") << "a routine continues when the one that it waits for fails";
    EXPECT_THAT(log.Take(), ElementsAre(testing::HasSubstr("broken test")));
}

AsyncRoutine Ticking()
{
    for (;;)
    {
        co_yield FixedStep{};
        RecordEvent("fixed");
    }
}

TEST_F(Runtime, RoutinesAreStoppedAndCounted)
{
    const RoutineHandle run = Async::Run(Ticking());
    Frames(1, 0.04);
    EXPECT_EQ(TakeEvents(), "fixed fixed");
    Async::RenderDebugGUI = true;
    Frames(1, 0);
    const auto shown = Scene::Find("Counters");
    ASSERT_TRUE(shown);
    EXPECT_TRUE(shown->FindInChildren<Label>()->Text().ends_with("Waiting for fixed update: 1"));
    Async::StopRoutine(run);
    Async::RenderDebugGUI = false;
    Frames(2, 0.04);
    EXPECT_EQ(TakeEvents(), "");
    EXPECT_FALSE(shown);
    EXPECT_TRUE(Async::Counters().starts_with("Active routines: 0\n"));
}

TEST(AsyncThread, WorkersRunTasksAndReturnActions)
{
    AsyncThread threads;
    std::atomic<int> workers = 0;
    for (int i = 0; i < 2; ++i)
        threads.AddTask([&]() -> Action {
            ++workers;
            while (workers < 2) // so each of both threads has to take one of these tasks
                std::this_thread::yield();
            return [] { RecordEvent("done"); };
        });
    threads.AddTask([]() -> Action { throw std::runtime_error("broken"); });
    threads.CreateThread();
    while (recordedEvents != "done done")
    {
        std::this_thread::yield();
        threads.CheckForFinishedTasks();
    }
    TakeEvents();

    threads.RunInMainTread([] { RecordEvent("at once"); });
    EXPECT_EQ(TakeEvents(), "at once");
    std::thread([&] {
        threads.AddTask([]() -> Action { return [] { RecordEvent("task"); }; });
        threads.RunInMainTread([] { RecordEvent("action"); });
    }).join();
    threads.CheckForFinishedTasks();
    EXPECT_EQ(TakeEvents(), "task action");
    threads.Kill();
    threads.Kill();
}

TEST_F(Runtime, ResultsHoldValuesOrAnError)
{
    const auto describe = [](const auto& result) {
        return std::string(result.Complete() ? "complete " : "") + (result.Succeed() ? "succeeded " : "") +
               (result.Failed() ? "failed " : "");
    };
    EXPECT_EQ(describe(Result<int>{0}), "complete succeeded ") << "0 is a value";
    EXPECT_EQ(describe(Result<int*>{nullptr}), "") << "null isn't";
    EXPECT_EQ(describe(Result<int>{1, ""}), "complete failed ") << "an empty error is an error, too";
    EXPECT_EQ(describe(Result<int, std::optional<int>>{1, {}}), "complete ") << "the second value is missing";

    TaskSource<int> source;
    SetFromResult(source, Result<int>{1, "refused"});
    HandleExceptions(source.Task(), "while showing a screen");
    EXPECT_THAT(log.Take(), ElementsAre("Task: refused", "while showing a screen"));

    EXPECT_THROW(ResultWithHandleExceptions(source.Task()), std::runtime_error);
    EXPECT_THAT(log.Take(), ElementsAre("Task: refused"));
    const TaskSource<int> running;
    EXPECT_EQ(ResultWithHandleExceptions(running.Task()), 0);

    bool ready = false;
    const auto wait = WaitUntil([&] { return ready; });
    Frames(2);
    EXPECT_FALSE(wait.Ended());
    ready = true;
    Frames(1);
    EXPECT_TRUE(wait.Ended() && WaitUntil([] { return true; }).Ended());
}

// Completes during a call of Completed(), as if another thread had completed it at that moment.
struct RacingOperation : IOperation<int>
{
    bool Completed() const override
    {
        ++callCount;
        if (callCount == completingCall) CompletedEvent();
        return callCount >= completingCall;
    }
    bool Succeed() const override { return true; }
    bool Failed() const override { return false; }
    std::string Error() const override { return {}; }
    VuriZaz::Result<int> Result() const override { return 7; }
    int completingCall = 1;
    mutable int callCount = 0;
};

TEST_F(Runtime, AwaiterEndsWithItsOperation)
{
    RacingOperation racing, later;
    later.completingCall = 2;
    const auto first = GetAwaiter(racing), second = GetAwaiter(later);
    ASSERT_TRUE(first.Ended());
    EXPECT_EQ(first.Result()->Result().Value, 7);
    EXPECT_FALSE(second.Ended());
    EXPECT_TRUE(later.Completed() && second.Ended());
}
}
