#pragma once
#include <cmath>

namespace Platform
{
// Returns the next value on the path to a goal that may move. The value follows like on a critically damped spring: it
// starts and arrives gently, and doesn't overshoot. After `seconds` it has come 60 % of the way, after three times as
// long 98 %. The caller keeps `speed` between the calls. Works for numbers and vectors.
template<class T> T SmoothDamp(T current, T goal, T& speed, float seconds, float dt)
{
    if (!(seconds > 0))
    {
        speed = T(0);
        return goal;
    }
    const float frequency = 2 / seconds, decay = std::exp(-frequency * dt);
    const T distance = current - goal, change = (speed + distance * frequency) * dt;
    speed = (speed - change * frequency) * decay;
    return goal + (distance + change) * decay;
}
}
