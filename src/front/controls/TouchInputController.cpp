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
#include "scenes/MainWindows.h"
#include "screens/hud/PanelTargetGUI.h"
#include "ui/Input.h"
#include "ui/InputAction.h"
#include "ui/Rectangle.h"
#include "ui/slots/MouseController.h"
#include "webapi/RemoteConfig.h"

namespace GameMain
{
void RotateAroundAxis::Update(float dt)
{
    constexpr float DegreesPerSecond = 30; // at a speed of 1
    Rectangle& rectangle = Rectangle::GetOrAdd(*Host());
    rectangle.SetRotation(rectangle.Rotation() - DegreesPerSecond * Speed * dt);
}

// ---- settings

void TouchInputController::Created()
{
    ListenToSettings();
    _touchPad->Tapped.Add(*this, [this](glm::vec2 position) {
        if (MouseController::Instance().IsHeldBy(MouseController::AnyFinger))
            PanelClickableArea::Drop(); // the pad covers the drop area
        else
            OnSelected(position);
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

// Converts the setting into the pad's factor: 0 to 4 are fine steps from 0.01 to 0.05, 5 is 0.1, and 6 to 30 are steps
// from 0.2 to 5. Other values are used as they are.
static float TouchPadSensitivity(float setting)
{
    constexpr float LastFineStep = 5, MaxStep = 30;
    if (setting < 0 || setting >= MaxStep + 1) return setting;
    const float step = std::floor(setting);
    if (step < LastFineStep) return 0.01f * (step + 1);
    return step == LastFineStep ? 0.1f : 0.2f * (step - LastFineStep);
}

void TouchInputController::SetLookSensivity(float sensitivity)
{
    constexpr int LowFrameRate = 30; // makes turning feel slower, so a swipe turns the camera twice as far
    sensitivity = TouchPadSensitivity(sensitivity);
    _frameRate = Clock::TargetFrameRate;
    if (_frameRate <= LowFrameRate) sensitivity *= 2; // also if no rate is set (-1)
    if (API::RemoteConfig::Instance().GetCurrentServer().SensivityAndroidFix) sensitivity *= 2; // on any system
    _touchPad->Sensitivity = glm::vec2(sensitivity);
}

// ---- running

void TouchInputController::Activated()
{
    SetLookSensivity(GameSetting::Instance().GetSettingFloat(EnumSetting::Camera_LookSensivity));
    const auto listenTo = [this](const char* name, float& axis) {
        if (InputAction* action = InputAction::Find(name))
            action->Moved.Add(*this, [this, &axis](float value) { OnMoveReceived(axis, value); });
    };
    listenTo("Horizontal", _movementX);
    listenTo("Vertical", _movementY);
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

// ---- camera

void TouchInputController::SetDrag(bool isDrag) { TouchInfo::Instance().SetDrag(isDrag); }

void TouchInputController::Update(float)
{
    if (_frameRate != Clock::TargetFrameRate)
        SetLookSensivity(GameSetting::Instance().GetSettingFloat(EnumSetting::Camera_LookSensivity));
    RotateCamera();
}

// Follows a finger on the pad, or the mouse while its right button is held.
void TouchInputController::RotateCamera()
{
    constexpr int RightButton = 1;
    constexpr float SpeedX = 1.0f / 120, SpeedY = 1.0f / 144; // share of the camera's speed for each unit of the pad
    const glm::vec2 mouse = Input::PointerPosition(), mouseOffset = mouse - std::exchange(_mousePosition, mouse);
    const bool isHeld = Input::MouseHeld(RightButton), wasHeld = std::exchange(_isMouseHeld, isHeld);
    glm::vec2 axes{0};
    if (!isHeld)
        axes = _touchPad->Axes();
    else if (wasHeld) // movement before the press doesn't count
        axes = mouseOffset * _touchPad->Sensitivity;
    if (axes == glm::vec2(0)) return;
    if (!_look)
        if (const Ref<Object> rig = Scene::Find("FollowRig")) _look = rig->Find("FreeLook")->Get<FreeLook>();
    if (!_look) return;
    _look->X.Value += axes.x * _look->X.MaxSpeed * SpeedX;
    _look->Y.Value = std::clamp(_look->Y.Value - axes.y * _look->Y.MaxSpeed * SpeedY, 0.0f, 1.0f);
}

// ---- taps

static void Deselect(uint32_t vid)
{
    const auto entity = CharacterManager::Instance().GetEntity(vid);
    if (!entity) return;
    entity->OnUntargeted();
    entity->OnUnselected();
}

static void ClearTarget()
{
    constexpr uint32_t NoTarget = 0;
    constexpr bool ForceChange = true; // even if the target was selected a moment ago
    GamePlayer::Instance().SetTarget(NoTarget, ForceChange);
    TargetEvents::Instance().CloseTargetBoard();
}

void TouchInputController::OnSelected(glm::vec2 position)
{
    GamePlayer& player = GamePlayer::Instance();
    CharacterManager& world = CharacterManager::Instance();
    if (player.IsInteractionCooldown()) return;
    // The VID that an earlier tap has selected; 0 = none.
    const uint32_t entity = world.GetPickedInstanceVID(), picked = entity ? entity : world.GetPickedShopVID();
    const auto character = world.GetMainEntity();
    if (character && character->IsSoul()) return HandleTapAsSoul(picked);
    if (MouseController::Instance().IsHeldBy(MouseController::AnyFinger)) return; // the player is dragging an item
    if (picked && HandleTapWithSelection(position, picked)) return;

    constexpr bool IsAuto = false; // ignored for a single tap
    world.Pick({position, 0}, {});
    if (_isStopOnSelect || _isStopOnTap) player.Stop();
    if (world.GetPickedInstanceVID()) return player.SetTouchState(TS_CLICK, IsAuto);
    player.ClearReservedAction();
    ClearTarget();
    if (world.GetPickedShopVID()) player.SetTouchState(TS_CLICK, IsAuto);
}

bool TouchInputController::HandleTapWithSelection(glm::vec2 position, uint32_t picked)
{
    GamePlayer& player = GamePlayer::Instance();
    CharacterManager& world = CharacterManager::Instance();
    const auto tapped = world.PickFromPosition({position, 0});
    if (!tapped) // the ground
    {
        world.Pick({position, 0}, {});
        Deselect(picked);
        ClearTarget();
        if (_isStopOnTap) player.ClearReservedAction();
        return true;
    }
    if (tapped->GetVID() == picked)
    {
        const Ref<MainWindows> windows = Host()->FindInParents<MainWindows>();
        if (windows && windows->Get<PanelTargetGUI>().CanOpenCard(picked))
        {
            world.ClearPicked(); // the tap counts as the first one, which opens the card
            return false;
        }
        world.Pick({position, 0}, {});
        player.SetTouchState(TS_DOUBLE_CLICK, tapped->IsShop()); // a shop opens at once
        return true;
    }
    player.ClearReservedAction();
    Deselect(picked);
    return false;
}

// A soul can't select anything. It only loses what the player had selected before death.
void TouchInputController::HandleTapAsSoul(uint32_t picked)
{
    if (!picked) return;
    Deselect(picked);
    ClearTarget();
    GamePlayer::Instance().ClearReservedAction();
}
}
