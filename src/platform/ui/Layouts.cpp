#include "ui/Layout.h"
#include <algorithm>
#include <cmath>

namespace Platform
{
namespace
{
float Around(const glm::vec4& padding, int axis) { return padding[axis] + padding[axis + 2]; }
}

LayoutNeed LineLayout::Need(int axis) const
{
    LayoutNeed all;
    const auto items = Items();
    for (const Rectangle* item : items)
    {
        const LayoutNeed one = NeedOf(*item->Host(), axis);
        if (axis == _axis)
            all = {all.minimum + one.minimum, all.preferred + one.preferred, all.flexible + one.flexible};
        else
            all = {std::max(all.minimum, one.minimum), std::max(all.preferred, one.preferred),
                   std::max(all.flexible, one.flexible)};
    }
    const float extra =
        Around(Padding, axis) + (axis == _axis && !items.empty() ? Spacing * float(items.size() - 1) : 0);
    return {all.minimum + extra, all.preferred + extra, all.flexible};
}

void LineLayout::Arrange(int axis)
{
    const float room = Area().Size()[axis] - Around(Padding, axis);
    const auto items = Items();
    if (axis != _axis)
    {
        for (Rectangle* item : items)
        {
            const LayoutNeed need = NeedOf(*item->Host(), axis);
            const bool all = Across == Align::Stretch || need.flexible > 0;
            const float size = all ? room : std::min(need.preferred, std::max(room, need.minimum));
            const float share = all || Across == Align::Start ? 0 : Across == Align::Centre ? 0.5f : 1;
            Put(*item, axis, Padding[axis] + (room - size) * share, size);
        }
        return;
    }
    const LayoutNeed need = Need(axis);
    const float left = Area().Size()[axis] - need.preferred, shrink = need.preferred - need.minimum;
    // How far all items shrink: 0 = preferred size, 1 = minimum.
    const float scarce = left < 0 && shrink > 0 ? std::min(1.0f, -left / shrink) : 0;
    const float free = need.flexible > 0 ? 0 : std::max(0.0f, left);
    float at = Padding[axis] + (Along == Align::Centre ? free / 2 : Along == Align::End ? free : 0);
    const float gap = Spacing + (Along == Align::Stretch && items.size() > 1 ? free / float(items.size() - 1) : 0);
    for (Rectangle* item : items)
    {
        const LayoutNeed one = NeedOf(*item->Host(), axis);
        float size = std::lerp(one.preferred, one.minimum, scarce);
        if (left > 0 && need.flexible > 0) size += left * one.flexible / need.flexible;
        Put(*item, axis, at, size);
        at += size + gap;
    }
}

int GridLayout::ColumnCount() const
{
    if (Columns > 0) return Columns;
    const float room = Area().Size().x - Around(Padding, 0) + Spacing.x;
    return std::max(1, int(std::floor(room / std::max(1.0f, Cell.x + Spacing.x) + 0.001f)));
}

LayoutNeed GridLayout::Need(int axis) const
{
    const int items = int(Items().size()), columns = ColumnCount();
    const int count = axis == 0 ? std::min(items, columns) : (items + columns - 1) / columns;
    const float size =
        Around(Padding, axis) + float(count) * Cell[axis] + float(std::max(0, count - 1)) * Spacing[axis];
    return {size, size, 0};
}

void GridLayout::Arrange(int axis)
{
    const int columns = ColumnCount();
    int i = 0;
    for (Rectangle* item : Items())
    {
        const int place = axis == 0 ? i % columns : i / columns;
        const float from = Padding[axis] + float(place) * (Cell[axis] + Spacing[axis]);
        Put(*item, axis, from, Cell[axis]);
        ++i;
    }
}

void FitContent::Arrange(int axis)
{
    if (axis == 0 ? Width : Height) Area().SetSize(axis, NeedOf(*Host(), axis).preferred);
}
}
