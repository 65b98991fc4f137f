#pragma once
#include "assets/Asset.h"
#include "drawing/Shapes.h"
#include <memory>
#include <string>
#include <vector>

namespace Platform
{
class RenderTarget;

uint32_t NewId(); // unique; on any thread

// An object in the memory of the graphics card. It ends with its owner, or with the surface.
class GpuResource
{
public:
    enum class Kind : uint8_t { Texture, Buffer };
    GpuResource() = default;
    GpuResource(const GpuResource&) = delete;
    ~GpuResource();

private:
    friend class Graphics;
    uint32_t _handle = 0;
    uint32_t _context = 0; // number of the context it belongs to; a new surface has a new one
    Kind _kind = Kind::Texture;
};

// Pixels for the graphics card, top row first, straight alpha. They are uploaded when they are first drawn.
class Texture
{
public:
    Texture(int width, int height, std::vector<Colour> pixels);
    Texture(int width, int height); // for a camera to draw into
    Texture(const Texture&) = delete;
    ~Texture();

    std::string Name; // name of its file, without folder and extension
    int Width() const { return _width; }
    int Height() const { return _height; }
    uint32_t Id() const { return _id; }
    const std::vector<Colour>& Pixels() const { return _pixels; }

private:
    friend class Graphics;
    int _width, _height;
    const uint32_t _id = NewId();
    std::vector<Colour> _pixels;
    mutable GpuResource _resource;
    mutable std::shared_ptr<RenderTarget> _target; // null unless a camera draws into it
};

// An image file can be loaded as a texture and as a picture.
template<> struct AssetReader<Texture>
{
    static constexpr std::string_view Kind = "image";
    static std::unique_ptr<Texture> Read(AssetFile file);
};
}
