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

void Slider::SetValue(float value, bool notify)
{
    if (_whole) value = RoundEven(value);
    value = value > _min ? std::min(value, std::max(_min, _max)) : _min;
    if (std::exchange(_value, value) != value && notify) Changed(value);
}

static constexpr float KnobRadius = 18; // units

// Returns the range of the knob's centre, which keeps the whole knob touchable at the ends.
static Rect TrackIn(Rect area)
{
    const float inset = std::min(KnobRadius, area.Size().x / 4);
    area.min.x += inset;
    area.max.x -= inset;
    return area;
}

void Slider::Follow(const PointerEvent& event)
{
    if (!TakesInput()) return;
    const Rect track = TrackIn(Area());
    const float share = (GetRectangle().ScreenToLocal(event.position).x - track.min.x) / track.Size().x;
    Set(_min + share * (_max - _min));
}

void Slider::Draw(Painter& painter)
{
    Widget::Draw(painter);
    const Rect area = TrackIn(Area());
    const float share = _max > _min ? (_value - _min) / (_max - _min) : 0;
    const glm::vec2 centre(area.min.x + area.Size().x * share, area.Centre().y);
    const std::string_view state = TakesInput() ? "" : "disabled";
    painter.Frame(_fill.Select(Style + ".fill", state), {Area().min, {centre.x, area.max.y}});
    painter.Frame(_knob.Select(Style + ".knob", state), {centre - KnobRadius, centre + KnobRadius});
}
}
