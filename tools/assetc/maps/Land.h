#pragma once
#include "Ground.h"
#include "land/Landscape.h"
#include <functional>

// The land that a map's text describes: everything that the game needs and draws.
struct Land
{
    enum Cell : uint8_t { Free = 0, Blocked = 1, Wet = 2, Safe = 4 }; // bits
    static constexpr int16_t Dry = -1;

    struct Deck // the strip of a bridge or a pier that people walk on
    {
        static constexpr float Beyond = 0.75f; // its boards extend this far around it, as cells lie across its edge
        glm::vec2 from{0}, to{0};
        glm::vec2 heights{0}; // at both ends
        float half = 0;       // half its width
        bool Has(glm::vec2 at, float around = 0) const;
    };

    glm::ivec2 size{0};
    Platform::Landscape drawn{};
    std::vector<uint8_t> cells{}; // one a unit
    std::vector<int16_t> water{}; // hundredths, one for 2 x 2 units, or Dry
    std::vector<float> shade{};   // under trees, one for 2 x 2 units, including the outside
    std::vector<Deck> decks{};
    std::vector<bool> taken{};     // by houses and other things, one a unit
    std::vector<glm::vec2> gaps{}; // in fences and dry walls, where roads go through

    float Height(glm::vec2 at) const { return drawn.Height(at); }
    float Slope(glm::vec2 at) const; // 1 = 45 degrees
    size_t CellAt(int x, int y) const { return size_t(y * size.x + x); }
    size_t CellAt(glm::vec2 at) const { return CellAt(int(at.x), int(at.y)); }
    bool Holds(int x, int y) const { return x >= 0 && y >= 0 && x < size.x && y < size.y; }
    bool Holds(glm::vec2 at, float rim = 0) const
    {
        return at.x >= rim && at.y >= rim && at.x < float(size.x) - rim && at.y < float(size.y) - rim;
    }
};

Land MakeLand(const MapText& text, const Ground& ground);               // ground, water and cells
void PlaceProps(Land& land, const MapText& text, const Ground& ground); // marks their cells, too
void Grow(Land& land, const MapText& text, const Ground& ground);       // plants and stones, where nothing stands
void CloseCells(Land& land, const MapText& text); // last: opens decks, and closes everything that can't be reached
void Paint(Land& land, const MapText& text, const Ground& ground); // colours of the ground

// How lush, flowery or worn open ground is at a position, each 0 to 1. Plants and colours use the same spots.
struct Meadow
{
    Meadow(const Season& season, glm::vec2 at);
    float lush = 0, bloom = 0, worn = 0;
    size_t blossom = 0; // index of the season's blossoms
};

// Runs `row` for 0 to count - 1 on all cores. Doesn't use Jobs, as threads that wait there start work on other assets.
void ForRows(int count, const std::function<void(int row)>& row);
