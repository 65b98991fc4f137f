// The ground's colours.
#include "Land.h"
#include <glm/common.hpp>
#include <glm/geometric.hpp>

using namespace Platform;

namespace
{
constexpr float DegreesPerRadian = 57.29578f;

constexpr Colour Hex(uint32_t rrggbb) { return Colour::Hex(rrggbb); }
float Clamp01(float t) { return std::clamp(t, 0.0f, 1.0f); }

// Finds how far positions are inside an area: exactly near its edge, and in steps of 16 units further away, where that
// changes no colour.
class AreaDistance
{
public:
    explicit AreaDistance(const Area& area)
        : _area(area), _low(area.centre - area.halfSize - CellSize),
          _size((area.halfSize * 2.0f + 2 * CellSize) / CellSize + 1.0f)
    {
        if (area.outline.empty()) return; // circles are fast
        for (int i = 0; i < _size.x * _size.y; ++i)
            _cells.push_back(area.DistanceInside(_low + (glm::vec2(i % _size.x, i / _size.x) + 0.5f) * CellSize));
    }
    float operator()(glm::vec2 position) const // as Area::DistanceInside()
    {
        constexpr float MaxOutside = 6, ExactDistance = 20, HalfDiagonal = 0.71f * CellSize;
        const glm::vec2 cell = (position - _low) / CellSize;
        if (_cells.empty() || cell.x < 0 || cell.y < 0 || int(cell.x) >= _size.x || int(cell.y) >= _size.y)
            return _area.DistanceInside(position, MaxOutside);
        const float ofCell = _cells[size_t(int(cell.y) * _size.x + int(cell.x))];
        if (std::abs(ofCell) > ExactDistance + HalfDiagonal) return ofCell;
        return _area.DistanceInside(position, MaxOutside);
    }

private:
    static constexpr float CellSize = 16;
    const Area& _area;
    glm::vec2 _low;
    glm::ivec2 _size; // in cells
    std::vector<float> _cells;
};

struct Point // of the ground, to be painted
{
    glm::vec2 position;
    float height;
    float flatness; // vertical part of its normal: 1 = level
    float grain;    // random, 0 to 1, different for each pixel
};

// Mixes the colours of the ground, layer by layer.
class GroundPainter
{
public:
    GroundPainter(const Land& land, const MapText& text, const Ground& ground)
        : _land(land), _text(text), _season(*text.season), _ground(ground), _isAutumn(_season.name == "autumn"),
          _isCave(_season.name == "cave")
    {
        for (const MapText::Cover& cover : text.covers)
            _distancesInside.emplace_back(cover.area);
    }

    void Paint(Landscape::Region& region) const
    {
        const glm::ivec2 pixels = region.Pixels();
        region.colours.resize(size_t(pixels.x * pixels.y));
        const float halfStep = float(region.step) / 2;
        const glm::vec2 right(halfStep, 0), down(0, halfStep);
        ForEachRow(pixels.y, [&](int y) {
            for (int x = 0; x < pixels.x; ++x)
            {
                const glm::vec2 position = (glm::vec2(x, y) + 0.5f) * float(region.pixel) + glm::vec2(region.low);
                const glm::vec2 rise(region.Height(position + right) - region.Height(position - right),
                                     region.Height(position + down) - region.Height(position - down));
                const Point point{.position = position,
                                  .height = region.Height(position),
                                  .flatness =
                                      1 / std::sqrt(1 + glm::dot(rise, rise) / float(region.step * region.step)),
                                  .grain = Hash(position.x * 1.7f, position.y * 1.3f)};
                region.colours[size_t(y * pixels.x + x)] = PackColour(GetColour(point));
            }
        });
    }

private:
    Colour GetColour(const Point& point) const
    {
        const float patch = Hills(point.position.x * 0.05f, point.position.y * 0.05f); // 0 to 1, in spots
        Colour colour = AddMeadow(GetSoil(point, patch), point);
        for (size_t i = 0; i < _text.covers.size(); ++i)
            if (const float distance = _distancesInside[i](point.position); distance >= -6) // reach of the uneven edges
                colour = AddCover(colour, _text.covers[i], distance, point);
        // Under trees: needles and leaves, and little light.
        colour = Mix(colour, Hex(_isAutumn ? 0x7A5A34 : 0x3F5B3C), ShadeAt(point.position) * 0.5f);
        colour = AddRocksAndSnow(colour, point, patch);
        const Ground::Shore shore = _ground.NearestShore(point.position);
        colour = AddShore(colour, shore, point);
        if (shore.distance > 0) colour = AddRoad(colour, point);
        return Mix(colour, Hex(point.grain > 0.5f ? 0xFFFFFF : 0x1C2A30), std::abs(point.grain - 0.5f) * 0.06f);
    }

