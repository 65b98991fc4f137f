#include "ui/controls/ButtonAutoAttack.h"
#include "entities/IGameEntity.h"
#include "model/GamePlayer.h"
#include "ui/Canvas.h"
#include "ui/Input.h"

namespace GameMain
{
void ButtonAutoAttack::Created()
{
    ShowPad(false);
    SetActiveState(_isActive);
}

void ButtonAutoAttack::SetActiveState(bool active)
{
    _isActive = active;
    _state = active ? ButtonState::Active : ButtonState::Inactive;
}

void ButtonAutoAttack::ShowPad(bool isShown) const
{
    for (const Ref<Rectangle>& part : {_aimer, _pointer})
        if (part) part->Host()->SetActive(isShown);
}

// ---- pressing

void ButtonAutoAttack::PointerDown(const PointerEvent& event)
{
    if (_state != ButtonState::Active) return;
    _fingerId = event.finger;
    _state = ButtonState::Pressed;
    Press(_attackType, true);
}

void ButtonAutoAttack::PointerUp(const PointerEvent& event)
{
    if (event.finger == _fingerId) Release();
}

void ButtonAutoAttack::Release()
{
    if (_state != ButtonState::Pressed) return;
    _fingerId = NoFinger;
    ShowPad(false);
    SetActiveState(_isActive);
    if (GamePlayer::Instantiated()) Press(_attackType, false);
}

void ButtonAutoAttack::Press(EnumAttackType type, bool isPressed)
{
    GamePlayer& player = GamePlayer::Instance();
    GamePlayer::SetAttackKeyPressed(true); // only during the action; the session keeps it, but nothing reads it yet
    switch (type)
    {
    case EnumAttackType::Attack:
    case EnumAttackType::HorseAttack: player.SetAttackKeyState(isPressed); break;
    case EnumAttackType::Fishing:
        if (!isPressed) break;
        if (const auto character = player.GetMainActor(); character && character->IsFishing())
            player.CancelFishing();
        else
            player.Fishing();
        break;
    case EnumAttackType::Mining:
    {
        constexpr float Range = 5; // units
        if (isPressed) player.PickCloseMine(/*isAuto=*/true, Range);
        break;
    }
    }
    GamePlayer::SetAttackKeyPressed(false);
}

// ---- aiming

void ButtonAutoAttack::BeginDrag(const PointerEvent& event)
{
    GamePlayer::Instance().JoystickAttacking = true;
    if (!IsAimable() || _state != ButtonState::Pressed) return;
    ShowPad(true);
    Aim(event.position);
}

void ButtonAutoAttack::Drag(const PointerEvent& event)
{
    if (IsAimable() && _state == ButtonState::Pressed && event.finger == _fingerId) Aim(event.position);
}

void ButtonAutoAttack::Aim(glm::vec2 pixels)
{
    const glm::vec2 centre = _aimer->WorldPosition();
    // The ring's whole width: the knob may leave the ring.
    const float radius = _aimer->Size().x * Canvas::Of(*Host())->Scale();
    glm::vec2 offset = pixels - centre;
    if (const float length = glm::length(offset); length > radius) offset *= radius / length;
    _pointer->SetWorldPosition(centre + offset);
    _direction = offset / std::max(radius, 1.0f);
    GamePlayer::Instance().JoystickAttackAngle = std::atan2(vertical(), horizontal());
}

// After aiming, the character stands still, unless the player still makes it run with the stick or the keys.
void ButtonAutoAttack::EndDrag(const PointerEvent&)
{
    GamePlayer& player = GamePlayer::Instance();
    constexpr Key DirectionKeys[] = {Key::W, Key::A, Key::S, Key::D, Key::Up, Key::Left, Key::Down, Key::Right};
    if (!player.JoystickDown && !player.JoystickDragging && std::ranges::none_of(DirectionKeys, &Input::Held))
        player.Stop();
    player.JoystickAttacking = false;
}
}
