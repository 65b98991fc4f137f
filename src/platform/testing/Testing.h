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
// Nothing reads the three constants with `is` in this file: they exist for their initialisation, which runs before
// main.

// Tests expect English texts, whatever the machine's language is.
inline const bool isLocaleEnglish = setenv("LC_ALL", "en_GB.UTF-8", 1) == 0;

// Records events in order: `RecordEvent("opened")`, then `EXPECT_EQ(TakeEvents(), "opened closed")`, which clears them.
inline std::string recordedEvents;
inline void RecordEvent(const std::string& event) { recordedEvents += (recordedEvents.empty() ? "" : " ") + event; }
inline std::string TakeEvents() { return std::exchange(recordedEvents, {}); }

// Gives each test the same random numbers, whichever tests ran before it.
struct FixedRandomSeed final : testing::EmptyTestEventListener
{
    void OnTestStart(const testing::TestInfo&) override { Random::Seed(1); }
};
// Registers a listener for the whole test program, which then owns it.
inline bool AddTestListener(testing::TestEventListener* listener)
{
    testing::UnitTest::GetInstance()->listeners().Append(listener);
    return true;
}
inline const bool isRandomSeedFixed = AddTestListener(new FixedRandomSeed);

// Runs `count` frames, each as if it took `seconds` of real time. Game time advances by at most 1/3 s in a frame.
inline void Frames(int count, double seconds = 0.1)
{
    while (count--)
        Frame::Run(seconds);
}

// Runs frames in real time until `test` returns true. Gives up after about 5 seconds and returns false.
template<class Test> bool FramesUntil(Test test)
{
    constexpr int MaxFrames = 5000; // of a millisecond
    for (int i = 0; i < MaxFrames; ++i)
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

// Collects the log lines that are written during its lifetime, as "component: text".
struct CapturedLog
{
    CapturedLog()
    {
        Log::Written().Add(*this, [this](const LogEntry& entry) {
            const std::string prefix = entry.component.empty() ? "" : std::string(entry.component) + ": ";
            const std::lock_guard hold(lock);
            lines.push_back(prefix + std::string(entry.text));
        });
    }
    std::vector<std::string> Take() // returns the lines since the last call
    {
        const std::lock_guard hold(lock);
        return std::exchange(lines, {});
    }
    std::mutex lock; // any thread may log
    std::vector<std::string> lines;
    Lifetime Life; // makes this an owner for Signal::Add, which ends the subscription with it
};

// Ends background work before the program destroys the libraries that this work uses.
struct PoolCloser final : testing::EmptyTestEventListener
{
    void OnTestProgramEnd(const testing::UnitTest&) override
    {
        Pool::Close();
        constexpr int MaxChain = 5; // a task that ends may post the next action to the main queue, and so on
        for (int i = 0; i < MaxChain; ++i)
            MainQueue::Drain();
    }
};
inline const bool isPoolClosed = AddTestListener(new PoolCloser);

// A test with objects in scenes. It removes them afterwards, so that the next test begins without any.
struct SceneTest : testing::Test
{
    void TearDown() override
    {
        for (Scene* scene : Scene::All())
            scene->DestroyRoots();
        Frames(1, 0);
        Input::Clear();
        TakeEvents(); // drops what the test hasn't compared
    }
    CapturedLog log;
};
}
