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
// A component with all kinds of routines. They record their progress: see TakeEvents().
struct Screen : Component
{
    RoutineHandle handle;
    bool flag = false;                                        // what Tests() waits for
    std::function<void(Screen&)> duringPart = [](Screen&) {}; // called in the middle of Part()

    struct DestructorRecorder
    {
        std::string name;
        ~DestructorRecorder() { RecordEvent("~" + name); }
    };
    Routine Count(int n)
    {
        DestructorRecorder l{"count"};
        for (int i = 0; i < n; ++i)
        {
            RecordEvent(std::to_string(i));
            co_await NextFrame{};
        }
        RecordEvent("end");
    }
    Routine Part()
    {
        DestructorRecorder l{"part"};
        RecordEvent("1");
        co_await NextFrame{};
        duringPart(*this);
        RecordEvent("2");
        co_await NextFrame{};
        RecordEvent("3");
    }
    Routine Outer()
    {
        DestructorRecorder l{"outer"};
        co_await Part();
        RecordEvent("after");
        co_await NextFrame{};
        RecordEvent("last");
    }
    Routine Quick(int i)
    {
        flag = i & 1;
        co_return;
    }
    Routine Loop(int n)
    {
        for (int i = 0; i < n; ++i)
            co_await Quick(i);
        RecordEvent("looped");
    }
    Routine Fails(bool now)
    {
        if (!now) co_await NextFrame{};
        throw std::runtime_error("oops");
    }
    Routine Catches()
    {
        for (bool now : {true, false})
            try
            {
                co_await Fails(now);
            }
            catch (const std::runtime_error&)
            {
                RecordEvent("caught");
            }
    }
    Routine Blend(float duration)
    {
        for (float t = 0; t < duration; t += co_await NextFrame{})
            RecordEvent("b");
        RecordEvent("done");
    }
    Routine Tests()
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
    Routine TestActs(bool stops)
    {
        DestructorRecorder l{"test"};
        co_await Until{[this, stops, tests = 0]() mutable {
            if (!tests++) return false;
            if (stops)
                Stop(handle);
            else
                Host()->SetActive(false);
            return true;
        }};
        RecordEvent("never");
    }
    Routine TestThrows()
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
    Routine WaitsFor(RoutineHandle other)
    {
        co_await other;
        RecordEvent("joined");
    }
    Routine Points()
    {
        RecordEvent("s");
        co_await FixedStep{};
        RecordEvent("fixed");
        co_await EndOfFrame{};
        RecordEvent("end");
        co_await EndOfFrame{};
        RecordEvent("end");
        co_await NextFrame{};
        RecordEvent("next");
    }
    Routine Guest(Ref<Screen> other)
    {
        co_await other->Part();
        RecordEvent("back");
    }
    Routine Link(int n)
    {
        RecordEvent("in" + std::to_string(n));
        if (n < 2)
            Restart(handle, *this, Link(n + 1));
        else
            co_await NextFrame{};
        RecordEvent("out" + std::to_string(n));
    }
    void StartRoutine(Routine r) { handle = Start(*this, std::move(r)); }
};

struct Routines : SceneTest
{
    Ref<Screen> NewScreen() { return Object::Create("screen")->Add<Screen>(); }
    Ref<Screen> s = NewScreen();
};
}

TEST_F(Routines, StartRunsRoutineUpToItsFirstWait)
{
    s->StartRoutine(s->Count(2));
    EXPECT_EQ(TakeEvents(), "0");
    Frames(3);
    EXPECT_EQ(TakeEvents(), "1 end ~count");
    s->StartRoutine(s->Outer());
    Frames(4);
    EXPECT_EQ(TakeEvents(), "1 2 3 ~part after last ~outer")
        << "the outer routine goes on in the pass in which the inner one ends";
    s->StartRoutine(s->Loop(200000));
    EXPECT_EQ(TakeEvents(), "looped") << "awaiting in a loop must not use up the stack";
    s->StartRoutine(s->Blend(0.35f));
    Frames(5);
    EXPECT_EQ(TakeEvents(), "b b b b done");
}

TEST_F(Routines, ExceptionsReachTheOuterRoutineOrTheLog)
{
    s->StartRoutine(s->Catches());
    Frames(2);
    EXPECT_EQ(TakeEvents(), "caught caught");
    EXPECT_THAT(log.Take(), IsEmpty());
    for (bool now : {true, false})
    {
        s->StartRoutine(s->Fails(now));
        Frames(2);
        EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("oops")));
    }
}

