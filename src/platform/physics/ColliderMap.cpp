#include "physics/ColliderMap.h"
#include "physics/Triggers.h"
#include "runtime/Find.h"
#include "runtime/TransformTracker.h"

namespace Platform
{
ColliderMap::Grid ColliderMap::_grids[GridCount];

void ColliderMap::Add(Collider& collider)
{
    FinishSearches();
    Object& object = *collider.Host();
    for (const auto& other : object.Components())
        if (other->TypeFlags() & Collider::ColliderFlag && collider._entry == NoEntry)
            collider._entry = static_cast<Collider&>(*other)._entry;
    if (collider._entry == NoEntry)
    {
        if (_free.empty())
        {
            _free.push_back(uint32_t(_entries.size()));
            _entries.emplace_back();
            _bounds.emplace_back();
        }
        collider._entry = _free.back();
        _free.pop_back();
        _entries[collider._entry].object = &object;
        TransformTracker::Track(object);
    }
    static uint32_t activations = 0;
    _entries[collider._entry].shapes.push_back({.collider = &collider, .activation = ++activations});
    MarkChanged(collider._entry);
}

void ColliderMap::Remove(Collider& collider)
{
    FinishSearches();
    const uint32_t index = std::exchange(collider._entry, NoEntry);
    Entry& entry = _entries[index];
    std::erase_if(entry.shapes, [&](const PlacedShape& shape) { return shape.collider == &collider; });
    if (!entry.shapes.empty()) return MarkChanged(index);
    RemoveFromCell(index);
    entry.object = nullptr;
    entry.hasMoved = false;
    _free.push_back(index);
}

const PlacedShape* ColliderMap::Find(const Collider& collider)
{
    Refresh();
    if (collider._entry == NoEntry) return nullptr;
    return FindBy(_entries[collider._entry].shapes, &collider, &PlacedShape::collider);
}

void ColliderMap::MarkChanged(uint32_t entry)
{
    if (!std::exchange(_entries[entry].isChanged, true)) _changed.push_back(entry);
}

void ColliderMap::FinishSearches()
{
    for (const JobHandle search : _searches)
        Jobs::Complete(search);
    _searches.clear();
}

// Marks the entries of a moved object and all its children.
void ColliderMap::MarkTreeChanged(Object& object)
{
    if (!TransformTracker::IsTracked(object)) return; // then no child has colliders either
    for (const auto& component : object.Components())
    {
        if (!(component->TypeFlags() & Collider::ColliderFlag)) continue;
        const uint32_t entry = static_cast<Collider&>(*component)._entry;
        if (entry == NoEntry) continue;
        MarkChanged(entry);
        break; // the other colliders have the same entry
    }
    for (const auto& child : object.Children())
        MarkTreeChanged(*child);
}

void ColliderMap::Refresh()
{
    if (TransformTracker::AnyMoved()) TransformTracker::EachMoved(&MarkTreeChanged);
    if (_changed.empty()) return;
    FinishSearches();
    for (const uint32_t index : _changed)
        Update(index);
    _changed.clear();
}

void ColliderMap::Update(uint32_t index)
{
    Entry& entry = _entries[index];
    entry.isChanged = false;
    if (!entry.object) return;
    const ScaledTransform transform(entry.object->World());
    glm::vec3 low(1e30f), high(-1e30f);
    const size_t count = entry.shapes.size();
    entry.spheres.resize(4 * count);
    for (size_t i = 0; i < count; ++i)
    {
        PlacedShape& shape = entry.shapes[i];
        Collider& collider = *shape.collider;
        shape.owner = collider._owner;
        shape.isTrigger = collider._trigger;
        collider.UpdateShape(transform, shape);
        const bool isSphere = shape.box.IsSphere();
        const glm::vec3 halfSize = isSphere ? glm::vec3(shape.box.radius) : shape.box.BoundsHalfSize();
        for (int axis = 0; axis < 3; ++axis)
            entry.spheres[size_t(axis) * count + i] = shape.box.centre[axis];
        entry.spheres[3 * count + i] = isSphere ? shape.box.radius : glm::length(halfSize);
        low = glm::min(low, shape.box.centre - halfSize);
        high = glm::max(high, shape.box.centre + halfSize);
    }
    _bounds[index].low = low;
    _bounds[index].high = high;
    UpdateCell(index);
    if (Triggers::PartnersOf(entry.object->Layer) && !std::exchange(entry.hasMoved, true)) _moved.push_back(index);
}

void ColliderMap::UpdateCell(uint32_t index)
{
    constexpr float MaxCell = 1e7f; // CellKey() has room for it
    const EntryBounds& bounds = _bounds[index];
    const float size = std::max(bounds.high.x - bounds.low.x, bounds.high.z - bounds.low.z);
    int grid = 0;
    while (grid < GridCount - 1 && CellSize(grid) < size)
        ++grid;
    const glm::vec2 twiceCentre(bounds.low.x + bounds.high.x, bounds.low.z + bounds.high.z);
    const glm::ivec2 cell = glm::floor(glm::clamp(twiceCentre / (2 * CellSize(grid)), -MaxCell, MaxCell));
    if (_entries[index].grid == grid && bounds.cell == CellKey(grid, cell.x, cell.y)) return;
    RemoveFromCell(index);
    AddToCell(index, grid, cell);
}

void ColliderMap::AddToCell(uint32_t index, int grid, glm::ivec2 cell)
{
    _entries[index].grid = int8_t(grid);
    EntryBounds& entry = _bounds[index];
    entry.cell = CellKey(grid, cell.x, cell.y);
    uint32_t& firstOfList = _lists[ListOf(entry.cell)];
    entry.previous = NoEntry;
    entry.next = std::exchange(firstOfList, index);
    if (entry.next != NoEntry) _bounds[entry.next].previous = index;
    Grid& target = _grids[grid];
    ++target.entryCount;
    target.firstCell = glm::min(target.firstCell, cell);
    target.lastCell = glm::max(target.lastCell, cell);
}

void ColliderMap::RemoveFromCell(uint32_t index)
{
    const int grid = std::exchange(_entries[index].grid, int8_t(-1));
    if (grid < 0) return;
    const EntryBounds& entry = _bounds[index];
    uint32_t& linkToEntry = entry.previous != NoEntry ? _bounds[entry.previous].next : _lists[ListOf(entry.cell)];
    linkToEntry = entry.next;
    if (entry.next != NoEntry) _bounds[entry.next].previous = entry.previous;
    --_grids[grid].entryCount;
}
}
