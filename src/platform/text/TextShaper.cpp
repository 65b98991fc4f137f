#include "text/TextShaper.h"
#include "text/Fonts.h"
#include <algorithm>
#include <cmath>
#include <fribidi.h>
#include <hb.h>

namespace Platform
{
namespace
{
constexpr char32_t Dots = U'\u2026';
// Characters; the time for some combinations of marks grows with the square of their number.
constexpr int LongestRun = 500;

bool IsSpace(char32_t c) { return c == ' ' || c == '\t' || c == U'\u200B'; }
bool BreaksAfter(char32_t c) { return IsSpace(c) || c == '-' || c == U'\u2013' || c == U'\u2014'; }

// Marks and joiners take the font of the letter before them.
bool Clings(char32_t c)
{
    return (c >= 0x300 && c < 0x370) || (c >= 0x610 && c < 0x61B) || (c >= 0x64B && c < 0x660) || c == 0x670 ||
           (c >= 0x200C && c < 0x2010) || c == 0x2060;
}
}

void TextShaper::Shape(TextLayout& out, RichText text, const TextStyle& style, const TextBox& box)
{
    static TextShaper shaper;
    shaper._text = std::move(text);
    shaper.Make(out, style, box);
    if (shaper.CutAfter(out, style, box)) shaper.Make(out, style, box);
    for (size_t i = 0; i < shaper._text.spans.size(); ++i)
    {
        const RichText::Span& span = shaper._text.spans[i];
        const int end =
            i + 1 < shaper._text.spans.size() ? shaper._text.spans[i + 1].first : int(shaper._text.text.size());
        if (span.link >= 0) out._links.push_back({shaper._text.links[size_t(span.link)], span.first, end});
    }
}

void TextShaper::Make(TextLayout& out, const TextStyle& style, const TextBox& box)
{
    out._glyphs.clear();
    out._links.clear();
    out._chars.assign(_text.text.size(), {0, 0, 0});
    FindDirections();
    FindRuns(style);
    for (Run& run : _runs)
        ShapeRun(run, style);
    FindLines(out, box);

    out._rightToLeft = !_lineLevels.empty() && _lineLevels[0] & 1;
    out._size = {0, 0};
    out._leftEdge = out._rightEdge = 0;
    int visibleEnd = 0;
    for (const TextLayout::Line& line : out._lines)
        out._size.x = std::max(out._size.x, VisibleWidth(line, visibleEnd));
    _nextRun = 0;
    for (TextLayout::Line& line : out._lines)
        PlaceLine(out, line, style, box, out._size.y);
}

// Makes signs part of the number that they touch, so that "+4%" stays in this order after an Arabic name, too.
static void KeepSigns(std::span<FriBidiCharType> types)
{
    const auto isNumber = [&](size_t i) { return i < types.size() && types[i] == FRIBIDI_TYPE_EN; };
    for (size_t i = 0; i < types.size(); ++i)
    {
        const bool isPercent = types[i] == FRIBIDI_TYPE_ET, isSign = isPercent || types[i] == FRIBIDI_TYPE_ES;
        // A sign behind a letter or number, as in 1-5, doesn't begin a number.
        const bool begins = !i || !(FRIBIDI_IS_STRONG(types[i - 1]) || FRIBIDI_IS_NUMBER(types[i - 1]));
        if ((isPercent && isNumber(i - 1)) || (isSign && begins && isNumber(i + 1))) types[i] = FRIBIDI_TYPE_EN;
    }
}

void TextShaper::FindDirections()
{
    const std::u32string& text = _text.text;
    _levels.assign(text.size(), 0);
    _lineLevels.assign(text.size(), 0);
    if (std::ranges::none_of(text, [](char32_t c) { return c >= 0x590; })) return;
    static std::vector<FriBidiCharType> types;
    static std::vector<FriBidiBracketType> brackets; // both brackets of a pair get the same direction
    constexpr int MostPaired = 1000; // characters of a paragraph: finding pairs takes the square of their number
    types.resize(text.size());
    brackets.resize(text.size());
    for (size_t first = 0; first < text.size();)
    {
        const size_t end = std::min(text.find(U'\n', first), text.size());
        const int length = int(end - first);
        FriBidiParType direction = FRIBIDI_PAR_ON;
        static_assert(sizeof(FriBidiChar) == sizeof(char32_t) && sizeof(FriBidiLevel) == 1);
        const FriBidiChar* letters = reinterpret_cast<const FriBidiChar*>(text.data() + first);
        fribidi_get_bidi_types(letters, length, types.data());
        KeepSigns({types.data(), end - first});
        fribidi_get_bracket_types(letters, length, types.data(), brackets.data());
        FriBidiLevel* levels = reinterpret_cast<FriBidiLevel*>(&_levels[first]);
        if (length > 0 &&
            !fribidi_get_par_embedding_levels_ex(types.data(), length <= MostPaired ? brackets.data() : nullptr, length,
                                                 &direction, levels))
            std::fill_n(levels, length, FriBidiLevel(0));
        std::fill(_lineLevels.begin() + long(first), _lineLevels.begin() + long(std::min(end + 1, text.size())),
                  direction == FRIBIDI_PAR_RTL);
        first = end + 1;
    }
}

void TextShaper::FindRuns(const TextStyle& style)
{
    _runs.clear();
    size_t span = 0;
    bool starts = true;
    for (int i = 0; i < int(_text.text.size()); ++i)
    {
        const char32_t c = _text.text[size_t(i)];
        while (span + 1 < _text.spans.size() && _text.spans[span + 1].first <= i)
        {
            ++span;
            starts = true;
        }
        if (c == '\n')
        {
            starts = true;
            continue;
        }
        const RichText::Span& look = _text.spans[span];
        const uint8_t font =
            !starts && Clings(c) ? _runs.back().font : Fonts::Select(style.face, look.bold, look.italic, c);
        if (starts || _runs.back().font != font || _runs.back().level != _levels[size_t(i)] ||
            i - _runs.back().first == LongestRun)
            _runs.push_back({i, i, int(span), 0, 0, font, _levels[size_t(i)]});
        _runs.back().end = i + 1;
        starts = false;
    }
    _glyphs.clear();
    _widths.assign(_text.text.size(), 0);
    _starts.assign(_text.text.size(), 0);
}

void TextShaper::ShapeRun(Run& run, const TextStyle& style)
{
    static const hb_language_t language = hb_language_from_string("en", 2); // never the machine's
    static const hb_feature_t liningNumbers{HB_TAG('l', 'n', 'u', 'm'), 1, 0, HB_FEATURE_GLOBAL_END};
    if (!_buffer) _buffer = hb_buffer_create();
    const Font& font = Fonts::Get(run.font);
    hb_buffer_clear_contents(_buffer);
    hb_buffer_add_codepoints(_buffer, reinterpret_cast<const hb_codepoint_t*>(_text.text.data()),
                             int(_text.text.size()), unsigned(run.first), run.end - run.first);
    hb_buffer_set_direction(_buffer, run.level & 1 ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    hb_buffer_set_language(_buffer, language);
    hb_buffer_guess_segment_properties(_buffer);
    // Lining numbers only in titles.
    hb_shape(font.shape, _buffer, &liningNumbers, style.face == Typeface::Title ? 1 : 0);

    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(_buffer, &count);
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(_buffer, &count);
    const float scale = _text.spans[size_t(run.span)].size * font.unit;
    run.firstGlyph = int(_glyphs.size());
    for (unsigned i = 0; i < count; ++i)
    {
        const float advance = float(places[i].x_advance) * scale;
        _glyphs.push_back({infos[i].codepoint, int(infos[i].cluster), advance,
                           glm::vec2(places[i].x_offset, places[i].y_offset) * scale});
        _widths[infos[i].cluster] += advance;
        _starts[infos[i].cluster] = 1;
    }
    run.endGlyph = int(_glyphs.size());

    // The letters of a ligature share its width.
    for (int first = run.first; first < run.end;)
    {
        int end = first + 1;
        while (end < run.end && !_starts[size_t(end)])
            ++end;
        const float each = _widths[size_t(first)] / float(end - first);
        std::fill(_widths.begin() + first, _widths.begin() + end, each);
        first = end;
    }
}

void TextShaper::FindLines(TextLayout& out, const TextBox& box)
{
    BreakLines(out, box, box.width);
    const size_t count = out._lines.size();
    if (!box.rich || count > 8 || out._breaksWord) return;
    // Narrower lines leave more for the last one.
    for (float share = 0.96f; share > 0.5f && EndsShort(out, box); share -= 0.04f)
    {
        BreakLines(out, box, box.width * share);
        if (out._lines.size() != count || out._breaksWord) return BreakLines(out, box, box.width);
    }
}

bool TextShaper::EndsShort(const TextLayout& out, const TextBox& box) const
{
    const TextLayout::Line& last = out._lines.back();
    int visibleEnd = 0;
    return last.first > 0 && _text.text[size_t(last.first - 1)] != '\n' &&
           VisibleWidth(last, visibleEnd) < box.width * 0.3f;
}

void TextShaper::BreakLines(TextLayout& out, const TextBox& box, float room)
{
    out._lines.clear();
    const std::u32string& text = _text.text;
    const int count = int(text.size());
    int first = 0, mayCut = -1;
    float width = 0;
    out._breaksWord = false;
    for (int i = 0; i < count; ++i)
    {
        const char32_t c = text[size_t(i)];
        if (c == '\n')
        {
            out._lines.push_back({first, i, 0, 0});
            first = i + 1;
            mayCut = -1;
            width = 0;
            continue;
        }
        width += _widths[size_t(i)];
        if (box.wrap && width > room + 0.01f && i > first && !IsSpace(c) && (mayCut > first || _starts[size_t(i)]))
        {
            const int cut = mayCut > first ? mayCut : i;
            out._breaksWord |= cut != mayCut;
            out._lines.push_back({first, cut, 0, 0});
            first = cut;
            mayCut = -1;
            width = 0;
            for (int k = cut; k <= i; ++k)
                width += _widths[size_t(k)];
        }
        if (BreaksAfter(c)) mayCut = i + 1;
    }
    out._lines.push_back({first, count, 0, 0});
}

bool TextShaper::CutAfter(const TextLayout& out, const TextStyle& style, const TextBox& box)
{
    if (box.maxLines <= 0) return false;
    const TextLayout::Line& last = out._lines[std::min(out._lines.size(), size_t(box.maxLines)) - 1];
    int visibleEnd = 0;
    const bool isLast = out._lines.size() <= size_t(box.maxLines);
    if (isLast && VisibleWidth(last, visibleEnd) <= box.width + 0.01f) return false;

    const Font& font = Fonts::Get(Fonts::Select(style.face, style.bold, style.italic, Dots));
    hb_codepoint_t glyph = 0;
    hb_font_get_nominal_glyph(font.shape, Dots, &glyph);
    float room = box.width - float(hb_font_get_glyph_h_advance(font.shape, glyph)) * font.unit * style.size;
    int end = last.first;
    while (end < last.end && room >= _widths[size_t(end)])
        room -= _widths[size_t(end++)];
    while (end > last.first && (IsSpace(_text.text[size_t(end - 1)]) || !_starts[size_t(std::min(end, last.end - 1))]))
        --end;
    _text.text.resize(size_t(end));
    _text.text += Dots;
    while (_text.spans.size() > 1 && _text.spans.back().first > end)
        _text.spans.pop_back();
    return true;
}

float TextShaper::VisibleWidth(const TextLayout::Line& line, int& visibleEnd) const
{
    visibleEnd = line.end;
    while (visibleEnd > line.first && IsSpace(_text.text[size_t(visibleEnd - 1)]))
        --visibleEnd;
    float width = 0;
    for (int i = line.first; i < visibleEnd; ++i)
        width += _widths[size_t(i)];
    return width;
}

// Collects the parts of runs that are on the line, without the spaces at its end. Returns the largest font size.
float TextShaper::TakeParts(const TextLayout::Line& line, int visibleEnd)
{
    _parts.clear();
    float size = 0;
    for (; _nextRun < _runs.size() && _runs[_nextRun].first < line.end; ++_nextRun)
    {
        Run& run = _runs[_nextRun];
        const int end = std::min(run.end, visibleEnd), lineEnd = std::min(run.end, line.end);
        const auto isBefore = [this](int glyph, int limit) { return _glyphs[size_t(glyph)].character < limit; };
        Part part{&run, std::max(run.first, line.first), end, run.firstGlyph, run.endGlyph};
        if (run.level & 1) // its glyphs are in reverse order
        {
            while (run.endGlyph > run.firstGlyph && isBefore(run.endGlyph - 1, end))
                --run.endGlyph;
            part.firstGlyph = run.endGlyph;
            while (run.endGlyph > run.firstGlyph && isBefore(run.endGlyph - 1, lineEnd))
                --run.endGlyph;
        }
        else
        {
            while (run.firstGlyph < run.endGlyph && isBefore(run.firstGlyph, end))
                ++run.firstGlyph;
            part.endGlyph = run.firstGlyph;
            while (run.firstGlyph < run.endGlyph && isBefore(run.firstGlyph, lineEnd))
                ++run.firstGlyph;
        }
        size = std::max(size, _text.spans[size_t(run.span)].size);
        if (part.first < end) _parts.push_back(part);
        if (run.end > line.end) break; // goes on in the next line
    }
    return size;
}

// Puts the parts into visual order: from the highest level down to 1, reverses each sequence of parts with at least
// that level.
void TextShaper::OrderParts()
{
    int highest = 0;
    for (const Part& part : _parts)
        highest = std::max<int>(highest, part.run->level);
    for (int level = highest; level > 0; --level)
        for (auto first = _parts.begin(); first != _parts.end();)
        {
            const auto isLow = [level](const Part& part) { return part.run->level < level; };
            first = std::find_if_not(first, _parts.end(), isLow);
            const auto end = std::find_if(first, _parts.end(), isLow);
            std::reverse(first, end);
            first = end;
        }
}

void TextShaper::PlaceLine(TextLayout& out, TextLayout::Line& line, const TextStyle& style, const TextBox& box,
                           float& top)
{
    int visibleEnd = 0;
    const float width = VisibleWidth(line, visibleEnd), largest = TakeParts(line, visibleEnd),
                size = largest > 0 ? largest : style.size;
    OrderParts();

    const bool fromRight =
        !_lineLevels.empty() && _lineLevels[size_t(std::min(line.first, int(_lineLevels.size()) - 1))] & 1;
    const float free = (std::isfinite(box.width) ? box.width : out._size.x) - width;
    const bool atRight = box.align == TextAlign::Right ? !box.mirrored : box.mirrored || fromRight;
    float pen = box.align == TextAlign::Centre ? free / 2 : atRight ? free : 0;
    const float height = style.lineHeight * size / style.size;
    const Font& font = Fonts::Get(Fonts::Select(style.face, style.bold, style.italic, 'x'));
    const float ascent = std::round(font.ascent * size), descent = std::round(font.descent * size);
    const float baseLine = -top - std::floor((height - ascent - descent) / 2) - ascent;
    const int index = int(&line - out._lines.data());
    const float start = pen;
    out._leftEdge = std::min(out._leftEdge, start);
    for (const Part& part : _parts)
        PlacePart(out, part, index, pen, baseLine);
    out._rightEdge = std::max(out._rightEdge, pen);
    float edge = fromRight ? start : pen; // spaces at the end come after the text, for the caret
    for (int i = visibleEnd; i < std::min(line.end + 1, int(out._chars.size())); ++i)
    {
        const float width = i < line.end ? _widths[size_t(i)] : 0, next = fromRight ? edge - width : edge + width;
        out._chars[size_t(i)] = {edge, next, index};
        edge = next;
    }
    line.top = -top;
    top += height;
    line.bottom = -top;
}

void TextShaper::PlacePart(TextLayout& out, const Part& part, int line, float& pen, float baseLine)
{
    const RichText::Span& look = _text.spans[size_t(part.run->span)];
    float edge = pen;
    for (int i = part.firstGlyph; i < part.endGlyph; ++i)
    {
        const Shaped& shaped = _glyphs[size_t(i)];
        out._glyphs.push_back({glm::vec2(pen, baseLine) + shaped.offset, look.size, shaped.glyph, shaped.character,
                               part.run->font, look.ownColour, look.colour});
        pen += shaped.advance;
    }
    const bool rightToLeft = part.run->level & 1;
    for (int k = 0; k < part.end - part.first; ++k)
    {
        const int character = rightToLeft ? part.end - 1 - k : part.first + k;
        const float next = edge + _widths[size_t(character)];
        out._chars[size_t(character)] =
            rightToLeft ? TextLayout::Char{next, edge, line} : TextLayout::Char{edge, next, line};
        edge = next;
    }
}
}
