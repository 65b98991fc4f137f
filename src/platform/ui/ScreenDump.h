#pragma once
#include <string>

namespace Platform
{
// All canvases as JSON, one object a line, so that two dumps can be compared:
//
//     {"path":"Canvas/Name/Text","rectangle":[26,624,268,56],"shown":true,"text":"Ilve","colour":"#F5F0E4FF","written":[26,639,33,26]}
//
// `rectangle`: left, bottom, width, height in pixels, of the part that scroll areas let through. Widgets say whether they
// are `interactable`, labels where their text is `written` and whether it is `cut`, images the address of their `picture`.
std::string DumpScreens();
bool SaveScreenDump(const std::string& file); // with what the camera sees behind them
}
