#pragma once
#include "ui/Graphic.h"
#include "ui/PointerEvents.h"

namespace Platform
{
// Shows a part of a child that may be larger, moved by drag and wheel. What lies outside is neither seen nor touched. A drag
// along which it can't move is that of the area around it.
class ScrollArea final : public Graphic, public PressHandler, public DragHandler, public WheelHandler, public RunningHandler
{
public:
    ScrollArea() { SetMark(ClipMark); }
    bool Horizontal = false, Vertical = true;
    float WheelStep = 64; // units a notch
    Signal<void(glm::vec2)> Changed;

    Rectangle* Content() const; // the first child, unless another was set
    void SetContent(Ref<Object> content) { _content = content; }

    glm::vec2 Position() const; // 0 = left or bottom, 1 = right or top
    void SetPosition(glm::vec2 position);
    glm::vec2 Hidden() const;     // how much longer the content is, in units
    void Scroll(glm::vec2 units); // moves the content, as far as there is some

    void Attached() override;
    void Deactivated() override { Stop(); }
    bool Stop() override;
    void PointerDown(const PointerEvent&) override { Stop(); }
    void BeginDrag(const PointerEvent& event) override;
    void Drag(const PointerEvent& event) override;
    void EndDrag(const PointerEvent& event) override;
    void Wheel(const PointerEvent& event) override;
    void LateUpdate(float dt) override; // runs out after a drag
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
    Ref<ScrollArea> Around() const;
    bool CanMove(glm::vec2 way) const; // along the longer side

    Ref<Object> _content;
    Ref<ScrollArea> _instead;         // it moves in this drag
    glm::vec2 _speed{0}, _dragged{0}; // units a second; since the last step
    bool _held = false;
};
}
