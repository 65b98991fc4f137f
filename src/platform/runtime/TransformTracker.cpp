#include "runtime/TransformTracker.h"

namespace Platform
{
TransformTracker::State TransformTracker::_states[Detail::LifeMask + 1];

void TransformTracker::Track(Object& object)
{
    for (Object* o = &object; o && !IsTracked(*o); o = o->Parent().Get())
        _states[Place(*o)] = Tracked;
}

void TransformTracker::List(Object& object)
{
    _states[Place(object)] = Listed;
    _moved.push_back(&object);
}

void TransformTracker::ParentChanged(Object& object, Object* above)
{
    if (!IsTracked(object)) return;
    if (above) Track(*above);
    Moved(object);
}

void TransformTracker::Forget(Object& object)
{
    if (std::exchange(_states[Place(object)], Untracked) == Listed) std::erase(_moved, &object);
}

void TransformTracker::EachMoved(void (*visit)(Object&))
{
    for (Object* object : _moved)
    {
        _states[Place(*object)] = Tracked;
        visit(*object);
    }
    _moved.clear();
}
}
