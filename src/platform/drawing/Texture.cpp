#include "drawing/Texture.h"
#include "assets/Assets.h"
#include "drawing/Graphics.h"
#include "drawing/Picture.h"
#include "drawing/PictureFile.h"
#include <atomic>
#include <filesystem>

namespace Platform
{
uint32_t NewId()
{
    static std::atomic<uint32_t> last = 0;
    return ++last;
}

Texture::Texture(int width, int height, std::vector<Colour> pixels)
    : _width(width), _height(height), _pixels(std::move(pixels))
{
}
Texture::Texture(int width, int height) : _width(width), _height(height) {}
Texture::~Texture() = default;

GpuResource::~GpuResource()
{
    if (_handle) Graphics::Release(*this);
}

std::unique_ptr<Texture> AssetReader<Texture>::Read(AssetFile file)
{
    auto texture = ReadPicture(file.bytes);
    texture->Name = std::filesystem::path(file.address).stem();
    return texture;
}

std::unique_ptr<Picture> AssetReader<Picture>::Make(const std::string& address)
{
    const Asset<Texture> texture = Assets::LoadNow<Texture>(address);
    if (!texture) throw std::runtime_error("it has no texture");
    auto picture = std::make_unique<Picture>(Picture::Whole(texture.Share()));
    picture->address = address;
    return picture;
}
}
