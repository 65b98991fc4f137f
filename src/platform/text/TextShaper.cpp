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
constexpr char32_t Ellipsis = U'\u2026';
constexpr float Tolerance = 0.01f; // units; sums of widths aren't exact
// Characters; the time for some combinations of marks grows with the square of their number.
constexpr int MaxRunLength = 500;

bool IsSpace(char32_t c) { return c == ' ' || c == '\t' || c == U'\u200B'; }
bool AllowsBreakAfter(char32_t c) { return IsSpace(c) || c == '-' || c == U'\u2013' || c == U'\u2014'; }

// Marks and joiners take the font of the letter before them.
bool TakesPreviousFont(char32_t c)
{
    return (c >= 0x300 && c < 0x370) || (c >= 0x610 && c < 0x61B) || (c >= 0x64B && c < 0x660) || c == 0x670 ||
           (c >= 0x200C && c < 0x2010) || c == 0x2060;
}

// Makes signs part of the number that they touch, so that "+4%" stays in this order after an Arabic name, too.
void JoinSignsToNumbers(std::span<FriBidiCharType> types)
{
    const auto isNumber = [&](size_t i) { return i < types.size() && types[i] == FRIBIDI_TYPE_EN; };
    for (size_t i = 0; i < types.size(); ++i)
    {
        const bool isPercent = types[i] == FRIBIDI_TYPE_ET, isPlusOrMinus = types[i] == FRIBIDI_TYPE_ES;
        if (!isPercent && !isPlusOrMinus) continue;
        const bool endsNumber = isPercent && i > 0 && isNumber(i - 1);
        // A sign after a letter or number, as in 1-5, doesn't begin a number.
        const bool isSeparate = i == 0 || !(FRIBIDI_IS_STRONG(types[i - 1]) || FRIBIDI_IS_NUMBER(types[i - 1]));
        const bool beginsNumber = isSeparate && isNumber(i + 1);
        if (endsNumber || beginsNumber) types[i] = FRIBIDI_TYPE_EN;
    }
}

// Fills the levels of a paragraph's characters. Returns true if it reads from right to left.
bool FindLevels(std::u32string_view paragraph, uint8_t* levels)
{
    static std::vector<FriBidiCharType> types;
    static std::vector<FriBidiBracketType> brackets;
    constexpr int MaxPaired = 1000; // characters; the time to find pairs of brackets grows with their square
    static_assert(sizeof(FriBidiChar) == sizeof(char32_t) && sizeof(FriBidiLevel) == 1);
    if (paragraph.empty()) return false;

    const int length = int(paragraph.size());
    const auto* characters = reinterpret_cast<const FriBidiChar*>(paragraph.data());
    types.resize(paragraph.size());
    brackets.resize(paragraph.size());
    fribidi_get_bidi_types(characters, length, types.data());
    JoinSignsToNumbers(types);
    fribidi_get_bracket_types(characters, length, types.data(), brackets.data());

    // Both brackets of a pair get the same direction.
    const FriBidiBracketType* pairs = length <= MaxPaired ? brackets.data() : nullptr;
    FriBidiParType direction = FRIBIDI_PAR_ON; // taken from the first letter
    auto* results = reinterpret_cast<FriBidiLevel*>(levels);
    if (!fribidi_get_par_embedding_levels_ex(types.data(), pairs, length, &direction, results))
        std::fill_n(levels, length, uint8_t(0)); // out of memory
    return direction == FRIBIDI_PAR_RTL;
}

// Returns the left edge of a line with `freeWidth` beside it.
float AlignLine(const TextBox& box, bool isRightToLeft, float freeWidth)
{
    if (box.align == TextAlign::Centre) return freeWidth / 2;
    const bool isAtRight = box.align == TextAlign::Right ? !box.mirrored : box.mirrored || isRightToLeft;
    return isAtRight ? freeWidth : 0;
}
}

void TextShaper::Shape(TextLayout& out, RichText text, const TextStyle& style, const TextBox& box)
{
    static TextShaper shaper;
    shaper._text = std::move(text);
    shaper.LayOut(out, style, box);
    if (shaper.Truncate(out, style, box)) shaper.LayOut(out, style, box);
    for (size_t i = 0; i < shaper._text.spans.size(); ++i)
    {
        const RichText::Span& span = shaper._text.spans[i];
        if (span.link >= 0)
            out._links.push_back({shaper._text.links[size_t(span.link)], span.first, shaper._text.SpanEnd(i)});
    }
}

