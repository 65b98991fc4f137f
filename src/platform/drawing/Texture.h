#pragma once
#include "assets/Asset.h"
#include "drawing/Shapes.h"
#include <memory>
#include <string>
#include <vector>

namespace Platform
{
class Target;

uint32_t NewId(); // never given before; any thread

// Something that the graphics card keeps for us. It goes with its owner, or with the surface.
class CardObject
{
public:
    enum class Kind : uint8_t { Texture, Buffer };
    CardObject() = default;
    CardObject(const CardObject&) = delete;
    ~CardObject();

private:
    friend class Graphics;
    uint32_t _name = 0, _context = 0; // of which it is; a new surface knows nothing of the old one's
    Kind _kind = Kind::Texture;
};

// Pixels for the graphics card, top row first, straight alpha. The surface takes them over when they are first drawn.
class Texture
{
public:
    Texture(int width, int height, std::vector<Colour> pixels);
    Texture(int width, int height); // for a camera to draw into
    Texture(const Texture&) = delete;
    ~Texture();

    std::string Name; // its file's without folder and ending
    int Width() const { return _width; }
    int Height() const { return _height; }
    uint32_t Id() const { return _id; }
    const std::vector<Colour>& Pixels() const { return _pixels; }

private:
    friend class Graphics;
    int _width, _height;
    const uint32_t _id = NewId();
    std::vector<Colour> _pixels;
    mutable CardObject _card;
    mutable std::shared_ptr<Target> _target;
};

// An image file answers as texture and as picture.
template<> struct AssetReader<Texture>
{
    static constexpr std::string_view Kind = "image";
    static std::unique_ptr<Texture> Read(AssetFile file);
};
}
