#pragma once
#include "drawing/Texture.h"
#include <string>

namespace Platform
{
// A code that phones read, with its quiet border. None and one log line when the text is too long for one.
std::shared_ptr<const Texture> QrPicture(const std::string& text, Colour dark, Colour light);
}
