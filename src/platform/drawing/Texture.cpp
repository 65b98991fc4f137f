#include "drawing/Texture.h"

namespace Platform
{
Texture::Texture(int width, int height, std::vector<Colour> pixels) : _width(width), _height(height), _pixels(std::move(pixels)) {}
Texture::~Texture() = default;
}
