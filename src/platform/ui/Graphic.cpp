#include "ui/Graphic.h"
#include "ui/Canvas.h"
#include "ui/Tween.h"
#include <algorithm>
#include <cmath>

namespace Platform
{
Rect Graphic::DrawnArea() const { return IsBackground() ? Canvas::ExtendToScreenEdges(GetRectangle()) : Area(); }

Colour Graphic::CurrentColour() const
{
    Colour colour = _hasColour ? _colour : ThemeColour();
    colour.a = uint8_t(std::lround(std::clamp(_alpha, 0.0f, 1.0f) * 255));
    return colour;
}

void Graphic::SetColour(Colour colour)
{
    _fadeTarget = colour;
    _alpha = float(colour.a) / 255;
    colour.a = 255;
    _colour = colour;
    _hasColour = true;
}

void Graphic::FadeTo(Colour colour, float seconds)
{
    if (seconds <= 0) return SetColour(colour);
    Tween::Run(
        *this, [this] { return CurrentColour(); }, colour, seconds,
        [this, colour](Colour current) {
            if (_fadeTarget != colour) return; // another colour was set meanwhile
            SetColour(current);
            _fadeTarget = colour;
        })
        .OnRealTime();
    _fadeTarget = colour;
}
}
