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
Rect PlaceOf(const Rectangle& content)
{
    const glm::vec2 at = content.Host()->LocalPosition();
    return {content.Local().min + at, content.Local().max + at};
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

glm::vec2 ScrollArea::Hidden() const
{
    const Rectangle* content = Content();
    return content ? glm::max(content->Size() - Area().Size(), glm::vec2(0)) : glm::vec2(0);
}

glm::vec2 ScrollArea::Position() const
{
    const glm::vec2 hidden = Hidden();
    glm::vec2 position(0, 1);
    for (int axis = 0; axis < 2; ++axis)
        if (hidden[axis] > 0)
            position[axis] = std::clamp((Area().min[axis] - PlaceOf(*Content()).min[axis]) / hidden[axis], 0.0f, 1.0f);
    return position;
}

void ScrollArea::SetPosition(glm::vec2 position)
{
    if (const Rectangle* content = Content()) Scroll(Area().min - position * Hidden() - PlaceOf(*content).min);
}

void ScrollArea::Scroll(glm::vec2 units)
{
    const Rectangle* content = Content();
    if (!content) return;
    const Rect view = Area(), all = PlaceOf(*content);
    const glm::vec2 hidden = Hidden();
    glm::vec2 least = view.min - hidden - all.min, most = view.min - all.min;
    if (hidden.y <= 0) least.y = most.y = view.max.y - all.max.y; // short content stays at the top
    units = glm::clamp(units, least, most);
    if (!Horizontal) units.x = 0;
    if (!Vertical) units.y = 0;
    if (glm::dot(units, units) < 1e-6f) return;
    content->Host()->SetLocalPosition(content->Host()->LocalPosition() + glm::vec3(units, 0));
    Changed(Position());
}

Ref<ScrollArea> ScrollArea::Around() const
{
    return Host()->Parent() ? Host()->Parent()->InParents<ScrollArea>() : nullptr;
}

bool ScrollArea::CanMove(glm::vec2 way) const
{
    const bool isAcross = std::abs(way.x) > std::abs(way.y);
    return isAcross ? Horizontal && Hidden().x > 0 : Vertical && Hidden().y > 0;
}

bool ScrollArea::Stop()
{
    constexpr float Seen = 60; // units a second
    return glm::length(std::exchange(_speed, glm::vec2(0))) > Seen;
}

void ScrollArea::BeginDrag(const PointerEvent& event)
{
    _instead = CanMove(event.position - event.start) ? nullptr : Around();
    if (_instead) _instead->BeginDrag(event);
}

void ScrollArea::EndDrag(const PointerEvent& event)
{
    _held = false;
    if (_instead) _instead->EndDrag(event);
}

void ScrollArea::Drag(const PointerEvent& event)
{
    if (_instead) return _instead->Drag(event);
    const glm::vec2 moved =
        GetRectangle().ScreenToLocal(event.position) - GetRectangle().ScreenToLocal(event.position - event.delta);
    _held = true;
    _dragged += moved;
    Scroll(moved);
}

void ScrollArea::Wheel(const PointerEvent& event)
{
    if (const Ref<ScrollArea> around = Around(); around && !CanMove(event.delta)) return around->Wheel(event);
    _speed = {0, 0};
    Scroll(-event.delta * WheelStep);
}

void ScrollArea::LateUpdate(float)
{
    Scroll({0, 0}); // the content may have become shorter
    const float dt = Clock::UnscaledDelta();
    if (dt <= 0) return;
    if (_held)
        _speed = glm::mix(_speed, _dragged / dt, 0.5f);
    else if (glm::dot(_speed, _speed) > 1)
    {
        Clock::KeepSmooth();
        _speed *= std::exp(-4 * dt);
        const glm::vec2 before = Position();
        Scroll(_speed * dt);
        if (Position() == before) _speed = {0, 0}; // at its end
    }
    else
        _speed = {0, 0};
    _dragged = {0, 0};
}
}
