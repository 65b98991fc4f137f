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

void Painter::Frame(const FrameStyle& style, Rect area, float opacity)
{
    const float alpha = std::exchange(_alpha, _alpha * style.alpha * opacity);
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
PaintVertex Painter::CommonVertex(const FrameLayer& layer, glm::vec2 half) const
{
    PaintVertex vertex{.halfSize = {Eighths(half.x), Eighths(half.y)},
                       .kind = layer.blur > 0 ? PaintVertex::Soft : PaintVertex::Box};
    for (int i = 0; i < 4; ++i)
    {
        const float radius = std::min(layer.radii[i] * _scale, std::min(half.x, half.y));
        vertex.radii[i] = Byte(std::ceil(radius - 0.01f)); // rounded up, but not because of a rounding error
        const float border = layer.borders[i] * _scale;
        if (border <= 0) continue;
        vertex.borders[i] = Byte(4 * (_isUpright ? std::max(1.0f, std::round(border)) : border));
        vertex.variant = _isUpright ? PaintVertex::Border : PaintVertex::RotatedBorder;
    }
    if (layer.blur > 0) vertex.borders[0] = Byte(layer.blur * _scale);
    return vertex;
}

void Painter::Layer(const FrameLayer& layer, Rect area)
{
    const glm::vec2 size = area.Size();
    Rect box =
        PlaneRect({area.min + layer.anchorMin * size + layer.min, area.min + layer.anchorMax * size + layer.max});
    if (_isMirrored)
    {
        const float centre = PlaneRect(area).Centre().x;
        box = {{2 * centre - box.max.x, box.min.y}, {2 * centre - box.min.x, box.max.y}};
    }
    float margin = 0; // pixels by which the quads are larger than the box, for its soft edges
    if (layer.blur > 0)
        margin = layer.blur * _scale * 1.3f + 1; // beyond it, the shader's blur is invisible
    else if (layer.rotation != 0 || !_isUpright)
        margin = 1;
    if (box.max.x <= box.min.x || box.max.y <= box.min.y || IsHidden({box.min - margin, box.max + margin})) return;

    AddBox(layer, box, margin);
}

// Adds a slice for each pair of neighbouring colours. The outermost ones reach to the edges.
void Painter::AddBox(const FrameLayer& layer, Rect box, float margin)
{
    const glm::vec2 centre = box.Centre(), half = box.Size() * 0.5f;
    const PaintVertex common = CommonVertex(layer, half);
    const float radians = layer.rotation * std::numbers::pi_v<float> / 180;
    const float sine = std::sin(radians), cosine = std::cos(radians);

    const Gradient& fill = layer.fill;
    const int axis = fill.isHorizontal ? 0 : 1;
    const int slices = std::max(1, fill.count - 1);
    const auto positionOf = [&](int colour) { // pixels from the centre; vertical gradients begin at the top
        const float position = 2 * fill.positions[colour] - 1;
        return (fill.isHorizontal ? position : -position) * half[axis];
    };
    PaintVertex* vertex = AddQuads(size_t(slices));
    for (int slice = 0; slice < slices; ++slice)
    {
        const int next = fill.count > 1 ? slice + 1 : slice;
        glm::vec2 min = -half - margin, max = half + margin;
        glm::vec2 &start = fill.isHorizontal ? min : max, &end = fill.isHorizontal ? max : min;
        if (slice > 0) start[axis] = positionOf(slice);
        if (slice + 1 < slices) end[axis] = positionOf(next);
        for (int i = 0; i < 4; ++i, ++vertex)
        {
            const bool isRight = i & 1, isTop = i >> 1, isEnd = fill.isHorizontal ? isRight : !isTop;
            const glm::vec2 corner(isRight ? max.x : min.x, isTop ? max.y : min.y);
            const float x = corner.x * cosine - corner.y * sine, y = corner.x * sine + corner.y * cosine;
            *vertex = common;
            vertex->position = FromPlane(centre + glm::vec2(_isMirrored ? -x : x, y));
            vertex->at[0] = Eighths(corner.x);
            vertex->at[1] = Eighths(corner.y);
            vertex->colour = Faded(fill.colours[isEnd ? next : slice]);
        }
    }
}
}
