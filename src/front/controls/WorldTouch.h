#pragma once
#include "runtime/Routine.h"
#include "ui/Joystick.h"
#include "ui/slots/DropTarget.h"

namespace GameMain
{
using namespace Platform;

// Returns the angle for GamePlayer::JoystickAngle. There, 0 means that the joystick isn't used, so straight to the
// right gives a tiny angle instead.
float StickAngle(glm::vec2 axes);

// Passes the state of the joystick on its object to the player's character. Releases the joystick if its finger has
// disappeared without an event.
class UIJoyStick final : public Component
{
public:
    void Created() override;
    void Activated() override { _wasActivated = true; }
    void Update(float dt) override;

private:
    static void SetDragThreshold(float pixels);
    float _defaultDragThreshold = 10;
    Ref<Joystick> _joystick;
    Ref<Group> _group;         // hidden with the other controls while the player lies dead; visible for the soul
    bool _prevState = false;   // whether the stick was dragged in the last frame
    bool _wasActivated = true; // shown since the last frame, so the player may have stopped meanwhile
};

// Covers the whole world behind the other controls. Takes the touches that none of them takes: they select what is
// under the finger. In the game there are such touches only while TouchPad and PanelClickableArea are off.
class PanelTouch final : public Component, public PressHandler
{
public:
    void Started() override { Host()->MoveFirst(); }
    void Update(float dt) override;
    void PointerDown(const PointerEvent& event) override;
    void PointerUp(const PointerEvent& event) override;
};

// Takes what the player drops on the world. An entry of the quick bar is removed from it, anything else returns to its
// slot.
class PanelClickableArea final : public Component, public PressHandler, public DropTarget
{
public:
    void PointerDown(const PointerEvent& event) override;
    void PointerUp(const PointerEvent& event) override;
    void AcceptDrop() override { Drop(); }
    static void Drop(); // ends the drag of a slot's content
};

// Keyboard control: W A S D or arrows to run, Space to attack, 1 to 8 for the quick bar.
class PlayerKeys final : public Component
{
public:
    void Update(float dt) override;
    void Deactivated() override;

private:
    uint32_t _heldKeys = 0; // one bit for each direction key
    bool _isAttacking = false;
};
}
