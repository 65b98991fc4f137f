#pragma once
#include "ui/Graphic.h"
#include "ui/Group.h"
#include "ui/PointerEvents.h"
#include "ui/WidgetFrame.h"

namespace Platform
{
// A graphic that takes input and shows its state. The theme has frames such as "button", "button.pressed" and
// "button.disabled".
class Widget : public Graphic
{
public:
    std::string Style;
    bool Interactable = true;
    bool TakesInput() const { return Interactable && GroupState::TakesInput(*Host()); }

    bool KeepsSize() const override { return true; }
    const FrameStyle* FrameForChildren() const override { return _frame.Selected(); }
    float DrawScale() const override { return _frame.DrawScale(); }
    void Draw(Painter& painter) override;
    static void Fields(auto& self, auto&& field)
    {
        Graphic::Fields(self, field);
        field("Style", self.Style);
        field("Interactable", self.Interactable);
    }

protected:
    explicit Widget(const char* style) : Style(style) {}
    virtual std::string_view State() const = 0; // such as "pressed"; a disabled widget only uses "chosen"
    bool IsPressed() const;                     // by a finger that hasn't slid off

private:
    void UpdateFrame(); // to the current state
    WidgetFrame _frame;
};
}
