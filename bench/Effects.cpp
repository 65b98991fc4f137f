#include "HeapMeter.h"
#include "drawing/Camera.h"
#include "effects/DamageEffectManager.h"
#include "effects/EffectManager.h"
#include "effects/FlyingInstance.h"
#include "effects/runtime/ParticleEffectManagerSystem.h"
#include "runtime/Clock.h"
#include "runtime/Frame.h"
#include "runtime/Scene.h"
#include "scenes/Components.h"
#include <benchmark/benchmark.h>
#include <numeric>

using namespace GameMain;

namespace
{
// Returns an effect with typical emitters: scale and colour curves of 4 keys, gravity and air resistance.
Asset<EffectAsset> MakeSparks(int emitters, int32_t particlesPerEmitter)
{
    static const auto material = Asset<Material>::Make();
    auto effect = std::make_unique<EffectAsset>();
    for (int i = 0; i < emitters; ++i)
    {
        Emitter& emitter = effect->Emitters.emplace_back();
        emitter.material = material;
        emitter.emitterData.maxEmissionCount = emitter.emitterData.calculatedMaxEmissionCount = particlesPerEmitter;
        emitter.emitterData.isLoop = true;
        emitter.emitterData.shape = ParticleEmitterShape::Sphere;
        emitter.emitterData.emittingSize.w = 1;
        emitter.emitterData.advancedType = ParticleEmitterAdvancedType::Outer;
        emitter.rateOverTime = {{0, float(particlesPerEmitter)}};
        emitter.lifetimeOverTime = {{0, 1}};
        emitter.velocityOverTime = {{0, 2}};
        emitter.sizeOverTimeX = emitter.sizeOverTimeY = {{0, 0.1f}};
        emitter.scaleOverTimeX = emitter.scaleOverTimeY = {{0, 0}, {0.2f, 1}, {0.8f, 1}, {1, 0}};
        emitter.colorOverTime = {{0, 0xFFFFFFFF}, {0.3f, 0xFFFFD060}, {0.7f, 0xFFFF6020}, {1, 0x00802010}};
        emitter.gravityOverTime = {{0, 5}};
        emitter.airResistanceOverTime = {{0, 0.02f}};
    }
    effect->BoundingSphereRadius = 4;
    return Asset<EffectAsset>(std::move(effect));
}

// A frame of all effects, from new particles to the draw list. Arguments: effects, emitters per effect, particles per
// emitter.
void UpdateParticleEffects(benchmark::State& state)
{
    Object::Create("Camera")->Add<Camera>();
    const HeapMeter heapOfEffects;
    ParticleEffectManagerSystem manager;
    const auto asset = MakeSparks(int(state.range(1)), int32_t(state.range(2)));
    for (int i = 0; i < state.range(0); ++i)
        manager.CreateParticles(asset, {i % 7 - 3, 0, 30}, {1, 0, 0, 0}, false, ParticleEffectStopAction::Keep);
    const auto frame = [&] {
        manager.Playback();
        manager.Update();
    };
    for (int i = 0; i < 90; ++i)
    {
        Frame::Run(1 / 60.0);
        frame();
    }
    const HeapMeter heap;
    for (auto _ : state)
        frame();
    heap.ReportAllocations(state);
    state.counters["MB"] = heapOfEffects.GetGrowthInMegabytes();
    size_t drawn = 0;
    for (const EffectDraw& draw : manager.DrawnParticles().draws)
        drawn += draw.count;
    state.counters["particles"] = double(drawn);
    state.counters["draws"] = double(manager.DrawnParticles().draws.size());
    Scene::Persistent().DestroyRoots();
}
BENCHMARK(UpdateParticleEffects)->Args({2000, 1, 50})->Args({60, 1, 50})->Unit(benchmark::kMicrosecond)->UseRealTime();

// Twenty fighters with permanent effects hit each other four times a second, with damage numbers.
void FrameOfFight(benchmark::State& state)
{
    RegisterGameComponents();
    Assets::Init();
    Object::Create("Camera")->Add<Camera>();
    const Ref<EffectManager> effects = Object::Create("Effects")->Add<EffectManager>();
    const Ref<DamageEffectManager> numbers = Object::Create("Numbers")->Add<DamageEffectManager>();
    const std::string PermanentEffects[] = {"pc/warrior/effect/geom_sword_loop.mse",
                                            "effect/hit/blow_poison/poison_loop.mse"};
    const std::string HitEffects[] = {"effect/hit/blow_1/blow_1_low.mse", "effect/hit/critical.mse"};
    for (const std::string& name : HitEffects)
        effects->RegisterEffect(name, true);
    std::vector<Ref<Object>> fighters;
    for (int i = 0; i < 20; ++i)
    {
        fighters.push_back(Object::Create("Fighter"));
        fighters.back()->SetPosition({i % 5 - 2, 0, 12 + i / 5});
        for (const std::string& name : PermanentEffects)
            effects->CreateEffect(name, fighters.back()->Position(), glm::vec3(0), false);
    }
    size_t frame = 0;
    const auto step = [&] {
        // At 60 frames per second, each fighter is hit once in 15 frames. In 10 of these, two fighters are hit.
        if (++frame % 15 < 10)
            for (size_t i = frame % 10; i < fighters.size(); i += 10)
            {
                for (const std::string& name : HitEffects)
                    effects->CreateEffect(name, fighters[i]->Position(), glm::vec3(0), true);
                // No hit misses, each third one is critical, and the first fighter is the player.
                numbers->Create(fighters[i], int32_t(frame % 1000), false, i % 3 == 0, i == 0);
            }
        Frame::Run(1 / 60.0);
    };
    for (int i = 0; i < 600; ++i)
        step();
    const HeapMeter heap;
    for (auto _ : state)
        step();
    heap.ReportAllocations(state);
    const auto& drawn = ParticleEffectManagerSystem::GetSingleton().DrawnParticles().draws;
    state.counters["draws"] = double(drawn.size());
    state.counters["particles"] = double(std::accumulate(
        drawn.begin(), drawn.end(), size_t(0), [](size_t sum, const EffectDraw& draw) { return sum + draw.count; }));
    effects->Destroy();
    Scene::Persistent().DestroyRoots();
    for (Scene* scene : Scene::All())
        scene->DestroyRoots();
}
BENCHMARK(FrameOfFight)->Unit(benchmark::kMicrosecond);

void CopyEffects(benchmark::State& state) // 1,000 of them
{
    ParticleEffectManagerSystem manager;
    const auto prototype =
        manager.CreateParticles(MakeSparks(3, 20), {}, {1, 0, 0, 0}, true, ParticleEffectStopAction::Keep);
    for (auto _ : state)
    {
        for (int i = 0; i < 1000; ++i)
            manager.CreateParticles(prototype, {}, {1, 0, 0, 0});
        state.PauseTiming();
        manager.Playback();
        manager.ClearEffects();
        state.ResumeTiming();
    }
}
BENCHMARK(CopyEffects)->Unit(benchmark::kMicrosecond);

struct DistantTarget final : IFlyTargetableObject
{
    glm::vec3 OnGetFlyTargetPosition() const override { return {0, 0, -100}; }
};

void UpdateProjectiles(benchmark::State& state) // 1,000 that turn towards their target
{
    DistantTarget targetObject;
    FlyEffect fly;
    fly.initialVelocity = 0.01f;
    fly.range = 1e5f;
    fly.homing = true;
    fly.homingMaxAngle = 0.1f;
    fly.bombRange = 0.1f;
    const auto target = std::make_shared<FlyTarget>(targetObject);
    std::vector<std::unique_ptr<FlyingInstance>> projectiles;
    for (int i = 0; i < 1000; ++i)
        projectiles.push_back(std::make_unique<FlyingInstance>(i, fly, glm::vec3(i, 0, 0), target, false));
    double time = Clock::Time();
    for (auto _ : state)
        for (int i = 0; i < 2; ++i, time += 0.01) // a fixed step has two of these updates
            for (const auto& projectile : projectiles)
                projectile->OnUpdate(time, 0.01f);
}
BENCHMARK(UpdateProjectiles)->Unit(benchmark::kMicrosecond);
}
