#pragma once
#include <string>

namespace Platform
{
// Returns all canvases as JSON, one object a line, so that two dumps can be compared:
//
//     {"path":"Canvas/Name/Text","rectangle":[26,624,268,56],"shown":true,"text":"Ilve","colour":"#F5F0E4FF","written":[26,639,33,26]}
//
// `rectangle`: left, bottom, width and height in pixels, clipped by scroll areas. Widgets also have `interactable`
// and, if their shape is a circle, `round`; labels the area of their text (`written`) and `cut` if it ends in dots;
// images the address of their `picture`.
std::string DumpScreens();
bool SaveScreenDump(const std::string& file); // also contains World::Dump()
}