void TextShaper::LayOut(TextLayout& out, const TextStyle& style, const TextBox& box)
{
    out._glyphs.clear();
    out._links.clear();
    out._chars.assign(_text.text.size(), {0, 0, 0});
    FindDirections();
    FindRuns(style);
    _glyphs.clear();
    _widths.assign(_text.text.size(), 0);
    _startsCluster.assign(_text.text.size(), 0);
    for (Run& run : _runs)
        ShapeRun(run, style);
    FindLines(out, box);

    out._rightToLeft = !_paragraphLevels.empty() && _paragraphLevels[0] == 1;
    out._size = {0, 0};
    out._leftEdge = out._rightEdge = 0;
    for (const TextLayout::Line& line : out._lines)
        out._size.x = std::max(out._size.x, VisibleWidth(line));
    _nextRun = 0;
    for (TextLayout::Line& line : out._lines)
        PlaceLine(out, line, style, box, out._size.y);
}

// ---- directions, fonts and glyphs

void TextShaper::FindDirections()
{
    const std::u32string_view text = _text.text;
    _levels.assign(text.size(), 0);
    _paragraphLevels.assign(text.size(), 0);
    constexpr char32_t FirstRightToLeft = 0x590; // start of the Hebrew block; nothing before reads from right to left
    if (std::ranges::none_of(text, [](char32_t c) { return c >= FirstRightToLeft; })) return;

    for (size_t first = 0; first < text.size();)
    {
        const size_t end = std::min(text.find(U'\n', first), text.size());
        const bool isRightToLeft = FindLevels(text.substr(first, end - first), &_levels[first]);
        const size_t next = end + 1; // after the line break, which belongs to the paragraph
        std::fill(_paragraphLevels.begin() + long(first), _paragraphLevels.begin() + long(std::min(next, text.size())),
                  isRightToLeft);
        first = next;
    }
}

void TextShaper::FindRuns(const TextStyle& style)
{
    _runs.clear();
    size_t span = 0;
    bool startsRun = true;
    for (int i = 0; i < int(_text.text.size()); ++i)
    {
        const char32_t c = _text.text[size_t(i)];
        while (span + 1 < _text.spans.size() && _text.spans[span + 1].first <= i)
        {
            ++span;
            startsRun = true;
        }
        if (c == '\n')
        {
            startsRun = true;
            continue;
        }
        const RichText::Span& spanStyle = _text.spans[span];
        const uint8_t level = _levels[size_t(i)];
        const uint8_t font = !startsRun && TakesPreviousFont(c)
                                 ? _runs.back().font
                                 : Fonts::Select(style.face, spanStyle.bold, spanStyle.italic, c);
        if (startsRun || _runs.back().font != font || _runs.back().level != level ||
            i - _runs.back().first == MaxRunLength)
            _runs.push_back({.first = i,
                             .end = i,
                             .span = int(span),
                             .firstGlyph = 0,
                             .endGlyph = 0,
                             .font = font,
                             .level = level});
        _runs.back().end = i + 1;
        startsRun = false;
    }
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
    // The title font's usual digits differ in height; its lining ones don't.
    hb_shape(font.shaping, _buffer, &liningNumbers, style.face == Typeface::Title ? 1 : 0);

    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(_buffer, &count);
    const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(_buffer, &count);
    const float scale = _text.spans[size_t(run.span)].size * font.unit;
    run.firstGlyph = int(_glyphs.size());
    for (unsigned i = 0; i < count; ++i)
    {
        const uint32_t character = infos[i].cluster;
        const float advance = float(positions[i].x_advance) * scale;
        _glyphs.push_back({.glyph = infos[i].codepoint,
                           .character = int(character),
                           .advance = advance,
                           .offset = glm::vec2(positions[i].x_offset, positions[i].y_offset) * scale});
        _widths[character] += advance;
        _startsCluster[character] = 1;
    }
    run.endGlyph = int(_glyphs.size());
    ShareClusterWidths(run);
}

// Gives each letter of a ligature the same part of its width.
void TextShaper::ShareClusterWidths(const Run& run)
{
    for (int first = run.first; first < run.end;)
    {
        int end = first + 1;
        while (end < run.end && !_startsCluster[size_t(end)])
            ++end;
        const float width = _widths[size_t(first)] / float(end - first);
        std::fill(_widths.begin() + first, _widths.begin() + end, width);
        first = end;
    }
}

// ---- lines

// Avoids a last line with hardly more than a word: narrower lines leave more text for it. Typed text is left as it is,
// because its lines would jump with each letter.
void TextShaper::FindLines(TextLayout& out, const TextBox& box)
{
    constexpr size_t MaxBalancedLines = 8;
    constexpr float MinShare = 0.5f, Step = 0.04f; // of the box's width
    BreakLines(out, box, box.width);
    const size_t count = out._lines.size();
    if (!box.rich || count > MaxBalancedLines || out._breaksWord) return;
    for (float share = 1 - Step; share > MinShare && HasShortLastLine(out, box); share -= Step)
    {
        BreakLines(out, box, box.width * share);
        const bool isTooNarrow = out._lines.size() != count || out._breaksWord;
        if (isTooNarrow) return BreakLines(out, box, box.width);
    }
}

