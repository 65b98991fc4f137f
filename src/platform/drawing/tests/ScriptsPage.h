#pragma once
#include "drawing/Painter.h"

namespace Platform::Testing
{
// Draws the same dialog with Latin, Greek, Cyrillic and Arabic letters, for a picture of 1280 x 720 pixels.
void DrawScriptsPage(Painter& painter);
}
