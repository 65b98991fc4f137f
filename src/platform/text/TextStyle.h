#pragma once
#include "drawing/Shapes.h"

namespace Platform
{
enum class Typeface : uint8_t { Text, Title };

// The style of a label's text. Lengths are in units of the canvas.
struct TextStyle
{
    Typeface face = Typeface::Text;
    bool bold = false;
    bool italic = false;
    float size = 20;
    float lineHeight = 26;
    Colour colour{0xF5, 0xF0, 0xE4}; // initial colour of the label
    bool outlined = false;           // a soft rim, for text on the world and on bars
    Colour shadow{0, 0, 0, 0};       // of a copy 1 unit lower; transparent = none
    Colour rim{0x05, 0x08, 0x0D};
};

// `Left` is at the right for right-to-left paragraphs and in mirrored boxes. `Right` is at the left in mirrored boxes,
// whatever the text.
enum class TextAlign : uint8_t { Left, Centre, Right };
}