TEST_F(Routines, RoutineWaitsForFramePointsConditionsAndTime)
{
    s->StartRoutine(s->Points());
    for (int i = 0; i < 3; ++i)
    {
        RecordEvent("|");
        Frame::Run(0.02);
    }
    EXPECT_EQ(TakeEvents(), "s | fixed end | end | next");
    s->StartRoutine(s->Tests());
    Frames(1);
    s->flag = true;
    Frames(1);
    s->flag = false;
    Frames(1);
    EXPECT_EQ(TakeEvents(), "? ? ? on off") << "tested at once, then once a frame";
    Frames(2);
    EXPECT_EQ(TakeEvents(), "");
    Frames(1);
    EXPECT_EQ(TakeEvents(), "later");
}

TEST_F(Routines, RoutineEndsWhenStoppedHiddenOrDestroyed)
{
    const auto part = [](Screen& x) { return x.Part(); };
    const auto outer = [](Screen& x) { return x.Outer(); };
    const auto stop = [](Screen& x) {
        Stop(x.handle);
        Stop(x.handle);
    };
    const auto hide = [](Screen& x) { x.Host()->SetActive(false); };
    const struct
    {
        const char* expected; // "|" is the end of the first frame
        Routine (*start)(Screen&);
        std::function<void(Screen&)> duringPart;
    } rows[] = {
        {"1 2 ~part |", part, stop},
        {"1 2 ~part ~outer |", outer, stop},
        {"1 2 ~part ~outer |", outer, hide},
        {"1 2 ~part ~outer |", outer,
         [](Screen& x) {
             x.Host()->SetActive(false);
             x.Host()->SetActive(true);
         }},
        {"1 2 ~part ~outer |", outer, [](Screen& x) { Destroy(x.Host()); }},
        {"1 2 ~part ~outer |", outer, [](Screen& x) { DestroyNow(x.Host()); }},
        {"1 2 | 3 ~part after last ~outer", outer, [](Screen& x) { x.SetEnabled(false); }},
        {"~test |", [](Screen& x) { return x.TestActs(true); }, {}},
        {"~test |", [](Screen& x) { return x.TestActs(false); }, {}},
        {"caught |", [](Screen& x) { return x.TestThrows(); }, {}},
    };
    for (const auto& row : rows)
    {
        auto x = NewScreen();
        x->duringPart = row.duringPart;
        x->StartRoutine(row.start(*x));
        Frames(1);
        RecordEvent("|");
        Frames(3);
        EXPECT_EQ(TakeEvents(), row.expected) << "row " << &row - rows;
    }
    EXPECT_THAT(log.Take(), IsEmpty());
    s->StartRoutine(s->Part());
    s->Host()->SetActive(false);
    EXPECT_EQ(TakeEvents(), "1 ~part") << "a routine should end when other code hides its object";
    s->StartRoutine(s->Part());
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("inactive object screen")));
}

TEST_F(Routines, RoutineCanAwaitAndRestartOthers)
{
    s->StartRoutine(s->Part());
    RoutineHandle inner = s->handle;
    s->StartRoutine(s->WaitsFor(inner));
    Frames(3);
    EXPECT_EQ(TakeEvents(), "1 2 3 ~part joined");
    s->StartRoutine(s->Part());
    inner = s->handle;
    s->StartRoutine(s->WaitsFor(inner));
    Stop(inner);
    EXPECT_EQ(TakeEvents(), "1 ~part");
    Frames(1);
    EXPECT_EQ(TakeEvents(), "joined") << "a routine that awaits a stopped one goes on in the next pass";
    Restart(s->handle, *s, s->Link(0));
    EXPECT_TRUE(s->handle) << "the handle refers to the last routine of the chain";
    Frames(2);
    EXPECT_EQ(TakeEvents(), "in0 in1 in2 out1 out0 out2");
}

TEST_F(Routines, AwaitingRoutineOfDeadComponentThrowsNullReference)
{
    auto app = NewScreen();
    app->StartRoutine(app->Guest(s));
    Destroy(s->Host());
    Frames(2);
    EXPECT_EQ(TakeEvents(), "1 ~part");
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("Null")));
}
