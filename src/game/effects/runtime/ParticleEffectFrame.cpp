#include "effects/runtime/ParticleEffectManagerSystem.h"
#include "runtime/Clock.h"
#include "runtime/Jobs.h"
#include <bit>

// The work of the particle runtime in each frame: running the elements, and drawing them.
namespace GameMain
{
namespace
{
// Runs a loop over `count` emitters, on several threads if they have many particles together.
void RunParallel(size_t count, size_t particles, auto loop)
{
    constexpr size_t MinParticles = 4000; // for fewer, distributing the work costs more than it saves
    if (particles < MinParticles)
        loop(0, count);
    else
        Jobs::Complete(Jobs::For(count, std::max<size_t>(count / 64, 1), loop));
}
}

void ParticleEffectManagerSystem::Update()
{
    const EffectView view = EffectView::OfMainCamera();
    RunEmitters(view);
    PackEmitters(Clock::Delta());
    PackMeshes();
    Draw();
    RunMeshes(view); // prepares what the next frame draws
    RecordEndedElements(_emitters);
    RecordEndedElements(_meshes);

    _emitterBatches.BeginFrame();
    _meshBatches.BeginFrame();
    _ending.insert(_ending.end(), _destroyed.begin(), _destroyed.end());
    _destroyed.clear();
    for (const uint32_t i : _effects.Order())
    {
        const Effect& effect = _effects[i];
        const bool isEmpty = effect.emitters.empty() && effect.meshes.empty();
        if (isEmpty && !effect.isPrototype) _ending.push_back({i, _effects.VersionOf(i)});
    }
}

EmitterSteps ParticleEffectManagerSystem::MakeSteps(float dt)
{
    const double now = std::chrono::duration<double>(Clock::UtcNow().time_since_epoch()).count();
    return {dt, EmitterSteps::SeedOf(now, dt, Clock::Frame())};
}

void ParticleEffectManagerSystem::RunEmitters(const EffectView& view)
{
    _running.clear();
    size_t particles = 0;
    for (const uint32_t i : _emitters.Order())
    {
        if (_emitters[i].isStopped) continue;
        _running.push_back(i);
        particles += _emitters[i].status.particles.Count();
    }
    const EmitterSteps steps = MakeSteps(Clock::Delta());
    RunParallel(_running.size(), particles, [this, steps, &view](size_t begin, size_t end) {
        for (size_t i = begin; i < end; ++i)
        {
            RunningEmitter& emitter = _emitters[_running[i]];
            const Effect& effect = _effects[emitter.effect];
            if (!effect.isPaused) steps.Run(emitter.status, effect.transform, uint32_t(i));
            const bool isVisible =
                emitter.batch && emitter.scale != 0 && view.IsVisible(*emitter.source, effect.transform);
            emitter.drawnCount = isVisible ? uint32_t(emitter.status.particles.Count()) : 0;
        }
    });
}

// Gives each emitter its range in the draw call of its batch, and fills these ranges. The oldest emitters come first;
// particles that exceed a batch aren't drawn.
void ParticleEffectManagerSystem::PackEmitters(float dt)
{
    constexpr uint32_t MaxDrawn = ParticleBatchSize - 1;
    auto& [instances, draws] = _drawnParticles;
    draws.assign(_emitterBatches.All().size(), {}); // one for each batch; the empty ones are removed below
    size_t total = 0;
    for (const uint32_t i : _running)
    {
        RunningEmitter& emitter = _emitters[i];
        EffectDraw& draw = draws[emitter.batch];
        emitter.firstInBatch = uint32_t(draw.count);
        emitter.drawnCount = std::min(emitter.drawnCount, MaxDrawn - emitter.firstInBatch);
        draw.count += emitter.drawnCount;
        total += emitter.drawnCount;
    }
    if (instances.size() < total) instances.resize(total);
    size_t first = 0;
    for (uint32_t batch = 0; batch < draws.size(); ++batch)
    {
        draws[batch].batch = batch;
        draws[batch].style = _emitterBatches.All()[batch].style;
        draws[batch].first = first;
        first += draws[batch].count;
    }
    RunParallel(_running.size(), total, [this, dt](size_t begin, size_t end) {
        for (size_t i = begin; i < end; ++i)
        {
            const RunningEmitter& emitter = _emitters[_running[i]];
            if (!emitter.drawnCount) continue;
            const size_t firstInstance = _drawnParticles.draws[emitter.batch].first + emitter.firstInBatch;
            PackParticles(emitter.status, _effects[emitter.effect].transform, emitter.scale, dt, emitter.drawnCount,
                          &_drawnParticles.instances[firstInstance]);
        }
    });
    std::erase_if(draws, [](const EffectDraw& draw) { return !draw.count; });
}

void ParticleEffectManagerSystem::RunMeshes(const EffectView& view)
{
    const float dt = Clock::Delta();
    _preparedMeshes.clear();
    for (const uint32_t i : _meshes.Order())
    {
        RunningMesh& mesh = _meshes[i];
        if (mesh.isStopped) continue;
        const Effect& effect = _effects[mesh.effect];
        if (!effect.isPaused) mesh.status.AdvanceTime(dt);
        const bool hasStarted = mesh.status.isPlaying && mesh.status.remainingDelay <= TimeEpsilon;
        if (!hasStarted || !mesh.batch || mesh.scale == 0 || !view.IsVisible(*mesh.source, effect.transform)) continue;
        _preparedMeshes.push_back({.batch = mesh.batch,
                                   .style = mesh.style,
                                   .frame = mesh.status.currentFrame,
                                   .order = uint32_t(_preparedMeshes.size()),
                                   .instance = PackMesh(mesh.status, effect.transform, mesh.scale, dt, view.toWorld)});
    }
}

// Packs the mesh elements of the last frame. Elements with the same mesh are drawn together.
void ParticleEffectManagerSystem::PackMeshes()
{
    constexpr size_t MaxDrawn = MeshBatchSize - BatchReserve;
    auto& [instances, draws] = _drawnMeshes;
    instances.clear();
    draws.clear();
    std::ranges::sort(_preparedMeshes, {},
                      [](const PreparedMesh& mesh) { return std::tuple(mesh.batch, mesh.frame, mesh.order); });
    size_t countInBatch = 0;
    for (const PreparedMesh& mesh : _preparedMeshes)
    {
        if (draws.empty() || draws.back().batch != mesh.batch) countInBatch = 0;
        ++countInBatch;
        if (countInBatch > MaxDrawn) continue;
        const bool needsNewDraw = countInBatch == 1 || draws.back().frame != mesh.frame;
        if (needsNewDraw)
            draws.push_back(
                {.batch = mesh.batch, .style = mesh.style, .frame = mesh.frame, .first = instances.size(), .count = 0});
        ++draws.back().count;
        instances.push_back(mesh.instance);
    }
}

void ParticleEffectManagerSystem::Draw() const
{
    const auto instancesOf = [](const Drawn& drawn, const EffectDraw& draw) {
        return std::span(drawn.instances).subspan(draw.first, draw.count);
    };
    for (const EffectDraw& draw : _drawnParticles.draws)
        InstancedDraw{.mesh = InstancedDraw::Quad(),
                      .material = _emitterBatches.GetStyle(draw.style).material.Share(),
                      .instances = instancesOf(_drawnParticles, draw)}
            .Draw();
    for (const EffectDraw& draw : _drawnMeshes.draws)
    {
        const ElementStyle& style = _meshBatches.GetStyle(draw.style);
        const auto frame = size_t(draw.frame);
        if (frame >= style.frames.size()) continue;
        const float visibility = frame < style.visibilities.size() ? style.visibilities[frame] : 1;
        InstancedDraw{.mesh = style.frames[frame].Share(),
                      .material = style.material.Share(),
                      .instances = instancesOf(_drawnMeshes, draw),
                      .numbers = {visibility, std::bit_cast<float>(style.colorOperation)}}
            .Draw();
    }
}

template<class Element> void ParticleEffectManagerSystem::RecordEndedElements(const Pool<Element>& pool)
{
    for (const uint32_t i : pool.Order())
    {
        const Element& element = pool[i];
        if (element.status.isPlaying || element.isStopped || element.isRestarting) continue;
        const bool isKept = element.status.stopAction == ParticleEffectStopAction::Keep;
        _commands.push_back({.change = isKept ? Change::Stop : Change::Remove,
                             .isMesh = std::is_same_v<Element, RunningMesh>,
                             .index = i,
                             .version = pool.VersionOf(i),
                             .batch = 0});
    }
}
}
