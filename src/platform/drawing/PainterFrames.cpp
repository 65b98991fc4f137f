#include "drawing/Painter.h"
#include "drawing/Theme.h"
#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace Platform
{
namespace
{
int16_t Eighths(float pixels) { return int16_t(std::lround(std::clamp(pixels, -4095.0f, 4095.0f) * 8)); }
uint8_t Byte(float value) { return uint8_t(std::lround(std::clamp(value, 0.0f, 255.0f))); }
}

void Painter::Frame(const FrameStyle& style, Rect area, float strength)
{
    const float alpha = std::exchange(_alpha, _alpha * style.alpha * strength);
    for (const FrameLayer& layer : style.layers)
        Layer(layer, area);
    _alpha = alpha;
}

void Painter::Box(Rect area, Colour colour)
{
    FrameLayer layer;
    layer.fill.colours[0] = colour;
    Layer(layer, area);
}

// Returns the values that all corners of a layer share. `half` is half its size in pixels.
PaintVertex Painter::Corner(const FrameLayer& layer, glm::vec2 half) const
{
    PaintVertex corner{.half = {Eighths(half.x), Eighths(half.y)},
                       .kind = layer.soft > 0 ? PaintVertex::Soft : PaintVertex::Box};
    for (int i = 0; i < 4; ++i)
    {
        corner.radii[i] = Byte(std::ceil(std::min(layer.radii[i] * _scale, std::min(half.x, half.y)) - 0.01f));
        const float line = layer.line[i] * _scale;
        if (line <= 0) continue;
        corner.line[i] = Byte(4 * (_upright ? std::max(1.0f, std::round(line)) : line));
        corner.hollow = _upright ? 1 : 2;
    }
    if (layer.soft > 0) corner.line[0] = Byte(layer.soft * _scale);
    return corner;
}

void Painter::Layer(const FrameLayer& layer, Rect area)
{
    const glm::vec2 size = area.Size();
    Rect box =
        PlaneRect({area.min + layer.anchorMin * size + layer.min, area.min + layer.anchorMax * size + layer.max});
    if (_mirrored)
    {
        const float sum = 2 * PlaneRect(area).Centre().x;
        box = {{sum - box.max.x, box.min.y}, {sum - box.min.x, box.max.y}};
    }
    const float margin = layer.soft > 0 ? layer.soft * _scale * 1.3f + 1 : layer.turn != 0 || !_upright ? 1 : 0;
    if (box.max.x <= box.min.x || box.max.y <= box.min.y || IsHidden({box.min - margin, box.max + margin})) return;

    const glm::vec2 centre = box.Centre(), half = box.Size() * 0.5f;
    const PaintVertex corner = Corner(layer, half);

    // A slice for each pair of neighbouring colours; the outermost ones reach to the edges.
    const Gradient& fill = layer.fill;
    const int along = fill.across ? 0 : 1;
    const int slices = std::max(1, fill.count - 1);
    const float radians = layer.turn * std::numbers::pi_v<float> / 180, sine = std::sin(radians),
                cosine = std::cos(radians);
    PaintVertex* v = Quads(size_t(slices));
    for (int slice = 0; slice < slices; ++slice)
    {
        const auto place = [&](int i) {
            return (fill.across ? 2 * fill.places[i] - 1 : 1 - 2 * fill.places[i]) * half[along];
        };
        const int next = fill.count > 1 ? slice + 1 : slice;
        glm::vec2 min = -half - margin, max = half + margin;
        if (slice > 0) (fill.across ? min : max)[along] = place(slice);
        if (slice + 1 < slices) (fill.across ? max : min)[along] = place(next);
        for (int i = 0; i < 4; ++i, ++v)
        {
            const glm::vec2 at((i & 1 ? max : min).x, (i >> 1 ? max : min).y);
            *v = corner;
            const float x = at.x * cosine - at.y * sine;
            v->position = FromPlane(centre + glm::vec2(_mirrored ? -x : x, at.x * sine + at.y * cosine));
            v->at[0] = Eighths(at.x);
            v->at[1] = Eighths(at.y);
            const bool isFar = fill.across ? i & 1 : !(i >> 1);
            v->colour = fill.colours[isFar ? next : slice];
            v->colour.a = uint8_t(float(v->colour.a) * _alpha + 0.5f);
        }
    }
}
}
