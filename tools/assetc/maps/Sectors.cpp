// The grids of a map's sectors, which the game loads, and the checks of its named places.
#include "Plan.h"
#include <set>

using GameMain::SectorGrids;

namespace
{
void FillWater(const Land& land, int sectorX, int sectorY, SectorGrids& sector)
{
    constexpr int LevelStep = 10; // hundredths between two levels
    constexpr size_t MaxLevels = 254;
    constexpr int Side = SectorGrids::WaterCellsPerRow;
    const glm::ivec2 first = glm::ivec2(sectorX, sectorY) * Side;
    const int samplesPerRow = land.drawn.regions[Platform::Landscape::Map].count.x;
    const auto levelAt = [&](int cell) { // rounded down; Dry becomes 0
        const int x = first.x + cell % Side, y = first.y + cell / Side;
        return int16_t(land.water[size_t(y * samplesPerRow + x)] / LevelStep * LevelStep);
    };
    std::set<int16_t> levels;
    for (int cell = 0; cell < Side * Side; ++cell)
        levels.insert(levelAt(cell));
    levels.erase(0);
    if (levels.size() > MaxLevels)
        throw std::runtime_error(
            fmt::format("sector {:03}{:03} has more than {} water levels", sectorX, sectorY, MaxLevels));
    sector.waterLevels.assign(levels.begin(), levels.end());
    for (int cell = 0; cell < Side * Side; ++cell)
        if (const int16_t level = levelAt(cell))
            sector.water[size_t(cell)] = uint8_t(std::distance(levels.begin(), levels.find(level)));
}

// Returns the cells where players arrive: the first place and the landings.
std::vector<size_t> GetArrivalCells(const Land& land, const std::vector<MapText::Place>& places)
{
    std::vector<size_t> cells;
    for (const MapText::Place& place : places)
        if (&place == places.data() || place.name.starts_with("landing-")) cells.push_back(land.CellAt(place.position));
    return cells;
}

bool HasWaterToFishIn(const Land& land, glm::vec2 position)
{
    constexpr float Distance = 6; // units
    for (float turn = 0; turn < 6; turn += 0.4f)
    {
        const glm::vec2 nearby = position + glm::vec2(std::sin(turn), std::cos(turn)) * Distance;
        if (land.cells[land.CellAt(nearby)] & Land::Wet) return true;
    }
    return false;
}

// Returns null if the place is as it should be.
const char* FindMistake(const Land& land, const MapText::Place& place, const std::vector<bool>& isReached)
{
    const size_t cell = land.CellAt(place.position);
    if (land.cells[cell] & Land::Blocked) return "is blocked";
    if (!isReached[cell]) return "can't be reached";
    if (land.cells[cell] & Land::Wet) return "is under water";
    if (place.name.starts_with("bank-") && !HasWaterToFishIn(land, place.position)) return "has no water to fish in";
    return nullptr;
}
}

SectorGrids MakeSector(const Land& land, int sectorX, int sectorY)
{
    constexpr int Side = SectorGrids::Side; // units
    SectorGrids sector;
    const Platform::Landscape::Region& ground = land.drawn.regions[Platform::Landscape::Map];
    const glm::ivec2 corner = glm::ivec2(sectorX, sectorY) * Side;
    // The grid of heights has one more row and column at each side, which belong to the neighbours.
    for (int y = -1; y < SectorGrids::HeightsPerRow - 1; ++y)
        for (int x = -1; x < SectorGrids::HeightsPerRow - 1; ++x)
        {
            const glm::ivec2 sample = glm::clamp(corner / 2 + glm::ivec2(x, y), glm::ivec2(0), ground.count);
            sector.Sample(x, y) = int16_t(ground.heights[ground.IndexOf(sample.x, sample.y)]);
        }
    for (int y = 0; y < Side; ++y)
        std::copy_n(&land.cells[land.CellAt(corner.x, corner.y + y)], Side, &sector.cells[size_t(y * Side)]);
    FillWater(land, sectorX, sectorY, sector);
    return sector;
}

std::vector<std::string> CheckPlaces(const Land& land, const MapText& text)
{
    std::vector<std::string> mistakes;
    for (const glm::vec2 gap : land.gaps)
        if (land.Contains(gap) && land.cells[land.CellAt(gap)] & Land::Blocked)
            mistakes.push_back(fmt::format("a wall shuts the road at {:.0f} {:.0f}", gap.x, gap.y));
    if (text.places.empty()) return mistakes;
    const std::vector<bool> isReached = FindReachableCells(land, GetArrivalCells(land, text.places));
    for (const MapText::Place& place : text.places)
    {
        if (place.name.starts_with("sound-")) continue;
        if (const char* mistake = FindMistake(land, place, isReached))
            mistakes.push_back(fmt::format("line {}: place {} {}", place.lineNumber, place.name, mistake));
    }
    return mistakes;
}
