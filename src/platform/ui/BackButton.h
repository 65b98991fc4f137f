#pragma once
#include "ui/Button.h"

namespace Platform
{
// Lets the Back key press the first visible button below this object: a window's cross, or a dialog's Cancel, which
// comes before its OK. Does nothing if there is none, or if that button ends the game.
class BackButton final : public Graphic, public BackHandler
{
public:
    void Draw(Painter&) override {} // a graphic only because the Back key looks for its handler among them
    void GoBack() override
    {
        const auto button = Host()->FindInChildren<Button>();
        if (button && !button->EndsGame) button->Click();
    }
    static void Fields(auto& self, auto&& field) { Graphic::Fields(self, field); }
};
}
