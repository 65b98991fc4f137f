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
    FT_FaceRec_* face;
    hb_font_t* shape;      // scaled to the font's own units
    float unit;            // of the font, for size 1
    float ascent, descent; // for size 1, both positive
};

class Fonts
{
public:
    static const Font& Get(uint8_t font); // opened on first use
    // The first font of the family that has the character; the first of all if none does.
    static uint8_t For(Typeface face, bool bold, bool italic, char32_t character);
    static bool Have(char32_t character); // the plain ones, which show what players type
};
}
