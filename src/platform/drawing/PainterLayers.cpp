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

void Painter::EndLayer()
{
    // The layer is no larger than what was painted: clearing and drawing a whole screen takes phones half a frame.
    Rect area{glm::vec2(1e9f), glm::vec2(-1e9f)};
    for (size_t i = _layer + 1; i < _batches.size(); ++i)
    {
        const PaintBatch& batch = _batches[i];
        Rect drawn{glm::vec2(1e9f), glm::vec2(-1e9f)};
        for (size_t k = batch.first * 4; k < (batch.first + batch.count) * 4; ++k)
            drawn = {glm::min(drawn.min, _vertices[k].position), glm::max(drawn.max, _vertices[k].position)};
        area = {glm::min(area.min, glm::max(drawn.min, batch.clip.min)),
                glm::max(area.max, glm::min(drawn.max, batch.clip.max))};
    }
    area = {glm::floor(area.min), glm::ceil(area.max)};
    const size_t began = std::exchange(_layer, None);
    if (area.min.x >= area.max.x || area.min.y >= area.max.y)
    {
        _batches.resize(began);
        return;
    }
    _batches[began].clip = area;
    _batches.push_back({nullptr, area, _quadCount, 1, PaintBatch::EndLayer});
    PaintVertex* v = Room(1);
    for (int i = 0; i < 4; ++i, ++v)
    {
        const glm::vec2 corner = glm::mix(area.min, area.max, glm::vec2(i & 1, i >> 1)),
                        share = corner / _clips.front().max * 16384.0f;
        *v = {.position = corner,
              .at = {int16_t(std::lround(share.x)), int16_t(std::lround(share.y))},
              .colour = {255, 255, 255, uint8_t(std::clamp(_layerAlpha, 0.0f, 1.0f) * 255 + 0.5f)},
              .kind = PaintVertex::Image,
              .hollow = 1};
    }
}

Painted Painter::Take(size_t first, size_t end) const
{
    end = std::min(end, _quadCount);
    if (first >= end) return {};
    Painted part{{_vertices.begin() + ptrdiff_t(first * 4), _vertices.begin() + ptrdiff_t(end * 4)}, {}};
    for (const PaintBatch& batch : _batches)
    {
        const size_t from = std::max(first, batch.first), to = std::min(end, batch.first + batch.count);
        if (from < to && batch.step == PaintBatch::Draw)
            part.batches.push_back({batch.texture, batch.clip, from - first, to - from});
    }
    return part;
}

bool Painter::IsCovered(size_t first, size_t end) const
{
    constexpr uint8_t Dense = 160; // the shade behind windows is denser
    const auto areaOf = [this](size_t from, size_t to) {
        Rect area{glm::vec2(1e9f), glm::vec2(-1e9f)};
        for (size_t i = from * 4; i < to * 4; ++i)
            area = {glm::min(area.min, _vertices[i].position), glm::max(area.max, _vertices[i].position)};
        return area;
    };
    const Rect part = areaOf(first, std::min(end, _quadCount));
    const auto holdsIt = [&](const Rect& area) {
        return glm::all(glm::lessThanEqual(area.min, part.min)) && glm::all(glm::greaterThanEqual(area.max, part.max));
    };
    for (const PaintBatch& batch : _batches)
        for (size_t i = std::max(end, batch.first); i < batch.first + batch.count && holdsIt(batch.clip); ++i)
            if (const PaintVertex& box = _vertices[i * 4];
                box.kind == PaintVertex::Box && !box.hollow && box.colour.a > Dense && holdsIt(areaOf(i, i + 1)))
                return true;
    return false;
}

void Painter::Repeat(const Painted& part)
{
    for (const PaintBatch& batch : part.batches)
    {
        _batches.push_back({batch.texture, batch.clip, _quadCount, batch.count});
        std::copy_n(part.vertices.begin() + ptrdiff_t(batch.first * 4), batch.count * 4, Room(batch.count));
    }
}
}
