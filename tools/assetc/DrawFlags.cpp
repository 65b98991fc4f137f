#include "Steps.h"
#include "drawing/PathShape.h"
#include "drawing/PictureFile.h"
#include <fmt/format.h>
#include <sstream>

using namespace Platform;

namespace
{
constexpr glm::ivec2 Size(90, 60);       // pixels
constexpr glm::vec2 DrawingArea(30, 20); // the coordinates of paths
constexpr auto Outline =                 // with round corners
    "M2.5 0H27.5A2.5 2.5 0 0 1 30 2.5V17.5A2.5 2.5 0 0 1 27.5 20H2.5A2.5 2.5 0 0 1 0 17.5V2.5A2.5 2.5 0 0 1 2.5 0Z";

std::unique_ptr<Texture> Draw(const std::string& path) { return DrawPath(path, {{0, 0}, DrawingArea}, Size.x, Size.y); }

// `layers`: colours and paths in turn, from the bottom up: "#FFFFFF M0 0H30V10H0Z #C8102E M0 10...".
std::string DrawFlag(const std::string& layers)
{
    std::vector<Colour> pixels = Draw(Outline)->Pixels();
    std::istringstream words(layers);
    for (std::string colour, path; words >> colour && std::getline(words, path, '#');
         words.unget()) // the "#" belongs to the next colour
    {
        if (colour.size() != 7 || colour[0] != '#')
            throw std::runtime_error(fmt::format("\"{}\" is no colour", colour));
        const Colour fill = Colour::Hex(uint32_t(std::stoul(colour.substr(1), nullptr, 16)));
        const std::unique_ptr<Texture> shape = Draw(path);
        for (size_t i = 0; i < pixels.size(); ++i)
        {
            const uint8_t alpha = pixels[i].a; // stays as the outline has it
            pixels[i] = Mix(pixels[i], fill, float(shape->Pixels()[i].a) / 255);
            pixels[i].a = alpha;
        }
        if (words.eof()) break;
    }
    return EncodePicture(Texture(Size.x, Size.y, std::move(pixels)));
}
}

void DrawFlags(AssetBuild& build)
{
    for (const std::string& line : build.TakeLines("flags"))
    {
        const size_t addressEnd = line.find(' ');
        build.Add({.address = line.substr(0, addressEnd),
                   .kind = "image",
                   .recipe = line,
                   .make = [layers = line.substr(addressEnd)] { return DrawFlag(layers); }});
    }
}
