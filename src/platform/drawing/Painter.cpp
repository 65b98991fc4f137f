#include "drawing/Painter.h"
#include "drawing/Picture.h"
#include "text/GlyphAtlas.h"
#include "text/TextLayout.h"
#include <algorithm>
#include <cmath>

namespace Platform
{
void Painter::Begin(glm::vec2 surface)
{
    _quadCount = 0;
    _batches.clear();
    _layer = None;
    _clips.assign(1, {{0, 0}, surface});
    SetPlace(glm::mat4(1), 1);
    GlyphAtlas::BeginFrame();
}

void Painter::SetPlace(const glm::mat4& place, float alpha, float usualScale)
{
    _usualScale = usualScale;
    _place = place;
    _alpha = std::clamp(alpha, 0.0f, 1.0f);
    _scale = std::max(0.001f, std::sqrt(std::abs(place[0][0] * place[1][1] - place[0][1] * place[1][0]) /
                                        (place[3][3] * place[3][3])));
    _upright = place[0][1] == 0 && place[1][0] == 0 && place[0][0] > 0 && place[1][1] > 0 && place[0][3] == 0 &&
               place[1][3] == 0 && place[3][3] == 1;
}

// Rounds changing scales to a few steps, or the atlas would soon be full of letters that are needed once.
float Painter::DrawnScale() const
{
    const float usual = _usualScale > 0 ? _usualScale : _upright ? _scale : 1;
    return usual == _scale ? _scale : usual * std::exp2(std::ceil(std::log2(_scale / usual) * 2 - 0.01f) / 2);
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
    Piece piece{PlaneRect(area), picture.part};
    const float amount = std::clamp(fill.amount, 0.0f, 1.0f);
    const auto cut = [amount](Rect& rect, Fill::Way way) {
        const glm::vec2 size = rect.Size() * amount;
        if (way == Fill::Way::Right)
            rect.max.x = rect.min.x + size.x;
        else if (way == Fill::Way::Left)
            rect.min.x = rect.max.x - size.x;
        else if (way == Fill::Way::Up)
            rect.max.y = rect.min.y + size.y;
        else if (way == Fill::Way::Down)
            rect.min.y = rect.max.y - size.y;
    };
    if (fill.way == Fill::Way::Radial) return Radial(picture, piece.pixels, tint, amount);
    cut(piece.pixels, fill.way);
    cut(piece.part, fill.way);
    ImageQuad(picture, piece, tint, tint);
}

void Painter::Icon(const Picture& picture, Rect area, Tint tint, bool flat, bool mirrored)
{
    const Rect pixels = PlaneRect(area);
    const float drawn = DrawnScale();
    const glm::ivec2 size(glm::round(drawn == _scale ? pixels.Size() : area.Size() * drawn));
    if (!picture.texture || IsHidden(pixels)) return;
    const GlyphPicture& shape = GlyphAtlas::GetIcon(*picture.texture, size.x, size.y);
    const auto draw = [&](float drop, Colour top, Colour bottom) {
        PaintVertex* v = Quads(1);
        for (int i = 0; i < 4; ++i, ++v)
        {
            const glm::vec2 corner(i & 1, i >> 1);
            *v = {.position = FromPlane(glm::mix(pixels.min, pixels.max, corner) - glm::vec2(0, drop)),
                  .colour = i >> 1 ? top : bottom,
                  .kind = PaintVertex::Glyph};
            v->at[0] = int16_t(shape.u + ((i & 1) != mirrored) * shape.width);
            v->at[1] = int16_t(shape.v + (1 - (i >> 1)) * shape.height);
            v->colour.a = uint8_t(float(v->colour.a) * _alpha + 0.5f);
        }
    };
    constexpr Colour Copy(4, 7, 12, 140);
    if (!flat) draw(1.37f * _scale, Copy, Copy);
    draw(0, tint.top, tint.bottom);
}

void Painter::ImageQuad(const Picture& picture, Piece piece, Colour top, Colour bottom)
{
    if (!picture.texture || IsHidden(piece.pixels)) return;
    PaintVertex* v = Quads(1, &picture.texture);
    for (int i = 0; i < 4; ++i, ++v)
    {
        const glm::vec2 corner(i & 1, i >> 1);
        *v = {.position = FromPlane(glm::mix(piece.pixels.min, piece.pixels.max, corner)),
              .colour = i >> 1 ? top : bottom,
              .kind = PaintVertex::Image,
              .hollow = picture.texture->Pixels().empty()};
        const glm::vec2 at = glm::mix(piece.part.min, piece.part.max, corner);
        v->at[0] = int16_t(std::lround(at.x * 16384));
        v->at[1] = int16_t(std::lround((1 - at.y) * 16384));
        v->colour.a = uint8_t(float(v->colour.a) * _alpha + 0.5f);
    }
}

// Draws triangles from the middle, clockwise from the top. Each is a quad whose last two corners are the same.
void Painter::Radial(const Picture& picture, Rect pixels, Colour tint, float amount)
{
    if (!picture.texture || IsHidden(pixels) || amount <= 0) return;
    tint.a = uint8_t(float(tint.a) * _alpha + 0.5f);
    const auto edge = [](float turn) {
        const glm::vec2 way(std::sin(turn * 6.2831853f), std::cos(turn * 6.2831853f));
        return way / (2 * std::max(std::abs(way.x), std::abs(way.y))) + 0.5f;
    };
    for (float from = 0, to = 0.125f; from < amount; from = to, to += 0.25f)
    {
        const glm::vec2 corners[] = {{0.5f, 0.5f}, edge(std::min(to, amount)), edge(from), edge(from)};
        PaintVertex* v = Quads(1, &picture.texture);
        for (const glm::vec2 corner : corners)
        {
            *v = {.position = FromPlane(glm::mix(pixels.min, pixels.max, corner)),
                  .colour = tint,
                  .kind = PaintVertex::Image};
            const glm::vec2 at = glm::mix(picture.part.min, picture.part.max, corner);
            v->at[0] = int16_t(std::lround(at.x * 16384));
            v->at[1] = int16_t(std::lround((1 - at.y) * 16384));
            ++v;
        }
    }
}

void Painter::Text(const TextLayout& text, glm::vec2 topLeft, Colour colour)
{
    const float drawn = DrawnScale(), share = _scale / drawn;
    const glm::vec2 corner = _upright && share == 1 ? glm::round(ToPlane(topLeft)) : ToPlane(topLeft);
    constexpr float Margin = 8; // for rims and slanted letters
    const Rect area{{text._leftEdge - Margin, -text._size.y - Margin}, {text._rightEdge + Margin, Margin}};
    if (IsHidden({corner + area.min * _scale, corner + area.max * _scale})) return;
    const std::span<const GlyphQuad> quads = text.Quads(drawn);
    const float shown = float(colour.a) / 255 * _alpha;
    const auto weaken = [](Colour ink, float by) {
        ink.a = uint8_t(float(ink.a) * by + 0.5f);
        return ink;
    };
    const auto write = [&](glm::vec2 from, Colour base, bool ownColours, bool rims) {
        const Colour usual = weaken(base, shown);
        PaintVertex* v = Quads(quads.size());
        const PaintVertex* const first = v;
        for (const GlyphQuad& quad : quads)
        {
            if (quad.character - text._first >= text._count || quad.character < text._first || (rims && quad.isRim))
                continue;
            Colour ink = usual;
            // Fades faster, or it would grey its letter.
            if (quad.isRim)
                ink = weaken(ownColours && quad.ownColour ? quad.colour : base, shown * shown);
            else if (ownColours && quad.ownColour)
                ink = weaken(quad.colour, shown);
            const GlyphPicture& p = quad.picture;
            const glm::vec2 min = from + glm::vec2(quad.x, quad.y) * share,
                            max = min + glm::vec2(p.width, p.height) * share;
            const int16_t right = int16_t(p.u + p.width), low = int16_t(p.v + p.height);
            v[0] = {.position = min, .at = {p.u, low}, .colour = ink, .kind = PaintVertex::Glyph};
            v[1] = {.position = {max.x, min.y}, .at = {right, low}, .colour = ink, .kind = PaintVertex::Glyph};
            v[2] = {.position = {min.x, max.y}, .at = {p.u, p.v}, .colour = ink, .kind = PaintVertex::Glyph};
            v[3] = {.position = max, .at = {right, p.v}, .colour = ink, .kind = PaintVertex::Glyph};
            v += 4;
        }
        const size_t written = size_t(v - first) / 4, left = quads.size() - written;
        _quadCount -= left;
        _batches.back().count -= left;
        if (!_upright)
            for (size_t i = (_quadCount - written) * 4; i < _quadCount * 4; ++i)
                _vertices[i].position = FromPlane(_vertices[i].position);
    };
    Colour base = colour;
    base.a = 255;
    if (text._shadow.a) write(corner - glm::vec2(0, std::max(1.0f, std::round(_scale))), text._shadow, false, true);
    write(corner, base, true, false);
}

PaintVertex* Painter::Quads(size_t count, const Shared* texture)
{
    PaintBatch* batch = _batches.empty() ? nullptr : &_batches.back();
    if (!batch || batch->step != PaintBatch::Draw || batch->clip != _clips.back() ||
        (texture && batch->texture && batch->texture != *texture))
        batch = &_batches.emplace_back(PaintBatch{nullptr, _clips.back(), _quadCount, 0});
    if (texture && !batch->texture) batch->texture = *texture;
    batch->count += count;
    return Room(count);
}

PaintVertex* Painter::Room(size_t count)
{
    if ((_quadCount + count) * 4 > _vertices.size())
        _vertices.resize(std::max((_quadCount + count) * 4, _vertices.size() * 2));
    PaintVertex* first = _vertices.data() + _quadCount * 4;
    _quadCount += count;
    return first;
}

glm::vec2 Painter::ToSurface(glm::vec2 unit) const
{
    const glm::vec4 p = _place * glm::vec4(unit, 0, 1);
    return glm::vec2(p) / p.w;
}

Rect Painter::PlaneRect(Rect area) const
{
    const Rect plane{ToPlane(area.min), ToPlane(area.max)};
    if (!_upright) return plane;
    const glm::vec2 min = glm::round(plane.min), wanted = glm::max(glm::round(plane.max), min);
    return {min,
            {area.max.x > area.min.x ? std::max(wanted.x, min.x + 1) : wanted.x,
             area.max.y > area.min.y ? std::max(wanted.y, min.y + 1) : wanted.y}};
}

bool Painter::IsHidden(Rect plane) const
{
    const Rect& clip = _clips.back();
    if (clip.min.x >= clip.max.x || clip.min.y >= clip.max.y || _alpha == 0) return true;
    return _upright && (plane.max.x <= clip.min.x || plane.max.y <= clip.min.y || plane.min.x >= clip.max.x ||
                        plane.min.y >= clip.max.y);
}
}
