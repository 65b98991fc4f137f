#include "Plan.h"
#include "Seasons.h"
#include "drawing/PictureFile.h"
#include <glm/geometric.hpp>
#include <set>

using namespace Platform;
using GameMain::SectorGrids;

namespace
{
// The things that hide the ground from above: a height and a colour for each pixel.
class Cover
{
public:
    Cover(const Land& land, const Season& season, float step)
        // Two fine pixels for each pixel, also for a partial last one.
        : _land(land), _step(step), _size(glm::vec2(land.size) / step + 2.0f)
    {
        _high.resize(size_t(_size.x) * size_t(_size.y));
        _colours.resize(_high.size());
        const glm::ivec2 squares = land.drawn.PlantSquares();
        for (int i = 0; i < squares.x * squares.y; ++i)
            for (const Landscape::Plant& plant : land.drawn.plants[size_t(i)])
            {
                const PlantKind& kind = PlantKinds[plant.kind];
                const glm::vec2 at = glm::vec2(glm::ivec2(i % squares.x, i / squares.x) * Landscape::Plant::SquareSize -
                                               Landscape::PlantMargin) +
                                     plant.PositionInSquare();
                if (const float radius = kind.crown * float(plant.size) / 64 * 0.95f; radius >= 0.5f && land.Holds(at))
                    AddCrown(kind, season, at, radius);
            }
    }
    const Colour* At(int x, int y) const { return _high[Index(x, y)] > 0 ? &_colours[Index(x, y)] : nullptr; }
    bool IsEdge(int x, int y) const // a pixel beside it lies deeper
    {
        constexpr int Away = 2;
        constexpr float Deeper = 1.2f;
        const float own = _high[Index(x, y)] - Deeper;
        return own > 0 && x >= Away && y >= Away && x < _size.x - Away && y < _size.y - Away &&
               own > std::min({_high[Index(x - Away, y)], _high[Index(x + Away, y)], _high[Index(x, y - Away)],
                               _high[Index(x, y + Away)]});
    }

    void AddProps()
    {
        for (const Landscape::Prop& prop : _land.drawn.props)
            for (const Landscape::ShapePart& look : _land.drawn.shapes[prop.shape])
                if (!look.flags && look.material <= Landscape::Glow)
                    AddMesh(*_land.drawn.meshes[look.mesh],
                            look.motion < 0 ? prop.transform
                                            : prop.transform * _land.drawn.motions[size_t(look.motion)].pivot);
    }

private:
    size_t Index(int x, int y) const { return size_t(y) * size_t(_size.x) + size_t(x); }
    void Put(int x, int y, float above, Colour colour)
    {
        if (x < 0 || y < 0 || x >= _size.x || y >= _size.y || above <= _high[Index(x, y)]) return;
        _high[Index(x, y)] = above;
        _colours[Index(x, y)] = colour;
    }
    void AddCrown(const PlantKind& kind, const Season& season, glm::vec2 at, float radius)
    {
        const bool isPine = kind.name == "pine";
        const bool isRed = season.name == "autumn" && !isPine, isDark = Hash(at.x, at.y) < 0.4f;
        const Colour dark = Colour::Hex(isPine  ? 0x1F4238
                                        : isRed ? (isDark ? 0x7E3A2C : 0x9A6428)
                                                : 0x3E6636),
                     bright = Colour::Hex(isPine  ? 0x5E8650
                                          : isRed ? (isDark ? 0xD07040 : 0xEBBE50)
                                                  : 0x9CB85A);
        for (int y = int((at.y - radius) / _step); y <= int((at.y + radius) / _step); ++y)
            for (int x = int((at.x - radius) / _step); x <= int((at.x + radius) / _step); ++x)
            {
                const glm::vec2 from = (glm::vec2(x, y) + 0.5f) * _step - at;
                const float above = (1 - glm::length(from) / radius) * radius * (isPine ? 2.4f : 1.5f) + 2;
                if (glm::length(from) <= radius)
                    Put(x, y, above,
                        Mix(dark, bright, std::clamp(0.5f - 0.5f * (from.x + from.y) / radius, 0.0f, 1.0f)));
            }
    }
    void AddMesh(const Mesh& mesh, const glm::mat4& place)
    {
        const glm::vec3 toSun = glm::normalize(glm::vec3(0.5f, 0.8f, -0.5f));
        const std::vector<uint32_t>& indices = mesh.Indices();
        for (size_t i = 0; i + 2 < indices.size(); i += 3)
        {
            const auto corner = [&](size_t k) {
                return glm::vec3(place * glm::vec4(mesh.Vertices()[indices[i + k]].position, 1));
            };
            const glm::vec3 a = corner(0), ab = corner(1) - a, ac = corner(2) - a, normal = glm::cross(ab, ac);
            if (std::abs(normal.y) < 1e-3f) continue;
            const Colour own = mesh.Vertices()[indices[i]].colour;
            const float light = 0.5f + 0.6f * std::max(0.0f, glm::dot(normal, toSun) / glm::length(normal) *
                                                                 (normal.y > 0 ? 1.0f : -1.0f));
            const glm::vec3 lit = glm::min(glm::vec3(own.r, own.g, own.b) * light, 255.0f);
            const glm::vec2 first(-a.x, a.z),
                low = first + glm::min(glm::vec2(0), glm::min(glm::vec2(-ab.x, ab.z), glm::vec2(-ac.x, ac.z))),
                high = first + glm::max(glm::vec2(0), glm::max(glm::vec2(-ab.x, ab.z), glm::vec2(-ac.x, ac.z)));
            for (int y = int(low.y / _step); y <= int(high.y / _step); ++y)
                for (int x = int(low.x / _step); x <= int(high.x / _step); ++x)
                {
                    const glm::vec2 at = (glm::vec2(x, y) + 0.5f) * _step;
                    const float dx = -at.x - a.x, dz = at.y - a.z, u = (dz * ac.x - dx * ac.z) / normal.y,
                                v = (dx * ab.z - dz * ab.x) / normal.y;
                    if (u < 0 || v < 0 || u + v > 1 || !_land.Holds(at)) continue;
                    Put(x, y, a.y + ab.y * u + ac.y * v - _land.Height(at),
                        {uint8_t(lit.r), uint8_t(lit.g), uint8_t(lit.b)});
                }
        }
    }

