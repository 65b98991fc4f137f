#pragma once
#include "drawing/Painter.h"

namespace Platform::Testing
{
// Draws the same dialog in four scripts, for pictures of 1280 x 720.
void DrawScriptsPage(Painter& painter);
}
