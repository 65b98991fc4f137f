#pragma once
#include "drawing/Shapes.h"
#include <glm/mat4x4.hpp>
#include <span>

namespace Platform
{
struct Picture;    // drawing/Picture.h: a part of a texture, with pivot and pixels per unit
class TextLayout;  // text/TextLayout.h: shaped lines of glyphs, made once and drawn many times
struct FrameStyle; // drawing/Theme.h: how a window, button or slot looks in one state

// How much of a picture is shown, for bars and cool-downs.
struct Fill
{
    enum class Way : uint8_t { Whole, Right, Left, Up, Down, Radial } way = Way::Whole;
    float amount = 1;
};

// What graphics of screens draw with. It only collects triangles in the order of the calls and joins neighbours that
// share a texture; nothing is allocated once warm. Places are in the units of the graphic, y up.
class Painter
{
public:
    // For all that follows: where the graphic's units lie on the surface, and how much of it is seen.
    void SetPlace(const glm::mat4& toPixels, float alpha);
    void PushClip(Rect area); // inside the one before
    void PopClip();

    void Frame(const FrameStyle& style, Rect area);
    void Image(const Picture& picture, Rect area, Colour tint = {}, Fill fill = {});
    void Text(const TextLayout& text, glm::vec2 topLeft, Colour colour = {});
    void Box(Rect area, Colour colour);
};
}
