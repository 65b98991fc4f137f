#include "runtime/Routine.h"
#include "testing/Testing.h"
#include <functional>

using namespace Platform;
using namespace Platform::Testing;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace
{
struct DestructorRecorder
{
    std::string name;
    ~DestructorRecorder() { RecordEvent("~" + name); }
};

// A component with all kinds of routines. They record their progress: see TakeEvents().
struct Screen : Component
{
    RoutineHandle handle;                                      // of the routine started last
    bool flag = false;                                         // what WaitForFlag() waits for
    std::function<void(Screen&)> duringSteps = [](Screen&) {}; // called in the middle of Steps()

    void StartRoutine(Routine routine) { handle = Start(*this, std::move(routine)); }

    // ---- frames

    Routine Count(int n)
    {
        DestructorRecorder recorder{"count"};
        for (int i = 0; i < n; ++i)
        {
            RecordEvent(std::to_string(i));
            co_await NextFrame{};
        }
        RecordEvent("end");
    }
    Routine Steps()
    {
        DestructorRecorder recorder{"steps"};
        RecordEvent("1");
        co_await NextFrame{};
        duringSteps(*this);
        RecordEvent("2");
        co_await NextFrame{};
        RecordEvent("3");
    }
    Routine Blend(float duration)
    {
        for (float time = 0; time < duration; time += co_await NextFrame{})
            RecordEvent("blend");
        RecordEvent("done");
    }
    Routine VisitAllPoints()
    {
        RecordEvent("start");
        co_await FixedStep{};
        RecordEvent("fixed");
        co_await EndOfFrame{};
        RecordEvent("end");
        co_await EndOfFrame{};
        RecordEvent("end");
        co_await NextFrame{};
        RecordEvent("next");
    }

    // ---- other routines

    Routine AwaitSteps()
    {
        DestructorRecorder recorder{"outer"};
        co_await Steps();
        RecordEvent("after");
        co_await NextFrame{};
        RecordEvent("last");
    }
    Routine AwaitStepsOf(Ref<Screen> other)
    {
        co_await other->Steps();
        RecordEvent("back");
    }
    Routine AwaitHandle(RoutineHandle other)
    {
        co_await other;
        RecordEvent("joined");
    }
    Routine EndAtOnce(int i)
    {
        flag = i & 1;
        co_return;
    }
    Routine AwaitInLoop(int n)
    {
        for (int i = 0; i < n; ++i)
            co_await EndAtOnce(i);
        RecordEvent("looped");
    }
    Routine RestartItself(int n) // twice
    {
        RecordEvent("in" + std::to_string(n));
        if (n < 2)
            Restart(handle, *this, RestartItself(n + 1));
        else
            co_await NextFrame{};
        RecordEvent("out" + std::to_string(n));
    }

    // ---- exceptions

    Routine Throw(bool atOnce)
    {
        if (!atOnce) co_await NextFrame{};
        throw std::runtime_error("oops");
    }
    Routine CatchBoth()
    {
        for (bool atOnce : {true, false})
            try
            {
                co_await Throw(atOnce);
            }
            catch (const std::runtime_error&)
            {
                RecordEvent("caught");
            }
    }

    // ---- conditions

    Routine WaitForFlag()
    {
        co_await Until{[this] {
            RecordEvent("?");
            return flag;
        }};
        RecordEvent("on");
        co_await While{[this] { return flag; }};
        RecordEvent("off");
        co_await Seconds{0.25f};
        RecordEvent("later");
    }
    Routine ActInCondition(void (*action)(Screen&)) // in its second test
    {
        DestructorRecorder recorder{"condition"};
        co_await Until{[this, action, tests = 0]() mutable {
            if (!tests++) return false;
            action(*this);
            return true;
        }};
        RecordEvent("never");
    }
    Routine ThrowInCondition()
    {
        try
        {
            co_await Until{[tests = 0]() mutable -> bool {
                if (tests++) throw std::runtime_error("oops");
                return false;
            }};
        }
        catch (const std::runtime_error&)
        {
            RecordEvent("caught");
        }
    }
};

void StopTwice(Screen& screen)
{
    Stop(screen.handle);
    Stop(screen.handle);
}
void Hide(Screen& screen) { screen.Host()->SetActive(false); }

struct Routines : SceneTest
{
    static Ref<Screen> CreateScreen() { return Object::Create("screen")->Add<Screen>(); }
    Ref<Screen> screen = CreateScreen();
};
}

TEST_F(Routines, StartRunsRoutineUpToItsFirstWait)
{
    screen->StartRoutine(screen->Count(2));
    EXPECT_EQ(TakeEvents(), "0");
    Frames(3);
    EXPECT_EQ(TakeEvents(), "1 end ~count");
    screen->StartRoutine(screen->AwaitSteps());
    Frames(4);
    EXPECT_EQ(TakeEvents(), "1 2 3 ~steps after last ~outer")
        << "the outer routine continues in the pass in which the inner one ends";
    screen->StartRoutine(screen->AwaitInLoop(200000));
    EXPECT_EQ(TakeEvents(), "looped") << "awaiting in a loop must not use up the stack";
    screen->StartRoutine(screen->Blend(0.35f));
    Frames(5);
    EXPECT_EQ(TakeEvents(), "blend blend blend blend done");
}

