#include "ui/Joystick.h"
#include "ui/EventSystem.h"
#include "ui/InputAction.h"
#include "ui/WidgetIcons.h"
#include <algorithm>
#include <glm/geometric.hpp>

namespace Platform
{
namespace
{
constexpr float KnobRadius = 38;
}

void Joystick::Move(glm::vec2 axes)
{
    _axes = axes;
    InputAction::Find("Horizontal")->_stick = axes.x;
    InputAction::Find("Vertical")->_stick = axes.y;
}

void Joystick::Reset()
{
    _pointer = NoPointer;
    _dragged = false;
    Move({0, 0});
}

void Joystick::Activated()
{
    const EventSystem& system = *EventSystem::Current();
    const Touch* touch = system.TouchOf(*Host());
    if (!touch) return;
    _pointer = touch->id;
    if (system.IsDrag(touch->start, touch->current)) Follow(touch->current);
}

void Joystick::Update(float)
{
    if (_pointer == NoPointer) EventSystem::Current()->AdoptRestingFinger(*Host());
}

void Joystick::PointerDown(const PointerEvent& event)
{
    if (!TakesInput() || _pointer != NoPointer) return;
    _pointer = event.finger;
    TouchStarted();
    if (glm::distance(GetRectangle().ScreenToLocal(event.position), Area().Centre()) > KnobRadius)
        Follow(event.position); // pressed beside the knob, on an arrow
}

void Joystick::PointerUp(const PointerEvent& event)
{
    if (event.finger != _pointer) return;
    Reset();
    TouchEnded();
}

void Joystick::Drag(const PointerEvent& event)
{
    if (event.finger == _pointer) Follow(event.position);
}

void Joystick::Follow(glm::vec2 finger)
{
    const glm::vec2 offset = GetRectangle().ScreenToLocal(finger) - Area().Centre();
    const float reach = std::max(1.0f, Area().Size().x / 2 - KnobRadius / 2), length = glm::length(offset);
    _dragged = true;
    Move(length > reach ? offset / length : offset / reach);
}

void Joystick::Draw(Painter& painter)
{
    Widget::Draw(painter);
    const Rect area = Area();
    const glm::vec2 middle = area.Centre();
    const float half = area.Size().x / 2, edge = half - 18;
    const std::pair<const char*, glm::vec2> arrows[] = {
        {"up", {0, edge}}, {"down", {0, -edge}}, {"left", {-edge, 0}}, {"right", {edge, 0}}};
    for (const auto& [name, at] : arrows)
        DrawWidgetIcon(painter, name, {middle + at - 9.0f, middle + at + 9.0f}, nullptr);
    const glm::vec2 knob = middle + _axes * (half - KnobRadius / 2);
    painter.Frame(_knob.Of(Style + ".knob", ""), {knob - KnobRadius, knob + KnobRadius});
}
}
