#include "physics/Queries.h"
#include "physics/Triggers.h"
#include "runtime/Frame.h"
#include "runtime/Scene.h"
#include <benchmark/benchmark.h>
#include <random>

using namespace Platform;

namespace
{
LayerMask MaskOf(std::string_view layer) { return {1u << *Layers::Find(layer)}; }

std::mt19937 random(1);
float Between(float low, float high) { return std::uniform_real_distribution<float>(low, high)(random); }

void Clear()
{
    Scene::Active().DestroyRoots();
    Frame::Run(0);
}

// 20,000 trunks, stones and walls on a map of 1024 x 1024.
void AddObstacles()
{
    for (int i = 0; i < 20000; ++i)
    {
        const auto object = Object::Create("obstacle");
        object->SetPosition({Between(-1024, 0), 1, Between(0, 1024)});
        object->SetAngles({0, Between(0, 360), 0});
        object->Layer = *Layers::Find("Object_Collider");
        if (i % 4) // trunks are the most frequent
            object->Add<CapsuleCollider>()->SetHeight(6);
        else
            object->Add<BoxCollider>()->SetSize({Between(1, 12), 4, 0.4f});
    }
}

// 2,160 casts in all directions; the argument is their length.
void SphereCastsAmongObstacles(benchmark::State& state)
{
    AddObstacles();
    const LayerMask obstacles = MaskOf("Object_Collider");
    RayHit hit[1];
    size_t hits = 0;
    for (auto _ : state)
        for (int i = 0; i < 2160; ++i)
        {
            const float angle = float(i) * 0.1f, radius = 1;
            const glm::vec3 centre(-500 + i % 50, 1, 500 + i / 50), direction(std::cos(angle), 0, std::sin(angle));
            hits += SphereCast(centre, radius, direction, float(state.range(0)), obstacles, hit);
        }
    state.counters["hits"] = double(hits) / double(state.iterations());
    Clear();
}
BENCHMARK(SphereCastsAmongObstacles)->Arg(1)->Arg(20)->Unit(benchmark::kMillisecond);

void RayDownToGround(benchmark::State& state)
{
    // As in the game's sectors: 129 x 129 samples, with one more row and column at each side.
    constexpr int Samples = 129, Stride = Samples + 2;
    const auto heights = std::make_shared<std::vector<int16_t>>(Stride * Stride);
    for (int16_t& height : *heights)
        height = int16_t(Between(1000, 1100));
    for (int sector = 0; sector < 16; ++sector)
    {
        const auto object = Object::Create("sector");
        object->SetPosition({sector % 4 * -256, 0, sector / 4 * 256});
        object->Layer = *Layers::Find("Object_HeightMap");
        object->Add<HeightCollider>()->SetSamples({.first = {heights, heights->data() + Stride + 1},
                                                   .columns = Samples,
                                                   .rows = Samples,
                                                   .stride = Stride,
                                                   .spacing = {-2, 2}});
    }
    AddObstacles();
    const LayerMask ground{MaskOf("Object_HeightMap").bits | MaskOf("Object_Terrain").bits};
    RayHit hit[1];
    for (auto _ : state)
        if (!RayCast({Between(-1024, 0), 260, Between(0, 1024)}, {0, -1, 0}, 255, ground, hit))
            state.SkipWithError("no ground");
    Clear();
}
BENCHMARK(RayDownToGround);

// Moves all spheres of the given number of actors, which stand a unit apart. Each has 12 for the body and 12 as a
// target.
void TriggersOfCrowd(benchmark::State& state)
{
    AddObstacles();
    std::vector<Ref<SphereCollider>> spheres;
    const int actorsPerRow = int(std::sqrt(float(state.range(0))));
    for (int actor = 0; actor < state.range(0); ++actor)
        for (const char* layer : {"Entity_Body", "Entity_Defending"})
        {
            const auto object = Object::Create("points");
            object->Layer = *Layers::Find(layer);
            object->SetPosition({-500 + actor % actorsPerRow, 0, 500 + actor / actorsPerRow});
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
BENCHMARK(TriggersOfCrowd)->Arg(300)->Arg(1024)->Arg(2048)->Unit(benchmark::kMicrosecond);
}
