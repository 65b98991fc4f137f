#pragma once
#include "ui/Graphic.h"
#include "ui/PointerEvents.h"

namespace Platform
{
// Shows a part of a child that may be larger; drags and the wheel move it. Content outside of the area is neither drawn
// nor touched. Drags in a direction in which this area can't scroll go to the scroll area around it.
class ScrollArea final : public Graphic,
                         public PressHandler,
                         public DragHandler,
                         public WheelHandler,
                         public RunningHandler
{
public:
    ScrollArea() { SetTypeFlags(ClipFlag); }
    bool Horizontal = false, Vertical = true;
    float WheelStep = 64; // units per notch
    Signal<void(glm::vec2)> Changed;

    Rectangle* Content() const; // the first child, unless another was set
    void SetContent(Ref<Object> content) { _content = content; }

    glm::vec2 Position() const; // 0 = left or bottom, 1 = right or top
    void SetPosition(glm::vec2 position);
    glm::vec2 Overflow() const;   // by how much the content exceeds the area, in units
    void Scroll(glm::vec2 units); // moves the content, at most to its end

    void Attached() override;
    void Deactivated() override { Stop(); }
    bool Stop() override;
    void PointerDown(const PointerEvent&) override { Stop(); }
    void BeginDrag(const PointerEvent& event) override;
    void Drag(const PointerEvent& event) override;
    void EndDrag(const PointerEvent& event) override;
    void Wheel(const PointerEvent& event) override;
    void LateUpdate(float dt) override; // keeps moving after a drag, and slows down
    void Draw(Painter&) override {}
    static void Fields(auto& self, auto&& field)
    {
        Graphic::Fields(self, field);
        field("Horizontal", self.Horizontal);
        field("Vertical", self.Vertical);
        field("WheelStep", self.WheelStep);
        field("Content", self._content);
        field("Changed", self.Changed);
    }

private:
    Ref<ScrollArea> FindOuterArea() const; // null without one
    bool CanMove(glm::vec2 offset) const;  // along the axis on which `offset` is longer

    Ref<Object> _content;
    Ref<ScrollArea> _dragTaker; // the area around this one, if that takes the current drag
    glm::vec2 _speed{0};        // units per second
    glm::vec2 _dragOffset{0};   // units since the last update
    bool _isDragged = false;
};
}