// Returns true if the last line is short and continues the paragraph of the line before.
bool TextShaper::HasShortLastLine(const TextLayout& out, const TextBox& box) const
{
    constexpr float ShortShare = 0.3f; // of the box's width
    const TextLayout::Line& last = out._lines.back();
    const bool continuesParagraph = last.first > 0 && _text.text[size_t(last.first - 1)] != '\n';
    return continuesParagraph && VisibleWidth(last) < box.width * ShortShare;
}

void TextShaper::BreakLines(TextLayout& out, const TextBox& box, float maxWidth)
{
    out._lines.clear();
    out._breaksWord = false;
    int first = 0;      // character of the current line
    int lastBreak = -1; // the last position where the line may end, -1 = none
    float width = 0;    // of the line so far
    const auto endLine = [&](int end, int next) {
        out._lines.push_back({first, end, 0, 0});
        first = next;
        lastBreak = -1;
        width = 0;
    };
    const int count = int(_text.text.size());
    for (int i = 0; i < count; ++i)
    {
        const char32_t c = _text.text[size_t(i)];
        if (c == '\n')
        {
            endLine(i, i + 1);
            continue;
        }
        width += _widths[size_t(i)];
        const bool isTooWide = box.wrap && width > maxWidth + Tolerance && i > first && !IsSpace(c);
        const bool hasBreak = lastBreak > first;
        if (isTooWide && (hasBreak || _startsCluster[size_t(i)]))
        {
            out._breaksWord |= !hasBreak;
            const int end = hasBreak ? lastBreak : i;
            endLine(end, end);
            for (int k = end; k <= i; ++k)
                width += _widths[size_t(k)];
        }
        if (AllowsBreakAfter(c)) lastBreak = i + 1;
    }
    endLine(count, count);
}

// Shortens the text to what fits into the box, and adds an ellipsis. Returns false if all of it fits.
bool TextShaper::Truncate(const TextLayout& out, const TextStyle& style, const TextBox& box)
{
    if (box.maxLines <= 0) return false;
    const size_t maxLines = size_t(box.maxLines);
    const TextLayout::Line& last = out._lines[std::min(out._lines.size(), maxLines) - 1];
    if (out._lines.size() <= maxLines && VisibleWidth(last) <= box.width + Tolerance) return false;

    const Font& font = Fonts::Get(Fonts::Select(style.face, style.bold, style.italic, Ellipsis));
    hb_codepoint_t glyph = 0;
    hb_font_get_nominal_glyph(font.shaping, Ellipsis, &glyph);
    float freeWidth = box.width - float(hb_font_get_glyph_h_advance(font.shaping, glyph)) * font.unit * style.size;
    int end = last.first;
    while (end < last.end && freeWidth >= _widths[size_t(end)])
    {
        freeWidth -= _widths[size_t(end)];
        ++end;
    }
    // The ellipsis follows neither a space nor a part of a cluster.
    const auto splitsCluster = [&](int i) { return i < last.end && !_startsCluster[size_t(i)]; };
    while (end > last.first && (IsSpace(_text.text[size_t(end - 1)]) || splitsCluster(end)))
        --end;
    _text.text.resize(size_t(end));
    _text.text += Ellipsis;
    while (_text.spans.size() > 1 && _text.spans.back().first > end)
        _text.spans.pop_back();
    return true;
}

int TextShaper::VisibleEnd(const TextLayout::Line& line) const
{
    int end = line.end;
    while (end > line.first && IsSpace(_text.text[size_t(end - 1)]))
        --end;
    return end;
}

float TextShaper::VisibleWidth(const TextLayout::Line& line) const
{
    float width = 0;
    for (int i = line.first, end = VisibleEnd(line); i < end; ++i)
        width += _widths[size_t(i)];
    return width;
}

// ---- positions

