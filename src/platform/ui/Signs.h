#pragma once
#include "drawing/Painter.h"
#include <string_view>

namespace Platform
{
struct Picture;

// The small icons that widgets draw themselves: "check", "down", "excl". None when the picture is missing.
const Picture* Sign(std::string_view name);

// In the colour for icons on that frame.
void DrawSign(Painter& painter, std::string_view name, Rect area, const FrameStyle* on);
}
