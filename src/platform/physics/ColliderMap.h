#pragma once
#include "physics/Collider.h"
#include "runtime/Jobs.h"
#include <bit>

namespace Platform
{
// The world matrix of an object, with its scale and axes.
struct ScaledTransform
{
    explicit ScaledTransform(const glm::mat4& world);
    const glm::mat4& world;
    glm::vec3 scale;
    glm::mat3 axes; // of length 1
};

// A collider as searches see it.
struct PlacedShape
{
    RoundedBox box{};                       // of a surface: the box around it
    const PlacedSurface* surface = nullptr; // null for all other shapes
    Collider* collider = nullptr;
    uint32_t owner = 0;
    uint32_t showing = 0; // a new number each time that a collider is shown
    bool isTrigger = false;
};

bool Touches(const RoundedBox& box, const PlacedShape& shape);

struct ColliderGrid
{
    uint32_t count = 0;                           // of entries
    glm::ivec2 first{INT32_MAX}, last{INT32_MIN}; // cells ever used
};

// All colliders by place. The colliders of one object move together and are one entry. Each entry is in one cell over x
// and z, that of its middle, in a grid whose cells are at least as large as the entry. Resting entries cost nothing;
// changed ones are updated before the next search.
class ColliderMap
{
public:
    static constexpr uint32_t None = ~0u;
    struct Room // of an entry: the data that most searches need
    {
        uint64_t cell = 0;
        glm::vec3 low{0}, high{0};
        uint32_t next = None, before = None; // in the list of its cell
    };
    struct Entry
    {
        Object* object = nullptr; // null = free
        std::vector<PlacedShape> shapes;
        // Bounding spheres: all x, then all y, z and radii, so that many are compared at once.
        std::vector<float> around;
        int8_t grid = -1; // -1 = in none
        bool isChanged = false, hasMoved = false, isCompared = false;
    };

    static void Add(Collider& collider);
    static void Remove(Collider& collider);
    static void Change(uint32_t place);
    static void Refresh();

    // Visits the entries on these layers that the bounds may touch. Nothing may change meanwhile.
    template<class F> static void Each(const SweptBounds& bounds, uint32_t layers, F visit)
    {
        const glm::vec3 end = bounds.from + bounds.way, low = glm::min(bounds.from, end) - bounds.half,
                        high = glm::max(bounds.from, end) + bounds.half;
        const bool rests = bounds.way == glm::vec3(0);
        const auto meets = [&](const Room& e) {
            return e.low.x <= high.x && e.high.x >= low.x && e.low.z <= high.z && e.high.z >= low.z &&
                   e.low.y <= high.y && e.high.y >= low.y && (rests || bounds.Meets(e.low, e.high));
        };
        for (int grid = 0; grid < Grids; ++grid)
        {
            const ColliderGrid& one = _grids[grid];
            if (!one.count) continue;
            const float size = CellSize(grid);
            SweptBounds wider = bounds;
            wider.half += glm::vec3(size / 2 + 0.001f);
            wider.EachCell(size, one.first, one.last, [&](int x, int z) {
                const uint64_t cell = CellOf(grid, x, z);
                for (uint32_t i = _lists[ListOf(cell)]; i != None; i = _rooms[i].next)
                    if (const Room& room = _rooms[i];
                        room.cell == cell && meets(room) && layers >> _entries[i].object->Layer & 1)
                        visit(i);
            });
        }
    }
    template<class F> static void EachBeside(uint32_t place, F visit) // in the same cell, itself included
    {
        const uint64_t cell = _rooms[place].cell;
        for (uint32_t i = _lists[ListOf(cell)]; i != None; i = _rooms[i].next)
            if (_rooms[i].cell == cell) visit(i);
    }
    static const PlacedShape* Find(const Collider& collider); // null for a hidden one
    static bool HasMoved(const Collider& collider) { return _entries[collider._place].hasMoved; }
    static Entry& At(uint32_t place) { return _entries[place]; }
    static const Room& RoomOf(uint32_t place) { return _rooms[place]; }
    // Entries on layers that pair, since the last Triggers::Step.
    static std::vector<uint32_t>& Moved() { return _moved; }
    static void Await(JobHandle search) { _searches.push_back(search); } // changes will wait for this search

private:
    static constexpr int Grids = 14;
    static constexpr size_t Lists = 1 << 16;
    static float CellSize(int grid) { return float(2 << grid); }
    static uint64_t CellOf(int grid, int x, int z)
    {
        return uint64_t(grid) << 54 | uint64_t(uint32_t(z) & 0x7FFFFFF) << 27 | (uint32_t(x) & 0x7FFFFFF);
    }
    // Cells in a row have lists side by side.
    static size_t ListOf(uint64_t cell) { return (((cell >> 27) * 0x9E3779B97F4A7C15u >> 32) + cell) % Lists; }

    static void FinishSearches();
    static void ChangeBelow(Object& object);
    static void Place(uint32_t place);
    static void Leave(uint32_t place);
    static void Enter(uint32_t place, int grid, glm::ivec2 cell);

    static inline std::vector<Entry> _entries;
    static inline std::vector<Room> _rooms; // of the entries, by the same index
    static inline std::vector<uint32_t> _free, _changed, _moved;
    static inline std::vector<uint32_t> _lists = std::vector<uint32_t>(Lists, None);
    static inline ColliderGrid _grids[Grids];
    static inline std::vector<JobHandle> _searches;
};
}
