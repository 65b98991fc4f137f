#pragma once
#include "ui/PointerEvents.h"
#include "ui/Widget.h"

namespace Platform
{
// An on-screen joystick. It also drives the input actions "Horizontal" and "Vertical".
class Joystick final : public Widget, public PressHandler, public ClickHandler, public DragHandler
{
public:
    static constexpr int NoPointer = -10; // no ID of a finger; those begin at 0

    Joystick() : Widget("joystick") {}
    Signal<void()> Tapped, TouchStarted, TouchEnded; // TouchEnded: not if the stick is reset or hidden before

    glm::vec2 Axes() const { return _axes; } // each -1 to 1; the length of the vector is at most 1
    bool IsDragged() const { return _isDragged; }
    int PointerId() const { return _pointer; } // ID of the finger that holds it, or NoPointer
    void Reset();                              // releases the stick, even if the finger is still down

    void PointerDown(const PointerEvent& event) override;
    void PointerUp(const PointerEvent& event) override;
    void PointerClick(const PointerEvent&) override { Tapped(); }
    void Drag(const PointerEvent& event) override;
    void Activated() override;   // continues with a finger that stayed on it while it was hidden
    void Update(float) override; // also takes a finger that came down while something covered the stick
    void Deactivated() override { Reset(); }
    void Draw(Painter& painter) override;
    static void Fields(auto& self, auto&& field) { Widget::Fields(self, field); }

protected:
    std::string_view State() const override { return ""; }

private:
    void MoveKnobTo(glm::vec2 pixels);
    void SetAxes(glm::vec2 axes);
    glm::vec2 _axes{0};
    int _pointer = NoPointer;
    bool _isDragged = false;
    WidgetFrame _knobFrame;
};
}
