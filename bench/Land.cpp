#include "assets/Assets.h"
#include "assets/Scenes.h"
#include "drawing/Camera.h"
#include "drawing/OcclusionFader.h"
#include "drawing/Surface.h"
#include "land/LandView.h"
#include "runtime/Frame.h"
#include "testing/Memory.h"
#include "ui/Widgets.h"
#include "world/Components.h"
#include <benchmark/benchmark.h>

namespace Platform
{
namespace
{
constexpr glm::vec3 Views[] = {{482, 590, -17}, {484, 545, -26}, {450, 500, -42}, {690, 490, -87},
                               {170, 440, -8},  {764, 742, -20}, {530, 700, -10}, {900, 540, 60}};

bool Open()
{
    static const bool isReady = [] {
        RegisterWidgets();
        GameMain::RegisterWorldComponents();
        return Assets::Init() && Surface::Open({.width = 1280, .height = 720});
    }();
    return isReady;
}

Ref<Camera> LookFrom(Ref<Object> eye, const Landscape& land, glm::vec3 view)
{
    eye->SetPosition(ToScene({view.x, view.y}, land.Height({view.x, view.y}) + 5));
    eye->SetAngles({6, 180 + view.z, 0});
    const Ref<Camera> old = eye->Get<Camera>(), camera = old ? old : eye->Add<Camera>();
    camera->Near = 0.4f;
    camera->Far = 3000;
    return camera;
}

// From the map's files to its first picture. Counters: the longest frame in milliseconds, and the map's memory in
// megabytes.
void LoadAMap(benchmark::State& state)
{
    if (!Open()) return state.SkipWithError("there is no surface");
    double longest = 0, grown = 0;
    for (auto _ : state)
    {
        const double before = Testing::BytesInUse();
        const Ref<Object> eye = Object::Create("Eye");
        const Task<Ref<Scene>> loading = Scenes::Load("map_a1/map_a1.scene", SceneMode::Additive);
        const auto frame = [&] {
            const double start = Clock::RealTime();
            Frame::Run(0.016);
            longest = std::max(longest, (Clock::RealTime() - start) * 1000);
        };
        while (!loading.Ended())
            frame();
        grown = std::max(grown, (Testing::BytesInUse() - before) / (1 << 20));
        const Asset<DrawnLand> land = Assets::LoadNow<DrawnLand>("map_a1/map_a1.land");
        LookFrom(eye, land->land, Views[0]);
        frame();
        benchmark::DoNotOptimize(Surface::Pixels());
        state.PauseTiming();
        DestroyNow(eye);
        static_cast<void>(Scenes::Unload(loading.Result()));
        for (int i = 0; i < 5; ++i)
            Frame::Run(0.016);
        Assets::UnloadUnused();
        state.ResumeTiming();
    }
    state.counters["longest frame"] = longest;
    state.counters["MB"] = grown;
}
BENCHMARK(LoadAMap)->Unit(benchmark::kMillisecond)->Iterations(3)->UseRealTime();

// The land of the first village, with a camera.
struct Ravenmoor
{
    explicit Ravenmoor(benchmark::State& state)
    {
        if (land)
            view->Show(land);
        else
            state.SkipWithError("there is no land");
    }
    ~Ravenmoor()
    {
        DestroyNow(host);
        DestroyNow(eye);
    }
    Ref<Camera> LookFrom(glm::vec3 place) const { return Platform::LookFrom(eye, land->land, place); }

    const Asset<DrawnLand> land = Open() ? Assets::LoadNow<DrawnLand>("map_a1/map_a1.land") : nullptr;
    const Ref<Object> host = Object::Create("Land"), eye = Object::Create("Eye");
    const Ref<LandView> view = host->Add<LandView>();
};

// A whole picture without a graphics card, in the plainest and in the default quality. At most 40 ms while all eight
// cores are free: they share the work, and the CPU time is the sum of all.
void DrawLand(benchmark::State& state)
{
    const Ravenmoor shown(state);
    if (!shown.land) return;
    shown.LookFrom(Views[state.range(0)]);
    World::SmoothEdges = World::HasFinalPass = state.range(1);
    Frame::Run(0);
    Surface::Pixels(); // the first picture builds its shaders
    for (auto _ : state)
    {
        Frame::Run(0.016);
        benchmark::DoNotOptimize(Surface::Pixels());
    }
    World::SmoothEdges = World::HasFinalPass = false;
}
BENCHMARK(DrawLand)
    ->ArgsProduct({benchmark::CreateDenseRange(0, 7, 1), {0, 1}})
    ->ArgNames({"view", "fine"})
    ->Unit(benchmark::kMillisecond)
    ->MeasureProcessCPUTime()
    ->UseRealTime();

// Chooses what is visible in a frame, from positions on Ravenmoor's roads. Triangles and draws are those of the most
// expensive view.
void ChooseLand(benchmark::State& state)
{
    const Ravenmoor shown(state);
    if (!shown.land) return;
    size_t place = 0;
    for (auto _ : state)
    {
        shown.LookFrom(Views[place++ % std::size(Views)]);
        shown.view->LateUpdate(0);
    }
    size_t most = 0, draws = 0;
    for (const glm::vec3 at : Views)
    {
        const Ref<Camera> camera = shown.LookFrom(at);
        shown.view->LateUpdate(0);
        RenderQueue queue;
        queue.Collect(*camera, camera->ToClip(Surface::Size()), false);
        size_t triangles = 0;
        for (const RenderQueue::Batch& batch : queue.Batches())
            triangles += batch.mesh->Indices().size() / 3 * batch.instanceCount;
        most = std::max(most, triangles);
        draws = std::max(draws, queue.Batches().size());
    }
    state.counters["triangles"] = double(most);
    state.counters["draws"] = double(draws);
}
BENCHMARK(ChooseLand)->Unit(benchmark::kMicrosecond);

// The same for a rider, for whom the visible parts change all the time.
void RideThroughLand(benchmark::State& state)
{
    const Ravenmoor shown(state);
    if (!shown.land) return;
    constexpr float Step = 0.02f, Speed = 14; // seconds; units a second
    glm::vec3 at = Views[0];
    for (auto _ : state)
    {
        at.x += Speed * Step;
        const Ref<Camera> camera = shown.LookFrom(at);
        OcclusionFader::Target = camera->Host()->Position() + camera->Host()->Forward() * 9.0f;
        Clock::SetTime(Clock::Time() + Step);
        shown.view->LateUpdate(Step);
    }
    OcclusionFader::Target.reset();
}
BENCHMARK(RideThroughLand)->Unit(benchmark::kMicrosecond)->Iterations(1000);
}
}
