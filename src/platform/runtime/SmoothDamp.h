#pragma once
#include <cmath>

namespace Platform
{
// Returns the next value on the path to a goal that may move. The value follows like on a critically damped spring: it
// starts and arrives gently, doesn't overshoot, and arrives after about `seconds`. The caller keeps `speed` between the
// calls. Works for numbers and vectors.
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
