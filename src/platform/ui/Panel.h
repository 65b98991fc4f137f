#pragma once
#include "ui/EventSystem.h"
#include "ui/Graphic.h"
#include "ui/WidgetFrame.h"

namespace Platform
{
// A frame of the theme: windows, cards, lines, signs.
class Panel final : public Graphic
{
public:
    std::string Style = "card", State;
    bool IsBackground() const override { return true; }
    bool KeepsSize() const override { return true; }
    const FrameStyle* FrameForChildren() const override { return _frame.Selected(); }
    float DrawScale() const override { return _frame.DrawScale(); }
    void Draw(Painter& painter) override
    {
        const bool isPressed = EventSystem::Current()->IsPressed(*Host()); // such as a pressed row of a list
        const std::string pressedState = State.empty() ? "pressed" : State + ".pressed";
        _frame.Select(Style, isPressed ? pressedState : State);
        _frame.Draw(painter, DrawnArea());
    }
    static void Fields(auto& self, auto&& field)
    {
        Graphic::Fields(self, field);
        field("Style", self.Style);
        field("State", self.State);
    }

private:
    WidgetFrame _frame;
};
}
