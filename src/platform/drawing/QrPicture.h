#pragma once
#include "drawing/Texture.h"
#include <string>

namespace Platform
{
// Returns a QR code with an empty border. Logs an error and returns null if the text is too long.
std::shared_ptr<const Texture> QrPicture(const std::string& text, Colour dark, Colour light);
}
