#include "assets/Assets.h"
#include "runtime/Frame.h"
#include "runtime/Jobs.h"
#include "runtime/MainQueue.h"
#include "runtime/Routines.h"
#include "runtime/Scene.h"
#include "runtime/Steps.h"
#include <benchmark/benchmark.h>

using namespace Platform;

namespace
{
struct Mover : Component
{
    void Update(float dt) override { position += speed * dt; }
    float position = 0, speed = 1;
    char otherData[64] = {}; // as much as typical components have
};

struct RoutineOwner : Component
{
    Routine WaitForEachFrame()
    {
        for (;;)
            sum += co_await NextFrame{};
    }
    Routine SleepForYears()
    {
        for (;;)
            co_await Seconds{1e9f};
    }
    Routine WaitForCondition()
    {
        for (;;)
            co_await Until{[this] { return sum < 0; }};
    }
    Routine EndAtOnce()
    {
        sum += 1;
        co_return;
    }
    float sum = 0;
};

void Clear()
{
    Scene::Persistent().DestroyRoots();
    Frame::Run(0);
}

// The argument is the percentage of active objects, which are spread evenly.
void UpdatesOf10000Components(benchmark::State& state)
{
    for (int i = 0; i < 10000; ++i)
    {
        const auto object = Object::Create("mover");
        object->Add<Mover>();
        const auto countActiveBefore = [&](int index) { return index * state.range(0) / 100; };
        object->SetActive(countActiveBefore(i + 1) > countActiveBefore(i));
    }
    Frame::Run(0.01);
    for (auto _ : state)
        Steps::Run(UpdateHook, 0.01f);
    Clear();
}
BENCHMARK(UpdatesOf10000Components)->Arg(100)->Arg(50)->Arg(0)->Unit(benchmark::kMicrosecond);

void WholeFrameOf10000Components(benchmark::State& state)
{
    for (int i = 0; i < 10000; ++i)
        Object::Create("mover")->Add<Mover>();
    for (auto _ : state)
        Frame::Run(0.001);
    Clear();
}
BENCHMARK(WholeFrameOf10000Components)->Unit(benchmark::kMicrosecond);

void ObjectWithTwoComponents(benchmark::State& state)
{
    for (auto _ : state)
    {
        for (int i = 0; i < 100; ++i)
        {
            const auto object = Object::Create("short-lived");
            object->Add<Mover>();
            object->Add<RoutineOwner>();
            Destroy(object);
        }
        Frame::Run(0);
    }
    state.SetItemsProcessed(state.iterations() * 100);
}
BENCHMARK(ObjectWithTwoComponents);

void RaiseToHandlers(benchmark::State& state) // the argument is their number
{
    const Lifetime owner;
    Signal<void(int)> signal;
    int sum = 0;
    for (int i = 0; i < state.range(0); ++i)
        signal.Add(owner, [&sum, i](int value) { sum += value + i; });
    for (auto _ : state)
    {
        signal(1);
        benchmark::DoNotOptimize(sum);
    }
}
BENCHMARK(RaiseToHandlers)->Arg(0)->Arg(4);

void Waiting10000Routines(benchmark::State& state)
{
    const auto owner = Object::Create("owner")->Add<RoutineOwner>();
    struct Case
    {
        const char* name;
        Routine (RoutineOwner::*routine)();
    };
    constexpr Case Cases[] = {{"Seconds", &RoutineOwner::SleepForYears},
                              {"Until", &RoutineOwner::WaitForCondition},
                              {"NextFrame", &RoutineOwner::WaitForEachFrame}};
    const auto [name, routine] = Cases[state.range(0)];
    state.SetLabel(name);
    for (int i = 0; i < 10000; ++i)
        Start(*owner, ((*owner).*routine)());
    for (auto _ : state)
    {
        Routines::BeginFrame();
        Routines::ResumeDue(ResumePoint::Frame);
    }
    Clear();
}
BENCHMARK(Waiting10000Routines)->DenseRange(0, 2)->Unit(benchmark::kMicrosecond);

void RoutineThatEndsAtOnce(benchmark::State& state)
{
    const auto owner = Object::Create("owner")->Add<RoutineOwner>();
    int started = 0;
    for (auto _ : state)
    {
        Start(*owner, owner->EndAtOnce());
        if (++started % 64 == 0) Routines::RemoveEnded(); // the game does so once a frame
    }
    Clear();
}
BENCHMARK(RoutineThatEndsAtOnce);

void DrainOfPostedActions(benchmark::State& state)
{
    int sum = 0;
    for (auto _ : state)
    {
        for (int i = 0; i < state.range(0); ++i)
            MainQueue::Post([&sum] { ++sum; });
        MainQueue::Drain();
    }
    benchmark::DoNotOptimize(sum);
}
BENCHMARK(DrainOfPostedActions)->Arg(0)->Arg(100);

// 100,000 square roots in blocks of 1,000; the argument is the number of workers beside the main thread.
void JobsOverNumbers(benchmark::State& state)
{
    Jobs::SetWorkers(unsigned(state.range(0)));
    std::vector<float> numbers(100'000, 2);
    for (auto _ : state)
        Jobs::Complete(Jobs::For(numbers.size(), 1000, [&numbers](size_t begin, size_t end) {
            for (size_t i = begin; i < end; ++i)
                numbers[i] = std::sqrt(numbers[i] + 1);
        }));
    Jobs::SetWorkers({});
}
BENCHMARK(JobsOverNumbers)->Arg(0)->Arg(3)->Unit(benchmark::kMicrosecond)->UseRealTime();

void FindAsset(benchmark::State& state)
{
    Assets::Init();
    for (auto _ : state)
        benchmark::DoNotOptimize(Assets::Exists("UserInterface/GUI/PopupSafeBox/SafeBox.xml"));
}
BENCHMARK(FindAsset);
}
