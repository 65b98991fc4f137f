#include "IconShapes.h"
#include "Steps.h"
#include "drawing/PathShape.h"
#include "drawing/PictureFile.h"
#include "drawing/ThemeReader.h"
#include "machine/Files.h"
#include <fmt/format.h>
#include <sstream>

using namespace Platform;

namespace
{
constexpr int CellPixels = 128; // width and height of a bag cell in the picture
constexpr int CellUnits = 64;   // and on the canvas

struct Layer // a tinted shape of an item's picture
{
    std::string shape, tint;
    int height = 1;     // cells
    float rotation = 0; // degrees; rotated shapes fill the whole picture
};

// Returns the part of the path's square that the picture shows.
Rect ViewOf(const Layer& layer, const std::string& path)
{
    constexpr float Margin = 3; // units at each edge
    const glm::vec2 picture(CellUnits, CellUnits * layer.height);
    if (layer.rotation == 0)
    {
        const float iconSize = layer.height > 1 ? 56 : 46; // units
        const glm::vec2 half = picture / float(2 * CellUnits) * IconSquare * (CellUnits / iconSize);
        return {glm::vec2(IconSquare / 2) - half, glm::vec2(IconSquare / 2) + half};
    }
    const Rect box = BoxAround(path, layer.rotation);
    const glm::vec2 scale = box.Size() / (picture - 2 * Margin), half = picture / 2.0f * std::max(scale.x, scale.y);
    return {box.Centre() - half, box.Centre() + half};
}

// Rejects a picture whose shape touches the edge, as a part of it would be cut off.
void CheckEdges(const Texture& picture)
{
    const int width = picture.Width(), height = picture.Height();
    for (int y = 0; y < height; ++y)
    {
        const int step = y == 0 || y == height - 1 ? 1 : width - 1; // whole first and last row, ends of the others
        for (int x = 0; x < width; x += step)
            if (picture.Pixels()[size_t(y * width + x)].a > 0)
                throw std::runtime_error("the shape leaves its picture: turn it or give it more cells");
    }
}

// Draws a shape tinted from top to bottom, over its shadow, a dark copy that lies a little lower.
std::unique_ptr<Texture> DrawLayer(const std::string& path, const Layer& layer, Tint tint)
{
    constexpr Colour Shadow(4, 7, 12);
    constexpr int ShadowOffset = CellPixels / 48;
    const int height = CellPixels * layer.height;
    const std::unique_ptr<Texture> shape = DrawPath(path, ViewOf(layer, path), CellPixels, height, layer.rotation);
    CheckEdges(*shape);
    std::vector<Colour> pixels;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < CellPixels; ++x)
        {
            const auto alphaAt = [&](int row) {
                return row < 0 ? 0.0f : float(shape->Pixels()[size_t(row * CellPixels + x)].a) / 255;
            };
            const float alpha = alphaAt(y), shadowAlpha = 0.55f * alphaAt(y - ShadowOffset) * (1 - alpha),
                        sum = alpha + shadowAlpha;
            const Colour own = Mix(tint.top, tint.bottom, float(y) / float(height));
            Colour colour = Mix(Shadow, own, sum > 0 ? alpha / sum : 0);
            colour.a = uint8_t(std::lround(sum * 255));
            pixels.push_back(colour);
        }
    return std::make_unique<Texture>(CellPixels, height, std::move(pixels));
}

void DrawOver(std::vector<Colour>& below, const std::vector<Colour>& above)
{
    for (size_t i = 0; i < std::min(below.size(), above.size()); ++i)
    {
        const float alpha = float(above[i].a) / 255, sum = alpha + float(below[i].a) / 255 * (1 - alpha);
        below[i] = Mix(below[i], above[i], sum > 0 ? alpha / sum : 0);
        below[i].a = uint8_t(std::lround(sum * 255));
    }
}

Tint FindTint(const AssetBuild& build, const std::string& name)
{
    ThemeEntries<Colour> colours;
    ThemeEntries<Tint> tints;
    ThemeEntries<TextStyle> texts;
    ThemeEntries<FrameStyle> frames;
    ThemeReader{colours, tints, texts, frames}.ReadTokens(Files::Read(build.Path("theme/tokens.xml")).value_or(""));
    const auto found = tints.find(name);
    if (found == tints.end()) throw std::runtime_error(fmt::format("no tint is called \"{}\"", name));
    return found->second;
}

