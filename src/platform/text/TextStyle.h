#pragma once
#include "drawing/Shapes.h"

namespace Platform
{
enum class Typeface : uint8_t { Text, Title };

// How a label writes. Units of the canvas.
struct TextStyle
{
    Typeface face = Typeface::Text;
    bool bold = false;
    bool italic = false;
    float size = 20;
    float lineHeight = 26;
    Colour colour{0xF5, 0xF0, 0xE4}; // a label starts with it
    bool outlined = false;           // a soft rim, for text on the world and on bars
    Colour shadow{0, 0, 0, 0};       // a copy 1 lower
    Colour rim{0x05, 0x08, 0x0D};
};

// `Left` is where reading starts, so a right-to-left paragraph stands at the right. In a mirrored box both change places.
enum class TextAlign : uint8_t { Left, Centre, Right };
}
