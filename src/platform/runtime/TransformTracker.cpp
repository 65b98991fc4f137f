#include "runtime/TransformTracker.h"

namespace Platform
{
TransformTracker::State TransformTracker::_states[Detail::LifeMask + 1];

void TransformTracker::Track(Object& object)
{
    for (Object* o = &object; o && !IsTracked(*o); o = o->Parent().Get())
        _states[StateIndex(*o)] = Tracked;
}

void TransformTracker::AddMoved(Object& object)
{
    _states[StateIndex(object)] = Listed;
    _moved.push_back(&object);
}

void TransformTracker::ParentChanged(Object& object, Object* parent)
{
    if (!IsTracked(object)) return;
    if (parent) Track(*parent);
    Moved(object);
}

void TransformTracker::Forget(Object& object)
{
    if (std::exchange(_states[StateIndex(object)], Untracked) == Listed) std::erase(_moved, &object);
}

void TransformTracker::EachMoved(void (*visit)(Object&))
{
    for (Object* object : _moved)
    {
        _states[StateIndex(*object)] = Tracked;
        visit(*object);
    }
    _moved.clear();
}
}
