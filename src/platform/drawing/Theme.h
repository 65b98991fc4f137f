#pragma once
#include "text/TextStyle.h"
#include <string_view>
#include <vector>

namespace Platform
{
// Up to four colours.
struct Gradient
{
    Colour colours[4];
    float positions[4] = {0, 1, 1, 1}; // 0 = top or left edge, 1 = bottom or right edge
    uint8_t count = 1;                 // of the colours
    bool isHorizontal = false;         // from left to right instead of from top to bottom
};

// A rounded box of a frame. Each of its edges is at a share of the area (0 to 1) plus an offset in units.
struct FrameLayer
{
    glm::vec2 anchorMin{0}, anchorMax{1};
    glm::vec2 min{0}, max{0};
    Gradient fill;
    float radii[4] = {0, 0, 0, 0};   // upper left, upper right, lower right, lower left
    float borders[4] = {0, 0, 0, 0}; // upper, right, lower, left: if any isn't 0, only a border that wide is drawn
    float blur = 0;                  // shadows and glows: how far the edge fades
    float rotation = 0;              // degrees
};

// How a window, button or slot looks in one state.
struct FrameStyle
{
    std::vector<FrameLayer> layers;
    Colour label{0, 0, 0, 0}; // colour of text on the frame; transparent = from the text's own style
    Colour labelShadow{0, 0, 0, 0};
    Tint icon{{0, 0, 0, 0}, {0, 0, 0, 0}}; // the same for icons
    float labelDrop = 0;                   // units by which the label is lower, on a pressed button
    float alpha = 1;                       // also for everything on the frame
};

// The named colours, tints, text styles and frames of assets/theme. Keep the references that you look up: they stay
// valid until the program ends, and their values change when the files do. An unknown name is logged once and shown in
// magenta.
class Theme
{
public:
    static const FrameStyle& Frame(std::string_view name);              // "button.primary.pressed"
    static const FrameStyle* FindFrame(std::string_view name);          // null for an unknown name, which isn't logged
    static const Platform::TextStyle& TextStyle(std::string_view name); // "title"
    static const Platform::Colour& Colour(std::string_view name);       // "brass"
    static const Platform::Tint& Tint(std::string_view name);           // "steel"
    static bool Load(std::string_view tokens, std::string_view frames); // contents of the two files
};
}
