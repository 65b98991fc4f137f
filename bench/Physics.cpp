#include "physics/Queries.h"
#include "physics/Triggers.h"
#include "runtime/Frame.h"
#include "runtime/Scene.h"
#include <benchmark/benchmark.h>
#include <random>

using namespace Platform;

namespace
{
LayerMask On(std::string_view layer) { return {1u << *Layers::Find(layer)}; }

std::mt19937 dice(1);
float Between(float low, float high) { return std::uniform_real_distribution<float>(low, high)(dice); }

void Clear()
{
    Scene::Active().DestroyRoots();
    Frame::Run(0);
}

// 20,000 trunks, stones and walls on a map of 1024 x 1024.
void PutWalls()
{
    for (int i = 0; i < 20000; ++i)
    {
        const auto object = Object::Create("wall");
        object->SetPosition({Between(-1024, 0), 1, Between(0, 1024)});
        object->SetAngles({0, Between(0, 360), 0});
        object->Layer = *Layers::Find("Object_Collider");
        if (i % 4)
            object->Add<CapsuleCollider>()->SetHeight(6);
        else
            object->Add<BoxCollider>()->SetSize({Between(1, 12), 4, 0.4f});
    }
}

// The argument is the length of each cast.
void SphereCastsAmongWalls(benchmark::State& state)
{
    PutWalls();
    const LayerMask walls = On("Object_Collider");
    RayHit hit[1];
    size_t hits = 0;
    for (auto _ : state)
        for (int i = 0; i < 2160; ++i)
        {
            const float angle = float(i) * 0.1f;
            hits += SphereCast({-500 + i % 50, 1, 500 + i / 50}, 1, {std::cos(angle), 0, std::sin(angle)},
                               float(state.range(0)), walls, hit);
        }
    state.counters["hits"] = double(hits) / double(state.iterations());
    Clear();
}
BENCHMARK(SphereCastsAmongWalls)->Arg(1)->Arg(20)->Unit(benchmark::kMillisecond);

void RayDownToTheGround(benchmark::State& state)
{
    const auto heights = std::make_shared<std::vector<int16_t>>(131 * 131);
    for (int16_t& height : *heights)
        height = int16_t(Between(1000, 1100));
    for (int sector = 0; sector < 16; ++sector)
    {
        const auto object = Object::Create("sector");
        object->SetPosition({sector % 4 * -256, 0, sector / 4 * 256});
        object->Layer = *Layers::Find("Object_HeightMap");
        object->Add<HeightCollider>()->SetSamples({{heights, heights->data() + 132}, 129, 129, 131, {-2, 2}});
    }
    PutWalls();
    const LayerMask ground{On("Object_HeightMap").bits | On("Object_Terrain").bits};
    RayHit hit[1];
    for (auto _ : state)
        if (!RayCast({Between(-1024, 0), 260, Between(0, 1024)}, {0, -1, 0}, 255, ground, hit))
            state.SkipWithError("no ground");
    Clear();
}
BENCHMARK(RayDownToTheGround);

// The given number of actors, a unit apart, with 12 spheres for the body and 12 as a target.
void TriggersOfACrowd(benchmark::State& state)
{
    PutWalls();
    std::vector<Ref<SphereCollider>> spheres;
    const int side = int(std::sqrt(float(state.range(0))));
    for (int actor = 0; actor < state.range(0); ++actor)
        for (const char* layer : {"Entity_Body", "Entity_Defending"})
        {
            const auto object = Object::Create("points");
            object->Layer = *Layers::Find(layer);
            object->SetPosition({-500 + actor % side, 0, 500 + actor / side});
            for (int i = 0; i < 12; ++i)
            {
                spheres.push_back(object->Add<SphereCollider>());
                spheres.back()->SetTrigger(true);
                spheres.back()->SetOwner(uint32_t(actor + 1));
                spheres.back()->SetRadius(0.25f);
            }
        }
    float time = 0;
    for (auto _ : state)
    {
        state.PauseTiming();
        time += 0.05f;
        for (size_t i = 0; i < spheres.size(); ++i)
            spheres[i]->SetCentre(
                {std::sin(time + float(i)) * 0.3f, 0.15f * float(i % 12), std::cos(time * 1.3f + float(i)) * 0.3f});
        state.ResumeTiming();
        Triggers::Step();
    }
    Clear();
}
BENCHMARK(TriggersOfACrowd)->Arg(300)->Arg(1024)->Arg(2048)->Unit(benchmark::kMicrosecond);
}
