#pragma once
#include "drawing/Painter.h"

namespace Platform
{
// Paints everything that the canvases show, from the bottom to the top.
void PaintScreens(Painter& painter);
}
