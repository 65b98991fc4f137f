#include "ui/InputAction.h"
#include "ui/Input.h"
#include <algorithm>
#include <utility>

namespace Platform
{
namespace
{
struct Known
{
    std::string_view name;
    Key less[2], more[2];
    InputAction action{};
};
Known all[] = {{"Horizontal", {Key::Left, Key::A}, {Key::Right, Key::D}},
               {"Vertical", {Key::Down, Key::S}, {Key::Up, Key::W}}};

float Held(const Key (&keys)[2]) { return Input::Held(keys[0]) || Input::Held(keys[1]) ? 1.0f : 0.0f; }
}

InputAction* InputAction::Find(std::string_view name)
{
    const auto found = std::ranges::find(all, name, &Known::name);
    return found == std::end(all) ? nullptr : &found->action;
}

void InputAction::Step()
{
    for (Known& known : all)
    {
        const float value = std::clamp(known.action._stick + Held(known.more) - Held(known.less), -1.0f, 1.0f);
        const float before = std::exchange(known.action._value, value);
        if (value != 0 || before != 0) known.action.Moved.RaiseGuarded("InputAction", value);
    }
}
}
