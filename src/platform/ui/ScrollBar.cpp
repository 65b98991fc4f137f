#include "ui/ScrollBar.h"
#include <algorithm>

namespace Platform
{
float ScrollBar::KnobLength() const
{
    constexpr float MinLength = 30; // units
    const float length = Area().Size().y, view = Target->Area().Size().y;
    return std::clamp(length * view / (view + Target->Overflow().y), std::min(length, MinLength), length);
}

void ScrollBar::Follow(const PointerEvent& event)
{
    if (!Target || !TakesInput()) return;
    const float knob = KnobLength(), range = Area().Size().y - knob; // of the knob's lower end
    if (range <= 0) return;
    const float lowerEnd = GetRectangle().ScreenToLocal(event.position).y - Area().min.y - knob / 2;
    Target->SetPosition({Target->Position().x, lowerEnd / range});
}

void ScrollBar::Draw(Painter& painter)
{
    if (!Target || Target->Overflow().y <= 0) return;
    Widget::Draw(painter);
    const Rect area = Area();
    const float knob = KnobLength(), from = area.min.y + (area.Size().y - knob) * Target->Position().y;
    painter.Frame(_knob.Select(Style + ".knob", ""), {{area.min.x, from}, {area.max.x, from + knob}});
}
}
