#pragma once
#include "drawing/Texture.h"
#include <string_view>

namespace Platform
{
// Draws the area inside an SVG path as a white picture with soft edges. `box` is the part of the path's space (y down)
// that the picture shows; the path is first rotated about the centre of the box. Throws if the path can't be read.
std::unique_ptr<Texture> DrawPath(std::string_view path, Rect box, int width, int height, float degrees = 0);

// Returns the smallest `box` for DrawPath that contains the whole rotated path.
Rect BoxAround(std::string_view path, float degrees);
}
