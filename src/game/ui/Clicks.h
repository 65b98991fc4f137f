#pragma once
#include "core/Namespaces.h"
#include "machine/Device.h"
#include "ui/Button.h"
#include <algorithm>
#include <functional>

namespace GameMain
{
using ClickAction = std::function<void()>; // may be none

// Replaces all actions of a button. A press runs them in this order.
inline void SetClicks(Button& button, const Component& owner, std::initializer_list<ClickAction> actions)
{
    const auto ends = [](const ClickAction& action) {
        return action.target<void (*)()>() && *action.target<void (*)()>() == &Device::Quit;
    };
    button.EndsGame = std::ranges::any_of(actions, ends);
    button.Clicked.RemoveAll();
    for (const ClickAction& action : actions)
        if (action) button.Clicked.Add(owner, action);
}
}
