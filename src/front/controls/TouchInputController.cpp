#include "controls/TouchInputController.h"
#include "app/GameSetting.h"
#include "app/TouchInfo.h"
#include "controls/WorldTouch.h"
#include "drawing/FreeLook.h"
#include "entities/CharacterManager.h"
#include "model/GamePlayer.h"
#include "model/events/TargetEvents.h"
#include "runtime/Clock.h"
#include "runtime/Scene.h"
#include "ui/Input.h"
#include "ui/InputAction.h"
#include "ui/Rectangle.h"
#include "ui/slots/MouseController.h"
#include "webapi/RemoteConfig.h"

namespace GameMain
{
void RotateAroundAxis::Update(float dt)
{
    constexpr float Degrees = 30; // a second, at a speed of 1
    Rectangle& place = Rectangle::GetOrAdd(*Host());
    place.SetRotation(place.Rotation() - Degrees * Speed * dt);
}

// ---- settings

void TouchInputController::Created()
{
    ListenToSettings();
    _touchPad->Tapped.Add(*this, [this](glm::vec2 position) {
        _touchPadPosition = position; // a quick tap may begin and end between two frames
        if (MouseController::Instance().IsHeldBy(MouseController::AnyFinger))
            PanelClickableArea::Drop(); // the pad covers the drop area
        else
            OnSelected(_touchPadPosition);
    });
    _touchJoystick->TouchStarted.Add(*this, [this] {
        _rotateAroundAxis->Speed = RotateAroundAxis::Fast;
        SetMovement(true);
    });
    _touchJoystick->TouchEnded.Add(*this, [this] {
        _rotateAroundAxis->Speed = RotateAroundAxis::Slow;
        SetMovement(false);
    });
    _touchRegion->PointerWentUp.Add(*this, [this](glm::vec2 position) { OnSelected(position); });
}

void TouchInputController::ListenToSettings()
{
    GameSetting& settings = GameSetting::Instance();
    settings.Changed<float>(EnumSetting::Camera_LookSensivity).Add(*this, [this](float value) {
        SetLookSensivity(value);
    });
    settings.Changed<bool>(EnumSetting::Game_StopOnSelect).Add(*this, [this](bool isOn) { SetStopOnSelect(isOn); });
    settings.Changed<bool>(EnumSetting::Game_StopOnTap).Add(*this, [this](bool isOn) { SetStopOnTap(isOn); });
    settings.Changed<bool>(EnumSetting::Camera_FastSmooth).Add(*this, [this](bool isOn) { SetFastSmooth(isOn); });
    SetStopOnSelect(settings.GetSettingBool(EnumSetting::Game_StopOnSelect));
    SetStopOnTap(settings.GetSettingBool(EnumSetting::Game_StopOnTap));
    SetFastSmooth(settings.GetSettingBool(EnumSetting::Camera_FastSmooth));
}

void TouchInputController::SetLookSensivity(float sensitivity)
{
    constexpr float Fine = 5, Most = 30, FewFrames = 31;
    if (sensitivity >= 0 && sensitivity < Most + 1)
    {
        const float step = std::floor(sensitivity);
        sensitivity = step < Fine ? 0.01f * (step + 1) : step == Fine ? 0.1f : 0.2f * (step - Fine);
    }
    _frameRate = Clock::TargetFrameRate;
    if (_frameRate < FewFrames) sensitivity *= 2;
    if (API::RemoteConfig::Instance().GetCurrentServer().SensivityAndroidFix) sensitivity *= 2;
    _touchPad->Sensitivity = glm::vec2(sensitivity);
}

// ---- running

void TouchInputController::Activated()
{
    SetLookSensivity(GameSetting::Instance().GetSettingFloat(EnumSetting::Camera_LookSensivity));
    const auto on = [this](const char* name, float& axis) {
        if (InputAction* action = InputAction::Find(name))
            action->Moved.Add(*this, [this, &axis](float value) { OnMoveReceived(axis, value); });
    };
    on("Horizontal", _movementX);
    on("Vertical", _movementY);
}

void TouchInputController::Deactivated()
{
    for (const char* name : {"Horizontal", "Vertical"})
        if (InputAction* action = InputAction::Find(name)) action->Moved.Remove(*this);
}

void TouchInputController::OnMoveReceived(float& axis, float value)
{
    axis = value;
    GamePlayer::Instance().JoystickAngle = StickAngle({_movementX, _movementY});
}

void TouchInputController::SetMovement(bool isMoving)
{
    GamePlayer& player = GamePlayer::Instance();
    player.JoystickDown = player.JoystickWalk = isMoving;
    player.SetJoystickDragging(isMoving);
    player.ClearAutoAttackTargetActorID();
    player.OnSteeringChanged();
}

// ---- looking around

void TouchInputController::SetDrag(bool isDrag) { TouchInfo::Instance().SetDrag(isDrag); }

void TouchInputController::Update(float)
{
    if (_frameRate != Clock::TargetFrameRate)
        SetLookSensivity(GameSetting::Instance().GetSettingFloat(EnumSetting::Camera_LookSensivity));
    if (_touchPad->TouchPosition() != glm::vec2(0)) _touchPadPosition = _touchPad->TouchPosition();
    LookAround();
}

void TouchInputController::LookAround()
{
    constexpr float Turn = 1.0f / 120, Tilt = 1.0f / 144; // share of the rig's speed for each unit of the pad
    const glm::vec2 mouse = Input::PointerPosition(), way = mouse - std::exchange(_mouse, mouse);
    // Movement before the press doesn't count.
    const bool isHeld = Input::MouseHeld(1), wasHeld = std::exchange(_isMouseHeld, isHeld);
    const glm::vec2 axes = !isHeld ? _touchPad->Axes() : wasHeld ? way * _touchPad->Sensitivity : glm::vec2(0);
    if (axes == glm::vec2(0)) return;
    if (!_look)
        if (const Ref<Object> rig = Scene::Find("FollowRig")) _look = rig->Find("FreeLook")->Get<FreeLook>();
    if (!_look) return;
    _look->X.Value += axes.x * _look->X.MaxSpeed * Turn;
    _look->Y.Value = std::clamp(_look->Y.Value - axes.y * _look->Y.MaxSpeed * Tilt, 0.0f, 1.0f);
}

// ---- taps

void TouchInputController::OnSelected(glm::vec2 position)
{
    GamePlayer& player = GamePlayer::Instance();
    CharacterManager& world = CharacterManager::Instance();
    if (player.IsInteractionCooldown()) return;
    const uint32_t person = world.GetPickedInstanceVID(), picked = person ? person : world.GetPickedShopVID();
    if (const auto hero = world.GetMainEntity(); hero && hero->IsSoul()) return TapAsSoul(picked);
    if (MouseController::Instance().IsHeldBy(MouseController::AnyFinger)) return;
    if (picked && TapWithPicked(position, picked)) return;
    world.Pick({position, 0}, {});
    if (_isStopOnSelect || _isStopOnTap) player.Stop();
    if (world.GetPickedInstanceVID()) return player.SetTouchState(TS_CLICK, false);
    player.ClearReservedAction();
    player.SetTarget(0, true);
    TargetEvents::Instance().CloseTargetBoard();
    if (world.GetPickedShopVID()) player.SetTouchState(TS_CLICK, false);
}

bool TouchInputController::TapWithPicked(glm::vec2 position, uint32_t picked)
{
    GamePlayer& player = GamePlayer::Instance();
    CharacterManager& world = CharacterManager::Instance();
    const auto under = world.PickFromPosition({position, 0});
    if (!under)
    {
        world.Pick({position, 0}, {});
        ForgetPicked(picked);
        player.SetTarget(0, true);
        TargetEvents::Instance().CloseTargetBoard();
        if (_isStopOnTap) player.ClearReservedAction();
        return true;
    }
    if (under->GetVID() == picked)
    {
        world.Pick({position, 0}, {});
        player.SetTouchState(TS_DOUBLE_CLICK, under->IsShop()); // a shop opens at once
        return true;
    }
    player.ClearReservedAction();
    ForgetPicked(picked);
    return false;
}

void TouchInputController::TapAsSoul(uint32_t picked)
{
    if (!picked) return;
    ForgetPicked(picked);
    GamePlayer::Instance().SetTarget(0, true);
    TargetEvents::Instance().CloseTargetBoard();
    GamePlayer::Instance().ClearReservedAction();
}

void TouchInputController::ForgetPicked(uint32_t vid)
{
    const auto entity = CharacterManager::Instance().GetEntity(vid);
    if (!entity) return;
    entity->OnUntargeted();
    entity->OnUnselected();
}
}
