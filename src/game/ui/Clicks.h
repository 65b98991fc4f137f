#pragma once
#include "core/Namespaces.h"
#include "machine/Device.h"
#include "ui/Button.h"
#include <algorithm>
#include <functional>

namespace GameMain
{
using ClickAction = std::function<void()>; // null = does nothing

// Replaces all actions of a button by these. A click runs them in this order, as long as `owner` exists. A button that
// quits gets `&Device::Quit` itself, not a lambda that calls it: only then the Back key doesn't press it.
inline void SetClickActions(Button& button, const Component& owner, std::initializer_list<ClickAction> actions)
{
    const auto isQuit = [](const ClickAction& action) {
        const auto* function = action.target<void (*)()>();
        return function && *function == &Device::Quit;
    };
    button.EndsGame = std::ranges::any_of(actions, isQuit);
    button.Clicked.RemoveAll();
    for (const ClickAction& action : actions)
        if (action) button.Clicked.Add(owner, action);
}
}
