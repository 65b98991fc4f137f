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
constexpr int Cell = 128; // pixels of a bag cell, which is 64 units wide
struct Item               // an icon in the bag
{
    std::string shape, tint;
    int high = 1;   // cells
    float turn = 0; // degrees; turned shapes fill tall pictures
};

Rect ViewOf(const Item& item, const std::string& path)
{
    constexpr float Free = 3; // units at each edge
    const glm::vec2 picture(64, 64 * item.high);
    if (item.turn == 0)
    {
        const glm::vec2 half = picture / 128.0f * IconSquare * (64 / (item.high > 1 ? 56.0f : 46.0f));
        return {glm::vec2(IconSquare / 2) - half, glm::vec2(IconSquare / 2) + half};
    }
    const Rect all = BoxAround(path, item.turn);
    const glm::vec2 needed = all.Size() / (picture - 2 * Free), half = picture / 2.0f * std::max(needed.x, needed.y);
    return {all.Centre() - half, all.Centre() + half};
}

// Rejects a picture whose shape touches the edge, as a part of it would be cut off.
void CheckWhole(const Texture& picture)
{
    const int wide = picture.Width(), high = picture.Height();
    for (int y = 0; y < high; ++y)
        for (int x = 0; x < wide; x += y == 0 || y == high - 1 ? 1 : wide - 1)
            if (picture.Pixels()[size_t(y * wide + x)].a > 0)
                throw std::runtime_error("the shape leaves its picture: turn it or give it more cells");
}

// Draws an item tinted from top to bottom, over a dark copy that lies a little lower.
std::unique_ptr<Texture> DrawItem(const std::string& path, const Item& item, Tint tint)
{
    constexpr Colour Copy(4, 7, 12);
    constexpr int Drop = Cell / 48;
    const int height = Cell * item.high;
    const std::unique_ptr<Texture> shape = DrawPath(path, ViewOf(item, path), Cell, height, item.turn);
    CheckWhole(*shape);
    std::vector<Colour> pixels;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < Cell; ++x)
        {
            const auto alphaAt = [&](int row) {
                return row < 0 ? 0.0f : float(shape->Pixels()[size_t(row * Cell + x)].a) / 255;
            };
            const float ink = alphaAt(y), below = 0.55f * alphaAt(y - Drop) * (1 - ink), all = ink + below;
            Colour colour = Mix(Copy, Mix(tint.top, tint.bottom, float(y) / float(height)), all > 0 ? ink / all : 0);
            colour.a = uint8_t(std::lround(all * 255));
            pixels.push_back(colour);
        }
    return std::make_unique<Texture>(Cell, height, std::move(pixels));
}

void LayOver(std::vector<Colour>& below, const std::vector<Colour>& above)
{
    for (size_t i = 0; i < std::min(below.size(), above.size()); ++i)
    {
        const float ink = float(above[i].a) / 255, all = ink + float(below[i].a) / 255 * (1 - ink);
        below[i] = Mix(below[i], above[i], all > 0 ? ink / all : 0);
        below[i].a = uint8_t(std::lround(all * 255));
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
}

// Each line: an address and a shape, followed by "large" if it covers half a screen; for coloured pictures also a tint,
// the height in cells and a rotation.
// "+" puts another shape of the same height on top. `also -1 SHAPE TINT`: makes all pictures below a second time, with
// this shape on top, and with "-1" after their names.
void DrawIcons(AssetBuild& build)
{
    const std::shared_ptr<std::optional<IconShapes>> shapes = std::make_shared<std::optional<IconShapes>>();
    const auto pathOf = [&build, shapes, once = std::make_shared<std::once_flag>()](const std::string& name) {
        std::call_once(*once, [&] { shapes->emplace(build); });
        return (*shapes)->PathOf(name);
    };
    const auto add = [&build, pathOf](const std::string& address, const std::string& shapes) {
        std::istringstream parts(shapes);
        std::vector<Item> layers;
        for (std::string part; std::getline(parts, part, '+');)
        {
            Item& item = layers.emplace_back();
            std::istringstream(part) >> item.shape >> item.tint >> item.high >> item.turn;
            item.high = std::clamp(item.high, 1, 4);
        }
        build.Add({address,
                   "image",
                   {build.Path("icons/shapes.txt"), build.Path("theme/tokens.xml")},
                   shapes,
                   [&build, layers, pathOf] {
                       const Item& lowest = layers.at(0);
                       const int pixelsWide = lowest.tint == "large" ? 4 * Cell : Cell;
                       if (lowest.tint.empty() || lowest.tint == "large")
                           return EncodePicture(*DrawPath(pathOf(lowest.shape), {{0, 0}, glm::vec2(IconSquare)},
                                                          pixelsWide, pixelsWide));
                       std::vector<Colour> pixels(size_t(Cell * Cell * lowest.high), Colour(0, 0, 0, 0));
                       for (const Item& item : layers)
                           LayOver(pixels, DrawItem(pathOf(item.shape), item, FindTint(build, item.tint))->Pixels());
                       return EncodePicture(Texture(Cell, Cell * lowest.high, std::move(pixels)));
                   }});
    };
    for (const std::string& file : build.Take("icons"))
    {
        if (file == "icons/shapes.txt") continue;
        std::istringstream lines(Files::Read(build.Path(file)).value_or(""));
        // Suffix of the name, and the shape on top of the picture.
        std::vector<std::pair<std::string, std::string>> marks{{"", ""}};
        for (std::string line; std::getline(lines, line);)
        {
            if (line.empty() || line[0] == '#') continue;
            std::istringstream words(line);
            std::string address, ending, shapes;
            words >> address;
            const bool isMark = address == "also";
            if (isMark) words >> ending;
            std::getline(words, shapes);
            if (isMark)
                marks.emplace_back(ending, " +" + shapes);
            else
                for (const auto& [behind, mark] : marks)
                    add(std::string(address).insert(std::min(address.rfind('.'), address.size()), behind),
                        shapes + mark);
        }
    }
}
