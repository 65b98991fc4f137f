#pragma once
#include "core/Delegate.h"

// One event of a bus: the list of handlers, and the operation that raises it.
#define BUS_EVENT(Event, Raise, ...)                                                                                                                           \
    Delegate<__VA_ARGS__> Event;                                                                                                                               \
    void Raise(const auto&... payload) const { Event(payload...); }
