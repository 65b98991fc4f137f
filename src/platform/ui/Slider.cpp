#include "ui/Slider.h"
#include "runtime/Numbers.h"
#include <algorithm>

namespace Platform
{
void Slider::SetRange(float min, float max, bool wholeNumbers)
{
    _min = min;
    _max = max;
    _whole = wholeNumbers;
    Set(_value);
}

void Slider::Take(float value, bool tell)
{
    if (_whole) value = RoundEven(value);
    value = value > _min ? std::min(value, std::max(_min, _max)) : _min;
    if (std::exchange(_value, value) != value && tell) Changed(value);
}

void Slider::Follow(const PointerEvent& event)
{
    const Rect area = Area();
    if (TakesInput()) Set(_min + (Place().ScreenToLocal(event.position).x - area.min.x) / area.Size().x * (_max - _min));
}

// The middle of the knob runs from edge to edge.
void Slider::Draw(Painter& painter)
{
    Widget::Draw(painter);
    const Rect area = Area();
    const float share = _max > _min ? (_value - _min) / (_max - _min) : 0;
    const glm::vec2 at(area.min.x + area.Size().x * share, area.Centre().y);
    const std::string_view state = TakesInput() ? "" : "disabled";
    painter.Frame(_fill.Of(Style + ".fill", state), {area.min, {at.x, area.max.y}});
    painter.Frame(_knob.Of(Style + ".knob", state), {at - 18.0f, at + 18.0f});
}
}
