#pragma once
#include "physics/Collider.h"
#include "runtime/Jobs.h"
#include "runtime/Layers.h"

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
    RoundedBox box{};                       // of a surface: its bounding box
    const PlacedSurface* surface = nullptr; // null for all other shapes
    Collider* collider = nullptr;
    uint32_t owner = 0;
    uint32_t activation = 0; // running number, new each time that the collider is activated
    bool isTrigger = false;
};

bool Touches(const RoundedBox& box, const PlacedShape& shape);

// All active colliders by position. The colliders of one object move together and are one entry.
//
// There are several grids over x and z, each with cells of twice the size of the one before. An entry is in the finest
// grid whose cells are at least as large as the entry, in the cell of its centre. The entries of a cell are linked to a
// list; its head is found by a hash of the cell, so cells may share a list. Resting entries cost nothing; changed ones
// are updated before the next search.
class ColliderMap
{
public:
    static constexpr uint32_t NoEntry = Collider::NoEntry;
    struct EntryBounds // the part of an entry that most searches need
    {
        uint64_t cell = 0; // see CellKey()
        glm::vec3 low{0}, high{0};
        uint32_t next = NoEntry, previous = NoEntry; // in the list of its cell
    };
    struct Entry
    {
        Object* object = nullptr; // null = free
        std::vector<PlacedShape> shapes;
        // Bounding spheres of the shapes: all x, then all y, z and radii, so that several are compared at once.
        std::vector<float> spheres;
        int8_t grid = -1; // -1 = in none
        // Changed: the bounds are outdated. Moved: since the last Triggers::Step, which sets isCompared while it works.
        bool isChanged = false, hasMoved = false, isCompared = false;
    };

    static void Add(Collider& collider);
    static void Remove(Collider& collider);
    static void MarkChanged(uint32_t entry);
    static void Refresh(); // updates the changed entries

    // Calls `visit(index)` for the entries on these layers that the bounds may touch. Nothing may change meanwhile.
    template<class F> static void ForEachTouched(const SweptBounds& bounds, LayerMask layers, F visit)
    {
        const glm::vec3 end = bounds.start + bounds.displacement;
        const glm::vec3 low = glm::min(bounds.start, end) - bounds.halfSize;
        const glm::vec3 high = glm::max(bounds.start, end) + bounds.halfSize;
        const bool isResting = bounds.displacement == glm::vec3(0);
        const auto touches = [&](const EntryBounds& e) {
            return e.low.x <= high.x && e.high.x >= low.x && e.low.z <= high.z && e.high.z >= low.z &&
                   e.low.y <= high.y && e.high.y >= low.y && (isResting || bounds.Touches(e.low, e.high));
        };
        for (int level = 0; level < GridCount; ++level)
        {
            const Grid& grid = _grids[level];
            if (!grid.entryCount) continue;
            const float cellSize = CellSize(level);
            SweptBounds wider = bounds; // entries reach up to half a cell out of theirs
            wider.halfSize += glm::vec3(cellSize / 2 + 0.001f);
            wider.ForEachCell(cellSize, grid.firstCell, grid.lastCell, [&](int x, int z) {
                const uint64_t cell = CellKey(level, x, z);
                for (uint32_t i = _lists[ListOf(cell)]; i != NoEntry; i = _bounds[i].next)
                    if (const EntryBounds& entry = _bounds[i];
                        entry.cell == cell && touches(entry) && layers.Has(_entries[i].object->Layer))
                        visit(i);
            });
        }
    }
    // Calls `visit(index)` for all entries in the cell of this one, itself included.
    template<class F> static void ForEachInSameCell(uint32_t entry, F visit)
    {
        const uint64_t cell = _bounds[entry].cell;
        for (uint32_t i = _lists[ListOf(cell)]; i != NoEntry; i = _bounds[i].next)
            if (_bounds[i].cell == cell) visit(i);
    }
    static const PlacedShape* Find(const Collider& collider); // null for an inactive one
    static bool HasMoved(const Collider& collider) { return _entries[collider._entry].hasMoved; }
    static Entry& GetEntry(uint32_t entry) { return _entries[entry]; }
    static const EntryBounds& GetBounds(uint32_t entry) { return _bounds[entry]; }
    // Entries on layers that pair, since the last Triggers::Step, which clears the list.
    static std::vector<uint32_t>& MovedEntries() { return _moved; }
    // For a search on another thread: changes of colliders will wait for its end.
    static void AddRunningSearch(JobHandle search) { _searches.push_back(search); }

private:
    struct Grid
    {
        uint32_t entryCount = 0;
        glm::ivec2 firstCell{INT32_MAX}, lastCell{INT32_MIN}; // range of the cells that were ever used
    };
    static constexpr int GridCount = 14;
    static constexpr size_t ListCount = 1 << 16;
    static float CellSize(int grid) { return float(2 << grid); } // units
    // Packs the grid and both coordinates, with 27 bits each, into one number.
    static uint64_t CellKey(int grid, int x, int z)
    {
        return uint64_t(grid) << 54 | uint64_t(uint32_t(z) & 0x7FFFFFF) << 27 | (uint32_t(x) & 0x7FFFFFF);
    }
    // Fibonacci hashing of the row, to which x is added: neighbours in a row have lists side by side in memory.
    static size_t ListOf(uint64_t cell) { return (((cell >> 27) * 0x9E3779B97F4A7C15u >> 32) + cell) % ListCount; }

    static void FinishSearches();
    static void MarkTreeChanged(Object& object);
    static void Update(uint32_t index);
    static void UpdateCell(uint32_t index);
    static void RemoveFromCell(uint32_t index);
    static void AddToCell(uint32_t index, int grid, glm::ivec2 cell);

    static inline std::vector<Entry> _entries;
    static inline std::vector<EntryBounds> _bounds;              // of the entries, by the same index
    static inline std::vector<uint32_t> _free, _changed, _moved; // indices of entries
    static inline std::vector<uint32_t> _lists = std::vector<uint32_t>(ListCount, NoEntry); // first entry of each
    static Grid _grids[GridCount];
    static inline std::vector<JobHandle> _searches;
};
}
