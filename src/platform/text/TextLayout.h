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
// How a text fills its rectangle.
struct TextBox
{
    float width = std::numeric_limits<float>::infinity();
    bool wrap = true; // false: lines break only at '\n', and the width only aligns
    TextAlign align = TextAlign::Left;
    bool mirrored = false; // for screens that read from the right, whatever the text is
    int maxLines = 0;      // 0 = all; longer text ends in an ellipsis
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
    bool BreaksWord() const { return _breaksWord; }     // true if a word is wider than the box
    bool IsRightToLeft() const { return _rightToLeft; } // direction of the first paragraph

    // Shows only these characters; allocates nothing.
    void SetChars(int first, int count)
    {
        _first = first;
        _count = count;
    }
    std::string_view LinkAt(glm::vec2 point) const; // ID of the link there, empty without one
    // Returns the caret's rectangle, which has no width. CharCount() = after the last character.
    Rect CaretBefore(int character) const;
    int CaretIndexAt(glm::vec2 point) const; // the character before which a press there sets the caret

    struct Glyph
    {
        glm::vec2 origin; // on the base line
        float size;
        uint32_t glyph; // index in the font
        int character;
        uint8_t font;
        bool ownColour; // drawn in `colour`; otherwise in the label's current colour
        Colour colour;
    };
    std::span<const Glyph> Glyphs() const { return _glyphs; }

private:
    friend class Painter;
    friend class TextShaper;
    // A character's position on its line: `from` is the edge where reading it starts, so `to` is smaller if it is read
    // from right to left.
    struct Char
    {
        float from, to;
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
    // Returns the glyphs' pictures in the atlas, kept until the scale or the atlas changes. `scale` is in pixels per
    // unit.
    std::span<const GlyphQuad> Quads(float scale) const;

    std::vector<Glyph> _glyphs;
    std::vector<Char> _chars;
    std::vector<Line> _lines;
    std::vector<Link> _links;
    glm::vec2 _size{0};
    float _leftEdge = 0, _rightEdge = 0;                      // of the drawn text
    int _first = 0, _count = std::numeric_limits<int>::max(); // shown characters
    bool _rightToLeft = false, _outlined = false, _breaksWord = false;
    Colour _shadow{0, 0, 0, 0}, _rim;

    mutable std::vector<GlyphQuad> _quads;
    mutable float _quadScale = 0;      // 0 = they aren't made yet
    mutable uint32_t _quadVersion = 0; // of the atlas
};

// Returns rich text that shows exactly this text.
std::string Escape(std::string_view text);
}
