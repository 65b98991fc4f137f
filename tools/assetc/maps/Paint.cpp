// The ground's colours, a triangle at a time.
#include "Land.h"
#include <glm/common.hpp>
#include <glm/geometric.hpp>

using namespace Platform;

namespace
{
constexpr Colour Hex(uint32_t rrggbb) { return Colour::Hex(rrggbb); }
float Part(float t) { return std::clamp(t, 0.0f, 1.0f); }

// Finds how far positions are inside an area: exactly near its edge, and in steps of 16 units further away, where that
// changes no colour.
class Inside
{
public:
    explicit Inside(const Area& area)
        : _area(area), _low(area.middle - area.half - Side), _size((area.half * 2.0f + 2 * Side) / Side + 1.0f)
    {
        if (area.outline.empty()) return;
        for (int i = 0; i < _size.x * _size.y; ++i)
            _cells.push_back(area.Inside(_low + (glm::vec2(i % _size.x, i / _size.x) + 0.5f) * Side));
    }
    float operator()(glm::vec2 at) const
    {
        constexpr float Edge = 20, HalfCell = 0.71f * Side;
        const glm::vec2 cell = (at - _low) / Side;
        if (_cells.empty() || cell.x < 0 || cell.y < 0 || int(cell.x) >= _size.x || int(cell.y) >= _size.y)
            return _area.Inside(at, 6);
        const float inside = _cells[size_t(int(cell.y) * _size.x + int(cell.x))];
        return std::abs(inside) > Edge + HalfCell ? inside : _area.Inside(at, 6);
    }

private:
    static constexpr float Side = 16;
    const Area& _area;
    glm::vec2 _low;
    glm::ivec2 _size;
    std::vector<float> _cells;
};

struct Brush
{
    const Land& land;
    const MapText& text;
    const Ground& ground;
    const bool isAutumn = text.season->name == "autumn", isCave = text.season->name == "cave";
    std::vector<Inside> insides{}; // of the covers

    float Shade(glm::vec2 at) const
    {
        const glm::ivec2 size = land.size / 2 + Landscape::PlantMargin,
                         cell((at + float(Landscape::PlantMargin)) / 2.0f);
        return cell.x < 0 || cell.y < 0 || cell.x >= size.x || cell.y >= size.y
                   ? 0
                   : std::min(1.0f, land.shade[size_t(cell.y * size.x + cell.x)]);
    }

    Colour At(glm::vec2 at, float height, float flat) const
    {
        const float fine = Hash(at.x * 1.7f, at.y * 1.3f), patch = Hills(at.x * 0.05f, at.y * 0.05f),
                    broad = Noise(at.x * 0.011f + 5, at.y * 0.011f);
        Colour colour = Mix(Hex(text.season->low), Hex(text.season->high),
                            Part(patch * 1.1f - 0.15f + (broad - 0.5f) * 0.7f + (fine - 0.5f) * 0.12f));
        const float dry = Part((Noise(at.x * 0.021f, at.y * 0.021f + 40) - 0.62f) * 3.5f) * patch;
        colour = Mix(colour, Hex(text.season->dry), dry * 0.75f);
        colour = InMeadow(at, colour, fine);
        for (size_t i = 0; i < text.covers.size(); ++i)
            if (const float inside = insides[i](at); inside >= -6)
                colour = Cover(text.covers[i], at, inside, colour, fine);

        const float shade = Shade(at);
        colour = Mix(colour, Hex(isAutumn ? 0x7A5A34 : 0x3F5B3C), shade * 0.5f); // needles and leaves, and little light

        const float slope = std::sqrt(1 / (flat * flat) - 1); // its shade shows how steep it is
        colour = Mix(colour, Hex(text.season->steep), Part((slope - 0.15f) * 1.2f) * 0.65f);

        const float rock =
            Part((0.81f - flat) * 10 + (Noise(at.x * 0.16f, at.y * 0.16f) - 0.5f) * 1.6f + (fine - 0.5f) * 0.2f);
        // Without them a slope is a wall of one colour.
        const float ledge = Noise(at.x * 0.09f, at.y * 0.09f + height * 0.3f);
        const Colour stone = Mix(Hex(text.season->rock), Hex(text.season->paleRock),
                                 Part((ledge - 0.5f) * 2.5f + 0.5f + (fine - 0.5f) * 0.3f));
        colour = Mix(colour, stone, rock);
        const float bare = Part((height - 120 + (patch - 0.5f) * 50) / 25);
        colour = Mix(colour, text.season->hasGrowth ? Mix(stone, Hex(0x7E8468), 0.4f) : stone, bare * 0.8f);
        if (height > 140 && text.season->hasGrowth)
            colour =
                Mix(colour, Hex(0xE6ECF2), Part((height - 172 + (patch - 0.5f) * 70) / 12) * Part((flat - 0.45f) * 4));

        const Ground::Shore shore = ground.Water(at);
        if (shore.away < 7)
        {
            const float wet = Part((2.6f + (Noise(at.x * 0.16f, at.y * 0.16f) - 0.5f) * 5 - shore.away) / 1.6f) *
                              Part((shore.level + 1.6f - height) * 2);
            colour = Mix(colour, Mix(Hex(0xA8946C), Hex(0xC4B284), fine), wet * 0.9f);
            colour = Mix(colour, Hex(0x3F7480), Part((shore.level - height) / 1.1f) * 0.9f);
        }

        const Ground::OnRoad road = ground.Road(at);
        if (road.road && road.beyond < 3 && shore.away > 0)
        {
            const bool isStone = road.road->of == "stone", isTrack = road.road->of == "grass";
            const float on = Part(
                (0.5f - road.beyond + (Noise(at.x * 0.6f, at.y * 0.6f) - 0.5f) * 1.5f + (fine - 0.5f) * 0.6f) / 0.9f);
            const float middle = std::abs(road.beyond + road.road->wide / 2),
                        ruts = Part(1 - std::abs(middle - 0.95f) / 0.55f);
            Colour own = isStone ? Mix(Hex(0x8E8A84), Hex(0xB4AA98), fine)
                                 : Mix(Hex(0xAE9268), Hex(0xCBB286),
                                       Part(Noise(at.x * 0.5f, at.y * 0.5f) + (fine - 0.5f) * 0.4f));
            if (!isStone) own = Mix(own, Hex(0x8F7450), ruts * 0.35f);
            colour = isCave && isStone ? Mix(colour, Slab(at), road.beyond < 0 ? 1.0f : 0.0f)
                                       : Mix(colour, own, on * (isTrack ? 0.25f + 0.6f * ruts : 0.95f));
        }
        return Mix(colour, Hex(fine > 0.5f ? 0xFFFFFF : 0x1C2A30), std::abs(fine - 0.5f) * 0.06f);
    }

