#pragma once
#include "core/Delegate.h"
#include "core/Singleton.h"

// One event of a bus: the list of handlers, and the operation that raises it.
#define BUS_EVENT(Event, Raise, ...)                                                                                                                           \
    Delegate<__VA_ARGS__> Event;                                                                                                                               \
    void Raise(const auto&... payload) const { Event(payload...); }

namespace VuriZaz
{
// A bus is one object made of groups, each of them in a header of its own. Whoever raises or hears an event includes its group
// only: `ShopEvents::Instance().OnShopStart(vid)`. So a new event compiles those alone who know its group.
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
