#include "ui/Toggle.h"
#include "machine/Device.h"
#include "sound/SoundSource.h"
#include "ui/WidgetIcons.h"
#include <algorithm>
#include <utility>

namespace Platform
{
void Toggle::SetGroup(Ref<ToggleGroup> group)
{
    const auto isSelfOrGone = [&](const Ref<Toggle>& toggle) { return !toggle || toggle == Ref<Toggle>(*this); };
    if (_group) std::erase_if(_group->_toggles, isSelfOrGone);
    _group = group;
    if (group) group->_toggles.push_back(*this);
}

void Toggle::Draw(Painter& painter)
{
    Widget::Draw(painter);
    if (Style != "toggle") return;
    constexpr float IconMargin = 24, IconRadius = 10; // units; IconMargin: from the centre to the edge
    const Rect area = Area();
    const bool isIconAtLeft = _on != GetRectangle().IsMirrored(); // the knob is on the other side
    const glm::vec2 middle(isIconAtLeft ? area.min.x + IconMargin : area.max.x - IconMargin, area.Centre().y);
    DrawWidgetIcon(painter, _on ? "check" : "minus", {middle - IconRadius, middle + IconRadius}, FrameForChildren());
}

void Toggle::Switch(bool on, bool notify)
{
    if (std::exchange(_on, on) == on) return;
    if (on && _group)
        for (const auto& other : std::vector(_group->_toggles))
            if (other && other != Ref<Toggle>(*this)) other->Switch(false, notify);
    if (notify) Changed(on);
}

void Toggle::PointerClick(const PointerEvent&)
{
    if (!TakesInput() || (_on && _group && !_group->AllowAllOff)) return;
    PlayTouchSound("choose");
    Device::Vibrate();
    Set(!_on);
}

Ref<Toggle> ToggleGroup::Chosen() const
{
    const auto found = std::ranges::find_if(_toggles, [](const auto& t) { return t && t->On(); });
    return found == _toggles.end() ? Ref<Toggle>() : *found;
}
}