// Places the glyphs and characters of a line. `top` is the height of the lines above, and grows by this one's.
void TextShaper::PlaceLine(TextLayout& out, TextLayout::Line& line, const TextStyle& style, const TextBox& box,
                           float& top)
{
    const int visibleEnd = VisibleEnd(line);
    const float largestSize = CollectParts(line, visibleEnd);
    const float size = largestSize > 0 ? largestSize : style.size;
    OrderParts();

    const Font& font = Fonts::Get(Fonts::Select(style.face, style.bold, style.italic, 'x'));
    const float height = style.lineHeight * size / style.size;
    const float ascent = std::round(font.ascent * size), descent = std::round(font.descent * size);
    const float baseLine = -top - std::floor((height - ascent - descent) / 2) - ascent;

    // An empty last line has no character of its own; the one before belongs to the same paragraph or ends it.
    const int firstCharacter = std::min(line.first, int(_paragraphLevels.size()) - 1);
    const bool isRightToLeft = firstCharacter >= 0 && _paragraphLevels[size_t(firstCharacter)] == 1;
    const float boxWidth = std::isfinite(box.width) ? box.width : out._size.x;
    const float left = AlignLine(box, isRightToLeft, boxWidth - VisibleWidth(line));
    float pen = left;
    const int index = int(&line - out._lines.data());
    for (const LinePart& part : _parts)
        PlacePart(out, part, index, pen, baseLine);
    out._leftEdge = std::min(out._leftEdge, left);
    out._rightEdge = std::max(out._rightEdge, pen);

    // For the caret, the spaces at the end and the line break, which has no width, come after the text.
    float edge = isRightToLeft ? left : pen;
    for (int i = visibleEnd; i < std::min(line.end + 1, int(out._chars.size())); ++i)
    {
        const float width = i < line.end ? _widths[size_t(i)] : 0;
        const float next = isRightToLeft ? edge - width : edge + width;
        out._chars[size_t(i)] = {edge, next, index};
        edge = next;
    }
    line.top = -top;
    top += height;
    line.bottom = -top;
}

// Collects the parts of runs that are on the line, without the spaces at its end. Returns the largest font size. Must
// be called for one line after the other, as it takes their glyphs out of the runs.
float TextShaper::CollectParts(const TextLayout::Line& line, int visibleEnd)
{
    _parts.clear();
    float largestSize = 0;
    for (; _nextRun < _runs.size() && _runs[_nextRun].first < line.end; ++_nextRun)
    {
        Run& run = _runs[_nextRun];
        const int first = std::max(run.first, line.first), end = std::min(run.end, visibleEnd);
        const auto [firstGlyph, endGlyph] = TakeGlyphs(run, end);
        if (first < end) _parts.push_back({&run, first, end, firstGlyph, endGlyph});
        TakeGlyphs(run, std::min(run.end, line.end)); // the spaces aren't drawn
        largestSize = std::max(largestSize, _text.spans[size_t(run.span)].size);
        if (run.end > line.end) break; // continues on the next line
    }
    return largestSize;
}

// Takes the glyphs of the characters before `characterEnd` out of the run, and returns their range.
std::pair<int, int> TextShaper::TakeGlyphs(Run& run, int characterEnd)
{
    const auto isTaken = [&](int glyph) { return _glyphs[size_t(glyph)].character < characterEnd; };
    if (run.level & 1) // from right to left, so the first characters have the last glyphs
    {
        const int end = run.endGlyph;
        while (run.endGlyph > run.firstGlyph && isTaken(run.endGlyph - 1))
            --run.endGlyph;
        return {run.endGlyph, end};
    }
    const int first = run.firstGlyph;
    while (run.firstGlyph < run.endGlyph && isTaken(run.firstGlyph))
        ++run.firstGlyph;
    return {first, run.firstGlyph};
}

// Puts the parts into visual order: from the highest level down to 1, reverses each sequence of parts with at least
// that level.
void TextShaper::OrderParts()
{
    int highest = 0;
    for (const LinePart& part : _parts)
        highest = std::max<int>(highest, part.run->level);
    for (int level = highest; level > 0; --level)
        for (auto first = _parts.begin(); first != _parts.end();)
        {
            const auto isLower = [level](const LinePart& part) { return part.run->level < level; };
            first = std::find_if_not(first, _parts.end(), isLower);
            const auto end = std::find_if(first, _parts.end(), isLower);
            std::reverse(first, end);
            first = end;
        }
}

// Places the part at `pen`, and moves that to its right edge.
void TextShaper::PlacePart(TextLayout& out, const LinePart& part, int line, float& pen, float baseLine)
{
    const RichText::Span& style = _text.spans[size_t(part.run->span)];
    float edge = pen;
    for (int i = part.firstGlyph; i < part.endGlyph; ++i)
    {
        const ShapedGlyph& shaped = _glyphs[size_t(i)];
        out._glyphs.push_back({.origin = glm::vec2(pen, baseLine) + shaped.offset,
                               .size = style.size,
                               .glyph = shaped.glyph,
                               .character = shaped.character,
                               .font = part.run->font,
                               .ownColour = style.ownColour,
                               .colour = style.colour});
        pen += shaped.advance;
    }
    // The characters from left to right.
    const bool isRightToLeft = part.run->level & 1;
    for (int k = 0; k < part.end - part.first; ++k)
    {
        const int character = isRightToLeft ? part.end - 1 - k : part.first + k;
        const float left = edge, right = edge + _widths[size_t(character)];
        out._chars[size_t(character)] =
            isRightToLeft ? TextLayout::Char{right, left, line} : TextLayout::Char{left, right, line};
        edge = right;
    }
}
}
