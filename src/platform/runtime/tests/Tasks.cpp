#include "runtime/Jobs.h"
#include "runtime/Pool.h"
#include "testing/Testing.h"
#include <numeric>

using namespace Platform;
using namespace Platform::Testing;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace
{
struct TaskUser : Component
{
    Routine Wait(Task<int> t)
    {
        const int value = co_await t;
        RecordEvent("got" + std::to_string(value));
    }
    Task<int> DoubleLater(Task<int> t)
    {
        const int value = co_await t;
        RecordEvent("ask");
        co_await Yield{};
        co_return value * 2;
    }
    Task<int> VisitPool(int value) // switches to a pool thread and back
    {
        co_await SwitchToPool{};
        const bool pool = Pool::OnPoolThread();
        co_await Yield{};
        const bool still = Pool::OnPoolThread();
        co_await SwitchToMain{};
        RecordEvent(pool && still && !Pool::OnPoolThread() ? "moved" : "wrong thread");
        co_return value;
    }
    Task<> Chain(Task<> before) { co_await before; }
    Task<> Fault()
    {
        co_await Yield{};
        throw std::runtime_error("oops");
    }
};

struct Tasks : SceneTest
{
    Ref<TaskUser> s = Object::Create("asker")->Add<TaskUser>();
};
}

TEST_F(Tasks, TaskResumesWaitersAtOnceOnMainThreadElseInQueue)
{
    TaskSource<int> source;
    Start(*s, s->Wait(source.Task()));
    EXPECT_TRUE(source.Set(5));
    EXPECT_EQ(TakeEvents(), "got5");
    EXPECT_FALSE(source.Set(6));
    Start(*s, s->Wait(Completed(7)));
    EXPECT_EQ(TakeEvents(), "got7") << "a finished task does not pause";

    TaskSource<int> far;
    Start(*s, s->Wait(far.Task()));
    std::jthread([&] { far.Set(9); }).join();
    EXPECT_EQ(TakeEvents(), "");
    Frames(1);
    EXPECT_EQ(TakeEvents(), "got9");

    TaskSource<int> input;
    const auto doubled = s->DoubleLater(input.Task());
    Start(*s, s->Wait(doubled));
    input.Set(4);
    EXPECT_EQ(TakeEvents(), "ask");
    Frames(1);
    EXPECT_EQ(TakeEvents(), "got8");
}

TEST_F(Tasks, UnseenFailureIsLoggedButCancellationIsNot)
{
    {
        TaskSource<int> dropped;
        Start(*s, s->Wait(dropped.Task()));
    }
    EXPECT_THAT(log.Take(), IsEmpty());
    {
        auto t = s->Fault();
        Frames(1);
    }
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("oops")));

    TaskSource<int> source;
    const auto task = s->DoubleLater(source.Task());
    Start(*s, s->Wait(source.Task()));
    s->Host()->SetActive(false); // ends the routine, but not the task
    s->Host()->SetActive(true);
    Destroy(s->Host());
    source.Set(1);
    EXPECT_EQ(task.Status(), TaskStatus::Cancelled) << "a member coroutine of a dead component never goes on";
    EXPECT_EQ(TakeEvents(), "");
}

TEST_F(Tasks, WhenAnyReturnsTheFirstAndDelayTakesRealTime)
{
    TaskSource<int> first, second;
    const auto any = WhenAny<int>({first.Task(), second.Task()});
    second.Set(1);
    EXPECT_EQ(any.Result(), 1u) << "the index of the second task";
    first.Set(1);
    EXPECT_EQ(any.Result(), 1u) << "a task that ends later shouldn't change the result";
    const double start = Clock::RealTime();
    WaitFor(Delay(0.02));
    EXPECT_GE(Clock::RealTime() - start, 0.02);
}

TEST_F(Tasks, LongChainsAndPoolWorkEnd)
{
    TaskSource<> source;
    Task<> last = source.Task();
    for (int i = 0; i < 5000; ++i)
        last = s->Chain(last);
    source.Set();
    EXPECT_TRUE(last.Ended());

    std::vector<Task<int>> many;
    for (int i = 0; i < 2000; ++i)
        many.push_back(s->VisitPool(i));
    int sum = 0;
    for (auto& t : many)
    {
        WaitFor(t);
        sum += t.Result();
    }
    EXPECT_EQ(sum, 1999000); // 0 + 1 + ... + 1999
    EXPECT_THAT(TakeEvents(), testing::Not(HasSubstr("wrong")));

    CancelToken token;
    token.CancelAfter(std::chrono::milliseconds(5));
    const auto endless = Pool::Run(
        [token] {
            for (;;)
                token.Check();
        },
        token);
    WaitFor(endless);
    EXPECT_EQ(endless.Status(), TaskStatus::Cancelled);
}

TEST_F(Tasks, MainQueueKeepsEachThreadsOrder)
{
    constexpr int Threads = 8, Actions = 100000;
    std::vector<int> next(Threads);
    bool inOrder = true;
    {
        std::vector<std::jthread> threads;
        for (int t = 0; t < Threads; ++t)
            threads.emplace_back([&, t] {
                for (int i = 0; i < Actions; ++i)
                    MainQueue::Post([&, t, i] { inOrder &= MainQueue::OnMainThread() && next[size_t(t)]++ == i; });
            });
        while (std::accumulate(next.begin(), next.end(), 0) < Threads * Actions / 2)
            Frames(1, 0);
    }
    Frames(1);
    EXPECT_TRUE(inOrder);
    EXPECT_EQ(std::accumulate(next.begin(), next.end(), 0), Threads * Actions);

    MainQueue::Post([] {
        RecordEvent("1");
        MainQueue::Post([] { RecordEvent("next frame"); });
    });
    MainQueue::Post([] { throw std::runtime_error("oops"); });
    MainQueue::Post([] { RecordEvent("3"); });
    Frames(1);
    EXPECT_EQ(TakeEvents(), "1 3");
    EXPECT_EQ(log.Take().size(), 1u);
    Frames(1);
    EXPECT_EQ(TakeEvents(), "next frame");
}

TEST(JobsTest, ResultIsTheSameWithAnyNumberOfWorkers)
{
    for (unsigned workers : {0u, 1u, 8u})
    {
        Jobs::SetWorkers(workers);
        for (int round = 0; round < 200; ++round)
        {
            std::vector<int> a(1000), b(1000);
            const auto first = Jobs::For(a.size(), 64, [&](size_t begin, size_t end) {
                for (size_t i = begin; i < end; ++i)
                    a[i] = int(i);
            });
            const auto empty = Jobs::For(0, 1, [](size_t, size_t) { FAIL(); }, {first});
            const auto last = Jobs::For(b.size(), 100,
                                        [&](size_t begin, size_t end) {
                                            for (size_t i = begin; i < end; ++i)
                                                b[i] = a[999 - i] * 2;
                                        },
                                        {first, empty});
            Jobs::Complete(last);
            EXPECT_TRUE(Jobs::IsDone(first) && Jobs::IsDone(last) && Jobs::IsDone({}));
            EXPECT_EQ(std::accumulate(b.begin(), b.end(), 0), 999000); // twice 0 + 1 + ... + 999
        }
    }
}
