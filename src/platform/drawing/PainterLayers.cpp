#include "drawing/Painter.h"
#include <algorithm>
#include <cmath>
#include <utility>

namespace Platform
{
bool Painter::BeginLayer(float alpha)
{
    if (_layer != None) return false;
    _layer = _batches.size();
    _layerAlpha = alpha;
    _batches.push_back({nullptr, {}, _quadCount, 0, PaintBatch::BeginLayer});
    return true;
}

// An area that contains nothing and grows by Extend.
static constexpr Rect Nothing{glm::vec2(1e9f), glm::vec2(-1e9f)};

static Rect Extend(Rect area, Rect added) { return {glm::min(area.min, added.min), glm::max(area.max, added.max)}; }

// Returns the area around some quads.
static Rect AreaOf(std::span<const PaintVertex> vertices)
{
    Rect area = Nothing;
    for (const PaintVertex& vertex : vertices)
        area = Extend(area, {vertex.position, vertex.position});
    return area;
}

void Painter::EndLayer()
{
    // The layer is no larger than what was painted: clearing and drawing a whole screen takes phones half a frame.
    Rect area = Nothing;
    for (size_t i = _layer + 1; i < _batches.size(); ++i)
    {
        const PaintBatch& batch = _batches[i];
        const Rect drawn = AreaOf(Vertices().subspan(batch.first * 4, batch.count * 4));
        area = Extend(area, {glm::max(drawn.min, batch.clip.min), glm::min(drawn.max, batch.clip.max)});
    }
    area = {glm::floor(area.min), glm::ceil(area.max)};
    const size_t firstBatch = std::exchange(_layer, None);
    if (area.min.x >= area.max.x || area.min.y >= area.max.y)
    {
        _batches.resize(firstBatch);
        return;
    }
    _batches[firstBatch].clip = area;
    _batches.push_back({nullptr, area, _quadCount, 1, PaintBatch::EndLayer});
    const glm::vec2 surfaceSize = _clips.front().max;
    const auto alpha = uint8_t(std::clamp(_layerAlpha, 0.0f, 1.0f) * 255 + 0.5f);
    // Unlike those of image files, the layer's picture begins with the lowest row: y isn't flipped.
    PaintVertex* vertex = AddQuadsWithoutBatch(1);
    for (int i = 0; i < 4; ++i, ++vertex)
    {
        const glm::vec2 corner = glm::mix(area.min, area.max, glm::vec2(i & 1, i >> 1)),
                        onTexture = corner / surfaceSize * 16384.0f;
        *vertex = {.position = corner,
                   .at = {int16_t(std::lround(onTexture.x)), int16_t(std::lround(onTexture.y))},
                   .colour = {255, 255, 255, alpha},
                   .kind = PaintVertex::Image,
                   .variant = PaintVertex::Premultiplied};
    }
}

PaintedQuads Painter::CopyQuads(size_t first, size_t end) const
{
    end = std::min(end, _quadCount);
    if (first >= end) return {};
    PaintedQuads copy{{_vertices.begin() + ptrdiff_t(first * 4), _vertices.begin() + ptrdiff_t(end * 4)}, {}};
    for (const PaintBatch& batch : _batches)
    {
        const size_t from = std::max(first, batch.first), to = std::min(end, batch.first + batch.count);
        if (from < to && batch.step == PaintBatch::Draw)
            copy.batches.push_back({batch.texture, batch.clip, from - first, to - from});
    }
    return copy;
}

bool Painter::IsCovered(size_t first, size_t end) const
{
    constexpr uint8_t MinAlpha = 160; // the shade behind windows is denser
    const auto areaOf = [this](size_t from, size_t to) {
        return AreaOf(Vertices().subspan(from * 4, (to - from) * 4));
    };
    const size_t last = std::min(end, _quadCount);
    const Rect hidden = first < last ? areaOf(first, last) : Nothing;
    const auto containsAll = [&](const Rect& area) {
        return glm::all(glm::lessThanEqual(area.min, hidden.min)) &&
               glm::all(glm::greaterThanEqual(area.max, hidden.max));
    };
    const auto covers = [&](size_t quad) {
        const PaintVertex& corner = _vertices[quad * 4];
        const bool isFilledBox = corner.kind == PaintVertex::Box && corner.variant == PaintVertex::Plain;
        return isFilledBox && corner.colour.a > MinAlpha && containsAll(areaOf(quad, quad + 1));
    };
    for (const PaintBatch& batch : _batches)
    {
        if (!containsAll(batch.clip)) continue;
        for (size_t quad = std::max(end, batch.first); quad < batch.first + batch.count; ++quad)
            if (covers(quad)) return true;
    }
    return false;
}

void Painter::DrawAgain(const PaintedQuads& quads)
{
    for (const PaintBatch& batch : quads.batches)
    {
        _batches.push_back({batch.texture, batch.clip, _quadCount, batch.count});
        std::copy_n(quads.vertices.begin() + ptrdiff_t(batch.first * 4), batch.count * 4,
                    AddQuadsWithoutBatch(batch.count));
    }
}
}
