#pragma once
#include "ui/ScrollArea.h"
#include "ui/Widget.h"

namespace Platform
{
// Shows and changes the position of a scroll area. Hidden while there is nothing to scroll.
class ScrollBar final : public Widget, public PressHandler, public DragHandler
{
public:
    ScrollBar() : Widget("scroll") {}
    Ref<ScrollArea> Target;

    void PointerDown(const PointerEvent& event) override { Follow(event); }
    void Drag(const PointerEvent& event) override { Follow(event); }
    void Draw(Painter& painter) override;
    static void Fields(auto& self, auto&& field)
    {
        Widget::Fields(self, field);
        field("Target", self.Target);
    }

protected:
    std::string_view State() const override { return ""; }

private:
    float KnobLength() const;
    void Follow(const PointerEvent& event);
    WidgetFrame _knob;
};
}
