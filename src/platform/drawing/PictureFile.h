#pragma once
#include "drawing/Texture.h"
#include <string>
#include <string_view>

namespace Platform
{
// Reads a PNG, JPEG or TGA from any source, at most 4096 x 4096 pixels. Throws the reason if the picture is larger or
// broken.
std::unique_ptr<Texture> ReadPicture(std::string_view bytes);

std::string EncodePicture(const Texture& texture); // PNG

// Writes a PNG without transparency, or a JPEG if the file's name ends in ".jpeg"; `pixels` begin with the upper row.
// Returns false and logs an error if it can't be written.
bool WritePicture(const std::string& file, int width, int height, const std::vector<Colour>& pixels);
}