// The icon set, which is only read if a picture has to be drawn. Pictures are drawn in parallel.
class LazyIconShapes
{
public:
    explicit LazyIconShapes(const AssetBuild& build) : _build(build) {}
    std::string PathOf(const std::string& name)
    {
        std::call_once(_once, [this] { _shapes.emplace(_build); });
        return _shapes->PathOf(name);
    }

private:
    const AssetBuild& _build;
    std::once_flag _once;
    std::optional<IconShapes> _shapes;
};

// Reads layers such as "sword steel 2 45 + star gold".
std::vector<Layer> ReadLayers(const std::string& text)
{
    std::istringstream parts(text);
    std::vector<Layer> layers;
    for (std::string part; std::getline(parts, part, '+');)
    {
        Layer& layer = layers.emplace_back();
        std::istringstream(part) >> layer.shape >> layer.tint >> layer.height >> layer.rotation;
        layer.height = std::clamp(layer.height, 1, 4);
    }
    return layers;
}

std::string DrawIcon(const AssetBuild& build, LazyIconShapes& shapes, const std::vector<Layer>& layers)
{
    const Layer& lowest = layers.at(0);
    const bool isLarge = lowest.tint == "large";
    if (lowest.tint.empty() || isLarge) // a white shape, which the game tints
    {
        const int size = isLarge ? 4 * CellPixels : CellPixels;
        return EncodePicture(*DrawPath(shapes.PathOf(lowest.shape), {{0, 0}, glm::vec2(IconSquare)}, size, size));
    }
    std::vector<Colour> pixels(size_t(CellPixels * CellPixels * lowest.height), Colour(0, 0, 0, 0));
    for (const Layer& layer : layers)
        DrawOver(pixels, DrawLayer(shapes.PathOf(layer.shape), layer, FindTint(build, layer.tint))->Pixels());
    return EncodePicture(Texture(CellPixels, CellPixels * lowest.height, std::move(pixels)));
}

struct Variant // of all pictures below a line that begins with "also"
{
    std::string suffix; // of the name
    std::string layer;  // drawn on top, such as " + star gold"
};

std::string WithSuffix(std::string address, const std::string& suffix) // before the extension
{
    return address.insert(std::min(address.rfind('.'), address.size()), suffix);
}
}

// Each line: an address and a shape, followed by "large" if it covers half a screen; for coloured pictures also a tint,
// the height in cells and a rotation.
// "+" puts another shape on top; a lower one covers only the upper cells, a higher one is cut off.
// `also -1 SHAPE TINT`: makes all pictures below a second time, with this shape on top and "-1" after their names.
void DrawIcons(AssetBuild& build)
{
    const auto shapes = std::make_shared<LazyIconShapes>(build);
    std::vector<std::filesystem::path> sources = IconShapes::Sources(build);
    sources.push_back(build.Path("theme/tokens.xml")); // the tints
    for (const std::string& file : build.Take("icons"))
    {
        if (file == "icons/shapes.txt") continue;
        std::istringstream lines(Files::Read(build.Path(file)).value_or(""));
        std::vector<Variant> variants{{"", ""}};
        for (std::string line; std::getline(lines, line);)
        {
            if (line.empty() || line[0] == '#') continue;
            std::istringstream words(line);
            std::string address, layers;
            words >> address;
            if (address == "also")
            {
                Variant& variant = variants.emplace_back();
                words >> variant.suffix;
                std::getline(words, layers);
                variant.layer = " +" + layers;
                continue;
            }
            std::getline(words, layers);
            for (const Variant& variant : variants)
            {
                const std::string recipe = layers + variant.layer;
                build.Add({.address = WithSuffix(address, variant.suffix),
                           .kind = "image",
                           .sources = sources,
                           .recipe = recipe,
                           .make = [&build, shapes, layers = ReadLayers(recipe)] {
                               return DrawIcon(build, *shapes, layers);
                           }});
            }
        }
    }
}