    const Land& _land;
    const float _step;
    const glm::ivec2 _size;
    std::vector<float> _high;
    std::vector<Colour> _colours;
};

float LightAt(const Land& land, glm::vec2 at)
{
    return std::clamp(1.02f + (land.Height(at + glm::vec2(1.5f)) - land.Height(at - glm::vec2(1.5f))) * 0.16f, 0.55f,
                      1.35f);
}

glm::vec3 Lit(Colour colour, float light) { return glm::min(glm::vec3(colour.r, colour.g, colour.b) * light, 255.0f); }

glm::vec3 ColourOf(const Land& land, const Cover* cover, int x, int y)
{
    const glm::vec2 at(float(x) + 0.5f, float(y) + 0.5f);
    const size_t cell = land.CellAt(x, y);
    const int16_t water = land.water[size_t(y / 2 * (land.size.x / 2) + x / 2)];
    const float deep = water == Land::Dry ? 0 : float(water) / 100 - land.Height(at);
    if (deep > 0) return Lit(Mix(Colour::Hex(0x7FB4BC), Colour::Hex(0x3F7F98), std::min(deep / 2, 1.0f)), 1);
    Colour own = UnpackColour(land.drawn.regions[Landscape::Map].colours[cell]);
    if (const Colour* above = cover ? cover->At(x, y) : nullptr)
        own = *above;
    else if (cover && land.taken[cell])
        own = Colour::Hex(0x6E5A50);
    return Lit(own, LightAt(land, at));
}

// Interpolates between the middles of four cells.
glm::vec3 Blend(const std::vector<glm::vec3>& colours, glm::ivec2 size, glm::vec2 at)
{
    const glm::vec2 low = glm::floor(at), share = at - low;
    const auto colour = [&](int x, int y) {
        const glm::ivec2 cell = glm::clamp(glm::ivec2(low) + glm::ivec2(x, y), glm::ivec2(0), size - 1);
        return colours[size_t(cell.y) * size_t(size.x) + size_t(cell.x)];
    };
    return glm::mix(glm::mix(colour(0, 0), colour(1, 0), share.x), glm::mix(colour(0, 1), colour(1, 1), share.x),
                    share.y);
}
}

SectorGrids SectorOf(const Land& land, int sectorX, int sectorY)
{
    SectorGrids sector;
    const Landscape::Region& ground = land.drawn.regions[Landscape::Map];
    const glm::ivec2 first = glm::ivec2(sectorX, sectorY) * SectorGrids::Side;
    for (int k = -1; k < SectorGrids::HeightsPerRow - 1; ++k)
        for (int i = -1; i < SectorGrids::HeightsPerRow - 1; ++i)
        {
            const glm::ivec2 at = glm::clamp(first / 2 + glm::ivec2(i, k), glm::ivec2(0), ground.count);
            sector.Sample(i, k) = int16_t(ground.heights[ground.IndexOf(at.x, at.y)]);
        }
    for (int y = 0; y < SectorGrids::Side; ++y)
        std::copy_n(&land.cells[land.CellAt(first.x, first.y + y)], SectorGrids::Side,
                    &sector.cells[size_t(y * SectorGrids::Side)]);

    constexpr int Step = 10; // hundredths between two levels
    const auto levelAt = [&](int i, int k) {
        return int16_t(land.water[size_t((first.y / 2 + k) * ground.count.x + first.x / 2 + i)] / Step * Step);
    };
    std::set<int16_t> levels;
    for (int i = 0; i < SectorGrids::WaterCellsPerRow * SectorGrids::WaterCellsPerRow; ++i)
        levels.insert(levelAt(i % SectorGrids::WaterCellsPerRow, i / SectorGrids::WaterCellsPerRow));
    levels.erase(0); // dry
    if (levels.size() > 254)
        throw std::runtime_error(fmt::format("sector {:03}{:03} has more than 254 water levels", sectorX, sectorY));
    sector.waterLevels.assign(levels.begin(), levels.end());
    for (int i = 0; i < SectorGrids::WaterCellsPerRow * SectorGrids::WaterCellsPerRow; ++i)
        if (const int16_t level = levelAt(i % SectorGrids::WaterCellsPerRow, i / SectorGrids::WaterCellsPerRow))
            sector.water[size_t(i)] = uint8_t(std::distance(levels.begin(), levels.find(level)));
    return sector;
}

