#pragma once
#include "core/Delegate.h"
#include "core/Singleton.h"

// Declares an event of a bus and the function that raises it. Listeners subscribe to the event, the first argument.
// `EVENT_RAISED_BY(EventShopStart, OnShopStart, uint32_t /*vid*/)` is raised with `OnShopStart(vid)`.
#define EVENT_RAISED_BY(Event, Raise, ...)                                                                             \
    Delegate<__VA_ARGS__> Event;                                                                                       \
    void Raise(const auto&... payload) const { Event(payload...); }

namespace VuriZaz
{
// A bus is one object made of groups, each in a header of its own. Code that raises or handles an event includes only
// its group: `ShopEvents::Instance().OnShopStart(vid)`. So a new event recompiles only the users of its group.
template<class Bus, class... Groups> class EventBus : public Singleton<Bus>, public Groups...
{
public:
    using Singleton<Bus>::Instance;
    using Singleton<Bus>::Instantiated;

    static Bus& Create(Bus& bus)
    {
        (Groups::Create(bus), ...);
        return Singleton<Bus>::Create(bus);
    }
};
}
