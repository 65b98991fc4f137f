#include "IconShapes.h"
#include "Steps.h"
#include "drawing/PathShape.h"
#include "drawing/PictureFile.h"

using namespace Platform;

namespace
{
constexpr glm::ivec2 Size(300, 416); // pixels
constexpr const char* Outline =
    "M24 0H276A24 24 0 0 1 300 24V392A24 24 0 0 1 276 416H24A24 24 0 0 1 0 392V24A24 24 0 0 1 24 0Z";
constexpr const char* Digits[] = {
    // paths of 1 to 8 in an IconSquare
    "M200 80H290V430H200V170L140 200V130Z",
    "M130 190a126 110 0 0 1 252 0c0 60-50 100-142 170H382v70H130v-60c120-100 168-140 168-180a42 42 0 0 0-84 0z",
    "M140 80H372V140L296 214c56 12 86 50 86 104a126 112 0 0 1-250 14l78-14a48 44 0 1 0 48-54h-40v-50l64-66H140z",
    "M250 80h90v220h50v66h-50v64h-80v-64H110v-60zM260 180l-84 120h84z",
    "M150 80H370v68H220l-6 56c90-16 168 30 168 114a126 112 0 0 1-250 20l78-16a48 44 0 1 0 16-76l-80-10z",
    ("M330 80c-130 40-202 130-202 234a128 116 0 1 0 148-114c14-30 42-46 74-58z"
     "M256 270a48 48 0 1 1 0 96 48 48 0 0 1 0-96z"),
    "M130 80H382v56L270 430H180L292 150H130z",
    ("M256 70a100 92 0 0 1 64 164 116 104 0 1 1-128 0a100 92 0 0 1 64-164zM256 134a40 38 0 1 0 0 76 40 38 0 0 0 0-76z"
     "M256 274a48 46 0 1 0 0 92 48 46 0 0 0 0-92z"),
};

// Returns the positions of the signs on a card, arranged as usual for its value.
std::vector<glm::vec2> SignPositions(int value)
{
    constexpr float Left = 108, Middle = 150, Right = 192;
    constexpr float Top = 104, Upper = 156, Half = 208, Lower = 260, Bottom = 312;
    std::vector<glm::vec2> positions;
    if (value % 2) positions.push_back({Middle, value == 7 ? Upper : Half});
    if (value == 2 || value == 3) positions.insert(positions.end(), {{Middle, Top}, {Middle, Bottom}});
    if (value >= 4) positions.insert(positions.end(), {{Left, Top}, {Right, Top}, {Left, Bottom}, {Right, Bottom}});
    if (value >= 6) positions.insert(positions.end(), {{Left, Half}, {Right, Half}});
    if (value == 8) positions.insert(positions.end(), {{Middle, Upper}, {Middle, Lower}});
    return positions;
}

class Card
{
public:
    Card() : _pixels(DrawPath(Outline, {{0, 0}, glm::vec2(Size)}, Size.x, Size.y)->Pixels())
    {
        constexpr Colour Upper(0xFD, 0xF6, 0xE4), Lower(0xE5, 0xD6, 0xAE);
        for (size_t i = 0; i < _pixels.size(); ++i)
        {
            const uint8_t alpha = _pixels[i].a;
            _pixels[i] = Mix(Upper, Lower, float(i / size_t(Size.x)) / float(Size.y));
            _pixels[i].a = alpha;
        }
    }
    // Draws a shape of that size around `centre`, upside down if `isTurned`.
    void Draw(const std::string& path, glm::vec2 centre, float size, Colour colour, bool isTurned = false)
    {
        const float scale = IconSquare / size;
        const glm::vec2 cardStart = glm::vec2(IconSquare / 2) - centre * scale; // in the coordinates of the path
        // DrawPath() rotates around the centre of the whole card, so the position has to be rotated, too.
        const glm::vec2 start = isTurned ? glm::vec2(IconSquare / 2) - (glm::vec2(Size) - centre) * scale : cardStart;
        const std::unique_ptr<Texture> shape =
            DrawPath(path, {start, start + glm::vec2(Size) * scale}, Size.x, Size.y, isTurned ? 180.0f : 0.0f);
        for (size_t i = 0; i < _pixels.size(); ++i)
        {
            const uint8_t alpha = _pixels[i].a;
            _pixels[i] = Mix(_pixels[i], colour, float(shape->Pixels()[i].a) / 255);
            _pixels[i].a = alpha;
        }
    }
    std::string Encode() { return EncodePicture(Texture(Size.x, Size.y, std::move(_pixels))); }

private:
    std::vector<Colour> _pixels;
};

std::string DrawCard(const std::string& sign, Colour colour, int value)
{
    Card card;
    const Colour dark = Mix(colour, Colour(10, 16, 24), 0.35f);
    const std::string digit = Digits[value - 1];
    for (const bool isTurned : {false, true}) // digit and sign in two opposite corners
    {
        const auto inCorner = [isTurned](glm::vec2 position) {
            return isTurned ? glm::vec2(Size) - position : position;
        };
        card.Draw(digit, inCorner({44, 42}), 64, dark, isTurned);
        card.Draw(sign, inCorner({44, 90}), 38, colour, isTurned);
    }
    const float signSize = value == 1 ? 150.0f : value == 8 ? 50.0f : 62.0f;
    for (const glm::vec2 position : SignPositions(value))
        card.Draw(sign, position, signSize, colour);
    return card.Encode();
}
}

// Each line: the address of a suit, its sign and its colour as RRGGBB. Each suit has cards from 1 to 8.
void DrawCards(AssetBuild& build)
{
    for (const std::string& line : build.TakeLines("cards"))
    {
        std::istringstream words(line);
        std::string address, sign, tint;
        words >> address >> sign >> tint;
        const Colour colour = Colour::Hex(uint32_t(std::stoul(tint, nullptr, 16)));
        for (int value = 1; value <= int(std::size(Digits)); ++value)
            build.Add({.address = fmt::format("{}_{}.png", address, value),
                       .kind = "image",
                       .sources = IconShapes::Sources(build),
                       .recipe = line,
                       .make = [&build, sign, colour, value] {
                           return DrawCard(IconShapes(build).PathOf(sign), colour, value);
                       }});
    }
}
