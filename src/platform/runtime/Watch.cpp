#include "runtime/Watch.h"

namespace Platform
{
Watch::State Watch::_states[Detail::LifeMask + 1];

void Watch::Begin(Object& object)
{
    for (Object* o = &object; o && !Watches(*o); o = o->Parent().Get())
        _states[Place(*o)] = Watched;
}

void Watch::List(Object& object)
{
    _states[Place(object)] = Listed;
    _moved.push_back(&object);
}

void Watch::Stands(Object& object, Object* above)
{
    if (!Watches(object)) return;
    if (above) Begin(*above);
    Moved(object);
}

void Watch::Forget(Object& object)
{
    if (std::exchange(_states[Place(object)], Unwatched) == Listed) std::erase(_moved, &object);
}

void Watch::EachMoved(void (*visit)(Object&))
{
    for (Object* object : _moved)
    {
        _states[Place(*object)] = Watched;
        visit(*object);
    }
    _moved.clear();
}
}
