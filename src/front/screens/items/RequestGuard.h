#pragma once
#include "runtime/Clock.h"
#include <algorithm>

namespace GameMain
{
// Guards a button that costs something: a second tap does nothing until the answer to the first one can be seen.
class RequestGuard
{
public:
    // Compares with the start of the last frame, the earliest time at which the player can have tapped.
    bool IsFree() const { return Clock::Time() - Clock::Delta() >= _until; }
    bool TryBegin() // false: an earlier request is pending
    {
        if (!IsFree()) return false;
        _until = Clock::Time() + LongestAnswer;
        return true;
    }
    void Answered(double timeToSee = 0) { _until = std::min(_until, Clock::Time() + timeToSee); }

private:
    static constexpr double LongestAnswer = 3; // seconds; some refusals arrive only as a text
    double _until = 0;
};
}
