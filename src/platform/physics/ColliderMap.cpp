#include "physics/ColliderMap.h"
#include "physics/Triggers.h"
#include "runtime/Find.h"
#include "runtime/TransformTracker.h"

namespace Platform
{
void ColliderMap::Add(Collider& collider)
{
    FinishSearches();
    Object& object = *collider.Host();
    for (const auto& other : object.Components())
        if (other->Mark() & Collider::ColliderMark && collider._place == None)
            collider._place = static_cast<Collider&>(*other)._place;
    if (collider._place == None)
    {
        if (_free.empty())
        {
            _free.push_back(uint32_t(_entries.size()));
            _entries.emplace_back();
            _rooms.emplace_back();
        }
        collider._place = _free.back();
        _free.pop_back();
        _entries[collider._place].object = &object;
        TransformTracker::Track(object);
    }
    static uint32_t showings = 0;
    _entries[collider._place].shapes.push_back({.collider = &collider, .showing = ++showings});
    Change(collider._place);
}

void ColliderMap::Remove(Collider& collider)
{
    FinishSearches();
    const uint32_t place = std::exchange(collider._place, None);
    Entry& entry = _entries[place];
    std::erase_if(entry.shapes, [&](const PlacedShape& shape) { return shape.collider == &collider; });
    if (!entry.shapes.empty()) return Change(place);
    Leave(place);
    entry.object = nullptr;
    entry.hasMoved = false;
    _free.push_back(place);
}

const PlacedShape* ColliderMap::Find(const Collider& collider)
{
    Refresh();
    return collider._place == None ? nullptr
                                   : FindBy(_entries[collider._place].shapes, &collider, &PlacedShape::collider);
}

void ColliderMap::Change(uint32_t place)
{
    if (!std::exchange(_entries[place].isChanged, true)) _changed.push_back(place);
}

void ColliderMap::FinishSearches()
{
    for (const JobHandle search : _searches)
        Jobs::Complete(search);
    _searches.clear();
}

void ColliderMap::ChangeBelow(Object& object)
{
    if (!TransformTracker::IsTracked(object)) return;
    for (const auto& c : object.Components())
        if (c->Mark() & Collider::ColliderMark)
            if (const uint32_t place = static_cast<Collider&>(*c)._place; place != None)
            {
                Change(place);
                break;
            }
    for (const auto& child : object.Children())
        ChangeBelow(*child);
}

void ColliderMap::Refresh()
{
    if (TransformTracker::AnyMoved()) TransformTracker::EachMoved(&ChangeBelow);
    if (_changed.empty()) return;
    FinishSearches();
    for (const uint32_t place : _changed)
        Place(place);
    _changed.clear();
}

void ColliderMap::Place(uint32_t place)
{
    Entry& entry = _entries[place];
    entry.isChanged = false;
    if (!entry.object) return;
    const ScaledTransform transform(entry.object->World());
    glm::vec3 low(1e30f), high(-1e30f);
    const size_t count = entry.shapes.size();
    entry.around.resize(4 * count);
    for (size_t i = 0; i < count; ++i)
    {
        PlacedShape& shape = entry.shapes[i];
        Collider& collider = *shape.collider;
        shape.owner = collider._owner;
        shape.isTrigger = collider._trigger;
        collider.Stand(transform, shape);
        const bool isBall = shape.box.IsBall();
        const glm::vec3 reach = isBall ? glm::vec3(shape.box.radius) : shape.box.Reach();
        for (int axis = 0; axis < 3; ++axis)
            entry.around[size_t(axis) * count + i] = shape.box.centre[axis];
        entry.around[3 * count + i] = isBall ? shape.box.radius : glm::length(reach);
        low = glm::min(low, shape.box.centre - reach);
        high = glm::max(high, shape.box.centre + reach);
    }
    Room& room = _rooms[place];
    room.low = low;
    room.high = high;

    const float size = std::max(high.x - low.x, high.z - low.z);
    int grid = 0;
    while (grid < Grids - 1 && CellSize(grid) < size)
        ++grid;
    const glm::ivec2 cell =
        glm::floor(glm::clamp(glm::vec2(low.x + high.x, low.z + high.z) / (2 * CellSize(grid)), -1e7f, 1e7f));
    if (entry.grid != grid || room.cell != CellOf(grid, cell.x, cell.y))
    {
        Leave(place);
        Enter(place, grid, cell);
    }
    if (Triggers::PartnersOf(entry.object->Layer) && !std::exchange(entry.hasMoved, true)) _moved.push_back(place);
}

void ColliderMap::Enter(uint32_t place, int grid, glm::ivec2 cell)
{
    _entries[place].grid = int8_t(grid);
    Room& room = _rooms[place];
    room.cell = CellOf(grid, cell.x, cell.y);
    uint32_t& list = _lists[ListOf(room.cell)];
    room.before = None;
    room.next = std::exchange(list, place);
    if (room.next != None) _rooms[room.next].before = place;
    ColliderGrid& one = _grids[grid];
    ++one.count;
    one.first = glm::min(one.first, cell);
    one.last = glm::max(one.last, cell);
}

void ColliderMap::Leave(uint32_t place)
{
    const int grid = std::exchange(_entries[place].grid, int8_t(-1));
    if (grid < 0) return;
    const Room& room = _rooms[place];
    if (room.next != None) _rooms[room.next].before = room.before;
    (room.before != None ? _rooms[room.before].next : _lists[ListOf(room.cell)]) = room.next;
    --_grids[grid].count;
}
}
