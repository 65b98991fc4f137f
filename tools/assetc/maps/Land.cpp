#include "Land.h"
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <thread>

using namespace Platform;

void ForRows(int count, const std::function<void(int row)>& row)
{
    std::atomic<int> next = 0;
    const auto work = [&] {
        for (int i; (i = next++) < count;)
            row(i);
    };
    std::vector<std::jthread> helpers;
    for (unsigned i = 1; i < std::thread::hardware_concurrency(); ++i)
        helpers.emplace_back(work);
    work();
}

float Land::Slope(glm::vec2 at) const
{
    return glm::length(glm::vec2(Height(at + glm::vec2(0.5f, 0)) - Height(at - glm::vec2(0.5f, 0)),
                                 Height(at + glm::vec2(0, 0.5f)) - Height(at - glm::vec2(0, 0.5f))));
}

Meadow::Meadow(const Season& season, glm::vec2 at)
{
    if (season.wild <= 0) return;
    const auto part = [&](float t) { return std::clamp(t, 0.0f, 1.0f) * season.wild; };
    lush = part((Hills(at.x * 0.085f + 11, at.y * 0.085f + 7) - 0.52f) * 7);
    worn = part((Noise(at.x * 0.11f + 60, at.y * 0.11f) - 0.8f) * 9);
    if (!season.blossoms[0]) return;

    constexpr float Farthest = 12.6f; // that a drift reaches
    constexpr float Side = 14;        // a drift of flowers in each square of it, so that one is always in sight
    const float frayed = (Noise(at.x * 0.35f, at.y * 0.35f) - 0.5f) * 0.8f;
    const glm::vec2 square = glm::floor(at / Side);
    for (int i = 0; i < 9; ++i)
    {
        const glm::vec2 own = square + glm::vec2(i % 3 - 1, i / 3 - 1);
        const auto roll = [own](float which) { return Hash(own.x + which * 0.37f, own.y - which * 0.53f); };
        const glm::vec2 off = at - (own + 0.15f + glm::vec2(roll(1), roll(2)) * 0.7f) * Side;
        if (glm::dot(off, off) > Farthest * Farthest) continue;
        const glm::vec2 ahead(std::cos(roll(3) * 3), std::sin(roll(3) * 3));
        const glm::vec2 share(glm::dot(off, ahead) / (5 + 4 * roll(4)),
                              (off.x * ahead.y - off.y * ahead.x) / (2.5f + 2 * roll(5)));
        if (const float inside = part((1 - glm::length(share) + frayed) * 3.2f); inside > bloom)
        {
            bloom = inside;
            blossom = roll(6) > 0.5f;
        }
    }
}

namespace
{
constexpr int Rim = 16; // units along the border that are closed, as the camera is up to 12 behind a player

Landscape::Region Measure(const Ground& ground, glm::ivec2 low, glm::ivec2 high, int step)
{
    Landscape::Region region{.low = low, .count = (high - low) / step, .step = step, .pixel = step};
    region.heights.resize(size_t(region.count.x + 1) * size_t(region.count.y + 1));
    region.water.resize(region.heights.size());
    ForRows(region.count.y + 1, [&](int y) {
        for (int x = 0; x <= region.count.x; ++x)
        {
            const glm::vec2 at = glm::vec2(low + glm::ivec2(x, y) * step);
            const auto hundredths = [](float height) {
                return uint16_t(std::clamp(std::lround(height * 100), 1L, 65000L));
            };
            region.heights[region.IndexOf(x, y)] = hundredths(ground.Height(at));
            if (const Ground::Shore shore = ground.Water(at); shore.away < 5.5f + 1.5f * float(step))
                region.water[region.IndexOf(x, y)] = hundredths(shore.level);
        }
    });
    return region;
}

void FindWater(Land& land, const Ground& ground)
{
    const Landscape::Region& region = land.drawn.regions[Landscape::Map];
    land.water.assign(size_t(region.count.x * region.count.y), Land::Dry);
    ForRows(region.count.y, [&](int y) {
        for (int x = 0; x < region.count.x; ++x)
        {
            const float low = std::min(
                {region.Height(x, y), region.Height(x + 1, y), region.Height(x, y + 1), region.Height(x + 1, y + 1)});
            const Ground::Shore shore = ground.Water(glm::vec2(x * 2 + 1, y * 2 + 1));
            if (shore.away < 4 && low < shore.level)
                land.water[size_t(y * region.count.x + x)] = int16_t(std::lround(shore.level * 100));
        }
    });
}

uint8_t CellOf(const Land& land, const MapText& text, int x, int y)
{
    const glm::vec2 at(float(x) + 0.5f, float(y) + 0.5f);
    const int16_t water = land.water[size_t(y / 2 * (land.size.x / 2) + x / 2)];
    const float deep = water == Land::Dry ? 0 : float(water) / 100 - land.Height(at);
    uint8_t cell = deep > 0 ? Land::Wet : Land::Free;
    if (deep > 1 || land.Slope(at) > 1 || !land.Holds(at, Rim)) cell |= Land::Blocked;
    if (std::ranges::any_of(text.safe, [&](const Area& area) { return area.Inside(at) > 0; })) cell |= Land::Safe;
    return cell;
}
}

Land MakeLand(const MapText& text, const Ground& ground)
{
    constexpr int Horizon = 1536; // units around the map
    // The largest squares begin there.
    const auto end = [&](int beyond) { return (text.size + beyond + 511) / 512 * 512; };
    Land land{.size = text.size};
    land.drawn.size = text.size;
    land.drawn.regions = {Measure(ground, glm::ivec2(0), text.size, 2),
                          Measure(ground, glm::ivec2(-Landscape::PlantMargin), end(Landscape::PlantMargin), 4),
                          Measure(ground, glm::ivec2(-Horizon), end(Horizon), 32)};
    land.drawn.regions[Landscape::Map].pixel = 1;
    FindWater(land, ground);
    land.cells.resize(size_t(land.size.x * land.size.y));
    land.taken.resize(land.cells.size());
    ForRows(land.size.y, [&](int y) {
        for (int x = 0; x < land.size.x; ++x)
            land.cells[land.CellAt(x, y)] = CellOf(land, text, x, y);
    });
    return land;
}
