#pragma once
#include "drawing/Painter.h"
#include <string_view>

namespace Platform
{
struct Picture;

// Returns one of the small icons that widgets draw themselves: "check", "down", "excl". Null if the picture is missing.
const Picture* Sign(std::string_view name);

// Draws it in the colour of icons on the frame `on`, which may be null.
void DrawSign(Painter& painter, std::string_view name, Rect area, const FrameStyle* on);
}
