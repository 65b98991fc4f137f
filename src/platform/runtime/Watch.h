#pragma once
#include "runtime/Object.h"

namespace Platform
{
// For who keeps where things are, such as physics: the watched objects that have changed their place. What stands below
// those has moved, too. Others pay one look into a table when they move.
class Watch
{
public:
    static void Begin(Object& object); // and what stands above it, now or later; until they go
    static bool Watches(const Object& object) { return _states[Place(object)] != Unwatched; }

    static void Moved(Object& object) // by its transform
    {
        if (_states[Place(object)] == Watched) List(object);
    }
    static void Stands(Object& object, Object* above); // somewhere else in the tree
    static void Forget(Object& object);                // its memory goes

    static bool AnyMoved() { return !_moved.empty(); }
    static void EachMoved(void (*visit)(Object& moved)); // since the last call

private:
    enum State : uint8_t { Unwatched, Watched, Listed };
    static size_t Place(const Object& object) { return uint32_t(object.Id()) & Detail::LifeMask; }
    static void List(Object& object);
    static State _states[Detail::LifeMask + 1]; // of each living thing; untouched pages cost nothing
    static inline std::vector<Object*> _moved;
};
}
