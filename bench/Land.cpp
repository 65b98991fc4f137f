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
// x and y of the camera on the map, and its angle in degrees.
constexpr glm::vec3 Views[] = {{482, 590, -17}, {484, 545, -26}, {450, 500, -42}, {690, 490, -87},
                               {170, 440, -8},  {764, 742, -20}, {530, 700, -10}, {900, 540, 60}};

bool PrepareSurface() // returns false on failure
{
    static const bool isReady = [] {
        RegisterWidgets();
        GameMain::RegisterWorldComponents();
        return Assets::Init() && Surface::Open({.width = 1280, .height = 720});
    }();
    return isReady;
}

Ref<Camera> MoveCamera(Ref<Object> eye, const Landscape& land, glm::vec3 view)
{
    eye->SetPosition(ToScene({view.x, view.y}, land.Height({view.x, view.y}) + 5));
    eye->SetAngles({6, 180 + view.z, 0});
    Ref<Camera> camera = eye->Get<Camera>();
    if (!camera) camera = eye->Add<Camera>();
    camera->Near = 0.4f;
    camera->Far = 3000;
    return camera;
}

// From the map's files to its first picture. Counters: the longest frame in milliseconds, and the map's memory in
// megabytes.
void LoadMap(benchmark::State& state)
{
    if (!PrepareSurface()) return state.SkipWithError("there is no surface");
    double longestFrame = 0, memory = 0; // milliseconds, megabytes
    for (auto _ : state)
    {
        const double before = Testing::BytesInUse();
        const Ref<Object> eye = Object::Create("Eye");
        const Task<Ref<Scene>> loading = Scenes::Load("map_a1/map_a1.scene", SceneMode::Additive);
        const auto runFrame = [&] {
            const double start = Clock::RealTime();
            Frame::Run(0.016);
            longestFrame = std::max(longestFrame, (Clock::RealTime() - start) * 1000);
        };
        while (!loading.Ended())
            runFrame();
        memory = std::max(memory, (Testing::BytesInUse() - before) / (1 << 20));
        const Asset<DrawnLand> land = Assets::LoadNow<DrawnLand>("map_a1/map_a1.land");
        MoveCamera(eye, land->land, Views[0]);
        runFrame();
        benchmark::DoNotOptimize(Surface::Pixels());
        state.PauseTiming();
        DestroyNow(eye);
        static_cast<void>(Scenes::Unload(loading.Result()));
        for (int i = 0; i < 5; ++i)
            Frame::Run(0.016);
        Assets::UnloadUnused();
        state.ResumeTiming();
    }
    state.counters["longest frame"] = longestFrame;
    state.counters["MB"] = memory;
}
BENCHMARK(LoadMap)->Unit(benchmark::kMillisecond)->Iterations(3)->UseRealTime();

// The land of the first village, with a camera.
struct LandFixture
{
    explicit LandFixture(benchmark::State& state)
    {
        if (land)
            view->Show(land);
        else
            state.SkipWithError("there is no land");
    }
    ~LandFixture()
    {
        DestroyNow(host);
        DestroyNow(eye);
    }
    Ref<Camera> MoveCamera(glm::vec3 view) const { return Platform::MoveCamera(eye, land->land, view); }

    const Asset<DrawnLand> land = PrepareSurface() ? Assets::LoadNow<DrawnLand>("map_a1/map_a1.land") : nullptr;
    const Ref<Object> host = Object::Create("Land"), eye = Object::Create("Eye");
    const Ref<LandView> view = host->Add<LandView>();
};

// A whole picture without a graphics card, in the plainest and in the default quality. At most 40 ms while all eight
// cores are free: they share the work, and the CPU time is the sum of all.
void DrawLand(benchmark::State& state)
{
    const LandFixture fixture(state);
    if (!fixture.land) return;
    fixture.MoveCamera(Views[state.range(0)]);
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

// Chooses what is visible in a frame, from positions on the roads. Triangles and draws are those of the most expensive
// view.
void UpdateLandView(benchmark::State& state)
{
    const LandFixture fixture(state);
    if (!fixture.land) return;
    size_t view = 0;
    for (auto _ : state)
    {
        fixture.MoveCamera(Views[view++ % std::size(Views)]);
        fixture.view->LateUpdate(0);
    }
    size_t maxTriangles = 0, maxDraws = 0;
    for (const glm::vec3 position : Views)
    {
        const Ref<Camera> camera = fixture.MoveCamera(position);
        fixture.view->LateUpdate(0);
        RenderQueue queue;
        queue.Collect(*camera, camera->ToClip(Surface::Size()), false);
        size_t triangles = 0;
        for (const RenderQueue::Batch& batch : queue.Batches())
            triangles += batch.mesh->Indices().size() / 3 * batch.instanceCount;
        maxTriangles = std::max(maxTriangles, triangles);
        maxDraws = std::max(maxDraws, queue.Batches().size());
    }
    state.counters["triangles"] = double(maxTriangles);
    state.counters["draws"] = double(maxDraws);
}
BENCHMARK(UpdateLandView)->Unit(benchmark::kMicrosecond);

// The same for a rider, who sees other parts of the land in each frame.
void RideThroughLand(benchmark::State& state)
{
    const LandFixture fixture(state);
    if (!fixture.land) return;
    constexpr float Step = 0.02f, Speed = 14; // seconds; units a second
    glm::vec3 position = Views[0];
    for (auto _ : state)
    {
        position.x += Speed * Step;
        const Ref<Camera> camera = fixture.MoveCamera(position);
        // the chest of the rider, in front of the camera
        OcclusionFader::Target = camera->Host()->Position() + camera->Host()->Forward() * 9.0f;
        Clock::SetTime(Clock::Time() + Step);
        fixture.view->LateUpdate(Step);
    }
    OcclusionFader::Target.reset();
}
BENCHMARK(RideThroughLand)->Unit(benchmark::kMicrosecond)->Iterations(1000);
}
}
