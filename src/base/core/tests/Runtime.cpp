#include "core/Async.h"
#include "core/AsyncWorker.h"
#include "core/Results.h"
#include "core/Timer.h"
#include "testing/Fakes.h"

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
    EXPECT_EQ(ElapsedTimer::GetServerTime(), 4294966796u);
    clock.Step(0.5);
    ElapsedTimer::SetServerTime(5000.5);
    EXPECT_EQ(ElapsedTimer::GetServerTime(), 5000u) << "halves go to the even offset";
    ElapsedTimer::SetServerTime(5001.5);
    EXPECT_EQ(ElapsedTimer::GetServerTime(), 5002u);
    ElapsedTimer::SetServerTime(0);
    EXPECT_EQ(ElapsedTimer::GetServerTime(), 5002u);

    ElapsedTimer::SetFrameTime();
    timer.Advance();
    clock.Step(1 / 60.0);
    EXPECT_EQ(ElapsedTimer::GetServerFrameTime(), 5001.5) << "stands still during the frame";
    timer.Advance();
    EXPECT_NEAR(timer.GetElapsedTime(), 0.0167, 0.0001);
    clock.start -= std::chrono::hours(1);
    EXPECT_EQ(timer.GetTimeMilliseconds(), 1016u) << "the calendar may go back";

    clock.now = std::chrono::days(40);
    ElapsedTimer::SetServerTime(5e9 + 7);
    clock.Step(0.001);
    EXPECT_EQ(ElapsedTimer::GetServerTime(), uint32_t(5'000'000'008)) << "still by the millisecond after 40 days";
}

TEST_F(Runtime, WorkOnOtherThreadsComesBack)
{
    AsyncWorker::QueueOnMainThread({});
    TaskSource<> done;
    AsyncWorker::QueueOnSubThread([] { throw std::runtime_error("broken"); }, [&] { done.Set(); });
    WaitFor(done.Task());
    EXPECT_THAT(log.Take(), ElementsAre(testing::HasSubstr("broken")));

    std::atomic<int> sum = 0;
    WaitFor(ParallelForEach(std::vector{1, 2, 3}, [&](int i) {
        sum += i;
        if (i == 2) throw std::runtime_error("two");
    }));
    EXPECT_EQ(sum, 6);
}

Task<> Steps(int count, SteppedClock* clock, int* made)
{
    while (count--)
    {
        co_await Async::Step();
        clock->Step(0.001);
        ++*made;
    }
}

TEST_F(Runtime, StepsKeepToTheBudgetAndTheirOrder)
{
    SteppedClock clock;
    int made = 0;
    std::vector<Task<>> tasks;
    for (int i = 0; i < 100; ++i) tasks.push_back(Steps(1, &clock, &made));
    std::string perFrame;
    for (; Async::Waiting(); perFrame += std::to_string(std::exchange(made, 0)) + " ") Frames(1);
    EXPECT_EQ(perFrame, "25 25 25 25 ");

    const auto say = [](std::string name, SteppedClock* time, double cost) -> Task<> {
        for (int i = 0; i < 2; ++i)
        {
            co_await Async::Step();
            Say(name);
            time->Step(cost);
        }
    };
    const auto a = say("a", &clock, 0.025), b = say("b", &clock, 0), c = say("c", &clock, 0);
    Frames(2);
    EXPECT_EQ(Seen(), "a a") << "exactly used up is used up, and who was put off waits behind";
    Frames(2);
    EXPECT_EQ(Seen(), "b c b c");

    Async::ThrottleGameLoopExecutionTime = false;
    for (int i = 0; i < 100; ++i) tasks.push_back(Steps(1, &clock, &made));
    Frames(1);
    EXPECT_EQ(made, 100);
    Async::ThrottleGameLoopExecutionTime = true;
}

TEST_F(Runtime, ResultsHoldValuesOrAnError)
{
    const auto state = [](const auto& result) {
        return std::to_string(result.Complete()) + std::to_string(result.Succeed()) + std::to_string(result.Failed());
    };
    EXPECT_EQ(state(Result<int>{0}), "110");
    EXPECT_EQ(state(Result<int*>{nullptr}), "000");
    EXPECT_EQ(state(Result<int>{1, ""}), "101");
    EXPECT_EQ(state(Result<int, std::optional<int>>{{1, {}}}), "100");

    TaskSource<int> source;
    SetFromResult(source, Result<int>{1, "refused"});
    HandleExceptions(source.Task(), "while showing a screen");
    EXPECT_THAT(log.Take(), ElementsAre("Task: refused", "while showing a screen"));

    bool ready = false;
    const auto wait = WaitUntil([&] { return ready; });
    Frames(2);
    EXPECT_FALSE(wait.Ended());
    ready = true;
    Frames(1);
    EXPECT_TRUE(wait.Ended() && WaitUntil([] { return true; }).Ended());
}
}
