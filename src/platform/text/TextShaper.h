#pragma once
#include "text/RichText.h"
#include "text/TextLayout.h"

struct hb_buffer_t;

namespace Platform
{
// Computes a layout: directions, fonts, shapes, lines, positions. One shaper serves all layouts, so that its memory is
// reused.
class TextShaper
{
public:
    static void Shape(TextLayout& out, RichText text, const TextStyle& style, const TextBox& box);

private:
    struct Run // characters of one font, style and direction
    {
        int first, end;
        int span;
        int firstGlyph, endGlyph; // those that aren't on a line yet
        uint8_t font;
        uint8_t level; // odd: right to left
    };
    struct Shaped
    {
        uint32_t glyph;
        int character;
        float advance;
        glm::vec2 offset;
    };
    struct Part // the part of a run that is on one line
    {
        const Run* run;
        int first, end, firstGlyph, endGlyph;
    };

    void Make(TextLayout& out, const TextStyle& style, const TextBox& box);
    void FindDirections();
    void FindRuns(const TextStyle& style);
    void ShapeRun(Run& run, const TextStyle& style);
    void FindLines(TextLayout& out, const TextBox& box);
    void BreakLines(TextLayout& out, const TextBox& box, float room);
    bool EndsShort(const TextLayout& out, const TextBox& box) const; // true: the last line has hardly more than a word
    bool CutAfter(const TextLayout& out, const TextStyle& style, const TextBox& box); // true: the text is shorter now
    float TakeParts(const TextLayout::Line& line, int visibleEnd);
    void OrderParts();
    void PlaceLine(TextLayout& out, TextLayout::Line& line, const TextStyle& style, const TextBox& box, float& top);
    void PlacePart(TextLayout& out, const Part& part, int line, float& pen, float baseLine);
    float VisibleWidth(const TextLayout::Line& line, int& visibleEnd) const;

    RichText _text;
    std::vector<uint8_t> _levels, _lineLevels; // by character: its own and its paragraph's
    std::vector<Run> _runs;
    std::vector<Shaped> _glyphs;
    std::vector<float> _widths;   // by character
    std::vector<uint8_t> _starts; // by character: 1 = a cluster starts here
    std::vector<Part> _parts;
    size_t _nextRun = 0;
    hb_buffer_t* _buffer = nullptr;
};
}
