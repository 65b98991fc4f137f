#include "text/TextLayout.h"
#include "text/GlyphAtlas.h"
#include "text/TextShaper.h"
#include <algorithm>
#include <cmath>

namespace Platform
{
void TextLayout::Set(std::string_view text, const TextStyle& style, const TextBox& box)
{
    RichText rich = box.rich ? RichText::Read(text, style) : RichText::Plain(text, style);
    if (box.mask) std::ranges::fill(rich.text, box.mask);
    TextShaper::Shape(*this, std::move(rich), style, box);
    _outlined = style.outlined;
    _shadow = style.shadow;
    _rim = style.rim;
    _quadScale = 0;
    SetChars(0, std::numeric_limits<int>::max());
}

std::string_view TextLayout::LinkAt(glm::vec2 point) const
{
    for (const Link& link : _links)
        for (int i = link.first; i < link.end; ++i)
        {
            const Char& c = _chars[size_t(i)];
            const Line& line = _lines[size_t(c.line)];
            const bool isInColumn = point.x >= std::min(c.from, c.to) && point.x < std::max(c.from, c.to);
            if (isInColumn && point.y >= line.bottom && point.y < line.top) return link.id;
        }
    return {};
}

Rect TextLayout::CaretBefore(int character) const
{
    if (_lines.empty()) return {};
    if (character < CharCount())
    {
        const Char& next = _chars[size_t(std::max(character, 0))];
        const Line& line = _lines[size_t(next.line)];
        return {{next.from, line.bottom}, {next.from, line.top}};
    }
    const Line& last = _lines.back();
    float x = 0; // on an empty last line; correct only for text that begins at the left
    if (_chars.empty())
        x = _rightEdge; // where the empty line begins, which depends on the alignment
    else if (last.first < last.end)
        x = _chars.back().to;
    return {{x, last.bottom}, {x, last.top}};
}

int TextLayout::CaretIndexAt(glm::vec2 point) const
{
    if (_lines.empty()) return 0;
    const auto found = std::ranges::find_if(_lines, [point](const Line& l) { return point.y >= l.bottom; });
    const Line& line = found == _lines.end() ? _lines.back() : *found;
    const std::span chars(_chars.data() + line.first, _chars.data() + line.end);
    const bool isLeft = std::ranges::all_of(chars, [point](const Char& c) { return point.x < std::min(c.from, c.to); });
    const bool isRight =
        std::ranges::all_of(chars, [point](const Char& c) { return point.x > std::max(c.from, c.to); });
    // Beside the text, only the direction of the whole text counts, not that of the word there. An empty line is both.
    if (isLeft != isRight) return isLeft == _rightToLeft ? line.end : line.first;

    int nearest = line.first;
    float minDistance = std::numeric_limits<float>::max();
    const auto consider = [&](int index, float caret) {
        const float distance = std::abs(caret - point.x);
        if (distance < minDistance)
        {
            nearest = index;
            minDistance = distance;
        }
    };
    for (int i = line.first; i < line.end; ++i)
        consider(i, _chars[size_t(i)].from);
    if (line.end > line.first) consider(line.end, _chars[size_t(line.end - 1)].to);
    return nearest;
}

std::span<const GlyphQuad> TextLayout::Quads(float scale) const
{
    if (scale == _quadScale && _quadVersion == GlyphAtlas::Version()) return _quads;
    _quadScale = scale;
    _quadVersion = GlyphAtlas::Version();
    _quads.clear();
    // The atlas counts sizes in 1/16 pixel, and the scale of rims in 1/8 pixel per unit.
    const uint8_t rimScale = uint8_t(std::clamp(scale * 8 + 0.5f, 1.0f, 255.0f));
    for (const bool isRim : {true, false}) // all rims are behind all glyphs
    {
        if (isRim && !_outlined) continue;
        for (const Glyph& glyph : _glyphs)
        {
            const int quarters = int(std::floor(glyph.origin.x * scale * 4 + 0.5f)); // of a pixel
            const GlyphPicture& picture =
                GlyphAtlas::Get({.glyph = glyph.glyph,
                                 .size = uint16_t(std::clamp(glyph.size * scale * 16 + 0.5f, 16.0f, 8000.0f)),
                                 .font = glyph.font,
                                 .quarter = uint8_t(quarters & 3),
                                 .rimScale = isRim ? rimScale : uint8_t(0)});
            if (picture.width == 0) continue;
            _quads.push_back({.x = float((quarters >> 2) + picture.left),
                              .y = std::round(glyph.origin.y * scale) + float(picture.top - picture.height),
                              .picture = picture,
                              .colour = isRim ? _rim : glyph.colour,
                              .character = glyph.character,
                              .ownColour = isRim || glyph.ownColour,
                              .isRim = isRim});
        }
    }
    return _quads;
}
}
