#pragma once
#include "runtime/Signal.h"
#include <string_view>

namespace Platform
{
// An input axis that doesn't depend on the device: "Horizontal" and "Vertical" combine the joystick, the arrow keys and
// WASD.
class InputAction
{
public:
    static InputAction* Find(std::string_view name); // null for an unknown name

    Signal<void(float)> Moved;             // in each frame in which the value isn't 0, and once when it returns to 0
    float Value() const { return _value; } // -1 to 1

private:
    friend class EventSystem;
    friend class Joystick;
    static void Step();
    float _value = 0;
    float _stick = 0; // position of the joystick on this axis, -1 to 1
};
}
