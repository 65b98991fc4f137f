#include "ui/Layout.h"
#include "runtime/Frame.h"
#include "ui/Graphic.h"
#include <algorithm>
#include <utility>

namespace Platform
{
namespace
{
std::vector<Ref<Layout>> queue;
bool isArranging = false; // changes that layouts make themselves are ignored

bool HasLayout(const Object& object)
{
    return std::ranges::any_of(object.Components(), [](const auto& c) {
        return c->TypeFlags() & LayoutFlag && c->Enabled() && dynamic_cast<Layout*>(c.get());
    });
}
}

const bool Layout::IsRegistered = (Frame::AddToStep(FrameStep::Layout, &Layout::Step), true);

void Layout::Attached()
{
    Rectangle::GetOrAdd(*Host()).Resized.Add(*this, [this] { Changed(); });
    Changed();
}

void Layout::Enqueue()
{
    if (!std::exchange(_isQueued, true)) queue.push_back(*this);
}

void Layout::Changed()
{
    if (!isArranging) Enqueue();
}

void Layout::ContentChanged(const Object& host)
{
    if (isArranging) return;
    const auto notifyLayouts = [](const Object& object) {
        for (const auto& component : object.Components())
            if (component->TypeFlags() & LayoutFlag)
                if (auto* layout = dynamic_cast<Layout*>(component.get())) layout->Changed();
    };
    notifyLayouts(host); // the object may fit itself to its content
    if (const auto parent = host.Parent()) notifyLayouts(*parent);
}

// Graphics with a frame keep their size, unless they have a FitContent. Other objects are as large as their content;
// without any, they keep their size, too. A LayoutItem comes before all that.
SizeRequest Layout::SizeRequestOf(const Object& object, int axis)
{
    SizeRequest request;
    SizeRequest item{-1, -1, -1}; // from a LayoutItem, -1 = not set
    bool hasContent = false, hasFrame = false, fitsContent = false;
    for (const auto& component : object.Components())
    {
        if (component->TypeFlags() & GraphicFlag) hasFrame |= static_cast<const Graphic&>(*component).KeepsSize();
        if (!(component->TypeFlags() & LayoutFlag) || !component->Enabled()) continue;
        const SizeRequest content = dynamic_cast<const SizedContent&>(*component).GetSizeRequest(axis);
        if (dynamic_cast<const LayoutItem*>(component.get()))
            item = content;
        else if (const auto* fit = dynamic_cast<const FitContent*>(component.get()))
            fitsContent = axis == 0 ? fit->Width : fit->Height;
        else
        {
            hasContent = true;
            request = {std::max(request.minimum, content.minimum), std::max(request.preferred, content.preferred),
                       std::max(request.flexible, content.flexible)};
        }
    }
    const bool hasOwnSize = hasContent || item.preferred >= 0 || item.flexible > 0;
    const bool keepsSize = hasFrame ? !fitsContent : !hasOwnSize;
    const Rectangle* rectangle = Rectangle::Of(object);
    if (rectangle && keepsSize) request.minimum = request.preferred = rectangle->Size()[axis];
    // The minimum may be the current size, which may come from a layout.
    if (item.preferred >= 0) request = {std::min(request.minimum, item.preferred), item.preferred, request.flexible};
    if (item.minimum >= 0) request.minimum = item.minimum;
    if (item.flexible >= 0) request.flexible = item.flexible;
    request.preferred = std::max(request.preferred, request.minimum);
    return request;
}

std::vector<Rectangle*> Layout::Items() const
{
    std::vector<Rectangle*> items;
    for (const auto& child : Host()->Children())
    {
        const auto item = child->Get<LayoutItem>();
        Rectangle* rectangle = Rectangle::Of(*child);
        const bool isIgnored = item && item->Ignore;
        if (rectangle && child->Active() && !isIgnored) items.push_back(rectangle);
    }
    return items;
}

void Layout::PlaceItem(Rectangle& item, int axis, float from, float size)
{
    glm::vec2 anchorMin = item.AnchorMin(), anchorMax = item.AnchorMax(), position = item.Position();
    const float pivot = item.Pivot()[axis];
    anchorMin[axis] = anchorMax[axis] = axis == 0 ? 0.0f : 1.0f; // the left or the top edge
    position[axis] = axis == 0 ? from + pivot * size : -from - (1 - pivot) * size;
    item.SetAnchors(anchorMin, anchorMax);
    item.SetSize(axis, size);
    item.SetPosition(position);
}

void Layout::ArrangeTree(Object& object, int axis)
{
    for (const bool isFirst : {true, false})
        for (const auto& c : object.Components())
            if (c->TypeFlags() & LayoutFlag && c->Enabled())
                if (auto* layout = dynamic_cast<Layout*>(c.get()); layout && layout->ComesFirst() == isFirst)
                    layout->Arrange(axis);
    for (const auto& child : object.Children())
        if (child->Active()) ArrangeTree(*child, axis);
}

void Layout::UpdateNow(Rectangle& rectangle)
{
    const bool wasArranging = std::exchange(isArranging, true);
    for (int axis = 0; axis < 2; ++axis)
        ArrangeTree(*rectangle.Host(), axis);
    isArranging = wasArranging;
}

// Starts at the topmost of directly nested layouts, because a change may affect all of them.
void Layout::ArrangeQueued()
{
    std::vector<Ref<Object>> tops;
    for (const auto& layout : std::exchange(queue, {}))
    {
        if (!layout) continue;
        layout->_isQueued = false;
        if (!layout->IsActive()) continue; // Activated() registers it again
        Ref<Object> top = layout->Host();
        for (auto parent = top->Parent(); parent && HasLayout(*parent); parent = parent->Parent())
            top = parent;
        if (std::ranges::find(tops, top) == tops.end()) tops.push_back(top);
    }
    for (const auto& top : tops)
        if (top) UpdateNow(*Rectangle::Of(*top));
}

void Layout::Step()
{
    constexpr int MaxRounds = 3; // a list that has grown adds rows after the pass over widths
    for (int round = 0; round < MaxRounds && !queue.empty(); ++round)
        ArrangeQueued();
}

SizeRequest LayoutItem::GetSizeRequest(int axis) const { return {Minimum[axis], Preferred[axis], Flexible[axis]}; }
}