    Colour InMeadow(glm::vec2 at, Colour colour, float fine) const
    {
        const Season& season = *text.season;
        const Meadow meadow(season, at);
        colour = Mix(colour, Mix(Hex(season.low), Hex(0), 0.12f), meadow.lush * 0.45f);
        colour = Mix(colour, Mix(Hex(season.dry), Hex(0xA88C60), 0.5f), meadow.worn * 0.7f);
        return Mix(colour, Hex(season.blossoms[meadow.blossom]), meadow.bloom * (fine > 0.6f ? 0.3f : 0.06f));
    }

    // The floor of a hall.
    static Colour Slab(glm::vec2 at)
    {
        constexpr float Side = 4;
        const glm::vec2 slab = glm::floor(at / Side);
        return Mix(Hex(0x625C68), Hex(0xB0A6A2),
                   0.45f * Hash(slab.x * 1.3f, slab.y * 1.7f) + (int(slab.x + slab.y) & 1 ? 0.55f : 0.0f));
    }

    Colour Cover(const MapText::Cover& cover, glm::vec2 at, float inside, Colour colour, float fine) const
    {
        const std::string& of = cover.line.shape;
        const float wavy = inside + (Noise(at.x * 0.12f, at.y * 0.12f) - 0.5f) * 14;
        if (of == "wood")
            return Mix(colour,
                       Mix(Hex(isAutumn ? 0x8A5C30 : 0x4E7040), Hex(isAutumn ? 0xC08A40 : 0x7F8248),
                           Noise(at.x * 0.13f, at.y * 0.13f)),
                       Part(wavy / 10) * 0.65f);
        if (of == "heath")
        {
            const float purple = Part((Hills(at.x * 0.07f, at.y * 0.07f) - 0.42f) * 5 + (fine - 0.5f) * 0.8f);
            return Mix(colour, Mix(Hex(0x7E8450), Mix(Hex(0x745082), Hex(0x936A98), fine), purple),
                       Part(wavy / 9) * 0.85f);
        }
        if (of == "meadow") return Mix(colour, Hex(0x8DA84E), Part(wavy / 8) * 0.5f);
        if (of == "bare")
            return Mix(colour, Mix(Hex(0x9C8560), Hex(0xB89E72), fine),
                       Part((inside + (Noise(at.x * 0.4f, at.y * 0.4f) - 0.5f) * 5) / 2.5f) * 0.85f);
        if (of == "paved" && isCave) return inside > 0 ? Slab(at) : colour;
        if (of == "paved")
            return Mix(colour, Mix(Hex(0x8C8780), Hex(0xB9AE9A), fine),
                       Part((inside + (Noise(at.x * 0.5f, at.y * 0.5f) - 0.5f) * 4) / 1.5f) * 0.9f);
        if (of == "field" && inside > 0)
        {
            const float turn = cover.line.Number("turn", 0) / 57.29578f,
                        across = at.x * std::cos(turn) + at.y * std::sin(turn);
            const bool isGold = cover.line.Has("of") && cover.line.named.at("of") == "wheat";
            const float row = std::abs(std::fmod(std::abs(across), 3.0f) - 1.5f) / 1.5f;
            return Mix(isGold ? Hex(0xAE8C40) : Hex(0x7A5E42), isGold ? Hex(0xC8A652) : Hex(0x8C8A4A),
                       Part(row + (fine - 0.5f) * 0.4f));
        }
        return colour;
    }

    void Fill(Landscape::Region& region) const
    {
        const glm::ivec2 pixels = region.Pixels();
        region.colours.resize(size_t(pixels.x * pixels.y));
        ForRows(pixels.y, [&](int y) {
            for (int x = 0; x < pixels.x; ++x)
            {
                const float side = float(region.pixel), reach = float(region.step) / 2;
                const glm::vec2 at = (glm::vec2(x, y) + 0.5f) * side + glm::vec2(region.low), right(reach, 0),
                                down(0, reach);
                const glm::vec2 slope(region.Height(at + right) - region.Height(at - right),
                                      region.Height(at + down) - region.Height(at - down));
                const float flat = 1 / std::sqrt(1 + glm::dot(slope, slope) / float(region.step * region.step));
                region.colours[size_t(y * pixels.x + x)] = PackColour(At(at, region.Height(at), flat));
            }
        });
    }
};
}

void Paint(Land& land, const MapText& text, const Ground& ground)
{
    Brush brush{land, text, ground};
    for (const MapText::Cover& cover : text.covers)
        brush.insides.emplace_back(cover.area);
    for (Landscape::Region& region : land.drawn.regions)
        brush.Fill(region);
}
