#pragma once
#include "drawing/Painter.h"
#include <string_view>

namespace Platform
{
struct Picture;

// Returns one of the small icons that widgets draw themselves, such as "check", "down" or "excl". Null if the picture
// is missing.
const Picture* FindWidgetIcon(std::string_view name);

// Draws it in the colour that icons have on the frame below it, which may be null.
void DrawWidgetIcon(Painter& painter, std::string_view name, Rect area, const FrameStyle* frameBelow);
}
