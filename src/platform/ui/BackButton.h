#pragma once
#include "ui/Button.h"

namespace Platform
{
// The Back key presses the first button that shows from here down: a window's cross, or a dialog's Cancel, which stands before
// its OK. Without one, or if it ends the game, nothing happens.
class BackButton final : public Graphic, public BackHandler
{
public:
    void Draw(Painter&) override {}
    void GoBack() override
    {
        const auto button = Host()->InChildren<Button>();
        if (button && !button->EndsGame) button->Click();
    }
    static void Fields(auto& self, auto&& field) { Graphic::Fields(self, field); }
};
}
