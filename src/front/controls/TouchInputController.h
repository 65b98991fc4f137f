#pragma once
#include "drawing/FreeLook.h"
#include "ui/Joystick.h"
#include "ui/TouchPad.h"

namespace GameMain
{
using namespace Platform;

// Rotates its object, as decoration.
class RotateAroundAxis final : public Component
{
public:
    static constexpr float Slow = 1, Fast = 2; // 1 = 30 degrees a second
    float Speed = Slow;
    void Update(float dt) override;
};

// Turns touches on the world into camera movement, running, and taps on creatures, players and shops.
class TouchInputController final : public Component
{
public:
    void SetLookSensivity(float sensitivity); // 0 to 30, as in the settings
    void SetFastSmooth(bool isOn) { _touchPad->Inertia = isOn; }
    // Whether a tap on the world also ends the player's running. They differ only in a tap on the ground that
    // deselects: with StopOnTap, the character no longer runs to its target, and StopOnSelect changes nothing.
    void SetStopOnSelect(bool isOn) { _isStopOnSelect = isOn; }
    void SetStopOnTap(bool isOn) { _isStopOnTap = isOn; }
    void SetMovement(bool isMoving);     // called when the player touches or releases the joystick
    void OnSelected(glm::vec2 position); // a tap, in pixels
    void SetDrag(bool isDrag);           // whether a finger on the world turns the camera; called by layouts

    void Created() override;
    void Activated() override;
    void Deactivated() override;
    void Update(float dt) override;
    void Widgets(auto&& bind)
    {
        bind("TouchPad", _touchPad);
        bind("TouchRegion", _touchRegion);
        bind("Joystick", _touchJoystick);
        bind("Joystick/Turning", _rotateAroundAxis);
    }
    static void Operations(auto&& operation) { operation("SetDrag", &TouchInputController::SetDrag); }

private:
    void ListenToSettings();
    void OnMoveReceived(float& axis, float value);
    // A tap while `picked` is selected: acts on it or deselects it. Returns false if the tap still has to select what
    // it has hit.
    bool HandleTapWithSelection(glm::vec2 position, uint32_t picked);
    void HandleTapAsSoul(uint32_t picked);
    void RotateCamera();

    float _movementX = 0, _movementY = 0; // of keys or joystick, -1 to 1
    glm::vec2 _mousePosition{0};          // of the pointer in the last frame, in pixels
    bool _isStopOnSelect = false, _isStopOnTap = false, _isMouseHeld = false;
    int _frameRate = 0;  // frames a second that the pad's sensitivity was set for
    Ref<FreeLook> _look; // of the camera that follows the player; null until the camera is needed
    Ref<TouchPad> _touchPad;
    Ref<TouchRegion> _touchRegion;
    Ref<Joystick> _touchJoystick;
    Ref<RotateAroundAxis> _rotateAroundAxis;
};
}
