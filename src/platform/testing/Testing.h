// Shared by the tests of all modules.
#pragma once
#include "log/Log.h"
#include "machine/Random.h"
#include "runtime/Frame.h"
#include "runtime/MainQueue.h"
#include "runtime/Pool.h"
#include "runtime/Scene.h"
#include "runtime/Task.h"
#include "ui/Input.h"
#include <gmock/gmock.h>
#include <string>
#include <vector>

namespace Platform::Testing
{
// Tests read English, whatever the machine's language is.
inline const bool SpeaksEnglish = setenv("LC_ALL", "en_GB.UTF-8", 1) == 0;

// Records events in order: `RecordEvent("opened")`, then `EXPECT_EQ(TakeEvents(), "opened closed")`, which clears them.
inline std::string recordedEvents;
inline void RecordEvent(const std::string& what) { recordedEvents += (recordedEvents.empty() ? "" : " ") + what; }
inline std::string TakeEvents() { return std::exchange(recordedEvents, {}); }

// Gives each test the same random numbers, whatever ran before it.
struct EqualLuck final : testing::EmptyTestEventListener
{
    void OnTestStart(const testing::TestInfo&) override { Random::Seed(1); }
};
inline const bool IsLuckEqual = (testing::UnitTest::GetInstance()->listeners().Append(new EqualLuck), true);

inline void Frames(int count, double seconds = 0.1)
{
    while (count--)
        Frame::Run(seconds);
}

// Runs frames until `test` returns true, 5 seconds at most.
template<class Test> bool FramesUntil(Test test)
{
    for (int i = 0; i < 5000; ++i)
    {
        if (test()) return true;
        Frames(1, 0.001);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return test();
}
template<class T> void WaitFor(const Task<T>& task)
{
    ASSERT_TRUE(FramesUntil([&] { return task.Ended(); }));
}

// The log lines written while it lives, as "component: text".
struct CapturedLog
{
    CapturedLog()
    {
        Log::Written().Add(*this, [this](const LogEntry& e) {
            const std::lock_guard hold(lock);
            lines.push_back((e.component.empty() ? "" : std::string(e.component) + ": ") + std::string(e.text));
        });
    }
    std::vector<std::string> Take()
    {
        const std::lock_guard hold(lock);
        return std::exchange(lines, {});
    }
    std::mutex lock;
    std::vector<std::string> lines;
    Lifetime Life;
};

// Ends background work before the libraries that it uses.
struct PoolEnd final : testing::EmptyTestEventListener
{
    void OnTestProgramEnd(const testing::UnitTest&) override
    {
        Pool::Close();
        for (int i = 0; i < 5; ++i)
            MainQueue::Drain(); // ends tasks that waited for it, too
    }
};
inline const bool poolEnds = (testing::UnitTest::GetInstance()->listeners().Append(new PoolEnd), true);

// Leaves no object behind for the next test.
struct SceneTest : testing::Test
{
    void TearDown() override
    {
        for (Scene* scene : Scene::All())
            scene->DestroyRoots();
        Frames(1, 0);
        Input::Clear();
        TakeEvents();
    }
    CapturedLog log;
};
}
