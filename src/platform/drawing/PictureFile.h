#pragma once
#include "drawing/Texture.h"
#include <string>
#include <string_view>

namespace Platform
{
// PNG, JPEG or TGA from anywhere. At most 4096 x 4096; throws what is wrong with a larger or broken one.
std::unique_ptr<Texture> ReadPicture(std::string_view bytes);

std::string EncodePicture(const Texture& texture); // PNG

// PNG without transparency, or JPEG if the file's name ends in ".jpeg"; upper row first. False and one log line when it can't be written.
bool WritePicture(const std::string& file, int width, int height, const std::vector<Colour>& pixels);
}
