#pragma once
#include "text/GlyphQuad.h"
#include "text/TextStyle.h"
#include <limits>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Platform
{
struct TextBox
{
    float width = std::numeric_limits<float>::infinity();
    bool wrap = true; // false: lines break only at '\n', and the width only aligns
    TextAlign align = TextAlign::Left;
    bool mirrored = false; // for screens that read from the right, whatever the text is
    int maxLines = 0;      // 0 = all; longer text ends in dots
    bool rich = true;      // false for what players type: every character shows
    char32_t mask = 0;     // written instead of every character, for passwords
};

// Shaped lines of glyphs: made once, drawn many times. Any text is safe and costs time linear in its length. Positions
// are in units from the top left corner, y up, so they have y <= 0. Characters are code points of the text without its
// tags.
class TextLayout
{
public:
    void Set(std::string_view text, const TextStyle& style, const TextBox& box = {});

    glm::vec2 Size() const { return _size; } // of the lines, without spaces at their ends
    int LineCount() const { return int(_lines.size()); }
    int CharCount() const { return int(_chars.size()); }
    bool BreaksWord() const { return _breaksWord; }     // a word is wider than the box
    bool IsRightToLeft() const { return _rightToLeft; } // direction of the first paragraph

    // Shows only these; allocates nothing.
    void SetChars(int first, int count)
    {
        _first = first;
        _count = count;
    }
    std::string_view LinkAt(glm::vec2 point) const; // ID of the link there, empty without one
    Rect CaretBefore(int character) const;          // a rectangle of width 0; CharCount() = behind the last character
    int CharNear(glm::vec2 point) const;            // the character before which a press there sets the caret

    struct Glyph
    {
        glm::vec2 at; // of its origin on the base line
        float size;
        uint32_t glyph;
        int character;
        uint8_t font;
        bool ownColour;
        Colour colour;
    };
    std::span<const Glyph> Glyphs() const { return _glyphs; }

private:
    friend class Painter;
    friend class TextShaper;
    struct Char // its position
    {
        float from, to; // to < from: read from right to left
        int line;
    };
    struct Line
    {
        int first, end; // characters
        float top, bottom;
    };
    struct Link
    {
        std::string id;
        int first, end; // characters
    };
    // Pictures in the atlas, kept until the scale or the atlas changes.
    std::span<const GlyphQuad> Quads(float scale) const;

    std::vector<Glyph> _glyphs;
    std::vector<Char> _chars;
    std::vector<Line> _lines;
    std::vector<Link> _links;
    glm::vec2 _size{0};
    float _leftEdge = 0, _rightEdge = 0; // of the drawn text
    int _first = 0, _count = std::numeric_limits<int>::max();
    bool _rightToLeft = false, _outlined = false, _breaksWord = false;
    Colour _shadow{0, 0, 0, 0}, _rim;

    mutable std::vector<GlyphQuad> _quads;
    mutable float _quadScale = 0;
    mutable uint32_t _quadVersion = 0;
};

// Returns rich text that shows exactly this text.
std::string Escape(std::string_view text);
}
