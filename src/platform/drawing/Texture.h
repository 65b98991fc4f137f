#pragma once
#include "assets/Asset.h"
#include "drawing/Shapes.h"
#include <memory>
#include <vector>

namespace Platform
{
// Pixels for the graphics card, top row first, straight alpha. The surface takes them over when they are first drawn.
class Texture
{
public:
    Texture(int width, int height, std::vector<Colour> pixels);
    Texture(const Texture&) = delete;
    ~Texture();

    int Width() const { return _width; }
    int Height() const { return _height; }
    uint32_t Id() const { return _id; } // never reused
    const std::vector<Colour>& Pixels() const { return _pixels; }

private:
    friend class Graphics;
    int _width, _height;
    uint32_t _id;
    std::vector<Colour> _pixels;
    mutable uint32_t _handle = 0; // of the graphics card
};

// An image file answers as texture and as picture.
template<> struct AssetReader<Texture>
{
    static constexpr std::string_view Kind = "image";
    static std::unique_ptr<Texture> Read(AssetFile file);
};
}
