#pragma once
#include "runtime/Object.h"

namespace Platform
{
// Collects the tracked objects that have moved, for systems that keep positions of their own, such as physics. Their
// children have moved, too, but aren't listed. When an object that isn't tracked moves, this costs one table lookup.
class TransformTracker
{
public:
    static void Track(Object& object); // also all its parents, present and future; ends when they are destroyed
    static bool IsTracked(const Object& object) { return _states[StateIndex(object)] != Untracked; }

    static void Moved(Object& object) // called by Transform
    {
        if (_states[StateIndex(object)] == Tracked) AddMoved(object);
    }
    static void ParentChanged(Object& object, Object* parent); // called when it gets another parent
    static void Forget(Object& object);                        // called by its destructor

    static bool AnyMoved() { return !_moved.empty(); }   // since the last EachMoved()
    static void EachMoved(void (*visit)(Object& moved)); // visits those that have moved since the last call

private:
    enum State : uint8_t { Untracked, Tracked, Listed }; // Listed = tracked, and already in _moved
    static size_t StateIndex(const Object& object) { return uint32_t(object.Id()) & Detail::LifeMask; }
    static void AddMoved(Object& object);
    static State _states[Detail::LifeMask + 1]; // by object ID; memory pages that are never touched cost nothing
    static inline std::vector<Object*> _moved;
};
}
