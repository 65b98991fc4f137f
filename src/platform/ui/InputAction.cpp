#include "ui/InputAction.h"
#include "ui/Input.h"
#include <algorithm>
#include <utility>

namespace Platform
{
namespace
{
struct KnownAction
{
    std::string_view name;
    Key decreasing[2], increasing[2];
    InputAction action{};
};
KnownAction actions[] = {{"Horizontal", {Key::Left, Key::A}, {Key::Right, Key::D}},
                         {"Vertical", {Key::Down, Key::S}, {Key::Up, Key::W}}};

float Held(const Key (&keys)[2]) { return Input::Held(keys[0]) || Input::Held(keys[1]) ? 1.0f : 0.0f; }
}

InputAction* InputAction::Find(std::string_view name)
{
    const auto found = std::ranges::find(actions, name, &KnownAction::name);
    return found == std::end(actions) ? nullptr : &found->action;
}

void InputAction::Step()
{
    for (KnownAction& known : actions)
    {
        const float value =
            std::clamp(known.action._stick + Held(known.increasing) - Held(known.decreasing), -1.0f, 1.0f);
        const float before = std::exchange(known.action._value, value);
        if (value != 0 || before != 0) known.action.Moved.RaiseGuarded("InputAction", value);
    }
}
}
