#include "app/FollowCamera.h"
#include "actors/Actor.h"
#include "app/GameSetting.h"
#include "machine/Device.h"
#include "runtime/Clock.h"
#include "runtime/Numbers.h"
#include "webapi/RemoteConfig.h"
#include "world/MapManager.h"

namespace GameMain
{
void RigShakeController::Created()
{
    CameraShakeController::Created();
    if (!GameSetting::Instantiated()) return;
    const auto applyNowAndOnChange = [this](EnumSetting setting, void (RigShakeController::*apply)(bool)) {
        GameSetting& settings = GameSetting::Instance();
        settings.Changed<bool>(setting).Add(*this, [this, apply](bool value) { (this->*apply)(value); });
        (this->*apply)(settings.GetSettingBool(setting));
    };
    applyNowAndOnChange(EnumSetting::Camera_ScreenShake, &RigShakeController::SetAllowShake);
    applyNowAndOnChange(EnumSetting::Game_Vibration, &RigShakeController::SetAllowVibration);
    applyNowAndOnChange(EnumSetting::Camera_NoCollider, &RigShakeController::SetNoCollider);
    applyNowAndOnChange(EnumSetting::Camera_RollTarget, &RigShakeController::SetRollTarget);
}

void RigShakeController::SetNoCollider(bool value)
{
    if (Rig) Rig->AvoidsObstacles = value; // the setting means that nothing hides the character
}

void RigShakeController::SetRollTarget(bool value)
{
    using enum FreeLook::BindingMode;
    if (Rig) Rig->Binding = value ? SimpleFollowWithWorldUp : LockToTargetNoRoll;
}

void RigShakeController::SetNoise(float gain)
{
    if (!Rig) return;
    for (Orbit* orbit : Rig->Orbits())
        orbit->Amplitude = orbit->Frequency = gain;
}

void RigShakeController::DoShake(float amount, float seconds, bool)
{
    if (_isShaking) return;
    _shakeEndTime = Clock::Time() + double(seconds);
    _shakeAmount = amount;
    if (_allowShake) SetNoise(amount);
    _isShaking = true; // also if only the phone shakes
}

void RigShakeController::ShakeEnd()
{
    _shakeEndTime = 0;
    _isShaking = true; // LateUpdate() stops the noise and clears it
}

void RigShakeController::LateUpdate(float)
{
    if (!_isShaking) return;
    if (Clock::Time() < _shakeEndTime)
    {
        constexpr float StrongShake = 3; // a warp shakes by 1.5, a motion event by its power / 200
        if (_allowVibration)
            Device::Impulse(_shakeAmount >= StrongShake ? HapticImpulse::Medium : HapticImpulse::Light);
        return;
    }
    SetNoise(0);
    _isShaking = false;
}

void CameraRigHeightExtension::Created()
{
    const Ref<FreeLook> rig = Host()->Get<FreeLook>();
    if (!rig || !API::RemoteConfig::Instantiated()) return;
    const API::RemoteGameConfig& config = API::RemoteConfig::Instance().GetCurrentServer();
    // The values for Android apply on all devices.
    rig->X.MaxSpeed *= config.SensivityAndroidCameraXFix;
    rig->Y.MaxSpeed *= config.SensivityAndroidCameraYFix;
    rig->X.AccelTime *= config.SensivityAndroidCameraAccelXFix;
    rig->Y.AccelTime *= config.SensivityAndroidCameraAccelYFix;
}

void CameraRigHeightExtension::AfterStage(FreeLook&, FreeLook::Stage stage, FreeLook::State& state)
{
    if (stage == FreeLook::Stage::Final || !MapManager::Instantiated() || !MapManager::Instance().IsMapReady()) return;
    constexpr float HeightAboveGround = 1;
    constexpr float HeightAboveWater = 0.5f; // for waves and the near plane
    const MapManager& map = MapManager::Instance();
    const glm::vec3 position = state.Corrected();
    const float ground = map.GetTerrainHeight(position.x, position.z);
    // Only a rig that doesn't avoid obstacles gets below the ground.
    if (position.y < ground) state.raw = {position.x, ground + HeightAboveGround, position.z};
    const std::optional<float> water = map.GetWaterHeight(position.x, position.z);
    if (water) state.raw.y += std::max(*water + HeightAboveWater - state.Corrected().y, 0.0f);
}

void CameraRigZoom::Created()
{
    const std::array<Orbit*, 3> orbits = Host()->Get<FreeLook>()->Orbits();
    std::ranges::transform(orbits, _templateOrbits.begin(), [](const Orbit* orbit) { return *orbit; });
    if (!GameSetting::Instantiated()) return;
    GameSetting& settings = GameSetting::Instance();
    settings.Changed<float>(EnumSetting::Camera_Zoom).Add(*this, [this](float zoom) { SetCameraZoom(zoom); });
    SetCameraZoom(settings.GetSettingFloat(EnumSetting::Camera_Zoom));
}

void CameraRigZoom::SetCameraZoom(float zoom)
{
    const std::array<Orbit*, 3> orbits = Host()->Get<FreeLook>()->Orbits();
    const float scale = (1 + zoom / 10) * 0.5f; // a zoom of 10 keeps the sizes of the template
    for (size_t i = 0; i < orbits.size(); ++i)
    {
        orbits[i]->Height = _templateOrbits[i].Height * scale;
        orbits[i]->Radius = _templateOrbits[i].Radius * scale;
    }
}

void EntityFarClip::Initialize()
{
    _mainCamera = Camera::Main();
    GameSetting& settings = GameSetting::Instance();
    _viewRangeListener = settings.Changed<int32_t>(EnumSetting::Game_ViewRange).Add(*this, [this](int32_t range) {
        OnViewRangeChanged(range);
    });
    OnViewRangeChanged(settings.GetSettingInt(EnumSetting::Game_ViewRange));
}

void EntityFarClip::OnViewRangeChanged(int32_t viewRange)
{
    _viewRange = Truncate<int32_t>(Actor::GetEntityCullRange(float(viewRange)));
}

void EntityFarClip::Destroy()
{
    if (GameSetting::Instantiated())
        GameSetting::Instance().Changed<int32_t>(EnumSetting::Game_ViewRange).Remove(_viewRangeListener);
}

glm::vec3 EntityFarClip::GetPosition()
{
    if (!_mainCamera) _mainCamera = Camera::Main();
    return _mainCamera ? _mainCamera->Host()->Position() : glm::vec3(0);
}

void CameraPinchZoom::SetZoom(float current)
{
    const Ref<Shot> shot = Host()->Get<Shot>();
    if (!shot) // the message means a Shot on the same object: cameras have no tags, and this component no such field
        Platform::Log::Write(
            LogLevel::Error,
            "Failed to find camera. Either tag your cameras MainCamera, or set one in this component.");
    else if (shot->OrthographicSize > 0)
        shot->OrthographicSize = current;
    else
        shot->FieldOfView = current;
}

void CameraPitchYaw::RotateToScreenPosition(glm::vec2 screenPosition)
{
    const Ref<Camera> camera = Camera::Main();
    if (!camera || !Host()->Get<Shot>()) return;
    const glm::vec3 angles = ToAngles(LookRotation(camera->FromSurface(screenPosition).direction));
    RotateTo({std::remainder(angles.x, 360.0f), angles.y});
}

float CameraPitchYaw::GetSensitivity()
{
    const Ref<Shot> shot = Host()->Get<Shot>();
    return shot ? shot->FieldOfView / 90 : 1;
}
}
