#include "drawing/Painter.h"
#include "drawing/Picture.h"
#include "text/GlyphAtlas.h"
#include "text/TextLayout.h"
#include <algorithm>
#include <cmath>

namespace Platform
{
void Painter::Begin(glm::vec2 surfaceSize)
{
    _quadCount = 0;
    _batches.clear();
    _layer = None;
    _clips.assign(1, {{0, 0}, surfaceSize});
    SetTransform(glm::mat4(1), 1);
    GlyphAtlas::BeginFrame();
}

void Painter::SetTransform(const glm::mat4& toPixels, float alpha, float usualScale)
{
    _usualScale = usualScale;
    _toPixels = toPixels;
    _alpha = std::clamp(alpha, 0.0f, 1.0f);
    // How much larger an area gets; without rotation and perspective, this is the scale of both axes.
    const float depth = toPixels[3][3];
    const float areaScale =
        std::abs(toPixels[0][0] * toPixels[1][1] - toPixels[0][1] * toPixels[1][0]) / (depth * depth);
    _scale = std::max(0.001f, std::sqrt(areaScale));
    const bool isRotated = toPixels[0][1] != 0 || toPixels[1][0] != 0;
    const bool isFlipped = toPixels[0][0] <= 0 || toPixels[1][1] <= 0;
    const bool hasPerspective = toPixels[0][3] != 0 || toPixels[1][3] != 0 || depth != 1;
    _isUpright = !isRotated && !isFlipped && !hasPerspective;
}

// Rounds changing scales up to steps of half an octave, or the atlas would soon be full of letters that are needed
// once. Rotated graphics and those in the 3D scene count as changing.
float Painter::DrawnScale() const
{
    const float usual = _usualScale > 0 ? _usualScale : _isUpright ? _scale : 1;
    if (usual == _scale) return _scale;
    return usual * std::exp2(std::ceil(std::log2(_scale / usual) * 2 - 0.01f) / 2);
}

Colour Painter::Faded(Colour colour) const
{
    colour.a = uint8_t(float(colour.a) * _alpha + 0.5f);
    return colour;
}

void Painter::PushClip(Rect area)
{
    const glm::vec2 a = ToSurface(area.min), b = ToSurface({area.max.x, area.min.y}),
                    c = ToSurface({area.min.x, area.max.y}), d = ToSurface(area.max);
    const Rect& outer = _clips.back();
    const glm::vec2 min = glm::max(glm::round(glm::min(glm::min(a, b), glm::min(c, d))), outer.min);
    _clips.push_back({min, glm::max(min, glm::min(glm::round(glm::max(glm::max(a, b), glm::max(c, d))), outer.max))});
}

void Painter::PopClip()
{
    if (_clips.size() > 1) _clips.pop_back();
}

void Painter::Image(const Picture& picture, Rect area, Colour tint, Fill fill)
{
    using enum Fill::Direction;
    ImagePiece piece{PlaneRect(area), picture.part};
    const float amount = std::clamp(fill.amount, 0.0f, 1.0f);
    if (fill.direction == Radial) return RadialImage(picture, piece.area, tint, amount);
    for (Rect* rect : {&piece.area, &piece.part}) // leaves out the same share of both
    {
        const glm::vec2 size = rect->Size() * amount;
        if (fill.direction == Right)
            rect->max.x = rect->min.x + size.x;
        else if (fill.direction == Left)
            rect->min.x = rect->max.x - size.x;
        else if (fill.direction == Up)
            rect->max.y = rect->min.y + size.y;
        else if (fill.direction == Down)
            rect->min.y = rect->max.y - size.y;
    }
    ImageQuad(picture, piece, tint);
}

void Painter::Icon(const Picture& picture, Rect area, Tint tint, bool flat, bool mirrored)
{
    const Rect pixels = PlaneRect(area);
    const float drawnScale = DrawnScale();
    const glm::ivec2 size(glm::round(drawnScale == _scale ? pixels.Size() : area.Size() * drawnScale));
    if (!picture.texture || IsHidden(pixels)) return;
    const GlyphPicture& shape = GlyphAtlas::GetIcon(*picture.texture, size.x, size.y);
    const auto draw = [&](float drop, Colour top, Colour bottom) {
        PaintVertex* vertex = AddQuads(1);
        for (int i = 0; i < 4; ++i, ++vertex)
        {
            const bool isRight = i & 1, isTop = i >> 1;
            const int column = isRight != mirrored, row = !isTop; // the atlas begins with the upper row
            *vertex = {.position =
                           FromPlane(glm::mix(pixels.min, pixels.max, glm::vec2(isRight, isTop)) - glm::vec2(0, drop)),
                       .at = {int16_t(shape.u + column * shape.width), int16_t(shape.v + row * shape.height)},
                       .colour = Faded(isTop ? top : bottom),
                       .kind = PaintVertex::Glyph};
        }
    };
    constexpr Colour Shadow(4, 7, 12, 140);
    constexpr float ShadowDrop = 1.37f; // units
    if (!flat) draw(ShadowDrop * _scale, Shadow, Shadow);
    draw(0, tint.top, tint.bottom);
}

// Returns a corner of an image; `corner` is 0 to 1 in both directions.
PaintVertex Painter::ImageCorner(const Picture& picture, ImagePiece piece, glm::vec2 corner, Colour tint) const
{
    const glm::vec2 onTexture = glm::mix(piece.part.min, piece.part.max, corner);
    const auto fixed = [](float share) { return int16_t(std::lround(share * 16384)); };
    const bool isCameraImage = picture.texture->Pixels().empty();
    return {.position = FromPlane(glm::mix(piece.area.min, piece.area.max, corner)),
            .at = {fixed(onTexture.x), fixed(1 - onTexture.y)},
            .colour = Faded(tint),
            .kind = PaintVertex::Image,
            .variant = isCameraImage ? PaintVertex::Premultiplied : PaintVertex::Plain};
}

void Painter::ImageQuad(const Picture& picture, ImagePiece piece, Colour tint)
{
    if (!picture.texture || IsHidden(piece.area)) return;
    PaintVertex* vertex = AddQuads(1, &picture.texture);
    for (int i = 0; i < 4; ++i)
        *vertex++ = ImageCorner(picture, piece, glm::vec2(i & 1, i >> 1), tint);
}

// Draws triangles from the centre, clockwise from the top. Each is a quad whose last two corners are the same.
void Painter::RadialImage(const Picture& picture, Rect area, Colour tint, float amount)
{
    if (!picture.texture || IsHidden(area) || amount <= 0) return;
    const auto edgeAt = [](float turn) { // the point at the edge of the square, 0 to 1; `turn`: 1 = a whole turn
        const glm::vec2 direction(std::sin(turn * 6.2831853f), std::cos(turn * 6.2831853f));
        return direction / (2 * std::max(std::abs(direction.x), std::abs(direction.y))) + 0.5f;
    };
    // Each side of the square is a triangle, except the upper one: it consists of the first and the last.
    for (float from = 0, to = 0.125f; from < amount; from = to, to += 0.25f)
    {
        const glm::vec2 corners[] = {{0.5f, 0.5f}, edgeAt(std::min(to, amount)), edgeAt(from), edgeAt(from)};
        PaintVertex* vertex = AddQuads(1, &picture.texture);
        for (const glm::vec2 corner : corners)
            *vertex++ = ImageCorner(picture, {area, picture.part}, corner, tint);
    }
}

void Painter::Text(const TextLayout& text, glm::vec2 topLeft, Colour colour)
{
    const float drawnScale = DrawnScale(), stretch = _scale / drawnScale;
    const glm::vec2 corner = _isUpright && stretch == 1 ? glm::round(ToPlane(topLeft)) : ToPlane(topLeft);
    constexpr float Margin = 8; // for rims and slanted letters
    const Rect area{{text._leftEdge - Margin, -text._size.y - Margin}, {text._rightEdge + Margin, Margin}};
    if (IsHidden({corner + area.min * _scale, corner + area.max * _scale})) return;

    const std::span<const GlyphQuad> quads = text.Quads(drawnScale);
    const float opacity = float(colour.a) / 255 * _alpha;
    const auto withOpacity = [](Colour ink, float share) {
        ink.a = uint8_t(float(ink.a) * share + 0.5f);
        return ink;
    };
    const auto draw = [&](glm::vec2 origin, Colour base, bool isShadow) {
        PaintVertex* vertex = AddQuads(quads.size());
        const PaintVertex* const first = vertex;
        for (const GlyphQuad& quad : quads)
        {
            const bool isShown = quad.character >= text._first && quad.character - text._first < text._count;
            if (!isShown || (isShadow && quad.isRim)) continue;
            const Colour ink = !isShadow && quad.ownColour ? quad.colour : base;
            // Rims fade faster, or they would grey their letters.
            const Colour shown = withOpacity(ink, quad.isRim ? opacity * opacity : opacity);
            const GlyphPicture& glyph = quad.picture;
            const glm::vec2 min = origin + glm::vec2(quad.x, quad.y) * stretch,
                            max = min + glm::vec2(glyph.width, glyph.height) * stretch;
            const int16_t left = glyph.u, right = int16_t(glyph.u + glyph.width);
            const int16_t top = glyph.v, bottom = int16_t(glyph.v + glyph.height);
            const auto add = [&](glm::vec2 position, int16_t u, int16_t v) {
                *vertex++ = {
                    .position = FromPlane(position), .at = {u, v}, .colour = shown, .kind = PaintVertex::Glyph};
            };
            add(min, left, bottom);
            add({max.x, min.y}, right, bottom);
            add({min.x, max.y}, left, top);
            add(max, right, top);
        }
        // Gives back the quads of letters that weren't shown.
        const size_t unused = quads.size() - size_t(vertex - first) / 4;
        _quadCount -= unused;
        _batches.back().count -= unused;
    };
    const float shadowDrop = std::max(1.0f, std::round(_scale));
    if (text._shadow.a) draw(corner - glm::vec2(0, shadowDrop), text._shadow, true);
    draw(corner, {colour.r, colour.g, colour.b}, false);
}

PaintVertex* Painter::AddQuads(size_t count, const SharedTexture* texture)
{
    PaintBatch* batch = _batches.empty() ? nullptr : &_batches.back();
    const bool needsOtherTexture = batch && texture && batch->texture && batch->texture != *texture;
    if (!batch || batch->step != PaintBatch::Draw || batch->clip != _clips.back() || needsOtherTexture)
        batch = &_batches.emplace_back(PaintBatch{nullptr, _clips.back(), _quadCount, 0});
    if (texture && !batch->texture) batch->texture = *texture;
    batch->count += count;
    return AddQuadsWithoutBatch(count);
}

PaintVertex* Painter::AddQuadsWithoutBatch(size_t count)
{
    if ((_quadCount + count) * 4 > _vertices.size())
        _vertices.resize(std::max((_quadCount + count) * 4, _vertices.size() * 2));
    PaintVertex* first = _vertices.data() + _quadCount * 4;
    _quadCount += count;
    return first;
}

glm::vec2 Painter::ToSurface(glm::vec2 unit) const
{
    const glm::vec4 p = _toPixels * glm::vec4(unit, 0, 1);
    return glm::vec2(p) / p.w;
}

Rect Painter::PlaneRect(Rect area) const
{
    const Rect exact{ToPlane(area.min), ToPlane(area.max)};
    if (!_isUpright) return exact;
    Rect rounded{glm::round(exact.min), glm::max(glm::round(exact.max), glm::round(exact.min))};
    for (int axis = 0; axis < 2; ++axis) // what has a size is at least one pixel large
        if (area.max[axis] > area.min[axis]) rounded.max[axis] = std::max(rounded.max[axis], rounded.min[axis] + 1);
    return rounded;
}

bool Painter::IsHidden(Rect planeArea) const
{
    const Rect& clip = _clips.back();
    if (clip.min.x >= clip.max.x || clip.min.y >= clip.max.y || _alpha == 0) return true;
    const bool isOutside = planeArea.max.x <= clip.min.x || planeArea.max.y <= clip.min.y ||
                           planeArea.min.x >= clip.max.x || planeArea.min.y >= clip.max.y;
    return _isUpright && isOutside;
}
}
