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
    const glm::vec2 size = area.Size(), picture = Shown()->PixelSize();
    if (!(KeepAspect || Cover) || picture.x <= 0 || picture.y <= 0) return area;
    const glm::vec2 scale = size / picture,
                    half = picture * (Cover ? std::max(scale.x, scale.y) : std::min(scale.x, scale.y)) * 0.5f;
    return {area.Centre() - half, area.Centre() + half};
}

// Draws a shine over the picture: bands of light in its shape, the brightest in the middle.
static void DrawShine(Painter& painter, const Picture& picture, Rect area, float place)
{
    constexpr int Bands = 7;
    const float band = area.Size().x * 0.05f, middle = area.min.x + area.Size().x * (place * 1.4f - 0.2f);
    for (int i = 0; i < Bands; ++i)
    {
        const float side = float(i) - float(Bands) / 2;
        const auto light = uint8_t(150 * (1 - std::abs(side + 0.5f) / (float(Bands) / 2)));
        const Colour colour{255, 255, 255, light};
        painter.PushClip({{middle + side * band, area.min.y}, {middle + (side + 1) * band, area.max.y}});
        painter.Icon(picture, area, {colour, colour}, true);
        painter.PopClip();
    }
}

void Image::Draw(Painter& painter)
{
    Colour colour = CurrentColour();
    colour.a = 255;
    if (!Shown()) return;
    painter.Image(*Shown(), ShownArea(), colour, {Platform::Fill::Way(uint8_t(Way)), _fill});
    if (const float place = _values.empty() ? 0 : Value("_ShineLocation"); place > 0)
        DrawShine(painter, *Shown(), ShownArea(), place);
}

void Icon::Draw(Painter& painter)
{
    if (!Shown()) return;
    const FrameStyle* ground = painter.FrameBelow();
    const bool fromGround = Tint.empty() && ground && ground->icon.top.a;
    Platform::Tint tint = HasColour()  ? Platform::Tint{CurrentColour(), CurrentColour()}
                          : fromGround ? ground->icon
                                       : Theme::Tint(Tint.empty() ? "bone" : Tint);
    tint.top.a = tint.bottom.a = 255;
    painter.Icon(*Shown(), ShownArea(), tint, Flat, Directed && GetRectangle().IsMirrored());
}
}
