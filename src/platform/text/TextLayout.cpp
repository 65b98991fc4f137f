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
            if (point.x >= std::min(c.from, c.to) && point.x < std::max(c.from, c.to) && point.y >= line.bottom &&
                point.y < line.top)
                return link.id;
        }
    return {};
}

Rect TextLayout::CaretBefore(int character) const
{
    if (_lines.empty()) return {};
    const bool atEnd = character >= CharCount();
    const Line& line = atEnd ? _lines.back() : _lines[size_t(_chars[size_t(std::max(character, 0))].line)];
    float x = _chars.empty() ? _rightEdge : 0; // an empty text's position
    if (!atEnd)
        x = _chars[size_t(std::max(character, 0))].from;
    else if (line.first < line.end)
        x = _chars.back().to;
    return {{x, line.bottom}, {x, line.top}};
}

int TextLayout::CharNear(glm::vec2 point) const
{
    const auto line = std::ranges::find_if(_lines, [point](const Line& l) { return point.y >= l.bottom; });
    if (_lines.empty()) return 0;
    const Line& at = line == _lines.end() ? _lines.back() : *line;
    const std::span chars(_chars.data() + at.first, _chars.data() + at.end);
    const bool isLeft = std::ranges::all_of(chars, [point](const Char& c) { return point.x < std::min(c.from, c.to); });
    const bool isRight =
        std::ranges::all_of(chars, [point](const Char& c) { return point.x > std::max(c.from, c.to); });
    if (isLeft != isRight)
        return isLeft == _rightToLeft ? at.end : at.first; // whatever the direction of the word there
    int nearest = at.first;
    float distance = std::numeric_limits<float>::max();
    for (int i = at.first; i <= at.end; ++i)
    {
        const float x = i < at.end ? _chars[size_t(i)].from : i > at.first ? _chars[size_t(i - 1)].to : 0;
        if (std::abs(x - point.x) < distance)
        {
            nearest = i;
            distance = std::abs(x - point.x);
        }
    }
    return nearest;
}

std::span<const GlyphQuad> TextLayout::Quads(float scale) const
{
    if (scale == _quadScale && _quadVersion == GlyphAtlas::Version()) return _quads;
    _quadScale = scale;
    _quadVersion = GlyphAtlas::Version();
    _quads.clear();
    for (const bool rim : {true, false})
    {
        if (rim && !_outlined) continue;
        for (const Glyph& glyph : _glyphs)
        {
            const int quarters = int(std::floor(glyph.at.x * scale * 4 + 0.5f));
            const uint16_t size = uint16_t(std::clamp(glyph.size * scale * 16 + 0.5f, 16.0f, 8000.0f));
            const uint8_t unit = uint8_t(std::clamp(scale * 8 + 0.5f, 1.0f, 255.0f));
            const GlyphPicture& picture =
                GlyphAtlas::Get({glyph.glyph, size, glyph.font, uint8_t(quarters & 3), rim ? unit : uint8_t(0)});
            if (picture.width == 0) continue;
            const float x = float((quarters >> 2) + picture.left),
                        y = std::round(glyph.at.y * scale) + float(picture.top - picture.height);
            _quads.push_back({x, y, picture, rim ? _rim : glyph.colour, glyph.character, rim || glyph.ownColour, rim});
        }
    }
    return _quads;
}
}