    Colour GetSoil(const Point& point, float patch) const
    {
        const float x = point.position.x, y = point.position.y;
        const float broadPatch = Noise(x * 0.011f + 5, y * 0.011f);
        const float pale = Clamp01(patch * 1.1f - 0.15f + (broadPatch - 0.5f) * 0.7f + (point.grain - 0.5f) * 0.12f);
        const float dry = Clamp01((Noise(x * 0.021f, y * 0.021f + 40) - 0.62f) * 3.5f) * patch;
        return Mix(Mix(Hex(_season.lushGround), Hex(_season.paleGround), pale), Hex(_season.dryGround), dry * 0.75f);
    }

    Colour AddMeadow(Colour colour, const Point& point) const
    {
        const Meadow meadow(_season, point.position);
        colour = Mix(colour, Mix(Hex(_season.lushGround), Hex(0), 0.12f), meadow.lush * 0.45f);
        colour = Mix(colour, Mix(Hex(_season.dryGround), Hex(0xA88C60), 0.5f), meadow.worn * 0.7f);
        return Mix(colour, Hex(_season.blossoms[meadow.blossom]), meadow.bloom * (point.grain > 0.6f ? 0.3f : 0.06f));
    }

    // distance: to the edge of the cover's area; negative outside, where it goes on a little.
    Colour AddCover(Colour colour, const MapText::Cover& cover, float distance, const Point& point) const
    {
        const float x = point.position.x, y = point.position.y, grain = point.grain;
        const float wavyDistance = distance + (Noise(x * 0.12f, y * 0.12f) - 0.5f) * 14;
        if (cover.Is("wood"))
        {
            const Colour dark = Hex(_isAutumn ? 0x8A5C30 : 0x4E7040), light = Hex(_isAutumn ? 0xC08A40 : 0x7F8248);
            return Mix(colour, Mix(dark, light, Noise(x * 0.13f, y * 0.13f)), Clamp01(wavyDistance / 10) * 0.65f);
        }
        if (cover.Is("heath"))
        {
            const float heather = Clamp01((Hills(x * 0.07f, y * 0.07f) - 0.42f) * 5 + (grain - 0.5f) * 0.8f);
            const Colour purple = Mix(Hex(0x745082), Hex(0x936A98), grain);
            return Mix(colour, Mix(Hex(0x7E8450), purple, heather), Clamp01(wavyDistance / 9) * 0.85f);
        }
        if (cover.Is("meadow")) return Mix(colour, Hex(0x8DA84E), Clamp01(wavyDistance / 8) * 0.5f);
        if (cover.Is("bare"))
        {
            const float frayedDistance = distance + (Noise(x * 0.4f, y * 0.4f) - 0.5f) * 5;
            return Mix(colour, Mix(Hex(0x9C8560), Hex(0xB89E72), grain), Clamp01(frayedDistance / 2.5f) * 0.85f);
        }
        if (cover.Is("paved") && _isCave) return distance > 0 ? GetFloorOfHall(point.position) : colour;
        if (cover.Is("paved"))
        {
            const float frayedDistance = distance + (Noise(x * 0.5f, y * 0.5f) - 0.5f) * 4;
            return Mix(colour, Mix(Hex(0x8C8780), Hex(0xB9AE9A), grain), Clamp01(frayedDistance / 1.5f) * 0.9f);
        }
        if (cover.Is("field") && distance > 0) return GetField(cover.description, point);
        return colour;
    }

    static Colour GetField(const ShapeDescription& line, const Point& point)
    {
        constexpr float RowSpacing = 3;
        const float turn = line.Number("turn", 0) / DegreesPerRadian;
        // The furrows run across the rows in which AddFields() plants the crops. They stay so, because correcting them
        // would change the look of the maps.
        const float across = point.position.x * std::cos(turn) + point.position.y * std::sin(turn);
        const float fromRow = std::abs(std::fmod(std::abs(across), RowSpacing) - 1.5f) / 1.5f; // 0 to 1
        const bool isWheat = line.Has("of") && line.named.at("of") == "wheat";
        return Mix(isWheat ? Hex(0xAE8C40) : Hex(0x7A5E42), isWheat ? Hex(0xC8A652) : Hex(0x8C8A4A),
                   Clamp01(fromRow + (point.grain - 0.5f) * 0.4f));
    }

    // Returns the colour of a stone slab, in the pattern of a chessboard.
    static Colour GetFloorOfHall(glm::vec2 position)
    {
        constexpr float SlabSize = 4;
        const glm::vec2 slab = glm::floor(position / SlabSize);
        const bool isLight = int(slab.x + slab.y) & 1;
        return Mix(Hex(0x625C68), Hex(0xB0A6A2), 0.45f * Hash(slab.x * 1.3f, slab.y * 1.7f) + (isLight ? 0.55f : 0.0f));
    }

