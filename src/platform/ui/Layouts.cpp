#include "ui/Layout.h"
#include <algorithm>
#include <cmath>

namespace Platform
{
namespace
{
float PaddingAlong(int axis, const glm::vec4& padding) { return padding[axis] + padding[axis + 2]; }

// Returns the share of the free space that is before the content.
float ShareBefore(Align align)
{
    switch (align)
    {
    case Align::Centre: return 0.5f;
    case Align::End: return 1;
    default: return 0;
    }
}
}

SizeRequest LineLayout::GetSizeRequest(int axis) const
{
    SizeRequest all;
    const auto items = Items();
    for (const Rectangle* item : items)
    {
        const SizeRequest one = SizeRequestOf(*item->Host(), axis);
        if (axis == _axis)
            all = {all.minimum + one.minimum, all.preferred + one.preferred, all.flexible + one.flexible};
        else
            all = {std::max(all.minimum, one.minimum), std::max(all.preferred, one.preferred),
                   std::max(all.flexible, one.flexible)};
    }
    const float spacing = axis == _axis && !items.empty() ? Spacing * float(items.size() - 1) : 0;
    const float extra = PaddingAlong(axis, Padding) + spacing;
    return {all.minimum + extra, all.preferred + extra, all.flexible};
}

void LineLayout::Arrange(int axis)
{
    if (axis == _axis)
        ArrangeAlong();
    else
        ArrangeAcross();
}

void LineLayout::ArrangeAcross()
{
    const int axis = 1 - _axis;
    const float available = Area().Size()[axis] - PaddingAlong(axis, Padding);
    for (Rectangle* item : Items())
    {
        const SizeRequest request = SizeRequestOf(*item->Host(), axis);
        const bool isStretched = Across == Align::Stretch || request.flexible > 0;
        const float size = isStretched ? available : std::min(request.preferred, std::max(available, request.minimum));
        const float before = isStretched ? 0 : (available - size) * ShareBefore(Across);
        PlaceItem(*item, axis, Padding[axis] + before, size);
    }
}

void LineLayout::ArrangeAlong()
{
    const int axis = _axis;
    const auto items = Items();
    const SizeRequest all = GetSizeRequest(axis);
    const float remaining = Area().Size()[axis] - all.preferred; // negative = too little space
    const float maxShrink = all.preferred - all.minimum;
    // How far all items shrink: 0 = preferred size, 1 = minimum.
    const float shrink = remaining < 0 && maxShrink > 0 ? std::min(1.0f, -remaining / maxShrink) : 0;
    const bool isShared = remaining > 0 && all.flexible > 0; // flexible items take the remaining space
    const float free = all.flexible > 0 ? 0 : std::max(0.0f, remaining);
    const bool isSpread = Along == Align::Stretch && items.size() > 1;
    const float gap = Spacing + (isSpread ? free / float(items.size() - 1) : 0);
    float from = Padding[axis] + free * ShareBefore(Along);
    for (Rectangle* item : items)
    {
        const SizeRequest request = SizeRequestOf(*item->Host(), axis);
        float size = std::lerp(request.preferred, request.minimum, shrink);
        if (isShared) size += remaining * request.flexible / all.flexible;
        PlaceItem(*item, axis, from, size);
        from += size + gap;
    }
}

int GridLayout::ColumnCount() const
{
    if (Columns > 0) return Columns;
    constexpr float Tolerance = 0.001f;                                         // of a column
    const float width = Area().Size().x - PaddingAlong(0, Padding) + Spacing.x; // the last column needs no spacing
    return std::max(1, int(std::floor(width / std::max(1.0f, Cell.x + Spacing.x) + Tolerance)));
}

SizeRequest GridLayout::GetSizeRequest(int axis) const
{
    const int items = int(Items().size()), columns = ColumnCount();
    const int count = axis == 0 ? std::min(items, columns) : (items + columns - 1) / columns;
    const float size =
        PaddingAlong(axis, Padding) + float(count) * Cell[axis] + float(std::max(0, count - 1)) * Spacing[axis];
    return {size, size, 0};
}

void GridLayout::Arrange(int axis)
{
    const int columns = ColumnCount();
    int i = 0;
    for (Rectangle* item : Items())
    {
        const int index = axis == 0 ? i % columns : i / columns; // of the column or row
        const float from = Padding[axis] + float(index) * (Cell[axis] + Spacing[axis]);
        PlaceItem(*item, axis, from, Cell[axis]);
        ++i;
    }
}

void FitContent::Arrange(int axis)
{
    if (axis == 0 ? Width : Height) Area().SetSize(axis, SizeRequestOf(*Host(), axis).preferred);
}
}
