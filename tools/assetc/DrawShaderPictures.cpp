#include "Steps.h"
#include "drawing/PictureFile.h"
#include "runtime/Fields.h"
#include <cmath>
#include <fmt/format.h>
#include <glm/geometric.hpp>
#include <sstream>

using namespace Platform;

namespace
{
// Draws what a polished ball reflects in the open: sky above, a dark horizon, light from the ground, and the sun.
// `words`: the colours of sky, horizon and ground
std::string DrawBall(std::istream& words)
{
    Colour colours[3];
    for (Colour& colour : colours)
    {
        std::string word;
        words >> word;
        if (!ReadField(word, colour)) throw std::runtime_error(fmt::format("\"{}\" is no colour", word));
    }
    const auto& [sky, horizon, ground] = colours;
    constexpr int Side = 128;
    const glm::vec3 toSun = glm::normalize(glm::vec3(-0.5f, 0.7f, 0.5f));
    std::vector<Colour> pixels;
    for (int y = 0; y < Side; ++y)
        for (int x = 0; x < Side; ++x)
        {
            glm::vec2 position = (glm::vec2(x, y) + 0.5f) / float(Side) * 2.0f - 1.0f;
            position /= std::max(1.0f, glm::length(position)); // the corners continue the edge of the ball
            const glm::vec3 normal(position.x, -position.y,
                                   std::sqrt(std::max(0.0f, 1 - glm::dot(position, position))));
            const glm::vec3 reflected = glm::reflect(glm::vec3(0, 0, -1), normal);
            const float height = std::pow(std::abs(reflected.y), 0.6f),
                        shine = std::pow(std::max(0.0f, glm::dot(reflected, toSun)), 24.0f);
            pixels.push_back(Mix(Mix(horizon, reflected.y > 0 ? sky : ground, height), Colour::Hex(0xFFFFFF), shine));
        }
    return EncodePicture(Texture(Side, Side, std::move(pixels)));
}

// Draws a dither pattern (a Bayer matrix): 64 greys, each once, with neighbours as different as possible.
std::string DrawDither()
{
    constexpr int Side = 8;
    std::vector<Colour> pixels;
    for (int y = 0; y < Side; ++y)
        for (int x = 0; x < Side; ++x)
        {
            int order = 0;
            for (int bit = 0; bit < 3; ++bit)
                order = order << 2 | ((x ^ y) >> bit & 1) << 1 | (y >> bit & 1);
            const uint8_t grey = uint8_t(order * 4 + 2); // 0 to 63 becomes 2 to 254
            pixels.emplace_back(grey, grey, grey);
        }
    return EncodePicture(Texture(Side, Side, std::move(pixels)));
}
}

// Each line: an address, "ball" or "dither", and for a ball its colours.
void DrawShaderPictures(AssetBuild& build)
{
    for (const std::string& text : build.TakeLines("shaders"))
    {
        std::istringstream words(text);
        std::string address;
        words >> address;
        build.Add({.address = address, .kind = "image", .recipe = text, .make = [rest = text.substr(address.size())] {
                       std::istringstream words(rest);
                       std::string shape;
                       words >> shape;
                       if (shape == "ball") return DrawBall(words);
                       if (shape == "dither") return DrawDither();
                       throw std::runtime_error(fmt::format("no shape is called \"{}\"", shape));
                   }});
    }
}