    float ShadeAt(glm::vec2 position) const
    {
        const glm::ivec2 size = _land.size / 2 + Landscape::PlantMargin;
        const glm::ivec2 cell((position + float(Landscape::PlantMargin)) / 2.0f);
        if (cell.x < 0 || cell.y < 0 || cell.x >= size.x || cell.y >= size.y) return 0;
        return std::min(1.0f, _land.shade[size_t(cell.y * size.x + cell.x)]);
    }

    Colour AddRocksAndSnow(Colour colour, const Point& point, float patch) const
    {
        const float x = point.position.x, y = point.position.y, flatness = point.flatness;
        const float slope = std::sqrt(1 / (flatness * flatness) - 1);
        colour = Mix(colour, Hex(_season.slope), Clamp01((slope - 0.15f) * 1.2f) * 0.65f);

        const float rockShare = Clamp01((0.81f - flatness) * 10 + (Noise(x * 0.16f, y * 0.16f) - 0.5f) * 1.6f +
                                        (point.grain - 0.5f) * 0.2f);
        // Without ledges, a slope would be a wall of one colour.
        const float ledge = Noise(x * 0.09f, y * 0.09f + point.height * 0.3f);
        const Colour rock = Mix(Hex(_season.rock), Hex(_season.paleRock),
                                Clamp01((ledge - 0.5f) * 2.5f + 0.5f + (point.grain - 0.5f) * 0.3f));
        colour = Mix(colour, rock, rockShare);

        // Higher up nothing grows, then there is snow.
        const float bareShare = Clamp01((point.height - 120 + (patch - 0.5f) * 50) / 25);
        colour = Mix(colour, _season.hasGrowth ? Mix(rock, Hex(0x7E8468), 0.4f) : rock, bareShare * 0.8f);
        if (point.height <= 140 || !_season.hasGrowth) return colour;
        const float snowShare =
            Clamp01((point.height - 172 + (patch - 0.5f) * 70) / 12) * Clamp01((flatness - 0.45f) * 4);
        return Mix(colour, Hex(0xE6ECF2), snowShare);
    }

    static Colour AddShore(Colour colour, const Ground::Shore& shore, const Point& point)
    {
        if (shore.distance >= 7) return colour;
        const float wavyWidth = 2.6f + (Noise(point.position.x * 0.16f, point.position.y * 0.16f) - 0.5f) * 5;
        const float sandShare =
            Clamp01((wavyWidth - shore.distance) / 1.6f) * Clamp01((shore.level + 1.6f - point.height) * 2);
        colour = Mix(colour, Mix(Hex(0xA8946C), Hex(0xC4B284), point.grain), sandShare * 0.9f);
        const float waterShare = Clamp01((shore.level - point.height) / 1.1f);
        return Mix(colour, Hex(0x3F7480), waterShare * 0.9f);
    }

    Colour AddRoad(Colour colour, const Point& point) const
    {
        const float x = point.position.x, y = point.position.y, grain = point.grain;
        const Ground::RoadMatch match = _ground.NearestRoad(point.position);
        if (!match.road || match.distance >= 3) return colour;
        const bool isStone = match.road->material == "stone";
        if (_isCave && isStone) return match.distance < 0 ? GetFloorOfHall(point.position) : colour;

        const float frayedDistance =
            0.5f - match.distance + (Noise(x * 0.6f, y * 0.6f) - 0.5f) * 1.5f + (grain - 0.5f) * 0.6f;
        const float roadShare = Clamp01(frayedDistance / 0.9f);
        constexpr float RutDistance = 0.95f, RutWidth = 0.55f; // units from the middle of the road
        const float fromMiddle = std::abs(match.distance + match.road->width / 2);
        const float rutShare = Clamp01(1 - std::abs(fromMiddle - RutDistance) / RutWidth);
        if (isStone) return Mix(colour, Mix(Hex(0x8E8A84), Hex(0xB4AA98), grain), roadShare * 0.95f);
        const Colour earth =
            Mix(Hex(0xAE9268), Hex(0xCBB286), Clamp01(Noise(x * 0.5f, y * 0.5f) + (grain - 0.5f) * 0.4f));
        const bool isGrass = match.road->material == "grass"; // then only the ruts are bare
        return Mix(colour, Mix(earth, Hex(0x8F7450), rutShare * 0.35f),
                   roadShare * (isGrass ? 0.25f + 0.6f * rutShare : 0.95f));
    }

    const Land& _land;
    const MapText& _text;
    const Season& _season;
    const Ground& _ground;
    const bool _isAutumn, _isCave;
    std::vector<AreaDistance> _distancesInside; // of the covers
};
}

void PaintGround(Land& land, const MapText& text, const Ground& ground)
{
    const GroundPainter painter(land, text, ground);
    for (Landscape::Region& region : land.drawn.regions)
        painter.Paint(region);
}
