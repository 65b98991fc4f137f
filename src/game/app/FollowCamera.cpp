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
    const auto follow = [this](EnumSetting setting, void (RigShakeController::*apply)(bool)) {
        GameSetting& settings = GameSetting::Instance();
        settings.Changed<bool>(setting).Add(*this, [this, apply](bool value) { (this->*apply)(value); });
        (this->*apply)(settings.GetSettingBool(setting));
    };
    follow(EnumSetting::Camera_ScreenShake, &RigShakeController::SetAllowShake);
    follow(EnumSetting::Game_Vibration, &RigShakeController::SetAllowVibration);
    follow(EnumSetting::Camera_NoCollider, &RigShakeController::SetNoCollider);
    follow(EnumSetting::Camera_RollTarget, &RigShakeController::SetRollTarget);
}

void RigShakeController::SetNoCollider(bool value)
{
    if (Rig) Rig->AvoidsObstacles = value;
}

void RigShakeController::SetRollTarget(bool value)
{
    if (Rig)
        Rig->Binding =
            value ? FreeLook::BindingMode::SimpleFollowWithWorldUp : FreeLook::BindingMode::LockToTargetNoRoll;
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
        if (_allowVibration) Device::Impulse(_shakeAmount >= 3 ? HapticImpulse::Medium : HapticImpulse::Light);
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
    rig->X.MaxSpeed *= config.SensivityAndroidCameraXFix;
    rig->Y.MaxSpeed *= config.SensivityAndroidCameraYFix;
    rig->X.AccelTime *= config.SensivityAndroidCameraAccelXFix;
    rig->Y.AccelTime *= config.SensivityAndroidCameraAccelYFix;
}

void CameraRigHeightExtension::AfterStage(FreeLook&, FreeLook::Stage stage, FreeLook::State& state)
{
    if (stage == FreeLook::Stage::Final || !MapManager::Instantiated() || !MapManager::Instance().IsMapReady()) return;
    const glm::vec3 place = state.Corrected();
    const float ground = MapManager::Instance().GetTerrainHeight(place.x, place.z);
    if (place.y < ground) state.raw = {place.x, ground + 1, place.z};
    constexpr float Wave = 0.5f; // height of waves, and room for the near plane
    const float least = MapManager::Instance().GetWaterHeight(place.x, place.z).value_or(-1e9f) + Wave;
    state.raw.y += std::max(least - state.Corrected().y, 0.0f);
}

void CameraRigZoom::Created()
{
    const std::array<Orbit*, 3> orbits = Host()->Get<FreeLook>()->Orbits();
    std::ranges::transform(orbits, _rings.begin(), [](const Orbit* orbit) { return *orbit; });
    if (!GameSetting::Instantiated()) return;
    GameSetting& settings = GameSetting::Instance();
    settings.Changed<float>(EnumSetting::Camera_Zoom).Add(*this, [this](float zoom) { SetCameraZoom(zoom); });
    SetCameraZoom(settings.GetSettingFloat(EnumSetting::Camera_Zoom));
}

void CameraRigZoom::SetCameraZoom(float zoom)
{
    const std::array<Orbit*, 3> orbits = Host()->Get<FreeLook>()->Orbits();
    const float scale = (1 + zoom / 10) * 0.5f;
    for (size_t i = 0; i < orbits.size(); ++i)
    {
        orbits[i]->Height = _rings[i].Height * scale;
        orbits[i]->Radius = _rings[i].Radius * scale;
    }
}

void EntityFarClip::Initialize()
{
    _mainCamera = Camera::Main();
    GameSetting& settings = GameSetting::Instance();
    _listening = settings.Changed<int32_t>(EnumSetting::Game_ViewRange).Add(*this, [this](int32_t range) {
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
        GameSetting::Instance().Changed<int32_t>(EnumSetting::Game_ViewRange).Remove(_listening);
}

glm::vec3 EntityFarClip::GetPosition()
{
    if (!_mainCamera) _mainCamera = Camera::Main();
    return _mainCamera ? _mainCamera->Host()->Position() : glm::vec3(0);
}

void CameraPinchZoom::SetZoom(float current)
{
    if (const Ref<Shot> shot = Host()->Get<Shot>())
        (shot->OrthographicSize > 0 ? shot->OrthographicSize : shot->FieldOfView) = current;
    else
        Platform::Log::Write(
            LogLevel::Error,
            "Failed to find camera. Either tag your cameras MainCamera, or set one in this component.");
}

void CameraPitchYaw::RotateToScreenPosition(glm::vec2 screenPosition)
{
    const Ref<Camera> camera = Camera::Main();
    if (!camera || !Host()->Get<Shot>()) return;
    const glm::vec3 angles = ToAngles(LookRotation(camera->FromSurface(screenPosition).way));
    RotateTo({std::remainder(angles.x, 360.0f), angles.y});
}

float CameraPitchYaw::GetSensitivity()
{
    const Ref<Shot> shot = Host()->Get<Shot>();
    return shot ? shot->FieldOfView / 90 : 1;
}
}
