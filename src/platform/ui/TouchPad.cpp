#include "ui/TouchPad.h"
#include "ui/Canvas.h"
#include "ui/EventSystem.h"
#include <cmath>
#include <glm/geometric.hpp>

namespace Platform
{
void TouchPad::PointerClick(const PointerEvent& event)
{
    // _isDragged misses a swipe within one frame, IsDrag() a finger that has come back.
    if (!_isDragged && !EventSystem::Current()->IsDrag(event.start, event.position)) Tapped(event.position);
}

void TouchRegion::PointerUp(const PointerEvent& event)
{
    if (!EventSystem::Current()->IsDrag(event.start, event.position)) PointerWentUp(event.position);
}

void TouchPad::PointerUp(const PointerEvent& event)
{
    if (event.finger == _finger) // with two fingers, the later one counts
    {
        const Touch* other = EventSystem::Current()->TouchOf(*Host()); // the earlier finger takes over
        _finger = other ? other->id : -1;
        _touchPosition = other ? other->current : glm::vec2(0);
    }
    Released();
}

void TouchPad::Update(float dt)
{
    constexpr float Braking = 6, MinMovement = 0.1f; // of the inertia: e-folds a second; units
    if (const Touch* touch = Input::Find(_finger))
    {
        const auto canvas = Canvas::Of(*Host());
        const float scale = canvas ? canvas->Scale() : 1; // pixels per unit
        _touchPosition = touch->current;
        _isDragged |= EventSystem::Current()->IsDrag(touch->start, touch->current);
        _axes = (touch->current - touch->last) / scale * Sensitivity;
    }
    else if (Inertia && glm::length(_axes) > MinMovement)
        _axes *= std::exp(-Braking * dt);
    else
        _axes = {0, 0};
}
}
