#pragma once
#include "drawing/Texture.h"

namespace Platform
{
// A part of a texture, as screens show it.
struct Picture
{
    std::shared_ptr<const Texture> texture;
    Rect part{{0, 0}, {1, 1}}; // of the texture; lower left (0, 0), upper right (1, 1)
    glm::vec2 pivot{0};        // of the part, 0 to 1
    float pixelsPerUnit = 32;
    std::string address{}; // of its file, for the dump of a screen; empty for a picture that was made at run time

    glm::vec2 PixelSize() const
    {
        return texture ? part.Size() * glm::vec2(texture->Width(), texture->Height()) : glm::vec2(0);
    }
    glm::vec2 Size() const { return PixelSize() / pixelsPerUnit; } // in world units

    static Picture Whole(std::shared_ptr<const Texture> texture) { return {std::move(texture)}; }
};

template<> struct AssetReader<Picture>
{
    static constexpr std::string_view Kind = "image";
    static std::unique_ptr<Picture> Make(const std::string& address);
};
}
