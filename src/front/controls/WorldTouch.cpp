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
    constexpr float AlmostRight = 1e-6f;
    const float angle = std::atan2(axes.y, axes.x);
    return angle == 0 && axes.x > 0 ? AlmostRight : angle;
}

void UIJoyStick::Created()
{
    _joystick = Host()->Get<Joystick>();
    _group = Host()->Add<Group>();
    _defaultDragThreshold = EventSystem::Current()->DragThreshold;
    // Nothing raises these two events yet. While the character moves by itself, a shorter drag should be enough to
    // steer.
    SceneEvents::Instance().EventJoystickStartAutoMove.Add(*this, [] {
        constexpr float ThresholdCm = 0.1f, CmPerInch = 2.54f;
        SetDragThreshold(std::floor(Device::Dpi * ThresholdCm / CmPerInch));
    });
    SceneEvents::Instance().EventJoystickReset.Add(*this, [this] { SetDragThreshold(_defaultDragThreshold); });
}

void UIJoyStick::SetDragThreshold(float pixels) { EventSystem::Current()->DragThreshold = pixels; }

void UIJoyStick::Update(float)
{
    const Ref<IGameEntity> character = GamePlayer::Instance().GetMainActor();
    // Death in a duel hides no controls.
    const bool isHidden = character && character->IsDead() && character->GetDuelMode() == DUEL_NONE;
    _group->Alpha = isHidden ? 0 : 1;
    if (_joystick->PointerId() != Joystick::NoPointer && !Input::Find(_joystick->PointerId())) _joystick->Reset();

    const bool isDragged = _joystick->IsDragged(), wasActivated = std::exchange(_wasActivated, false);
    if (!isDragged && !_prevState) return;
    GamePlayer& player = GamePlayer::Instance();
    player.JoystickAngle = StickAngle(_joystick->Axes());
    const bool hasChanged = std::exchange(_prevState, isDragged) != isDragged;
    const bool continuesDrag = isDragged && wasActivated; // the finger stayed on the stick while it was hidden
    if (!hasChanged && !continuesDrag) return;
    // As in TouchInputController::SetMovement(), which only hears of the beginning and the end of the touch.
    player.JoystickDown = player.JoystickWalk = isDragged;
    player.SetJoystickDragging(isDragged);
    player.ClearAutoAttackTargetActorID();
    player.OnSteeringChanged();
    TouchInfo::Instance().TouchEnd();
}

// ---- touches on the world

namespace
{
void PickAtFinger(const PointerEvent& event)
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
    PickAtFinger(event);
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
    if (!MouseController::Instance().IsHeldBy(event.finger)) PickAtFinger(event);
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
    MouseController& dragged = MouseController::Instance();
    if (dragged.GetAttachedSlotType() == SLOT_TYPE_QUICK_SLOT)
        GamePlayer::Instance().RequestDeleteGlobalQuickSlot(dragged.GetAttachedSlotNumber());
    dragged.DetachObject();
}

// ---- keyboard

namespace
{
// Returns the action that the attack button shows, see PanelQuickBars.
EnumAttackType CurrentAttackType(const GamePlayer& player)
{
    const auto character = player.GetMainActor();
    if (!character || player.IsMountingHorse()) return EnumAttackType::Attack;
    if (character->IsHoldingPickAxe()) return EnumAttackType::Mining;
    if (character->IsHoldingFishingRod()) return EnumAttackType::Fishing;
    return EnumAttackType::Attack;
}
}

void PlayerKeys::Update(float)
{
    constexpr Key DirectionKeys[] = {Key::W, Key::A, Key::S, Key::D, Key::Up, Key::Left, Key::Down, Key::Right};
    constexpr int32_t QuickSlots = 8;
    GamePlayer& player = GamePlayer::Instance();
    for (size_t i = 0; i < std::size(DirectionKeys); ++i)
    {
        const uint32_t bit = 1u << i;
        const bool isHeld = Input::Held(DirectionKeys[i]), wasHeld = (_heldKeys & bit) != 0;
        if (isHeld || wasHeld) player.SetSingleDIKKeyState(DirectionKeys[i], isHeld); // repeated while it is held
        _heldKeys = isHeld ? _heldKeys | bit : _heldKeys & ~bit;
    }

    const auto character = player.GetMainActor();
    // The dead can't act, so the keys below do nothing then, like the buttons on the screen. A soul can still walk.
    const bool isDead = character && (character->IsSoul() || character->IsDead());
    const bool isAttacking = Input::Held(Key::Space) && !isDead;
    const bool wasAttacking = std::exchange(_isAttacking, isAttacking);
    if (isAttacking && !wasAttacking) ButtonAutoAttack::Press(CurrentAttackType(player), /*isPressed=*/true);
    if (!isAttacking && wasAttacking) player.SetAttackKeyState(false);

    if (isDead) return;
    const int32_t firstSlot = player.IsMountingHorse() ? GamePlayer::FirstRidingQuickSlot : 0;
    for (int32_t i = 0; i < QuickSlots; ++i)
        if (Input::Pressed(Key(int32_t(Key::D1) + i))) player.RequestUseGlobalQuickSlot(firstSlot + i);
}

void PlayerKeys::Deactivated()
{
    if (!GamePlayer::Instantiated()) return;
    if (std::exchange(_heldKeys, 0)) GamePlayer::Instance().Stop();
    if (std::exchange(_isAttacking, false)) GamePlayer::Instance().SetAttackKeyState(false);
}
}
