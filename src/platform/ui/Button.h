#pragma once
#include "ui/Widget.h"

namespace Platform
{
class Button : public Widget, public PressHandler, public ClickHandler
{
public:
    Button() : Widget("button") {}
    Signal<void()> Clicked;
    bool EndsGame = false; // a click quits the game, so the Back key doesn't press it
    void Click();          // acts like a press; does nothing while the button takes no input

    void PointerDown(const PointerEvent&) override;
    void PointerClick(const PointerEvent&) override { Click(); }
    static void Fields(auto& self, auto&& field)
    {
        Widget::Fields(self, field);
        field("Clicked", self.Clicked);
    }
    static void Operations(auto&& operation) { operation("Click", &Button::Click); }

protected:
    std::string_view State() const override { return IsPressed() ? "pressed" : ""; }
};
}
