#pragma once
#include "effects/runtime/DrawBatches.h"
#include "effects/runtime/EffectDraws.h"
#include "effects/runtime/MeshSteps.h"
#include "effects/runtime/ParticleEntity.h"
#include "effects/runtime/Pool.h"
#include "runtime/Life.h"

namespace GameMain
{
// Plays the effects that are described by an EffectAsset. Main thread only.
//
// An effect has elements: its emitters and its meshes. It is alive while one of them plays, and is removed when it has
// none. Moving, showing and hiding take effect at once. Elements start, stop and end at the beginning of the next
// frame.
class ParticleEffectManagerSystem
{
public:
    static ParticleEffectManagerSystem& GetSingleton(); // created on demand, and updated each frame

    // The effect runs at once and is visible from the next frame on. A prototype is never shown, only copied.
    // With a `parent`, the elements become part of that effect, which moves to this position. Returns the parent then,
    // or none if it has been destroyed. Throws for a prototype with a parent.
    ParticleEntity CreateParticles(const Asset<EffectAsset>& eff, glm::vec3 position, glm::quat rotation,
                                   bool prototype, ParticleEffectStopAction onStop, ParticleEntity parent = {});
    ParticleEntity CreateParticles(const Asset<EffectAsset>& eff, glm::vec3 position, glm::quat rotation,
                                   ParticleEffectStopAction onStop)
    {
        constexpr bool IsPrototype = false;
        return CreateParticles(eff, position, rotation, IsPrototype, onStop);
    }
    // Copies a prototype. The copy starts with the next frame.
    ParticleEntity CreateParticles(ParticleEntity prototype, glm::vec3 position, glm::quat rotation);

    // These three return false for an effect that was destroyed.
    bool Restart(ParticleEntity parent); // from now on its elements are kept when they stop
    bool Stop(ParticleEntity parent);    // its particles vanish
    bool Destroy(ParticleEntity parent); // also false after 1024 effects in a frame; try again in the next one
    bool IsAlive(ParticleEntity parent) const;
    void Pause(ParticleEntity parent, bool isPaused); // it is still drawn
    void Advance(ParticleEntity parent, float dt);    // at once, also while it is paused
    // Null beyond the last one; valid until the emitter is removed.
    EmitterStatus* GetEmitter(ParticleEntity parent, size_t i);
    // Whether the effect exists, even if it has stopped.
    bool Has(ParticleEntity parent) const { return _effects.Has(parent.index, parent.version); }

    void TRS(ParticleEntity entity, glm::vec3 position, glm::quat rotation);
    void Translate(ParticleEntity entity, glm::vec3 position);
    void Scale(ParticleEntity parent, float scale); // of what is drawn; 0 hides the effect, which keeps running

    void SetIsGroundItem(ParticleEntity parent); // marks an effect of loot for the two functions below
    void HideGroundItemEffects() { ScaleGroundItems(0); }
    void ShowGroundItemEffects() { ScaleGroundItems(1); }

    void ClearEffects(); // all but the prototypes, at once

    struct RunningEmitter
    {
        EmitterStatus status{};
        const EffectAsset* source = nullptr;
        uint32_t effect = 0;           // index in Effects()
        uint32_t style = 0, batch = 0; // see DrawBatches; batch 0 = not drawn yet
        int32_t maxParticles = 0;      // for which its batch keeps room; EmitterData limits the emission
        float scale = 1;
        bool isStopped = false;                    // until it is started again
        bool isRestarting = false;                 // with the next frame
        uint32_t firstInBatch = 0, drawnCount = 0; // the particles that are drawn in this frame
    };
    struct RunningMesh
    {
        MeshStatus status{};
        const EffectAsset* source = nullptr;
        uint32_t effect = 0;
        uint32_t style = 0, batch = 0;
        float scale = 1;
        bool isStopped = false, isRestarting = false;
    };
    struct Effect
    {
        Asset<EffectAsset> asset{};
        std::vector<Asset<EffectAsset>> joinedAssets{}; // of elements that were added with this effect as their parent
        EmitterTransform transform{};
        std::vector<uint32_t> emitters{}, meshes{}; // indices in Emitters() and Meshes()
        std::vector<uint32_t> styles{};             // of a prototype's emitters, then of its meshes
        bool isPrototype = false, isGroundItem = false, isDying = false, isPaused = false;
    };
    const Pool<Effect>& Effects() const { return _effects; }
    const Pool<RunningEmitter>& Emitters() const { return _emitters; }
    const Pool<RunningMesh>& Meshes() const { return _meshes; }

    // The last draw calls: particles of this frame, and mesh elements of the previous one.
    struct Drawn
    {
        std::vector<DrawnElement> instances{}; // may be longer than needed
        std::vector<EffectDraw> draws{};
    };
    const Drawn& DrawnParticles() const { return _drawnParticles; }
    const Drawn& DrawnMeshes() const { return _drawnMeshes; }

    void Playback(); // applies the recorded changes; runs in the phase Initialization
    void Update();   // runs in the phase Presentation
    Lifetime Life;

private:
    // The look of very large effects depends on these numbers. Elements join a batch only while it has the reserve
    // left.
    static constexpr int ParticleBatchSize = 512, MeshBatchSize = 1024, BatchReserve = 20;

    enum class Change : uint8_t { Join, Restart, Stop, Remove };
    struct Command // a change of an element with the next frame
    {
        Change change;
        bool isMesh;
        uint32_t index, version;
        uint32_t batch; // that it joins
    };
    Effect* Find(ParticleEntity entity); // null if it is gone or being destroyed
    ParticleEntity Add(const Asset<EffectAsset>& asset, glm::vec3 position, glm::quat rotation,
                       ParticleEffectStopAction onStop, ParticleEntity parent = {});
    uint32_t JoinBatch(const RunningEmitter& emitter, int32_t maxParticles);
    uint32_t JoinBatch(const RunningMesh& mesh);
    template<class Element> void Record(Change change, const Pool<Element>& pool, uint32_t index, uint32_t batch = 0);
    void Apply(const Command& command);
    void RemoveElement(bool isMesh, uint32_t index);
    void RemoveEffect(uint32_t index);
    void ScaleGroundItems(float scale);
    static EmitterSteps MakeSteps(float dt);
    void RunEmitters(const EffectView& view);
    void PackEmitters(float dt);
    void RunMeshes(const EffectView& view);
    void PackMeshes();
    void Draw() const;
    template<class Element> void RecordEndedElements(const Pool<Element>& pool);

    Pool<Effect> _effects;
    Pool<RunningEmitter> _emitters;
    Pool<RunningMesh> _meshes;
    DrawBatches _emitterBatches, _meshBatches;
    std::vector<Command> _commands;         // for the next frame
    std::vector<Command> _appliedCommands;  // empty outside of Playback(); kept for its memory
    std::vector<ParticleEntity> _destroyed; // in this frame, by Destroy()
    std::vector<ParticleEntity> _ending;    // removed with the next frame
    std::vector<uint32_t> _running;         // emitters that run in this frame, the oldest first
    struct PreparedMesh
    {
        uint32_t batch, style;
        int32_t frame;
        uint32_t order; // of creation
        DrawnElement instance;
    };
    std::vector<PreparedMesh> _preparedMeshes; // drawn in the next frame
    Drawn _drawnParticles, _drawnMeshes;
};
}
