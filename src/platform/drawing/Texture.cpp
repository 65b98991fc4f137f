#include "drawing/Texture.h"
#include "drawing/Graphics.h"
#include <atomic>

namespace Platform
{
namespace
{
std::atomic<uint32_t> made = 0;
}

Texture::Texture(int width, int height, std::vector<Colour> pixels) : _width(width), _height(height), _id(++made), _pixels(std::move(pixels)) {}
Texture::~Texture()
{
    if (_handle) Graphics::Forget(_handle);
}
}
