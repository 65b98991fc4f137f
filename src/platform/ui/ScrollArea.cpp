#include "ui/ScrollArea.h"
#include "runtime/Clock.h"
#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <utility>

namespace Platform
{
namespace
{
// Returns the area of the content, in units of the scroll area.
Rect AreaOf(const Rectangle& content)
{
    const glm::vec2 position = content.Host()->LocalPosition();
    return {content.Local().min + position, content.Local().max + position};
}
}

void ScrollArea::Attached()
{
    Graphic::Attached();
    GetRectangle().Resized.Add(*this, [this] { Scroll({0, 0}); }); // the content may end inside the view now
}

Rectangle* ScrollArea::Content() const
{
    const Ref<Object> content = _content ? _content : Host()->Child(0);
    return content ? Rectangle::Of(*content) : nullptr;
}

glm::vec2 ScrollArea::Overflow() const
{
    const Rectangle* content = Content();
    return content ? glm::max(content->Size() - Area().Size(), glm::vec2(0)) : glm::vec2(0);
}

glm::vec2 ScrollArea::Position() const
{
    const glm::vec2 overflow = Overflow();
    glm::vec2 position(0, 1);
    for (int axis = 0; axis < 2; ++axis)
        if (overflow[axis] > 0)
            position[axis] = std::clamp((Area().min[axis] - AreaOf(*Content()).min[axis]) / overflow[axis], 0.0f, 1.0f);
    return position;
}

void ScrollArea::SetPosition(glm::vec2 position)
{
    if (const Rectangle* content = Content()) Scroll(Area().min - position * Overflow() - AreaOf(*content).min);
}

void ScrollArea::Scroll(glm::vec2 units)
{
    const Rectangle* content = Content();
    if (!content) return;
    const Rect view = Area(), contentArea = AreaOf(*content);
    const glm::vec2 overflow = Overflow();
    glm::vec2 min = view.min - overflow - contentArea.min, max = view.min - contentArea.min;
    if (overflow.y <= 0) min.y = max.y = view.max.y - contentArea.max.y; // short content stays at the top
    units = glm::clamp(units, min, max);
    if (!Horizontal) units.x = 0;
    if (!Vertical) units.y = 0;
    if (glm::dot(units, units) < 1e-6f) return;
    content->Host()->SetLocalPosition(content->Host()->LocalPosition() + glm::vec3(units, 0));
    Changed(Position());
}

Ref<ScrollArea> ScrollArea::FindOuterArea() const
{
    return Host()->Parent() ? Host()->Parent()->FindInParents<ScrollArea>() : nullptr;
}

bool ScrollArea::CanMove(glm::vec2 offset) const
{
    const bool isHorizontal = std::abs(offset.x) > std::abs(offset.y);
    return isHorizontal ? Horizontal && Overflow().x > 0 : Vertical && Overflow().y > 0;
}

bool ScrollArea::Stop()
{
    constexpr float MinVisibleSpeed = 60; // units a second
    return glm::length(std::exchange(_speed, glm::vec2(0))) > MinVisibleSpeed;
}

void ScrollArea::BeginDrag(const PointerEvent& event)
{
    _dragTaker = CanMove(event.position - event.start) ? nullptr : FindOuterArea();
    if (_dragTaker) _dragTaker->BeginDrag(event);
}

void ScrollArea::EndDrag(const PointerEvent& event)
{
    _isDragged = false;
    if (_dragTaker) _dragTaker->EndDrag(event);
}

void ScrollArea::Drag(const PointerEvent& event)
{
    if (_dragTaker) return _dragTaker->Drag(event);
    const glm::vec2 moved =
        GetRectangle().ScreenToLocal(event.position) - GetRectangle().ScreenToLocal(event.position - event.delta);
    _isDragged = true;
    _dragOffset += moved;
    Scroll(moved);
}

void ScrollArea::Wheel(const PointerEvent& event)
{
    if (const Ref<ScrollArea> outer = FindOuterArea(); outer && !CanMove(event.delta)) return outer->Wheel(event);
    _speed = {0, 0};
    Scroll(-event.delta * WheelStep);
}

void ScrollArea::LateUpdate(float)
{
    constexpr float Braking = 4, MinSpeed = 1; // e-folds a second; units a second
    Scroll({0, 0});                            // the content may have become shorter
    const float dt = Clock::UnscaledDelta();
    if (dt <= 0) return;
    if (_isDragged)
        _speed = glm::mix(_speed, _dragOffset / dt, 0.5f); // smoothed over a few frames
    else if (glm::length(_speed) > MinSpeed)
    {
        Clock::KeepSmooth();
        _speed *= std::exp(-Braking * dt);
        const glm::vec2 before = Position();
        Scroll(_speed * dt);
        if (Position() == before) _speed = {0, 0}; // at its end
    }
    else
        _speed = {0, 0};
    _dragOffset = {0, 0};
}
}
