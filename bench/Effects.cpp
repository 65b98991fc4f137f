#include "Heap.h"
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
// Creates emitters with this many particles each: scale and colour curves of 4 keys, gravity and air resistance.
Asset<EffectAsset> Sparks(int emitters, int32_t particles)
{
    static const auto material = Asset<Material>::Make();
    auto made = std::make_unique<EffectAsset>();
    for (int i = 0; i < emitters; ++i)
    {
        Emitter& emitter = made->Emitters.emplace_back();
        emitter.material = material;
        emitter.emitterData.maxEmissionCount = emitter.emitterData.calculatedMaxEmissionCount = particles;
        emitter.emitterData.isLoop = true;
        emitter.emitterData.shape = ParticleEmitterShape::Sphere;
        emitter.emitterData.emittingSize.w = 1;
        emitter.emitterData.advancedType = ParticleEmitterAdvancedType::Outer;
        emitter.rateOverTime = {{0, float(particles)}};
        emitter.lifetimeOverTime = {{0, 1}};
        emitter.velocityOverTime = {{0, 2}};
        emitter.sizeOverTimeX = emitter.sizeOverTimeY = {{0, 0.1f}};
        emitter.scaleOverTimeX = emitter.scaleOverTimeY = {{0, 0}, {0.2f, 1}, {0.8f, 1}, {1, 0}};
        emitter.colorOverTime = {{0, 0xFFFFFFFF}, {0.3f, 0xFFFFD060}, {0.7f, 0xFFFF6020}, {1, 0x00802010}};
        emitter.gravityOverTime = {{0, 5}};
        emitter.airResistanceOverTime = {{0, 0.02f}};
    }
    made->BoundingSphereRadius = 4;
    return Asset<EffectAsset>(std::move(made));
}

// A frame of all effects, from new particles to the draw list. Arguments: effects, emitters per effect, particles per
// emitter.
void FrameOfEffects(benchmark::State& state)
{
    Object::Create("Camera")->Add<Camera>();
    const Heap empty;
    ParticleEffectManagerSystem all;
    const auto asset = Sparks(int(state.range(1)), int32_t(state.range(2)));
    for (int i = 0; i < state.range(0); ++i)
        all.CreateParticles(asset, {i % 7 - 3, 0, 30}, {1, 0, 0, 0}, false, ParticleEffectStopAction::Keep);
    const auto frame = [&] {
        all.Playback();
        all.Update();
    };
    for (int i = 0; i < 90; ++i)
    {
        Frame::Run(1 / 60.0);
        frame();
    }
    const Heap warm;
    for (auto _ : state)
        frame();
    warm.Tell(state);
    state.counters["MB"] = empty.Megabytes();
    size_t drawn = 0;
    for (const EffectDraw& draw : all.DrawnParticles().draws)
        drawn += draw.count;
    state.counters["particles"] = double(drawn);
    state.counters["draws"] = double(all.DrawnParticles().draws.size());
    Scene::Persistent().DestroyRoots();
}
BENCHMARK(FrameOfEffects)->Args({2000, 1, 50})->Args({60, 1, 50})->Unit(benchmark::kMicrosecond)->UseRealTime();

// Twenty fighters with permanent effects hit each other four times a second, with damage numbers.
void FrameOfAFight(benchmark::State& state)
{
    RegisterGameComponents();
    Assets::Init();
    Object::Create("Camera")->Add<Camera>();
    const Ref<EffectManager> effects = Object::Create("Effects")->Add<EffectManager>();
    const Ref<DamageEffectManager> numbers = Object::Create("Numbers")->Add<DamageEffectManager>();
    const std::string Worn[] = {"pc/warrior/effect/geom_sword_loop.mse", "effect/hit/blow_poison/poison_loop.mse"};
    const std::string Hits[] = {"effect/hit/blow_1/blow_1_low.mse", "effect/hit/critical.mse"};
    for (const std::string& name : Hits)
        effects->RegisterEffect(name, true);
    std::vector<Ref<Object>> fighters;
    for (int i = 0; i < 20; ++i)
    {
        fighters.push_back(Object::Create("Fighter"));
        fighters.back()->SetPosition({i % 5 - 2, 0, 12 + i / 5});
        for (const std::string& name : Worn)
            effects->CreateEffect(name, fighters.back()->Position(), glm::vec3(0), false);
    }
    size_t frame = 0;
    const auto step = [&] {
        if (++frame % 15 < 10)
            for (size_t i = frame % 10; i < fighters.size(); i += 10)
            {
                for (const std::string& name : Hits)
                    effects->CreateEffect(name, fighters[i]->Position(), glm::vec3(0), true);
                numbers->Create(fighters[i], int32_t(frame % 1000), false, i % 3 == 0, i == 0);
            }
        Frame::Run(1 / 60.0);
    };
    for (int i = 0; i < 600; ++i)
        step();
    const Heap warm;
    for (auto _ : state)
        step();
    warm.Tell(state);
    const auto& drawn = ParticleEffectManagerSystem::GetSingleton().DrawnParticles().draws;
    state.counters["draws"] = double(drawn.size());
    state.counters["particles"] = double(std::accumulate(
        drawn.begin(), drawn.end(), size_t(0), [](size_t sum, const EffectDraw& draw) { return sum + draw.count; }));
    effects->Destroy();
    Scene::Persistent().DestroyRoots();
    for (Scene* scene : Scene::All())
        scene->DestroyRoots();
}
BENCHMARK(FrameOfAFight)->Unit(benchmark::kMicrosecond);

void CopiesOf1000Effects(benchmark::State& state)
{
    ParticleEffectManagerSystem all;
    const auto prototype = all.CreateParticles(Sparks(3, 20), {}, {1, 0, 0, 0}, true, ParticleEffectStopAction::Keep);
    for (auto _ : state)
    {
        for (int i = 0; i < 1000; ++i)
            all.CreateParticles(prototype, {}, {1, 0, 0, 0});
        state.PauseTiming();
        all.Playback();
        all.ClearEffects();
        state.ResumeTiming();
    }
}
BENCHMARK(CopiesOf1000Effects)->Unit(benchmark::kMicrosecond);

struct Prey final : IFlyTargetableObject
{
    glm::vec3 OnGetFlyTargetPosition() const override { return {0, 0, -100}; }
};

void FixedStepOf1000Flights(benchmark::State& state) // each turns towards its target
{
    Prey prey;
    FlyEffect fly;
    fly.initialVelocity = 0.01f;
    fly.range = 1e5f;
    fly.homing = true;
    fly.homingMaxAngle = 0.1f;
    fly.bombRange = 0.1f;
    const auto target = std::make_shared<FlyTarget>(prey);
    std::vector<std::unique_ptr<FlyingInstance>> all;
    for (int i = 0; i < 1000; ++i)
        all.push_back(std::make_unique<FlyingInstance>(i, fly, glm::vec3(i, 0, 0), target, false));
    double time = Clock::Time();
    for (auto _ : state)
        for (int half = 0; half < 2; ++half, time += 0.01)
            for (const auto& flight : all)
                flight->OnUpdate(time, 0.01f);
}
BENCHMARK(FixedStepOf1000Flights)->Unit(benchmark::kMicrosecond);
}
