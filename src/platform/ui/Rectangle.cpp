#include "ui/Rectangle.h"
#include <glm/common.hpp>
#include <utility>

namespace Platform
{
Rectangle* Rectangle::Of(const Object& object)
{
    for (const auto& c : object.Components())
        if (c->TypeFlags() & RectangleFlag) return static_cast<Rectangle*>(c.get());
    return nullptr;
}

Rectangle& Rectangle::GetOrAdd(Object& object)
{
    Rectangle* found = Of(object);
    return found ? *found : *object.Add<Rectangle>();
}

const Rectangle* Rectangle::GetParent() const
{
    const auto parent = Host()->Parent();
    return parent ? Of(*parent) : nullptr;
}

Rect Rectangle::ParentArea() const
{
    const Rectangle* parent = GetParent();
    return parent ? parent->_local : Rect{};
}

glm::vec2 Rectangle::FindAnchorPoint() const
{
    const Rect parent = ParentArea();
    return parent.min + parent.Size() * MirrorShare(glm::mix(_anchorMin, _anchorMax, _pivot));
}

// Moves the object with its point between the anchors. The rectangles below are updated only if this one has changed
// its own area.
void Rectangle::UpdateArea()
{
    Object& host = *Host();
    const glm::vec2 anchorPoint = FindAnchorPoint();
    if (anchorPoint != _anchorPoint)
        host.SetLocalPosition(host.LocalPosition() + glm::vec3(anchorPoint - _anchorPoint, 0));
    _anchorPoint = anchorPoint;

    const glm::vec2 size = _sizeDelta + ParentArea().Size() * (_anchorMax - _anchorMin);
    const glm::vec2 pivot = MirrorShare(_pivot);
    const Rect local{-pivot * size, (1.0f - pivot) * size};
    if (local == _local) return;
    _local = local;
    for (const auto& child : host.Children())
        if (Rectangle* rectangle = Of(*child)) rectangle->UpdateArea();
    Resized();
    if (const auto parent = host.Parent())
        for (const auto& component : parent->Components())
            if (component->TypeFlags() & LayoutFlag) component->ChildrenChanged();
}

// Keeps the position of the object.
void Rectangle::Attached()
{
    const glm::vec3 position = Host()->LocalPosition();
    _anchorPoint = FindAnchorPoint();
    UpdateArea();
    InheritMirroring();
    Host()->SetLocalPosition(position);
}

void Rectangle::FieldsSet()
{
    UpdateArea();
    InheritMirroring();
}

void Rectangle::InheritMirroring()
{
    const Rectangle* parent = GetParent();
    const bool mirrored = parent && parent->_mirrorsChildren;
    if (mirrored != _mirrored)
    {
        const glm::vec2 position = Position();
        _mirrored = mirrored;
        UpdateArea();
        SetPosition(position);
    }
    if (!_hasOwnSetting) SetChildrenMirrored(mirrored);
}

void Rectangle::SetChildrenMirrored(bool mirrored)
{
    if (std::exchange(_mirrorsChildren, mirrored) == mirrored) return;
    for (const auto& child : Host()->Children())
        if (Rectangle* rectangle = Of(*child)) rectangle->InheritMirroring();
}

void Rectangle::MirrorChildren(bool mirrored)
{
    _hasOwnSetting = true;
    SetChildrenMirrored(mirrored);
}

void Rectangle::ParentChanged(bool keptWorld)
{
    if (keptWorld) // keeps the visible area and changes the values relative to the parent
    {
        const Rectangle* parent = GetParent();
        const bool wasMirrored = std::exchange(_mirrored, parent && parent->_mirrorsChildren);
        if (wasMirrored != _mirrored) _pivot.x = 1 - _pivot.x;
        _sizeDelta = Size() - ParentArea().Size() * (_anchorMax - _anchorMin);
        _anchorPoint = FindAnchorPoint();
    }
    UpdateArea();
    InheritMirroring();
}

void Rectangle::SetAnchors(glm::vec2 min, glm::vec2 max)
{
    _anchorMin = min;
    _anchorMax = max;
    UpdateArea();
}

void Rectangle::SetPivot(glm::vec2 pivot)
{
    _pivot = pivot;
    UpdateArea();
}

glm::vec2 Rectangle::Position() const
{
    const glm::vec2 position = glm::vec2(Host()->LocalPosition()) - _anchorPoint;
    return _mirrored ? glm::vec2(-position.x, position.y) : position;
}

void Rectangle::SetPosition(glm::vec2 position)
{
    Object& host = *Host();
    if (_mirrored) position.x = -position.x;
    host.SetLocalPosition({position + _anchorPoint, host.LocalPosition().z});
}

void Rectangle::SetSize(glm::vec2 size)
{
    _sizeDelta += size - Size();
    UpdateArea();
}

void Rectangle::SetSize(int axis, float size)
{
    glm::vec2 newSize = Size();
    newSize[axis] = size;
    SetSize(newSize);
}

glm::vec2 Rectangle::OffsetMin() const { return Position() - _pivot * _sizeDelta; }
glm::vec2 Rectangle::OffsetMax() const { return Position() + (1.0f - _pivot) * _sizeDelta; }

void Rectangle::SetOffsets(glm::vec2 min, glm::vec2 max)
{
    _sizeDelta = max - min;
    UpdateArea();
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

void Rectangle::SetWorldPosition(glm::vec2 position)
{
    Object& host = *Host();
    host.SetPosition({position, host.Position().z});
}

glm::vec2 Rectangle::ScreenToLocal(glm::vec2 pixels) const
{
    return Host()->PointToLocal({pixels, Host()->Position().z});
}
}
