#pragma once
#include "core/Namespaces.h"
#include "ui/Button.h"
#include <functional>

namespace GameMain
{
using ClickAction = std::function<void()>; // null = does nothing

// Replaces all actions of a button by these. A click runs them in this order, as long as `owner` exists.
// endsGame: one of them quits the game, so the Back key must not press the button.
inline void SetClickActions(Button& button, const Component& owner, std::initializer_list<ClickAction> actions,
                            bool endsGame = false)
{
    button.EndsGame = endsGame;
    button.Clicked.RemoveAll();
    for (const ClickAction& action : actions)
        if (action) button.Clicked.Add(owner, action);
}
}
