#pragma once
#include "drawing/Shapes.h"

namespace Platform
{
// A glyph's picture in the atlas.
struct GlyphPicture
{
    int16_t u = 0, v = 0, width = 0, height = 0; // texels, top row first
    int16_t left = 0, top = 0;                   // its upper left corner from the pen on the base line, y up
};

// A glyph as the painter copies it, in pixels from the text's upper left corner, y up.
struct GlyphQuad
{
    float x, y; // lower left corner
    GlyphPicture picture;
    Colour colour;
    int character;  // index in the text without its tags
    bool ownColour; // drawn in `colour`; otherwise in the label's current colour
    bool isRim;     // the soft dark rim behind the glyph
};
}
