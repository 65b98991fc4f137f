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
    const auto leave = [&](const Ref<Toggle>& t) { return !t || t == Ref<Toggle>(*this); };
    if (_group) std::erase_if(_group->_toggles, leave);
    _group = group;
    if (group) group->_toggles.push_back(*this);
}

void Toggle::Draw(Painter& painter)
{
    Widget::Draw(painter);
    if (Style != "toggle") return;
    const Rect area = Area(); // the sign is on the side without the knob
    const glm::vec2 middle(_on != GetRectangle().IsMirrored() ? area.min.x + 24 : area.max.x - 25, area.Centre().y);
    DrawWidgetIcon(painter, _on ? "check" : "minus", {middle - 10.0f, middle + 10.0f}, FrameForChildren());
}

void Toggle::Switch(bool on, bool tell)
{
    if (std::exchange(_on, on) == on) return;
    if (on && _group)
        for (const auto& other : std::vector(_group->_toggles))
            if (other && other != Ref<Toggle>(*this)) other->Switch(false, tell);
    if (tell) Changed(on);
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