std::string DrawPlan(const Land& land, const Season& season, int pixels)
{
    const float step = float(std::max(land.size.x, land.size.y)) / float(pixels);
    const glm::ivec2 size(glm::vec2(land.size) / step + 0.5f);
    const bool isFine = step < 1; // then things on the ground are sharper than its cells, and have an edge
    constexpr int Looks = 2;      // in a row of a fine pixel
    Cover cover(land, season, isFine ? step / Looks : 1);
    if (isFine) cover.AddProps();
    std::vector<glm::vec3> cells(land.cells.size());
    ForRows(land.size.y, [&](int y) {
        for (int x = 0; x < land.size.x; ++x)
            cells[land.CellAt(x, y)] = ColourOf(land, isFine ? nullptr : &cover, x, y);
    });
    const auto fine = [&](int x, int y) {
        const glm::vec2 at = (glm::vec2(x, y) + 0.5f) * step;
        const glm::vec3 ground = Blend(cells, land.size, at - 0.5f);
        const float light = LightAt(land, at);
        glm::vec3 sum(0);
        for (int i = 0; i < Looks * Looks; ++i)
        {
            const int u = x * Looks + i % Looks, v = y * Looks + i / Looks;
            const Colour* above = cover.At(u, v);
            sum += above ? Lit(*above, cover.IsEdge(u, v) ? light * 0.55f : light) : ground;
        }
        return sum / float(Looks * Looks);
    };
    const auto mean = [&](int x, int y) {
        const glm::ivec2 low(glm::vec2(x, y) * step),
            high = glm::min(glm::max(glm::ivec2(glm::vec2(x + 1, y + 1) * step), low + 1), land.size);
        glm::vec3 sum(0);
        for (int v = low.y; v < high.y; ++v)
            for (int u = low.x; u < high.x; ++u)
                sum += cells[land.CellAt(u, v)];
        return sum / float((high.x - low.x) * (high.y - low.y));
    };
    std::vector<Colour> picture(size_t(size.x * size.y));
    ForRows(size.y, [&](int y) {
        for (int x = 0; x < size.x; ++x)
        {
            // Few colours make a small file.
            const glm::vec3 seen = glm::min(glm::round((isFine ? fine(x, y) : mean(x, y)) / 8.0f) * 8.0f, 255.0f);
            picture[size_t(y * size.x + x)] = {uint8_t(seen.r), uint8_t(seen.g), uint8_t(seen.b)};
        }
    });
    return EncodePicture(Texture(size.x, size.y, std::move(picture)));
}

std::vector<std::string> CheckPlaces(const Land& land, const MapText& text)
{
    std::vector<std::string> wrong;
    for (const glm::vec2 gap : land.gaps)
        if (land.Holds(gap) && land.cells[land.CellAt(gap)] & Land::Blocked)
            wrong.push_back(fmt::format("a wall shuts the road at {:.0f} {:.0f}", gap.x, gap.y));
    if (text.places.empty()) return wrong;
    std::vector<uint8_t> reached(land.cells.size());
    std::vector<size_t> open;
    for (const MapText::Place& place : text.places) // where players arrive
        if (&place == text.places.data() || place.name.starts_with("landing-"))
        {
            open.push_back(land.CellAt(place.at));
            reached[open.back()] = true;
        }
    while (!open.empty())
    {
        const size_t cell = open.back(), row = size_t(land.size.x);
        open.pop_back();
        for (const size_t next : {cell - 1, cell + 1, cell - row, cell + row}) // the rim is blocked
            if (next < reached.size() && !reached[next] && !(land.cells[next] & Land::Blocked))
            {
                reached[next] = true;
                open.push_back(next);
            }
    }
    const auto hasWater = [&](glm::vec2 at) {
        for (float turn = 0; turn < 6; turn += 0.4f)
            if (land.cells[land.CellAt(at + glm::vec2(std::sin(turn), std::cos(turn)) * 6.0f)] & Land::Wet) return true;
        return false;
    };
    for (const MapText::Place& place : text.places)
    {
        if (place.name.starts_with("sound-")) continue;
        const uint8_t cell = land.cells[land.CellAt(place.at)];
        const char* what = cell & Land::Blocked                                     ? "is blocked"
                           : !reached[land.CellAt(place.at)]                        ? "can't be reached"
                           : cell & Land::Wet                                       ? "is under water"
                           : place.name.starts_with("bank-") && !hasWater(place.at) ? "has no water to fish in"
                                                                                    : nullptr;
        if (what) wrong.push_back(fmt::format("line {}: place {} {}", place.number, place.name, what));
    }
    return wrong;
}
