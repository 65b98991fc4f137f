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
    void Update(float dt) override { x += v * dt; }
    float x = 0, v = 1;
    char more[64] = {};
};

struct Walker : Component
{
    Routine EachFrame()
    {
        for (;;)
            x += co_await NextFrame{};
    }
    Routine Sleeps()
    {
        for (;;)
            co_await Seconds{1e9f};
    }
    Routine Asks()
    {
        for (;;)
            co_await Until{[this] { return x < 0; }};
    }
    Routine Ends()
    {
        x += 1;
        co_return;
    }
    float x = 0;
};

void Clear()
{
    Scene::Persistent().DestroyRoots();
    Frame::Run(0);
}

// The argument is the percentage of objects that are active: all, every second one, none.
void UpdatesOf10000Components(benchmark::State& state)
{
    for (int i = 0; i < 10000; ++i)
    {
        const auto object = Object::Create("mover");
        object->Add<Mover>();
        object->SetActive(i * state.range(0) / 100 != (i + 1) * state.range(0) / 100);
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
            object->Add<Walker>();
            Destroy(object);
        }
        Frame::Run(0);
    }
    state.SetItemsProcessed(state.iterations() * 100);
}
BENCHMARK(ObjectWithTwoComponents);

void RaiseToHandlers(benchmark::State& state)
{
    const Lifetime owner;
    Signal<void(int)> signal;
    int sum = 0;
    for (int i = 0; i < state.range(0); ++i)
        signal.Add(owner, [&sum, i](int v) { sum += v + i; });
    for (auto _ : state)
    {
        signal(1);
        benchmark::DoNotOptimize(sum);
    }
}
BENCHMARK(RaiseToHandlers)->Arg(0)->Arg(4);

void Waiting10000Routines(benchmark::State& state)
{
    const auto walker = Object::Create("walker")->Add<Walker>();
    constexpr Routine (Walker::* What[])() = {&Walker::Sleeps, &Walker::Asks, &Walker::EachFrame};
    constexpr const char* Names[] = {"Seconds", "Until", "NextFrame"};
    state.SetLabel(Names[state.range(0)]);
    for (int i = 0; i < 10000; ++i)
        Start(*walker, ((*walker).*What[state.range(0)])());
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
    const auto walker = Object::Create("walker")->Add<Walker>();
    int started = 0;
    for (auto _ : state)
    {
        Start(*walker, walker->Ends());
        if (++started % 64 == 0) Routines::RemoveEnded();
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
    Jobs::SetWorkers(3);
}
BENCHMARK(JobsOverNumbers)->Arg(0)->Arg(3)->Unit(benchmark::kMicrosecond)->UseRealTime();

void LookUpOfAnAddress(benchmark::State& state)
{
    Assets::Init();
    for (auto _ : state)
        benchmark::DoNotOptimize(Assets::Exists("UserInterface/GUI/PopupSafeBox/SafeBox.xml"));
}
BENCHMARK(LookUpOfAnAddress);
}
