#pragma once
#include "effects/runtime/DrawBatches.h"
#include "effects/runtime/EffectDraws.h"
#include "effects/runtime/MeshSteps.h"
#include "effects/runtime/ParticleEntity.h"
#include "effects/runtime/Pool.h"
#include "runtime/Life.h"

namespace GameMain
{
// Plays the effects that are described by an EffectAsset. Placing, showing and hiding take effect at once; creating,
// starting, stopping and ending elements waits for the start of the next frame. Main thread only.
//
// An effect has elements, first its emitters, then its meshes. It is alive while one of them plays, and is removed when
// it has none.
class ParticleEffectManagerSystem
{
public:
    static ParticleEffectManagerSystem& GetSingleton(); // created on demand, and updated each frame

    // The effect runs at once and is visible from the next frame on. A prototype is never shown, only copied. With a
    // parent, the elements join that effect, which moves to this position; the result is none if the parent is gone. A
    // prototype with a parent throws.
    ParticleEntity CreateParticles(const Asset<EffectAsset>& eff, glm::vec3 position, glm::quat rotation,
                                   bool prototype, ParticleEffectStopAction onStop, ParticleEntity parent = {});
    // Starts with the next frame.
    ParticleEntity CreateParticles(ParticleEntity prototype, glm::vec3 position, glm::quat rotation);

    // These three return false for an effect that is gone or being destroyed.
    bool Restart(ParticleEntity parent); // from now on its elements are kept when they stop
    bool Stop(ParticleEntity parent);    // its particles vanish
    bool Destroy(ParticleEntity parent); // at most 1024 a frame
    bool IsAlive(ParticleEntity parent) const;
    void Pause(ParticleEntity parent, bool isPaused); // it is still drawn
    void Advance(ParticleEntity parent, float dt);    // at once, also while it is paused
    // Null beyond the last one; valid until the next effect is created.
    EmitterStatus* EmitterOf(ParticleEntity parent, size_t i);
    // Also when it has stopped.
    bool Has(ParticleEntity parent) const { return _effects.Has(parent.index, parent.version); }

    void TRS(ParticleEntity entity, glm::vec3 position, glm::quat rotation);
    void Translate(ParticleEntity entity, glm::vec3 position);
    void Scale(ParticleEntity parent, float scale); // scale of what is drawn; 0 hides the effect, which keeps running

    void SetIsGroundItem(ParticleEntity parent); // marks it for the two functions below
    void HideGroundItemEffects() { ScaleGroundItems(0); }
    void ShowGroundItemEffects() { ScaleGroundItems(1); }

    void ClearEffects(); // all but the prototypes, at once

    struct Emitting
    {
        EmitterStatus status{};
        const EffectAsset* source = nullptr;
        uint32_t effect = 0;
        uint32_t look = 0, batch = 0; // 0: not drawn yet
        int32_t mostParticles = 0;
        float scale = 1;
        bool isKept = false;          // stopped, until it is started again
        bool restarts = false;        // with the next frame
        uint32_t place = 0, seen = 0; // position of its particles within the batch, and how many are drawn
    };
    struct Showing
    {
        MeshStatus status{};
        const EffectAsset* source = nullptr;
        uint32_t effect = 0;
        uint32_t look = 0, batch = 0;
        float scale = 1;
        bool isKept = false, restarts = false;
    };
    struct Effect
    {
        Asset<EffectAsset> asset{};
        std::vector<Asset<EffectAsset>> joined{}; // assets that joined later
        EmitterPlace place{};
        std::vector<uint32_t> emitters{}, meshes{}, looks{}; // looks: of the emitters, then of the meshes
        bool isPrototype = false, isGroundItem = false, isDying = false, isPaused = false;
    };
    const Pool<Effect>& Effects() const { return _effects; }
    const Pool<Emitting>& Emitters() const { return _emitters; }
    const Pool<Showing>& Meshes() const { return _meshes; }

    // The last draw calls: particles of this frame, and mesh elements of the previous one.
    struct Drawn
    {
        std::vector<DrawnElement> instances{}; // it never shrinks
        std::vector<EffectDraw> draws{};
    };
    const Drawn& DrawnParticles() const { return _drawnParticles; }
    const Drawn& DrawnMeshes() const { return _drawnMeshes; }

    void Playback(); // applies the recorded changes; runs in the phase Initialization
    void Update();   // runs in the phase Presentation
    Lifetime Life;

private:
    enum class Change : uint8_t { Join, Restart, Keep, End };
    struct Command
    {
        Change change;
        bool isMesh;
        uint32_t index, version, batch;
    };
    Effect* Find(ParticleEntity entity); // null if it is gone or being destroyed
    ParticleEntity Add(const Asset<EffectAsset>& asset, glm::vec3 position, glm::quat rotation,
                       ParticleEffectStopAction onStop, ParticleEntity parent = {});
    uint32_t Join(const Emitting& emitter, int32_t bound);
    uint32_t Join(const Showing& mesh);
    template<class Element> void Record(Change change, const Pool<Element>& pool, uint32_t index, uint32_t batch = 0);
    void Play(const Command& command);
    void RemoveElement(bool isMesh, uint32_t index);
    void RemoveEffect(uint32_t index);
    void ScaleGroundItems(float scale);
    static EmitterSteps StepsOf(float dt);
    void RunEmitters(const EffectView& view);
    void PackEmitters(float dt);
    void RunMeshes(const EffectView& view);
    void PackMeshes();
    void Draw() const;
    template<class Element> void RecordEnded(const Pool<Element>& pool);

    Pool<Effect> _effects;
    Pool<Emitting> _emitters;
    Pool<Showing> _meshes;
    DrawBatches _emitterBatches, _meshBatches;
    std::vector<Command> _commands, _playing;
    std::vector<ParticleEntity> _destroying, _ending; // asked for in this frame; to end with the next one
    std::vector<uint32_t> _running;                   // emitters that run in this frame, by age
    struct Prepared                                   // a mesh element
    {
        uint32_t batch, look;
        int32_t frame;
        uint32_t order;
        DrawnElement instance;
    };
    std::vector<Prepared> _prepared; // for the next frame
    Drawn _drawnParticles, _drawnMeshes;
};
}
