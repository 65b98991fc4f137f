#pragma once
#include "drawing/FreeLook.h"
#include "effects/runtime/CullingHelpers.h"
#include "ui/Gestures.h"
#include "world/CameraShakeController.h"

// The game's extensions of the camera rig that follows the player: see GamePlay/Camera/FollowRig.xml.
namespace GameMain
{
// Belongs to the main camera. Shakes the camera rig and the phone, and applies the player's settings to the rig.
class RigShakeController final : public CameraShakeController
{
public:
    Ref<FreeLook> Rig;

    void Created() override;
    void LateUpdate(float dt) override;
    void DoShake(float amount, float seconds, bool isBlurred) override; // ignored during another shake
    void ShakeEnd() override;                                           // takes effect in the next LateUpdate()

    void SetAllowShake(bool allow) { _allowShake = allow; }
    void SetAllowVibration(bool allow) { _allowVibration = allow; }
    void SetNoCollider(bool value); // true = no obstacle may hide the character: the camera stays in front of it
    // True = the character only pulls the camera along, false = the camera also turns when the character turns.
    void SetRollTarget(bool value);
    static void Fields(auto& self, auto&& field) { field("Rig", self.Rig); }

private:
    void SetNoise(float gain);

    double _shakeEndTime = 0;
    float _shakeAmount = 0.1f;
    bool _isShaking = false, _allowShake = true, _allowVibration = true;
};

// Keeps the rig above land and water, and sets its turning speed from the server's configuration.
class CameraRigHeightExtension final : public Component, public FreeLook::Extension
{
public:
    void Created() override;
    void AfterStage(FreeLook& rig, FreeLook::Stage stage, FreeLook::State& state) override;
};

// Sets the rig's distance by the player's zoom setting.
class CameraRigZoom final : public Component
{
public:
    void Created() override;
    void SetCameraZoom(float zoom); // 10 = the distances of the template, 20 = one and a half times them

private:
    std::array<Orbit, 3> _templateOrbits; // the rings around the character before any zoom
};

// Limits the view distance of effects to that of characters.
class EntityFarClip final : public IFarClip
{
public:
    float GetFarClip() override { return float(_viewRange); }
    glm::vec3 GetPosition() override;
    void Initialize() override;
    void Destroy() override;

private:
    void OnViewRangeChanged(int32_t viewRange);
    Ref<Camera> _mainCamera;
    int32_t _viewRange = 0;
    Token _viewRangeListener{};

public:
    Lifetime Life; // ends the subscription with this object
};

// Zooms a shot with two fingers, instead of a camera.
class CameraPinchZoom final : public PinchZoom
{
public:
    void SetZoom(float current) override;
};

// Turns a shot with one finger. The narrower its field of view, the slower it turns.
class CameraPitchYaw final : public PitchYaw
{
public:
    void RotateToScreenPosition(glm::vec2 screenPosition);
    float GetSensitivity() override;
};
}
