// Only for particles in templates. EffectManager plays all other effects: see "Which implementation to use" in
// docs/architecture.md.
#pragma once
#include "drawing/MeshView.h"
#include "effects/Curves.h"

// Effects that are objects of templates: meshes shown one after the other, and groups of them.
namespace VuriZaz::Effect
{
ENUMERATION(EnumMeshBillboardType, int32_t, MESH_BILLBOARD_TYPE_NONE, MESH_BILLBOARD_TYPE_ALL, MESH_BILLBOARD_TYPE_Y,
            MESH_BILLBOARD_TYPE_MOVE)

struct EffectConsts
{
    static constexpr float ScaleFactor = 0.01f; // old files use hundredths of a unit
};

// An effect that a group updates.
class PlayableEffect : public Component
{
public:
    virtual void Play() = 0;
    virtual void Pause() = 0;
    virtual void Stop() = 0;
    virtual void OnUpdate() {}
    virtual void OnFixedUpdate() {}
    virtual void OnLateUpdate() {}
    static void Operations(auto&& operation)
    {
        operation("Play", &PlayableEffect::Play);
        operation("Pause", &PlayableEffect::Pause);
        operation("Stop", &PlayableEffect::Stop);
    }
};

// Plays its effects from the start: <ParticleEffect><Effect>Flame</Effect></ParticleEffect>
class ParticleEffect final : public PlayableEffect
{
public:
    void Started() override { Play(); }
    void Update(float) override { OnUpdate(); }
    void FixedUpdate() override { OnFixedUpdate(); }
    void LateUpdate(float) override { OnLateUpdate(); }

    void Play() override { ForEachEffect(&PlayableEffect::Play); }
    void Pause() override { ForEachEffect(&PlayableEffect::Pause); }
    void Stop() override { ForEachEffect(&PlayableEffect::Stop); }
    void OnUpdate() override { ForEachEffect(&PlayableEffect::OnUpdate); }
    void OnFixedUpdate() override { ForEachEffect(&PlayableEffect::OnFixedUpdate); }
    void OnLateUpdate() override { ForEachEffect(&PlayableEffect::OnLateUpdate); }
    static void Fields(auto& self, auto&& field) { field("Effect", self._playableEffects); }

private:
    void ForEachEffect(void (PlayableEffect::*call)())
    {
        for (const Ref<PlayableEffect>& effect : _playableEffects)
            if (effect) ((*effect).*call)();
    }
    std::vector<Ref<PlayableEffect>> _playableEffects;
};

struct MeshEffectModelFrame
{
    uint8_t ChangedFrame = 0; // for tools
    float Visibility = 1;     // multiplied with its alpha
    Asset<Mesh> FrameMesh;
    static void Fields(auto& self, auto&& field)
    {
        field("ChangedFrame", self.ChangedFrame);
        field("Visibility", self.Visibility);
        field("Mesh", self.FrameMesh);
    }
};

// Shows its frames on the MeshView of its object, in fixed steps. Stop() hides the view; after Pause(), Play()
// continues, even if Stop() was called in between.
class MeshEffectModel final : public Component
{
public:
    void Created() override;

    void Play(float frameDelay);
    void Pause(bool stopRendering);
    void Stop();
    bool IsPlaying() const { return _active; }
    int32_t GetCurrentFrame() const { return _currentFrame; }
    Asset<Mesh> GetMeshByFrame(int32_t frame) const;    // null if there is no such frame
    int32_t GetLoopCount() const { return _loopCount; } // decreases while it plays; 1 when it has ended
    float GetTimeEventAlpha() const;                    // opacity at its current time
    glm::vec3 GetPosition() const;                      // position at its current time
    void OnFixedUpdate();
    void OnUpdate();

    static void Fields(auto& self, auto&& field)
    {
        field("Frame", self._frames);
        field("Loop", self._loop);
        field("LoopCount", self._loopCount);
        field("StartTime", self._startTime);
        field("Alpha", self._alphaCurve);
        field("Colour", self._colorFactor);
        field("BillboardType", self._billboardType);
        field("Position", self._timeEventPosition);
        field("Source", self._blendingTypeSrc);
        field("Behind", self._blendingTypeDst);
    }

private:
    void UpdateFrame();
    bool NextFrame(); // false = that was the last loop

    std::vector<MeshEffectModelFrame> _frames;
    bool _loop = false;
    int32_t _loopCount = 0; // below 1 = endless
    float _startTime = 0;
    GameMain::Curve _alphaCurve;
    Colour _colorFactor;
    EnumMeshBillboardType _billboardType = EnumMeshBillboardType::MESH_BILLBOARD_TYPE_NONE;
    GameMain::PositionCurve _timeEventPosition;
    BlendFactor _blendingTypeSrc = BlendFactor::SrcAlpha, _blendingTypeDst = BlendFactor::OneMinusSrcAlpha;

    Ref<MeshView> _renderer;
    Asset<Material> _material; // its own copy
    bool _active = false, _paused = false;
    float _remainingDelay = 0; // seconds until it starts
    float _localTime = 0;      // seconds since it has started
    float _frameTime = 0;      // remaining seconds of the current frame
    float _frameDelay = 0;     // seconds that each frame is shown
    int32_t _currentFrame = 0;
};

class MeshEffect final : public PlayableEffect
{
public:
    const std::vector<Ref<MeshEffectModel>>& GetModels() const { return _models; }
    void Play() override;
    void Pause() override;
    void Stop() override;
    void OnUpdate() override;
    void OnFixedUpdate() override;
    static void Fields(auto& self, auto&& field)
    {
        field("Model", self._models);
        field("FrameDelay", self._frameDelay);
    }

private:
    std::vector<Ref<MeshEffectModel>> _models;
    float _frameDelay = 0.1f;
};

// Lends copies of materials to renderers that change them, at most 50 of each. Further renderers share the original.
class MaterialPool
{
public:
    static Asset<Material> Get(const Asset<Material>& source);
    static void Return(const Asset<Material>& material); // resets it to its source
    static void ClearPools();
    // `totalAvailable` is the number of copies that aren't lent.
    static void GetPoolStats(int32_t& totalPools, int32_t& totalMaterials, int32_t& totalAvailable);
};
}
