#pragma once
#include "runtime/Routine.h"
#include "ui/Joystick.h"
#include "ui/slots/DropSurface.h"

namespace GameMain
{
using namespace Platform;

// As GamePlayer::JoystickAngle: whoever runs straight to the right has one, too.
float StickAngle(glm::vec2 axes);

// Tells the player's character how the stick beside it is held, and lets go of it when its finger has vanished unnoticed.
class UIJoyStick final : public Component
{
public:
    void Created() override;
    void Activated() override { _isNew = true; }
    void Update(float dt) override;

private:
    static void SetDragThreshold(float pixels);
    float _defaultDragThreshold = 10;
    Ref<Joystick> _joystick;
    Ref<Group> _group;                      // not seen while the player lies dead: it goes with all else and comes back with his soul
    bool _prevState = false, _isNew = true; // _isNew: shown since the last frame; the player may have stood still meanwhile
};

// All of the world behind the other controls, for fingers that none of them takes.
class PanelTouch final : public Component, public PressHandler
{
public:
    void Started() override { Host()->MoveFirst(); }
    void Update(float dt) override;
    void PointerDown(const PointerEvent& event) override;
    void PointerUp(const PointerEvent& event) override;
};

// Where a dragged thing is let go over the world: an entry of the quick bar is removed from it, all else goes back.
class PanelClickableArea final : public Component, public PressHandler, public DropSurface
{
public:
    void PointerDown(const PointerEvent& event) override;
    void PointerUp(const PointerEvent& event) override;
    void TakeDrop() override { Drop(); }
    static void Drop(); // what hangs on the finger
};

// The keyboard does what the controls do: W A S D and arrows, Space, 1 to 8.
class PlayerKeys final : public Component
{
public:
    void Update(float dt) override;
    void Deactivated() override;

private:
    uint32_t _held = 0; // a bit for each way
    bool _isAttacking = false;
};
}
