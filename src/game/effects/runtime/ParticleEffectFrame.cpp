#include "effects/runtime/ParticleEffectManagerSystem.h"
#include "runtime/Clock.h"
#include "runtime/Jobs.h"
#include <bit>

namespace GameMain
{
namespace
{
constexpr size_t WorthSharing = 4000; // particles; for fewer, handing out the work costs more

void Share(size_t count, size_t particles, auto run)
{
    if (particles < WorthSharing)
        run(0, count);
    else
        Jobs::Complete(Jobs::For(count, std::max<size_t>(count / 64, 1), run));
}
}

void ParticleEffectManagerSystem::Update()
{
    const EffectView view = EffectView::OfMainCamera();
    RunEmitters(view);
    PackEmitters(Clock::Delta());
    PackMeshes();
    Draw();
    RunMeshes(view);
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

EmitterSteps ParticleEffectManagerSystem::StepsOf(float dt)
{
    const double now = std::chrono::duration<double>(Clock::UtcNow().time_since_epoch()).count();
    return {dt, EmitterSteps::SeedOf(now, dt, Clock::Frame())};
}

void ParticleEffectManagerSystem::RunEmitters(const EffectView& view)
{
    _running.clear();
    size_t particles = 0;
    for (const uint32_t i : _emitters.Order())
        if (const Emitting& emitter = _emitters[i]; !emitter.isKept)
        {
            _running.push_back(i);
            particles += emitter.status.particles.Count();
        }
    const EmitterSteps steps = StepsOf(Clock::Delta());
    Share(_running.size(), particles, [this, steps, &view](size_t begin, size_t end) {
        for (size_t i = begin; i < end; ++i)
        {
            Emitting& emitter = _emitters[_running[i]];
            const Effect& effect = _effects[emitter.effect];
            if (!effect.isPaused) steps.Run(emitter.status, effect.place, uint32_t(i));
            const bool isSeen = emitter.batch && emitter.scale != 0 && view.Sees(*emitter.source, effect.place);
            emitter.seen = isSeen ? uint32_t(emitter.status.particles.Count()) : 0;
        }
    });
}

// The oldest emitters come first; what a batch can't hold isn't drawn.
void ParticleEffectManagerSystem::PackEmitters(float dt)
{
    constexpr uint32_t MostParticles = 511; // per draw call
    auto& [instances, draws] = _drawnParticles;
    draws.assign(_emitterBatches.All().size(), {});
    size_t total = 0;
    for (const uint32_t i : _running)
    {
        Emitting& emitter = _emitters[i];
        EffectDraw& draw = draws[emitter.batch];
        emitter.place = uint32_t(draw.count);
        emitter.seen = std::min(emitter.seen, MostParticles - emitter.place);
        draw.count += emitter.seen;
        total += emitter.seen;
    }
    if (instances.size() < total) instances.resize(total);
    for (size_t batch = 0, first = 0; batch < draws.size(); first += draws[batch++].count)
        draws[batch] = {uint32_t(batch), _emitterBatches.All()[batch].look, -1, first, draws[batch].count};
    Share(_running.size(), total, [this, dt](size_t begin, size_t end) {
        for (size_t i = begin; i < end; ++i)
            if (const Emitting& emitter = _emitters[_running[i]]; emitter.seen)
                PackParticles(emitter.status, _effects[emitter.effect].place, emitter.scale, dt, emitter.seen,
                              &_drawnParticles.instances[_drawnParticles.draws[emitter.batch].first + emitter.place]);
    });
    std::erase_if(draws, [](const EffectDraw& draw) { return !draw.count; });
}

void ParticleEffectManagerSystem::RunMeshes(const EffectView& view)
{
    const float dt = Clock::Delta();
    _prepared.clear();
    for (const uint32_t i : _meshes.Order())
    {
        Showing& mesh = _meshes[i];
        if (mesh.isKept) continue;
        const Effect& effect = _effects[mesh.effect];
        if (!effect.isPaused) mesh.status.Cycle(dt);
        if (!mesh.batch || mesh.scale == 0 || !mesh.status.isPlaying || mesh.status.remainingDelay > NoTime ||
            !view.Sees(*mesh.source, effect.place))
            continue;
        _prepared.push_back({mesh.batch, mesh.look, mesh.status.currentFrame, uint32_t(_prepared.size()),
                             PackMesh(mesh.status, effect.place, mesh.scale, dt, view.toWorld)});
    }
}

// Packs the mesh elements of the last frame. Elements with the same mesh are drawn together.
void ParticleEffectManagerSystem::PackMeshes()
{
    constexpr size_t MostElements = 1004; // per batch
    auto& [instances, draws] = _drawnMeshes;
    instances.clear();
    draws.clear();
    std::ranges::sort(_prepared, {}, [](const Prepared& one) { return std::tuple(one.batch, one.frame, one.order); });
    size_t inBatch = 0;
    for (const Prepared& one : _prepared)
    {
        if (draws.empty() || draws.back().batch != one.batch) inBatch = 0;
        if (++inBatch > MostElements) continue;
        if (inBatch == 1 || draws.back().frame != one.frame)
            draws.push_back({one.batch, one.look, one.frame, instances.size(), 0});
        ++draws.back().count;
        instances.push_back(one.instance);
    }
}

void ParticleEffectManagerSystem::Draw() const
{
    const auto instances = [](const Drawn& drawn, const EffectDraw& draw) {
        return std::span(drawn.instances).subspan(draw.first, draw.count);
    };
    for (const EffectDraw& draw : _drawnParticles.draws)
        InstancedDraw{.mesh = InstancedDraw::Quad(),
                      .material = _emitterBatches.LookAt(draw.look).material.Share(),
                      .instances = instances(_drawnParticles, draw)}
            .Draw();
    for (const EffectDraw& draw : _drawnMeshes.draws)
    {
        const ElementLook& look = _meshBatches.LookAt(draw.look);
        const auto frame = size_t(draw.frame);
        if (frame >= look.frames.size()) continue;
        const float visibility = frame < look.visibilities.size() ? look.visibilities[frame] : 1;
        InstancedDraw{.mesh = look.frames[frame].Share(),
                      .material = look.material.Share(),
                      .instances = instances(_drawnMeshes, draw),
                      .numbers = {visibility, std::bit_cast<float>(look.colorOperation)}}
            .Draw();
    }
}

template<class Element> void ParticleEffectManagerSystem::RecordEnded(const Pool<Element>& pool)
{
    for (const uint32_t i : pool.Order())
        if (const Element& element = pool[i]; !element.status.isPlaying && !element.isKept && !element.restarts)
            _commands.push_back(
                {element.status.stopAction == ParticleEffectStopAction::Keep ? Change::Keep : Change::End,
                 std::is_same_v<Element, Showing>, i, pool.VersionOf(i), 0});
}
}
