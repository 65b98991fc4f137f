#include "Plan.h"
#include "Seasons.h"
#include "drawing/PictureFile.h"
#include <glm/geometric.hpp>
#include <set>

using namespace Platform;
using GameMain::SectorGrids;

namespace
{
// What is seen of the woods from above, one for each cell: how high it is, and its colour.
struct Crowns
{
    std::vector<float> high;
    std::vector<Colour> colours;

    Crowns(const Land& land, const Season& season) : high(land.cells.size()), colours(land.cells.size())
    {
        const glm::ivec2 squares = land.drawn.Squares();
        for (int i = 0; i < squares.x * squares.y; ++i)
            for (const Landscape::Plant& plant : land.drawn.plants[size_t(i)])
            {
                const PlantKind& kind = PlantKinds[plant.kind];
                const glm::vec2 at =
                    glm::vec2(glm::ivec2(i % squares.x, i / squares.x) * Landscape::Plant::Square - Landscape::Outside) + glm::vec2(plant.x, plant.y) / 2048.0f;
                if (const float radius = kind.crown * float(plant.size) / 64 * 0.95f; radius >= 0.5f && land.Holds(at)) Add(land, kind, season, at, radius);
            }
    }

private:
    void Add(const Land& land, const PlantKind& kind, const Season& season, glm::vec2 at, float radius)
    {
        const bool isPine = kind.name == "pine";
        const bool isRed = season.name == "autumn" && !isPine, isDark = Hash(at.x, at.y) < 0.4f;
        const Colour dark = Colour::Hex(isPine  ? 0x1F4238
                                        : isRed ? (isDark ? 0x7E3A2C : 0x9A6428)
                                                : 0x3E6636),
                     bright = Colour::Hex(isPine  ? 0x5E8650
                                          : isRed ? (isDark ? 0xD07040 : 0xEBBE50)
                                                  : 0x9CB85A);
        for (int y = int(at.y - radius); y <= int(at.y + radius); ++y)
            for (int x = int(at.x - radius); x <= int(at.x + radius); ++x)
            {
                const glm::vec2 from = glm::vec2(x, y) + 0.5f - at;
                const float above = (1 - glm::length(from) / radius) * radius * (isPine ? 2.4f : 1.5f) + 2;
                if (!land.Holds(x, y) || glm::length(from) > radius || above < high[land.CellAt(x, y)]) continue;
                high[land.CellAt(x, y)] = above;
                colours[land.CellAt(x, y)] = Mix(dark, bright, std::clamp(0.5f - 0.5f * (from.x + from.y) / radius, 0.0f, 1.0f));
            }
    }
};

glm::vec3 ColourOf(const Land& land, const Crowns& crowns, int x, int y)
{
    const glm::vec2 at(float(x) + 0.5f, float(y) + 0.5f);
    const size_t cell = land.CellAt(x, y);
    const int16_t water = land.water[size_t(y / 2 * (land.size.x / 2) + x / 2)];
    const float deep = water == Land::Dry ? 0 : float(water) / 100 - land.Height(at);
    Colour own = UnpackColour(land.drawn.regions[Landscape::Map].colours[cell]);
    float light = std::clamp(1.02f + (land.Height(at + glm::vec2(1.5f)) - land.Height(at - glm::vec2(1.5f))) * 0.16f, 0.55f, 1.35f);
    if (deep > 0) own = Mix(Colour::Hex(0x7FB4BC), Colour::Hex(0x3F7F98), std::min(deep / 2, 1.0f)), light = 1;
    else if (crowns.high[cell] > 0) own = crowns.colours[cell];
    else if (land.taken[cell]) own = Colour::Hex(0x6E5A50);
    return glm::min(glm::vec3(own.r, own.g, own.b) * light, 255.0f);
}
}

