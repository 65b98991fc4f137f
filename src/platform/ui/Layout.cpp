#include "ui/Layout.h"
#include "runtime/Frame.h"
#include "ui/Graphic.h"
#include <algorithm>
#include <utility>

namespace Platform
{
namespace
{
std::vector<Ref<Layout>> waiting;
bool arranging = false; // changes that layouts make themselves are ignored

bool HasLayout(const Object& object)
{
    return std::ranges::any_of(object.Components(), [](const auto& c) {
        return c->Mark() & LayoutMark && c->Enabled() && dynamic_cast<Layout*>(c.get());
    });
}
}

const bool Layout::Filled = (Frame::Fill(FrameStep::Layout, &Layout::Step), true);

void Layout::Attached()
{
    Rectangle::GetOrAdd(*Host()).Resized.Add(*this, [this] { Changed(); });
    Changed();
}

void Layout::Await()
{
    if (!std::exchange(_waiting, true)) waiting.push_back(*this);
}

void Layout::Changed()
{
    if (!arranging) Await();
}

void Layout::ContentChanged(const Object& host)
{
    if (arranging) return;
    const auto tell = [](const Object& object) {
        for (const auto& c : object.Components())
            if (c->Mark() & LayoutMark)
                if (auto* layout = dynamic_cast<Layout*>(c.get())) layout->Changed();
    };
    tell(host); // the object may fit itself to its content
    if (const auto parent = host.Parent()) tell(*parent);
}

// Graphics with a frame keep their size, unless they have a FitContent. Other objects are as large as their content;
// without any, they keep their size, too.
LayoutNeed Layout::NeedOf(const Object& object, int axis)
{
    LayoutNeed need, wanted{-1, -1, -1}; // wanted: from a LayoutItem, -1 = not set
    bool measured = false, keeps = false, fits = false;
    for (const auto& c : object.Components())
    {
        if (c->Mark() & GraphicMark) keeps |= static_cast<const Graphic&>(*c).KeepsSize();
        if (!(c->Mark() & LayoutMark) || !c->Enabled()) continue;
        const LayoutNeed one = dynamic_cast<const Measured&>(*c).Need(axis);
        if (dynamic_cast<const LayoutItem*>(c.get()))
            wanted = one;
        else if (const auto* fit = dynamic_cast<const FitContent*>(c.get()))
            fits = axis == 0 ? fit->Width : fit->Height;
        else
        {
            measured = true;
            need = {std::max(need.minimum, one.minimum), std::max(need.preferred, one.preferred),
                    std::max(need.flexible, one.flexible)};
        }
    }
    const Rectangle* place = Rectangle::Of(object);
    if (place && (keeps ? !fits : !measured && wanted.preferred < 0 && wanted.flexible <= 0))
        need.minimum = need.preferred = place->Size()[axis];
    // The current size may come from a layout.
    if (wanted.preferred >= 0) need = {std::min(need.minimum, wanted.preferred), wanted.preferred, need.flexible};
    if (wanted.minimum >= 0) need.minimum = wanted.minimum;
    if (wanted.flexible >= 0) need.flexible = wanted.flexible;
    need.preferred = std::max(need.preferred, need.minimum);
    return need;
}

std::vector<Rectangle*> Layout::Items() const
{
    std::vector<Rectangle*> items;
    for (const auto& child : Host()->Children())
    {
        const auto item = child->Get<LayoutItem>();
        Rectangle* place = Rectangle::Of(*child);
        if (place && child->Active() && !(item && item->Ignore)) items.push_back(place);
    }
    return items;
}

void Layout::Put(Rectangle& item, int axis, float from, float size)
{
    glm::vec2 min = item.AnchorMin(), max = item.AnchorMax(), place = item.Position();
    const float pivot = item.Pivot()[axis];
    min[axis] = max[axis] = axis == 0 ? 0.0f : 1.0f;
    place[axis] = axis == 0 ? from + pivot * size : -from - (1 - pivot) * size;
    item.SetAnchors(min, max);
    item.SetSize(axis, size);
    item.SetPosition(place);
}

void Layout::ArrangeTree(Object& object, int axis)
{
    for (const bool isFirst : {true, false})
        for (const auto& c : object.Components())
            if (c->Mark() & LayoutMark && c->Enabled())
                if (auto* layout = dynamic_cast<Layout*>(c.get()); layout && layout->ComesFirst() == isFirst)
                    layout->Arrange(axis);
    for (const auto& child : object.Children())
        if (child->Active()) ArrangeTree(*child, axis);
}

void Layout::Now(Rectangle& rectangle)
{
    const bool inside = std::exchange(arranging, true);
    for (int axis = 0; axis < 2; ++axis)
        ArrangeTree(*rectangle.Host(), axis);
    arranging = inside;
}

// Starts at the topmost of directly nested layouts, because a change may affect all of them.
void Layout::ArrangeWaiting()
{
    std::vector<Ref<Object>> tops;
    for (const auto& layout : std::exchange(waiting, {}))
    {
        if (!layout) continue;
        layout->_waiting = false;
        if (!layout->IsActive()) continue; // Activated() registers it again
        Ref<Object> top = layout->Host();
        for (auto above = top->Parent(); above && HasLayout(*above); above = above->Parent())
            top = above;
        if (std::ranges::find(tops, top) == tops.end()) tops.push_back(top);
    }
    for (const auto& top : tops)
        if (top) Now(*Rectangle::Of(*top));
}

void Layout::Step()
{
    constexpr int MostRounds = 3; // a list that has grown adds rows after the pass over widths
    for (int round = 0; round < MostRounds && !waiting.empty(); ++round)
        ArrangeWaiting();
}

LayoutNeed LayoutItem::Need(int axis) const { return {Minimum[axis], Preferred[axis], Flexible[axis]}; }
}
