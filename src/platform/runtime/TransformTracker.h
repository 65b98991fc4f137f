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
    static bool IsTracked(const Object& object) { return _states[Place(object)] != Untracked; }

    static void Moved(Object& object) // called by Transform
    {
        if (_states[Place(object)] == Tracked) List(object);
    }
    static void ParentChanged(Object& object, Object* above); // called when it gets another parent
    static void Forget(Object& object);                       // called by its destructor

    static bool AnyMoved() { return !_moved.empty(); }
    static void EachMoved(void (*visit)(Object& moved)); // visits those that have moved since the last call

private:
    enum State : uint8_t { Untracked, Tracked, Listed };
    static size_t Place(const Object& object) { return uint32_t(object.Id()) & Detail::LifeMask; }
    static void List(Object& object);
    static State _states[Detail::LifeMask + 1]; // by object ID; memory pages that are never touched cost nothing
    static inline std::vector<Object*> _moved;
};
}