SectorGrids SectorOf(const Land& land, int sectorX, int sectorY)
{
    SectorGrids sector;
    const Landscape::Region& ground = land.drawn.regions[Landscape::Map];
    const glm::ivec2 first = glm::ivec2(sectorX, sectorY) * SectorGrids::Side;
    for (int k = -1; k < SectorGrids::HeightRow - 1; ++k)
        for (int i = -1; i < SectorGrids::HeightRow - 1; ++i)
        {
            const glm::ivec2 at = glm::clamp(first / 2 + glm::ivec2(i, k), glm::ivec2(0), ground.count);
            sector.Sample(i, k) = int16_t(ground.heights[ground.At(at.x, at.y)]);
        }
    for (int y = 0; y < SectorGrids::Side; ++y)
        std::copy_n(&land.cells[land.CellAt(first.x, first.y + y)], SectorGrids::Side, &sector.cells[size_t(y * SectorGrids::Side)]);

    constexpr int Step = 10; // hundredths between two levels
    const auto levelAt = [&](int i, int k) { return int16_t(land.water[size_t((first.y / 2 + k) * ground.count.x + first.x / 2 + i)] / Step * Step); };
    std::set<int16_t> levels;
    for (int i = 0; i < SectorGrids::WaterRow * SectorGrids::WaterRow; ++i) levels.insert(levelAt(i % SectorGrids::WaterRow, i / SectorGrids::WaterRow));
    levels.erase(0); // dry
    if (levels.size() > 254) throw std::runtime_error(fmt::format("sector {:03}{:03} has more than 254 water levels", sectorX, sectorY));
    sector.waterLevels.assign(levels.begin(), levels.end());
    for (int i = 0; i < SectorGrids::WaterRow * SectorGrids::WaterRow; ++i)
        if (const int16_t level = levelAt(i % SectorGrids::WaterRow, i / SectorGrids::WaterRow))
            sector.water[size_t(i)] = uint8_t(std::distance(levels.begin(), levels.find(level)));
    return sector;
}

std::string DrawPlan(const Land& land, const Season& season, int pixels)
{
    const Crowns crowns(land, season);
    const float step = float(std::max(land.size.x, land.size.y)) / float(pixels);
    const glm::ivec2 size(glm::vec2(land.size) / step + 0.5f);
    std::vector<Colour> picture(size_t(size.x * size.y));
    ForRows(size.y, [&](int y) {
        for (int x = 0; x < size.x; ++x)
        {
            const glm::ivec2 low(glm::vec2(x, y) * step), high = glm::min(glm::max(glm::ivec2(glm::vec2(x + 1, y + 1) * step), low + 1), land.size);
            glm::vec3 sum(0);
            for (int v = low.y; v < high.y; ++v)
                for (int u = low.x; u < high.x; ++u) sum += ColourOf(land, crowns, u, v);
            const glm::vec3 mean = glm::round(sum / float((high.x - low.x) * (high.y - low.y)) / 8.0f) * 8.0f; // few colours make a small file
            picture[size_t(y * size.x + x)] = {uint8_t(std::min(mean.r, 255.0f)), uint8_t(std::min(mean.g, 255.0f)), uint8_t(std::min(mean.b, 255.0f))};
        }
    });
    return EncodePicture(Texture(size.x, size.y, std::move(picture)));
}

std::vector<std::string> CheckPlaces(const Land& land, const MapText& text)
{
    std::vector<std::string> wrong;
    if (text.places.empty()) return wrong;
    std::vector<uint8_t> reached(land.cells.size());
    std::vector<size_t> open{land.CellAt(text.places[0].at)};
    reached[open[0]] = true;
    while (!open.empty())
    {
        const size_t cell = open.back(), row = size_t(land.size.x);
        open.pop_back();
        for (const size_t next : {cell - 1, cell + 1, cell - row, cell + row}) // the rim is blocked
            if (next < reached.size() && !reached[next] && !(land.cells[next] & Land::Blocked)) reached[next] = true, open.push_back(next);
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
