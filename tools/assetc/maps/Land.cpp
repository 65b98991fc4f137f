#include "Land.h"
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <thread>

using namespace Platform;

void ForEachRow(int count, const std::function<void(int row)>& work)
{
    std::atomic<int> next = 0;
    const auto workOnRows = [&] {
        for (int row; (row = next++) < count;)
            work(row);
    };
    std::vector<std::jthread> helpers;
    for (unsigned i = 1; i < std::thread::hardware_concurrency(); ++i)
        helpers.emplace_back(workOnRows);
    workOnRows();
}

float Land::Slope(glm::vec2 position) const
{
    const glm::vec2 right(0.5f, 0), down(0, 0.5f);
    return glm::length(glm::vec2(Height(position + right) - Height(position - right),
                                 Height(position + down) - Height(position - down)));
}

float Land::WaterDepth(glm::vec2 position) const
{
    const int16_t level = water[size_t(int(position.y) / 2 * (size.x / 2) + int(position.x) / 2)];
    return level == Dry ? 0 : float(level) / 100 - Height(position);
}

Meadow::Meadow(const Season& season, glm::vec2 position)
{
    if (season.wild <= 0) return;
    const auto share = [&](float t) { return std::clamp(t, 0.0f, 1.0f) * season.wild; };
    lush = share((Hills(position.x * 0.085f + 11, position.y * 0.085f + 7) - 0.52f) * 7);
    worn = share((Noise(position.x * 0.11f + 60, position.y * 0.11f) - 0.8f) * 9);
    if (season.blossoms[0]) AddDrifts(season, position);
}

// Flowers grow in drifts: ellipses with frayed edges, one in each square of a grid, so that one is always in sight.
void Meadow::AddDrifts(const Season& season, glm::vec2 position)
{
    constexpr float SquareSize = 14, MaxRadius = 12.6f; // units
    const float frayed = (Noise(position.x * 0.35f, position.y * 0.35f) - 0.5f) * 0.8f;
    const glm::vec2 ownSquare = glm::floor(position / SquareSize);
    for (int i = 0; i < 9; ++i) // this square and its neighbours
    {
        const glm::vec2 square = ownSquare + glm::vec2(i % 3 - 1, i / 3 - 1);
        const auto random = [square](float index) { return Hash(square.x + index * 0.37f, square.y - index * 0.53f); };
        const glm::vec2 centre = (square + 0.15f + glm::vec2(random(1), random(2)) * 0.7f) * SquareSize;
        const glm::vec2 offset = position - centre;
        if (glm::dot(offset, offset) > MaxRadius * MaxRadius) continue;
        const glm::vec2 longAxis(std::cos(random(3) * 3), std::sin(random(3) * 3));
        const float along = glm::dot(offset, longAxis) / (5 + 4 * random(4));
        const float across = (offset.x * longAxis.y - offset.y * longAxis.x) / (2.5f + 2 * random(5));
        const float fromEdge = 1 - glm::length(glm::vec2(along, across)) + frayed;
        const float density = std::clamp(fromEdge * 3.2f, 0.0f, 1.0f) * season.wild;
        if (density > bloom)
        {
            bloom = density;
            blossom = random(6) > 0.5f;
        }
    }
}

namespace
{
Landscape::Region SampleRegion(const Ground& ground, glm::ivec2 low, glm::ivec2 high, int step)
{
    Landscape::Region region{.low = low, .count = (high - low) / step, .step = step, .pixel = step};
    region.heights.resize(size_t(region.count.x + 1) * size_t(region.count.y + 1));
    region.water.resize(region.heights.size());
    const float maxShoreDistance = 5.5f + 1.5f * float(step); // the water goes on below its banks
    // At least 1, as 0 means that there is no water.
    const auto hundredths = [](float height) { return uint16_t(std::clamp(std::lround(height * 100), 1L, 65000L)); };
    ForEachRow(region.count.y + 1, [&](int y) {
        for (int x = 0; x <= region.count.x; ++x)
        {
            const glm::vec2 position = glm::vec2(low + glm::ivec2(x, y) * step);
            region.heights[region.IndexOf(x, y)] = hundredths(ground.Height(position));
            const Ground::Shore shore = ground.NearestShore(position);
            if (shore.distance < maxShoreDistance) region.water[region.IndexOf(x, y)] = hundredths(shore.level);
        }
    });
    return region;
}

void FillWater(Land& land, const Ground& ground)
{
    const Landscape::Region& region = land.drawn.regions[Landscape::Map];
    land.water.assign(size_t(region.count.x * region.count.y), Land::Dry);
    ForEachRow(region.count.y, [&](int y) {
        for (int x = 0; x < region.count.x; ++x)
        {
            const float lowest = std::min(
                {region.Height(x, y), region.Height(x + 1, y), region.Height(x, y + 1), region.Height(x + 1, y + 1)});
            // Up to 4 units inland from the shore, ground below the water's level is under water, too.
            const Ground::Shore shore = ground.NearestShore(glm::vec2(x * 2 + 1, y * 2 + 1));
            if (shore.distance < 4 && lowest < shore.level)
                land.water[size_t(y * region.count.x + x)] = int16_t(std::lround(shore.level * 100));
        }
    });
}

uint8_t MakeCell(const Land& land, const MapText& text, int x, int y)
{
    constexpr int BlockedBorder = 16; // units, as the camera is up to 12 behind a player
    constexpr float MaxWadingDepth = 1;
    const glm::vec2 centre(float(x) + 0.5f, float(y) + 0.5f);
    const float depth = land.WaterDepth(centre);
    uint8_t cell = depth > 0 ? Land::Wet : Land::Free;
    if (depth > MaxWadingDepth || land.Slope(centre) > 1 || !land.Contains(centre, BlockedBorder))
        cell |= Land::Blocked;
    const bool isSafe =
        std::ranges::any_of(text.safeAreas, [&](const Area& area) { return area.DistanceInside(centre) > 0; });
    if (isSafe) cell |= Land::Safe;
    return cell;
}
}

Land MakeLand(const MapText& text, const Ground& ground)
{
    constexpr int Horizon = 1536;      // units around the map
    constexpr int LargestSquare = 512; // that is drawn; the regions end between two of them
    const auto endOfRegion = [&](int margin) {
        return (text.size + margin + LargestSquare - 1) / LargestSquare * LargestSquare;
    };
    Land land{.size = text.size};
    land.drawn.size = text.size;
    land.drawn.regions = {
        SampleRegion(ground, glm::ivec2(0), text.size, 2),
        SampleRegion(ground, glm::ivec2(-Landscape::PlantMargin), endOfRegion(Landscape::PlantMargin), 4),
        SampleRegion(ground, glm::ivec2(-Horizon), endOfRegion(Horizon), 32)};
    land.drawn.regions[Landscape::Map].pixel = 1;
    FillWater(land, ground);
    land.cells.resize(size_t(land.size.x * land.size.y));
    land.occupied.resize(land.cells.size());
    ForEachRow(land.size.y, [&](int y) {
        for (int x = 0; x < land.size.x; ++x)
            land.cells[land.CellAt(x, y)] = MakeCell(land, text, x, y);
    });
    return land;
}
