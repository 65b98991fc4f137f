#include "ui/Graphic.h"
#include "ui/Canvas.h"
#include "ui/Tween.h"
#include <algorithm>
#include <cmath>

namespace Platform
{
Rect Graphic::Reach() const { return IsGround() ? Canvas::ToEdges(GetRectangle()) : Area(); }

Colour Graphic::CurrentColour() const
{
    Colour colour = _hasColour ? _colour : ThemeColour();
    colour.a = uint8_t(std::lround(std::clamp(_alpha, 0.0f, 1.0f) * 255));
    return colour;
}

void Graphic::SetColour(Colour colour)
{
    _target = colour;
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
        [this, colour](Colour now) {
            if (_target != colour) return; // another colour was set meanwhile
            SetColour(now);
            _target = colour;
        })
        .OnRealTime();
    _target = colour;
}
}
