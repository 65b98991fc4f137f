#include "controls/WorldTouch.h"
#include "app/TouchInfo.h"
#include "entities/CharacterManager.h"
#include "machine/Device.h"
#include "model/GamePlayer.h"
#include "model/events/SceneEvents.h"
#include "ui/EventSystem.h"
#include "ui/controls/ButtonAutoAttack.h"
#include "ui/slots/MouseController.h"

namespace GameMain
{
// ---- joystick

float StickAngle(glm::vec2 axes)
{
    constexpr float Right = 1e-6f; // as an angle of exactly 0 means none
    const float angle = std::atan2(axes.y, axes.x);
    return angle == 0 && axes.x > 0 ? Right : angle;
}

void UIJoyStick::Created()
{
    _joystick = Host()->Get<Joystick>();
    _group = Host()->Add<Group>();
    _defaultDragThreshold = EventSystem::Current()->DragThreshold;
    SceneEvents::Instance().EventJoystickStartAutoMove.Add(*this, [] {
        constexpr float Inches = 0.1f, InchToCm = 2.54f;
        SetDragThreshold(std::floor(Device::Dpi * Inches / InchToCm));
    });
    SceneEvents::Instance().EventJoystickReset.Add(*this, [this] { SetDragThreshold(_defaultDragThreshold); });
}

void UIJoyStick::SetDragThreshold(float pixels) { EventSystem::Current()->DragThreshold = pixels; }

void UIJoyStick::Update(float)
{
    const Ref<IGameEntity> hero = GamePlayer::Instance().GetMainActor();
    _group->Alpha = hero && hero->IsDead() && hero->GetDuelMode() == DUEL_NONE ? 0 : 1;
    if (_joystick->PointerId() != Joystick::NoPointer && !Input::Find(_joystick->PointerId())) _joystick->Reset();
    const bool isDragged = _joystick->IsDragged(), goesOn = std::exchange(_isNew, false) && isDragged;
    if (!isDragged && !_prevState) return;
    GamePlayer& player = GamePlayer::Instance();
    player.JoystickAngle = StickAngle(_joystick->Axes());
    if (std::exchange(_prevState, isDragged) == isDragged && !goesOn) return;
    player.JoystickDown = player.JoystickWalk = isDragged;
    player.SetJoystickDragging(isDragged);
    player.ClearAutoAttackTargetActorID();
    player.OnSteeringChanged();
    TouchInfo::Instance().TouchEnd();
}

// ---- touches on the world

namespace
{
void PickUnder(const PointerEvent& event)
{
    GamePlayer::Instance().SetMouseState(MBT_LEFT, MBS_PRESS);
    CharacterManager::Instance().Pick({event.position, 0}, {});
}
}

void PanelTouch::Update(float) { TouchInfo::Instance().Update(); }

void PanelTouch::PointerDown(const PointerEvent& event)
{
    TouchInfo::Instance().OnPointerDown(event);
    if (MouseController::Instance().IsHeldBy(event.finger)) return;
    PickUnder(event);
    if (!CharacterManager::Instance().GetPickedInstanceVID()) GamePlayer::Instance().ClearReservedAction();
}

void PanelTouch::PointerUp(const PointerEvent& event)
{
    TouchInfo::Instance().OnPointerUp(event);
    if (MouseController::Instance().IsHeldBy(event.finger))
        MouseController::Instance().DetachObject();
    else
        GamePlayer::Instance().SetMouseState(MBT_LEFT, MBS_CLICK);
}

void PanelClickableArea::PointerDown(const PointerEvent& event)
{
    if (!MouseController::Instance().IsHeldBy(event.finger)) PickUnder(event);
}

void PanelClickableArea::PointerUp(const PointerEvent& event)
{
    if (MouseController::Instance().IsHeldBy(event.finger))
        Drop();
    else
        GamePlayer::Instance().SetMouseState(MBT_LEFT, MBS_CLICK);
}

void PanelClickableArea::Drop()
{
    MouseController& finger = MouseController::Instance();
    if (finger.GetAttachedSlotType() == SLOT_TYPE_QUICK_SLOT)
        GamePlayer::Instance().RequestDeleteGlobalQuickSlot(finger.GetAttachedSlotNumber());
    finger.DetachObject();
}

// ---- keyboard

namespace
{
// The action that the attack button shows, see PanelQuickBars.
EnumAttackType AttackNow(const GamePlayer& player)
{
    const auto hero = player.GetMainActor();
    if (!hero || player.IsMountingHorse()) return EnumAttackType::Attack;
    return hero->IsHoldingPickAxe()      ? EnumAttackType::Mining
           : hero->IsHoldingFishingRod() ? EnumAttackType::Fishing
                                         : EnumAttackType::Attack;
}
}

void PlayerKeys::Update(float)
{
    constexpr Key Ways[] = {Key::W, Key::A, Key::S, Key::D, Key::Up, Key::Left, Key::Down, Key::Right};
    constexpr int32_t Slots = 8;
    GamePlayer& player = GamePlayer::Instance();
    for (size_t i = 0; i < std::size(Ways); ++i)
    {
        const bool isHeld = Input::Held(Ways[i]), wasHeld = _held >> i & 1;
        if (isHeld || wasHeld) player.SetSingleDIKKeyState(Ways[i], isHeld); // repeated while it is held
        _held = (_held & ~(1u << i)) | uint32_t(isHeld) << i;
    }
    if (const bool isAttacking = Input::Held(Key::Space); std::exchange(_isAttacking, isAttacking) != isAttacking)
    {
        if (isAttacking)
            ButtonAutoAttack::Press(AttackNow(player), true);
        else
            player.SetAttackKeyState(false);
    }
    for (int32_t slot = 0; slot < Slots; ++slot)
        if (Input::Pressed(Key(int32_t(Key::D1) + slot)))
            player.RequestUseGlobalQuickSlot(slot + (player.IsMountingHorse() ? GamePlayer::FirstRidingQuickSlot : 0));
}

void PlayerKeys::Deactivated()
{
    if (!GamePlayer::Instantiated()) return;
    if (std::exchange(_held, 0)) GamePlayer::Instance().Stop();
    if (std::exchange(_isAttacking, false)) GamePlayer::Instance().SetAttackKeyState(false);
}
}
