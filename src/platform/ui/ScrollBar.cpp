#include "ui/ScrollBar.h"
#include <algorithm>

namespace Platform
{
float ScrollBar::KnobLength() const
{
    const float all = Area().Size().y, view = Target->Area().Size().y;
    return std::clamp(all * view / (view + Target->Hidden().y), std::min(all, 30.0f), all);
}

void ScrollBar::Follow(const PointerEvent& event)
{
    if (!Target || !TakesInput()) return;
    const float knob = KnobLength(), room = Area().Size().y - knob;
    if (room > 0)
        Target->SetPosition(
            {Target->Position().x, (GetRectangle().ScreenToLocal(event.position).y - Area().min.y - knob / 2) / room});
}

void ScrollBar::Draw(Painter& painter)
{
    if (!Target || Target->Hidden().y <= 0) return;
    Widget::Draw(painter);
    const Rect area = Area();
    const float knob = KnobLength(), from = area.min.y + (area.Size().y - knob) * Target->Position().y;
    painter.Frame(_knob.Of(Style + ".knob", ""), {{area.min.x, from}, {area.max.x, from + knob}});
}
}
