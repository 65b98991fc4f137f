#pragma once
#include "runtime/Clock.h"
#include <algorithm>

namespace GameMain
{
// For a button that costs something: a second tap asks nothing before the answer to the first one can be seen.
class AskedOnce
{
public:
    // Whoever asks has tapped at the earliest when the last frame began.
    bool IsFree() const { return Clock::Time() - Clock::Delta() >= _until; }
    bool Ask() // false: it has been asked already
    {
        if (!IsFree()) return false;
        _until = Clock::Time() + LongestAnswer;
        return true;
    }
    void Answered(double timeToSee = 0) { _until = std::min(_until, Clock::Time() + timeToSee); }

private:
    static constexpr double LongestAnswer = 3; // seconds; some refusals are only told in words
    double _until = 0;
};
}
