#pragma once
#include "runtime/Signal.h"
#include <string_view>

namespace Platform
{
// What the player wants, whatever is used for it: "Horizontal" and "Vertical" come from the joystick, the arrows and WASD.
class InputAction
{
public:
    static InputAction* Find(std::string_view name); // none for an unknown one

    Signal<void(float)> Moved;             // in each frame in which the value isn't 0, and once when it comes to rest
    float Value() const { return _value; } // -1 to 1

private:
    friend class EventSystem;
    friend class Joystick;
    static void Step();
    float _value = 0, _stick = 0;
};
}
