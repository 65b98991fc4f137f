#include "drawing/Camera.h"
#include "effects/FlyingInstance.h"
#include "effects/runtime/ParticleEffectManagerSystem.h"
#include "runtime/Clock.h"
#include "runtime/Frame.h"
#include "runtime/Scene.h"
#include <benchmark/benchmark.h>

using namespace GameMain;

namespace
{
// Emitters that hold so many particles: scale and colour with curves of 4 keys, gravity and air.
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

// A frame of the whole runtime, from births to the draw list. Arguments: effects, emitters in each, particles in each of those.
void FrameOfEffects(benchmark::State& state)
{
    Object::Create("Camera")->Add<Camera>();
    ParticleEffectManagerSystem all;
    const auto asset = Sparks(int(state.range(1)), int32_t(state.range(2)));
    for (int i = 0; i < state.range(0); ++i) all.CreateParticles(asset, {i % 7 - 3, 0, 30}, {1, 0, 0, 0}, false, ParticleEffectStopAction::Keep);
    const auto frame = [&] {
        all.Playback();
        all.Update();
    };
    for (int i = 0; i < 90; ++i) Frame::Run(1 / 60.0), frame();
    for (auto _ : state) frame();
    size_t drawn = 0;
    for (const EffectDraw& draw : all.DrawnParticles().draws) drawn += draw.count;
    state.counters["particles"] = double(drawn);
    state.counters["draws"] = double(all.DrawnParticles().draws.size());
    Scene::Persistent().DestroyRoots();
}
BENCHMARK(FrameOfEffects)->Args({2000, 1, 50})->Args({60, 1, 50})->Unit(benchmark::kMicrosecond)->UseRealTime();

void CopiesOf1000Effects(benchmark::State& state)
{
    ParticleEffectManagerSystem all;
    const auto prototype = all.CreateParticles(Sparks(3, 20), {}, {1, 0, 0, 0}, true, ParticleEffectStopAction::Keep);
    for (auto _ : state)
    {
        for (int i = 0; i < 1000; ++i) all.CreateParticles(prototype, {}, {1, 0, 0, 0});
        state.PauseTiming();
        all.Playback();
        all.ClearEffects();
        state.ResumeTiming();
    }
}
BENCHMARK(CopiesOf1000Effects)->Unit(benchmark::kMicrosecond);

void FixedStepOf1000Flights(benchmark::State& state)
{
    FlyEffect fly;
    fly.initialVelocity = 0.01f;
    fly.range = 1e5f;
    fly.homing = true;
    fly.homingMaxAngle = 0.1f;
    fly.bombRange = 0.1f;
    const auto target = std::make_shared<FlyTarget>(glm::vec3(0, 0, -100));
    std::vector<std::unique_ptr<FlyingInstance>> all;
    for (int i = 0; i < 1000; ++i) all.push_back(std::make_unique<FlyingInstance>(i, fly, glm::vec3(i, 0, 0), target, false));
    double time = Clock::Time();
    for (auto _ : state)
        for (int half = 0; half < 2; ++half, time += 0.01)
            for (const auto& flight : all) flight->OnUpdate(time, 0.01f);
}
BENCHMARK(FixedStepOf1000Flights)->Unit(benchmark::kMicrosecond);
}
