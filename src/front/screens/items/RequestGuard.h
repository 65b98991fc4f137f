#pragma once
#include "runtime/Clock.h"
#include <algorithm>

namespace GameMain
{
// Guards a button that costs something: a second tap does nothing until the player can have seen the server's reply to
// the first one.
class RequestGuard
{
public:
    // Compares with the start of the last frame, the earliest time at which the player can have tapped.
    bool IsFree() const { return Clock::Time() - Clock::Delta() >= _blockedUntil; }
    bool TryBegin() // call it before sending; false = an earlier request is pending
    {
        if (!IsFree()) return false;
        _blockedUntil = Clock::Time() + ReplyTimeout;
        return true;
    }
    // Call it when the reply has arrived. `timeToSee` is how long taps are still ignored, in seconds.
    void End(double timeToSee = 0) { _blockedUntil = std::min(_blockedUntil, Clock::Time() + timeToSee); }

private:
    static constexpr double ReplyTimeout = 3; // seconds; some refusals arrive only as a text
    double _blockedUntil = 0;
};
}
