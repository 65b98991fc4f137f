#include "ui/Rectangle.h"
#include <glm/common.hpp>
#include <utility>

namespace Platform
{
Rectangle* Rectangle::Of(const Object& object)
{
    for (const auto& c : object.Components())
        if (c->Mark() & RectangleMark) return static_cast<Rectangle*>(c.get());
    return nullptr;
}

Rectangle& Rectangle::GetOrAdd(Object& object)
{
    Rectangle* found = Of(object);
    return found ? *found : *object.Add<Rectangle>();
}

const Rectangle* Rectangle::Above() const
{
    const auto parent = Host()->Parent();
    return parent ? Of(*parent) : nullptr;
}

Rect Rectangle::Room() const
{
    const Rectangle* above = Above();
    return above ? above->_local : Rect{};
}

glm::vec2 Rectangle::TieNow() const
{
    const Rect room = Room();
    return room.min + room.Size() * Sided(glm::mix(_anchorMin, _anchorMax, _pivot));
}

// Moves the object with its point between the anchors. The rectangles below are updated only if this one has changed
// its own area.
void Rectangle::Resolve()
{
    Object& host = *Host();
    const glm::vec2 tie = TieNow();
    if (tie != _tie) host.SetLocalPosition(host.LocalPosition() + glm::vec3(tie - _tie, 0));
    _tie = tie;

    const glm::vec2 size = _stretch + Room().Size() * (_anchorMax - _anchorMin), pivot = Sided(_pivot);
    const Rect local{-pivot * size, (1.0f - pivot) * size};
    if (local == _local) return;
    _local = local;
    for (const auto& child : host.Children())
        if (Rectangle* below = Of(*child)) below->Resolve();
    Resized();
    if (const auto parent = host.Parent())
        for (const auto& c : parent->Components())
            if (c->Mark() & LayoutMark) c->ChildrenChanged();
}

// Keeps the position of the object.
void Rectangle::Attached()
{
    const glm::vec3 place = Host()->LocalPosition();
    _tie = TieNow();
    Resolve();
    Follow();
    Host()->SetLocalPosition(place);
}

void Rectangle::FieldsSet()
{
    Resolve();
    Follow();
}

void Rectangle::Follow()
{
    const Rectangle* above = Above();
    const bool mirrored = above && above->_mirrorsBelow;
    if (mirrored != _mirrored)
    {
        const glm::vec2 position = Position();
        _mirrored = mirrored;
        Resolve();
        SetPosition(position);
    }
    if (!_wasTold) Spread(mirrored);
}

void Rectangle::Spread(bool mirrored)
{
    if (std::exchange(_mirrorsBelow, mirrored) == mirrored) return;
    for (const auto& child : Host()->Children())
        if (Rectangle* below = Of(*child)) below->Follow();
}

void Rectangle::MirrorBelow(bool mirrored)
{
    _wasTold = true;
    Spread(mirrored);
}

void Rectangle::ParentChanged(bool keptWorld)
{
    if (keptWorld) // keeps the visible area and changes the values relative to the parent
    {
        const Rectangle* above = Above();
        if (std::exchange(_mirrored, above && above->_mirrorsBelow) != _mirrored) _pivot.x = 1 - _pivot.x;
        _stretch = Size() - Room().Size() * (_anchorMax - _anchorMin);
        _tie = TieNow();
    }
    Resolve();
    Follow();
}

void Rectangle::SetAnchors(glm::vec2 min, glm::vec2 max)
{
    _anchorMin = min;
    _anchorMax = max;
    Resolve();
}

void Rectangle::SetPivot(glm::vec2 pivot)
{
    _pivot = pivot;
    Resolve();
}

glm::vec2 Rectangle::Position() const
{
    const glm::vec2 from = glm::vec2(Host()->LocalPosition()) - _tie;
    return _mirrored ? glm::vec2(-from.x, from.y) : from;
}

void Rectangle::SetPosition(glm::vec2 position)
{
    Object& host = *Host();
    if (_mirrored) position.x = -position.x;
    host.SetLocalPosition({position + _tie, host.LocalPosition().z});
}

void Rectangle::SetSize(glm::vec2 size)
{
    _stretch += size - Size();
    Resolve();
}

void Rectangle::SetSize(int axis, float size)
{
    glm::vec2 both = Size();
    both[axis] = size;
    SetSize(both);
}

glm::vec2 Rectangle::OffsetMin() const { return Position() - _pivot * _stretch; }
glm::vec2 Rectangle::OffsetMax() const { return Position() + (1.0f - _pivot) * _stretch; }

void Rectangle::SetOffsets(glm::vec2 min, glm::vec2 max)
{
    _stretch = max - min;
    Resolve();
    SetPosition(glm::mix(min, max, _pivot));
}

float Rectangle::Rotation() const { return Host()->LocalAngles().z; }

std::array<glm::vec2, 4> Rectangle::Corners() const
{
    const glm::mat4& world = Host()->World();
    const auto at = [&](float x, float y) { return glm::vec2(world * glm::vec4(x, y, 0, 1)); };
    return {at(_local.min.x, _local.min.y), at(_local.min.x, _local.max.y), at(_local.max.x, _local.max.y),
            at(_local.max.x, _local.min.y)};
}

void Rectangle::SetWorldPosition(glm::vec2 place)
{
    Object& host = *Host();
    host.SetPosition({place, host.Position().z});
}

glm::vec2 Rectangle::ScreenToLocal(glm::vec2 pixels) const
{
    return Host()->PointToLocal({pixels, Host()->Position().z});
}
}
