#pragma once
#include "Ground.h"
#include "land/Landscape.h"
#include <functional>

// What the text becomes: all that the game asks and draws.
struct Land
{
    enum Cell : uint8_t { Free = 0, Blocked = 1, Wet = 2, Safe = 4 }; // bits
    static constexpr int16_t Dry = -1;

    struct Deck // the strip of a bridge or a pier that people walk on
    {
        static constexpr float Beyond = 0.75f; // its boards carry so far around it: cells lie across
        glm::vec2 from{0}, to{0};
        glm::vec2 heights{0}; // there
        float half = 0;       // its width
        bool Has(glm::vec2 at, float around = 0) const;
    };

    glm::ivec2 size{0};
    Platform::Landscape drawn{};
    std::vector<uint8_t> cells{}; // one a unit
    std::vector<int16_t> water{}; // hundredths, one for 2 x 2 units, or Dry
    std::vector<float> shade{};   // under trees, one for 2 x 2 units, what is outside included
    std::vector<Deck> decks{};
    std::vector<bool> taken{};     // by houses and other things, one a unit
    std::vector<glm::vec2> gaps{}; // in fences and dry walls, where roads go through

    float Height(glm::vec2 at) const { return drawn.Height(at); }
    float Slope(glm::vec2 at) const; // 1 = 45 degrees
    size_t CellAt(int x, int y) const { return size_t(y * size.x + x); }
    size_t CellAt(glm::vec2 at) const { return CellAt(int(at.x), int(at.y)); }
    bool Holds(int x, int y) const { return x >= 0 && y >= 0 && x < size.x && y < size.y; }
    bool Holds(glm::vec2 at, float rim = 0) const { return at.x >= rim && at.y >= rim && at.x < float(size.x) - rim && at.y < float(size.y) - rim; }
};

Land MakeLand(const MapText& text, const Ground& ground);              // ground, water and cells
void PutThings(Land& land, const MapText& text, const Ground& ground); // marks their cells, too
void Grow(Land& land, const MapText& text, const Ground& ground);      // plants and stones, where nothing stands
void CloseCells(Land& land, const MapText& text);                      // once all stands: decks are free, what nobody reaches is closed
void Paint(Land& land, const MapText& text, const Ground& ground);     // colours of the ground

// Open ground isn't even: where it is lush, in flower, or worn, 0 to 1. Plants and colours follow the same spots.
struct Meadow
{
    Meadow(const Season& season, glm::vec2 at);
    float lush = 0, bloom = 0, worn = 0;
    size_t blossom = 0; // of the season's
};

// Runs `row` for 0 to count - 1 on all cores. Not with Jobs: those who wait there help with other assets.
void ForRows(int count, const std::function<void(int row)>& row);
