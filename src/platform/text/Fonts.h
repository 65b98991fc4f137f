#pragma once
#include "text/TextStyle.h"
#include <cstdint>

struct FT_FaceRec_;
struct hb_font_t;

namespace Platform
{
// A font file that is open for shaping and for drawing.
struct Font
{
    FT_FaceRec_* face;     // for FreeType, which draws
    hb_font_t* shaping;    // for HarfBuzz, which shapes; scaled to the font's own units
    float unit;            // length of the font's own unit at size 1
    float ascent, descent; // for size 1, both positive
};

// The fonts that come with the game. A number identifies a font file.
class Fonts
{
public:
    static const Font& Get(uint8_t font); // opened on first use
    // Returns the first font of the family that has the character; the family's first one if none does.
    static uint8_t Select(Typeface face, bool bold, bool italic, char32_t character);
    static bool HasCharacter(char32_t character); // looks in the plain fonts, which show what players type
};
}
