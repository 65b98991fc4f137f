#pragma once
#include "core/Names.h"
#include "ui/Button.h"
#include <functional>

namespace GameMain
{
using ClickAction = std::function<void()>; // may be none

// What a press does from now on, one after the other, instead of what it did before.
inline void SetClicks(Button& button, const Component& owner, std::initializer_list<ClickAction> actions)
{
    button.Clicked.RemoveAll();
    for (const ClickAction& action : actions)
        if (action) button.Clicked.Add(owner, action);
}
}
