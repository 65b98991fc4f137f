#include "effects/runtime/ParticleEffectManagerSystem.h"
#include "runtime/Clock.h"
#include "runtime/Jobs.h"

namespace GameMain
{
void ParticleEffectManagerSystem::Update()
{
    RunEmitters();
    RunMeshes();
    RecordEnded(_emitters);
    RecordEnded(_meshes);

    _emitterBatches.BeginFrame();
    _meshBatches.BeginFrame();
    _ending.insert(_ending.end(), _destroying.begin(), _destroying.end());
    _destroying.clear();
    for (const uint32_t i : _effects.Order())
        if (const Effect& effect = _effects[i]; !effect.isPrototype && effect.emitters.empty() && effect.meshes.empty())
            _ending.push_back({i, _effects.VersionOf(i)});
}

void ParticleEffectManagerSystem::RunEmitters()
{
    _running.clear();
    size_t particles = 0;
    for (const uint32_t i : _emitters.Order())
        if (const Emitting& emitter = _emitters[i]; !emitter.isKept)
        {
            _running.push_back(i);
            particles += emitter.status.particles.Count();
        }
    const float dt = Clock::Delta();
    const double now = std::chrono::duration<double>(Clock::UtcNow().time_since_epoch()).count();
    const EmitterSteps steps{dt, EmitterSteps::SeedOf(now, dt, Clock::Frame())};
    const auto run = [this, steps](size_t begin, size_t end) {
        for (size_t i = begin; i < end; ++i)
        {
            Emitting& emitter = _emitters[_running[i]];
            steps.Run(emitter.status, _effects[emitter.effect].place, uint32_t(i));
        }
    };
    constexpr size_t WorthSharing = 4000; // particles; handing out work costs more for fewer
    if (particles < WorthSharing) run(0, _running.size());
    else Jobs::Complete(Jobs::For(_running.size(), std::max<size_t>(_running.size() / 64, 1), run));
}

void ParticleEffectManagerSystem::RunMeshes()
{
    for (const uint32_t i : _meshes.Order())
        if (!_meshes[i].isKept) _meshes[i].status.Cycle(Clock::Delta());
}

template<class Element> void ParticleEffectManagerSystem::RecordEnded(const Pool<Element>& pool)
{
    for (const uint32_t i : pool.Order())
        if (const Element& element = pool[i]; !element.status.isPlaying && !element.isKept && !element.restarts)
            _commands.push_back({element.status.stopAction == ParticleEffectStopAction::Keep ? Change::Keep : Change::End, std::is_same_v<Element, Showing>, i,
                                 pool.VersionOf(i), 0});
}
}
