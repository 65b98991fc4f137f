#pragma once
#include "ui/PointerEvents.h"
#include "ui/Widget.h"

namespace Platform
{
// A round stick under the thumb. It also moves the actions "Horizontal" and "Vertical".
class Joystick final : public Widget, public PressHandler, public ClickHandler, public DragHandler
{
public:
    static constexpr int NoPointer = -10;

    Joystick() : Widget("joystick") {}
    Signal<void()> Tapped, TouchStarted, TouchEnded;

    glm::vec2 Axes() const { return _axes; } // each -1 to 1, together at most 1 long
    bool IsDragged() const { return _dragged; }
    int PointerId() const { return _pointer; } // of its finger
    void Reset();                              // lets go, whatever the finger does

    void PointerDown(const PointerEvent& event) override;
    void PointerUp(const PointerEvent& event) override;
    void PointerClick(const PointerEvent&) override { Tapped(); }
    void Drag(const PointerEvent& event) override;
    void Activated() override;   // a thumb that has rested on it meanwhile goes on
    void Update(float) override; // so does one that was put down while something covered it
    void Deactivated() override { Reset(); }
    void Draw(Painter& painter) override;
    static void Fields(auto& self, auto&& field) { Widget::Fields(self, field); }

protected:
    std::string_view State() const override { return ""; }

private:
    void Follow(glm::vec2 finger);
    void Move(glm::vec2 axes);
    glm::vec2 _axes{0};
    int _pointer = NoPointer;
    bool _dragged = false;
    Look _knob;
};
}
