#pragma once
#include "text/RichText.h"
#include "text/TextLayout.h"

struct hb_buffer_t;

namespace Platform
{
// Computes a layout: directions, fonts, glyphs, lines and positions. One shaper serves all layouts, so that its memory
// is reused. All ranges exclude their end.
class TextShaper
{
public:
    static void Shape(TextLayout& out, RichText text, const TextStyle& style, const TextBox& box);

private:
    // Neighbouring characters with the same font, style and direction.
    struct Run
    {
        int first, end;           // characters
        int span;                 // index of their style in the text's spans
        int firstGlyph, endGlyph; // indices in `_glyphs`, without the glyphs that have been placed on a line
        uint8_t font;
        uint8_t level; // of nested directions; odd = right to left
    };
    struct ShapedGlyph
    {
        uint32_t glyph;   // index in the font
        int character;    // the first one that it shows
        float advance;    // from its origin to the next glyph's
        glm::vec2 offset; // from its origin to where it is drawn
    };
    // The part of a run that is on one line.
    struct LinePart
    {
        const Run* run;
        int first, end; // characters
        int firstGlyph, endGlyph;
    };

    void LayOut(TextLayout& out, const TextStyle& style, const TextBox& box);
    void FindDirections();
    void FindRuns(const TextStyle& style);
    void ShapeRun(Run& run, const TextStyle& style);
    void ShareClusterWidths(const Run& run);

    void FindLines(TextLayout& out, const TextBox& box); // breaks lines where they read best
    void BreakLines(TextLayout& out, const TextBox& box, float maxWidth);
    bool HasShortLastLine(const TextLayout& out, const TextBox& box) const;
    bool Truncate(const TextLayout& out, const TextStyle& style, const TextBox& box);
    int VisibleEnd(const TextLayout::Line& line) const; // of its characters, without spaces at the end
    float VisibleWidth(const TextLayout::Line& line) const;

    void PlaceLine(TextLayout& out, TextLayout::Line& line, const TextStyle& style, const TextBox& box, float& top);
    float CollectParts(const TextLayout::Line& line, int visibleEnd);
    std::pair<int, int> TakeGlyphs(Run& run, int characterEnd);
    void OrderParts();
    void PlacePart(TextLayout& out, const LinePart& part, int line, float& pen, float baseLine);

    RichText _text;
    std::vector<uint8_t> _levels;          // by character: as in Run
    std::vector<uint8_t> _paragraphLevels; // by character: 1 = its paragraph reads from right to left
    std::vector<float> _widths;            // by character
    std::vector<uint8_t> _startsCluster;   // by character: 0 = drawn together with the one before
    std::vector<Run> _runs;
    std::vector<ShapedGlyph> _glyphs;
    std::vector<LinePart> _parts; // of the line that is being placed
    size_t _nextRun = 0;          // the first one that isn't placed completely
    hb_buffer_t* _buffer = nullptr;
};
}