TEST_F(Routines, ExceptionsReachTheOuterRoutineOrTheLog)
{
    screen->StartRoutine(screen->CatchBoth());
    Frames(2);
    EXPECT_EQ(TakeEvents(), "caught caught");
    EXPECT_THAT(log.Take(), IsEmpty());
    for (bool atOnce : {true, false})
    {
        screen->StartRoutine(screen->Throw(atOnce));
        Frames(2);
        EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("oops")));
    }
}

TEST_F(Routines, RoutineWaitsForFramePointsConditionsAndTime)
{
    screen->StartRoutine(screen->VisitAllPoints());
    for (int i = 0; i < 3; ++i)
    {
        RecordEvent("|");
        Frame::Run(0.02);
    }
    EXPECT_EQ(TakeEvents(), "start | fixed end | end | next");
    screen->StartRoutine(screen->WaitForFlag());
    Frames(1);
    screen->flag = true;
    Frames(1);
    screen->flag = false;
    Frames(1);
    EXPECT_EQ(TakeEvents(), "? ? ? on off") << "tested at once, then once a frame";
    Frames(2);
    EXPECT_EQ(TakeEvents(), "");
    Frames(1);
    EXPECT_EQ(TakeEvents(), "later") << "0.25 s are over in the third frame";
}

TEST_F(Routines, RoutineEndsWhenStoppedHiddenOrDestroyed)
{
    const auto steps = [](Screen& x) { return x.Steps(); };
    const auto awaitSteps = [](Screen& x) { return x.AwaitSteps(); };
    // A routine that is stopped while it runs goes on to its next wait: so "2" is still recorded.
    const struct
    {
        const char* expected; // "|" is the end of the first frame
        Routine (*start)(Screen&);
        std::function<void(Screen&)> duringSteps;
    } rows[] = {
        {"1 2 ~steps |", steps, StopTwice},
        {"1 2 ~steps ~outer |", awaitSteps, StopTwice},
        {"1 2 ~steps ~outer |", awaitSteps, Hide},
        {"1 2 ~steps ~outer |", awaitSteps,
         [](Screen& x) {
             x.Host()->SetActive(false);
             x.Host()->SetActive(true);
         }},
        {"1 2 ~steps ~outer |", awaitSteps, [](Screen& x) { Destroy(x.Host()); }},
        {"1 2 ~steps ~outer |", awaitSteps, [](Screen& x) { DestroyNow(x.Host()); }},
        {"1 2 | 3 ~steps after last ~outer", awaitSteps, [](Screen& x) { x.SetEnabled(false); }},
        {"~condition |", [](Screen& x) { return x.ActInCondition(StopTwice); }, {}},
        {"~condition |", [](Screen& x) { return x.ActInCondition(Hide); }, {}},
        {"caught |", [](Screen& x) { return x.ThrowInCondition(); }, {}},
    };
    for (const auto& row : rows)
    {
        auto x = CreateScreen();
        x->duringSteps = row.duringSteps;
        x->StartRoutine(row.start(*x));
        Frames(1);
        RecordEvent("|");
        Frames(3);
        EXPECT_EQ(TakeEvents(), row.expected) << "row " << &row - rows;
    }
    EXPECT_THAT(log.Take(), IsEmpty());
    screen->StartRoutine(screen->Steps());
    Hide(*screen);
    EXPECT_EQ(TakeEvents(), "1 ~steps") << "a routine should end when other code hides its object";
    screen->StartRoutine(screen->Steps());
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("inactive object screen")));
}

TEST_F(Routines, RoutineCanAwaitAndRestartOthers)
{
    screen->StartRoutine(screen->Steps());
    RoutineHandle steps = screen->handle;
    screen->StartRoutine(screen->AwaitHandle(steps));
    Frames(3);
    EXPECT_EQ(TakeEvents(), "1 2 3 ~steps joined");
    screen->StartRoutine(screen->Steps());
    steps = screen->handle;
    screen->StartRoutine(screen->AwaitHandle(steps));
    Stop(steps);
    EXPECT_EQ(TakeEvents(), "1 ~steps");
    Frames(1);
    EXPECT_EQ(TakeEvents(), "joined") << "a routine that awaits a stopped one continues in the next pass";
    Restart(screen->handle, *screen, screen->RestartItself(0));
    EXPECT_TRUE(screen->handle) << "the handle refers to the last routine of the chain";
    Frames(2);
    EXPECT_EQ(TakeEvents(), "in0 in1 in2 out1 out0 out2");
}

TEST_F(Routines, AwaitingRoutineOfDeadComponentThrowsNullReference)
{
    auto other = CreateScreen();
    other->StartRoutine(other->AwaitStepsOf(screen));
    Destroy(screen->Host());
    Frames(2);
    EXPECT_EQ(TakeEvents(), "1 ~steps");
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("Null")));
}
