#include "animation/AnimationGraph.h"
#include "assets/Assets.h"
#include "drawing/Model.h"
#include <benchmark/benchmark.h>

using namespace Platform;

// The animation step of a frame for the given number of bodies with 42 bones, half of which blend two motions. Also
// shows the time of all cores.
static void EvaluateAnimationGraphs(benchmark::State& state)
{
    Assets::Init();
    const auto model = Assets::LoadNow<Model>("pc/warrior_m/shape_3.glb");
    const auto run = Assets::LoadNow<AnimationClip>("motions/man/run.clip"),
               attack = Assets::LoadNow<AnimationClip>("motions/man/sword-1.clip");
    if (!model || !run || !attack) return state.SkipWithError("no assets");
    std::vector<std::unique_ptr<AnimationGraph>> graphs;
    std::vector<Ref<Object>> bodies;
    for (int i = 0; i < state.range(0); ++i)
    {
        const Ref<Object> body = bodies.emplace_back(Object::Create("Body"));
        body->Add<ModelView>()->Show(model);
        AnimationGraph& graph = *graphs.emplace_back(std::make_unique<AnimationGraph>(body->Get<BoneAnimator>()));
        graph.Push(ClipSource(run));
        if (i % 2)
        {
            graph.Push(ClipSource(attack));
            graph.Weights[0] = graph.Weights[1] = 0.5f;
        }
        graph.Play();
    }
    for (auto _ : state)
        AnimationGraph::EvaluateAll();
    graphs.clear();
    for (const Ref<Object>& body : bodies)
        DestroyNow(body);
}
BENCHMARK(EvaluateAnimationGraphs)
    ->Arg(300)
    ->Arg(2000)
    ->Unit(benchmark::kMicrosecond)
    ->MeasureProcessCPUTime()
    ->UseRealTime();
