#include "ui/Image.h"
#include "drawing/Theme.h"
#include <algorithm>

namespace Platform
{
void Image::SetFill(float amount) { _fill = amount > 0 ? std::min(amount, 1.0f) : 0; }

void Image::SetNativeSize()
{
    if (Shown()) GetRectangle().SetSize(Shown()->PixelSize());
}

glm::vec4 Image::Vector(const std::string& name) const
{
    const auto found = _values.find(name);
    return found == _values.end() ? glm::vec4(0) : found->second;
}

void Image::FieldsSet()
{
    SetFill(_fill);
    if (_colourName.empty()) return;
    const float alpha = Alpha();
    SetColour(Theme::Colour(_colourName));
    SetAlpha(alpha);
}

Rect Image::ShownArea() const
{
    const Rect area = DrawnArea();
    const glm::vec2 picture = Shown()->PixelSize();
    if (!(KeepAspect || Cover) || picture.x <= 0 || picture.y <= 0) return area;
    const glm::vec2 scales = area.Size() / picture;
    const float scale = Cover ? std::max(scales.x, scales.y) : std::min(scales.x, scales.y);
    const glm::vec2 half = picture * scale * 0.5f;
    return {area.Centre() - half, area.Centre() + half};
}

// Draws a shine over the picture: bands of light in its shape, the brightest in the middle. `location`: 0 to 1.
static void DrawShine(Painter& painter, const Picture& picture, Rect area, float location)
{
    constexpr int Bands = 7;
    constexpr float MaxLight = 150; // alpha of the brightest band
    const float bandWidth = area.Size().x * 0.05f;
    const float middle = area.min.x + area.Size().x * (location * 1.4f - 0.2f); // begins and ends beside the picture
    for (int i = 0; i < Bands; ++i)
    {
        const float offset = float(i) - float(Bands) / 2; // of the band's left edge from the middle, in bands
        const auto light = uint8_t(MaxLight * (1 - std::abs(offset + 0.5f) / (float(Bands) / 2)));
        const Colour colour{255, 255, 255, light};
        painter.PushClip({{middle + offset * bandWidth, area.min.y}, {middle + (offset + 1) * bandWidth, area.max.y}});
        painter.Icon(picture, area, {colour, colour}, true);
        painter.PopClip();
    }
}

void Image::Draw(Painter& painter)
{
    Colour colour = CurrentColour();
    colour.a = 255; // the painter applies the alpha itself
    if (!Shown()) return;
    painter.Image(*Shown(), ShownArea(), colour, {Platform::Fill::Direction(uint8_t(Direction)), _fill});
    const float shine = _values.empty() ? 0 : Value("_ShineLocation");
    if (shine > 0) DrawShine(painter, *Shown(), ShownArea(), shine);
}

Tint Icon::GetTint(const FrameStyle* frameBelow) const
{
    if (HasColour()) return {CurrentColour(), CurrentColour()};
    if (Tint.empty() && frameBelow && frameBelow->icon.top.a) return frameBelow->icon;
    return Theme::Tint(Tint.empty() ? "bone" : Tint);
}

void Icon::Draw(Painter& painter)
{
    if (!Shown()) return;
    Platform::Tint tint = GetTint(painter.FrameBelow());
    tint.top.a = tint.bottom.a = 255; // the painter applies the alpha itself
    painter.Icon(*Shown(), ShownArea(), tint, Flat, Directed && GetRectangle().IsMirrored());
}
}
