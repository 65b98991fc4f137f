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
constexpr float KnobRadius = 38; // units
}

void Joystick::SetAxes(glm::vec2 axes)
{
    _axes = axes;
    InputAction::Find("Horizontal")->_stick = axes.x;
    InputAction::Find("Vertical")->_stick = axes.y;
}

void Joystick::Reset()
{
    _pointer = NoPointer;
    _isDragged = false;
    SetAxes({0, 0});
}

void Joystick::Activated()
{
    const EventSystem& system = *EventSystem::Current();
    const Touch* touch = system.TouchOf(*Host());
    if (!touch) return;
    _pointer = touch->id;
    if (system.IsDrag(touch->start, touch->current)) MoveKnobTo(touch->current);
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
        MoveKnobTo(event.position); // pressed beside the knob, on an arrow
}

void Joystick::PointerUp(const PointerEvent& event)
{
    if (event.finger != _pointer) return;
    Reset();
    TouchEnded();
}

void Joystick::Drag(const PointerEvent& event)
{
    if (event.finger == _pointer) MoveKnobTo(event.position);
}

void Joystick::MoveKnobTo(glm::vec2 pixels)
{
    const glm::vec2 offset = GetRectangle().ScreenToLocal(pixels) - Area().Centre();
    // At its limit, the knob exceeds the edge by half its radius.
    const float range = std::max(1.0f, Area().Size().x / 2 - KnobRadius / 2), length = glm::length(offset);
    _isDragged = true;
    SetAxes(length > range ? offset / length : offset / range);
}

void Joystick::Draw(Painter& painter)
{
    constexpr float ArrowRadius = 9, ArrowMargin = 18; // units; ArrowMargin: from an arrow's centre to the edge
    Widget::Draw(painter);
    const Rect area = Area();
    const glm::vec2 middle = area.Centre();
    const float radius = area.Size().x / 2, distance = radius - ArrowMargin;
    const std::pair<const char*, glm::vec2> arrows[] = {
        {"up", {0, distance}}, {"down", {0, -distance}}, {"left", {-distance, 0}}, {"right", {distance, 0}}};
    for (const auto& [icon, offset] : arrows)
        DrawWidgetIcon(painter, icon, {middle + offset - ArrowRadius, middle + offset + ArrowRadius}, nullptr);
    const glm::vec2 knob = middle + _axes * (radius - KnobRadius / 2);
    painter.Frame(_knobFrame.Select(Style + ".knob", ""), {knob - KnobRadius, knob + KnobRadius});
}
}
