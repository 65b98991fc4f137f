#pragma once
#include "Ground.h"
#include "land/Landscape.h"
#include <functional>

// The land that a map's text describes: everything that the game needs and draws.
struct Land
{
    enum Cell : uint8_t { Free = 0, Blocked = 1, Wet = 2, Safe = 4 }; // bits, as in AttrFlags
    static constexpr int16_t Dry = -1;

    struct Deck // the strip of a bridge or a pier that people walk on
    {
        static constexpr float Margin = 0.75f; // its boards extend this far around it, as cells lie across its edge
        glm::vec2 start{0}, end{0};
        float startHeight = 0, endHeight = 0;
        float halfWidth = 0;
        bool Contains(glm::vec2 position, float margin = 0) const;
    };

    glm::ivec2 size{0}; // units
    Platform::Landscape drawn{};
    std::vector<uint8_t> cells{}; // one per unit, in rows
    std::vector<int16_t> water{}; // height in hundredths, one for 2 x 2 units, or Dry
    std::vector<float> shade{};   // under trees, one for 2 x 2 units, including PlantMargin
    std::vector<Deck> decks{};
    std::vector<bool> occupied{};  // by houses and other props, one per unit
    std::vector<glm::vec2> gaps{}; // in fences and dry walls, where roads go through

    float Height(glm::vec2 position) const { return drawn.Height(position); }
    float Slope(glm::vec2 position) const;      // 1 = 45 degrees
    float WaterDepth(glm::vec2 position) const; // 0 without water, negative on its banks
    size_t CellAt(int x, int y) const { return size_t(y * size.x + x); }
    size_t CellAt(glm::vec2 position) const { return CellAt(int(position.x), int(position.y)); }
    bool Contains(int x, int y) const { return x >= 0 && y >= 0 && x < size.x && y < size.y; }
    // margin: units that the position has to be away from the border; negative = that it may be outside.
    bool Contains(glm::vec2 position, float margin = 0) const
    {
        return position.x >= margin && position.y >= margin && position.x < float(size.x) - margin &&
               position.y < float(size.y) - margin;
    }
};

// Returns for each cell whether it is one of the starts or can be reached from them on foot.
std::vector<bool> FindReachableCells(const Land& land, std::vector<size_t> starts);

// The steps that make a land, in this order.
Land MakeLand(const MapText& text, const Ground& ground);               // ground, water and cells
void PlaceProps(Land& land, const MapText& text, const Ground& ground); // blocks their cells, too
void GrowPlants(Land& land, const MapText& text, const Ground& ground); // and stones, where no props are
void FinishCells(Land& land, const MapText& text); // opens decks, and blocks everything that can't be reached
void PaintGround(Land& land, const MapText& text, const Ground& ground);

// How lush, flowery or worn open ground is at a position, each 0 to 1. Plants and colours use the same spots.
struct Meadow
{
    Meadow(const Season& season, glm::vec2 position);
    float lush = 0, bloom = 0, worn = 0;
    size_t blossom = 0; // index of the season's blossoms

private:
    void AddDrifts(const Season& season, glm::vec2 position);
};

// Calls `work(row)` for 0 to count - 1 on all cores. Doesn't use Jobs, as threads that wait there start work on other
// assets.
void ForEachRow(int count, const std::function<void(int row)>& work);
