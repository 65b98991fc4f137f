#pragma once
#include "drawing/Texture.h"
#include <string_view>

namespace Platform
{
// What an SVG path encloses, as a white picture with soft edges. `box` is the part of the path's space (y down) that the
// picture shows; the path is turned about the middle of the box first. Throws when the path can't be read.
std::unique_ptr<Texture> DrawPath(std::string_view path, Rect box, int width, int height, float degrees = 0);

// The smallest box for it in which the turned path is whole.
Rect BoxAround(std::string_view path, float degrees);
}
