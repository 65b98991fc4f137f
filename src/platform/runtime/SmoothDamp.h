#pragma once
#include <cmath>

namespace Platform
{
// Returns the next value on the way to a goal that may move. It starts and arrives gently, as on a damped spring,
// doesn't swing, and arrives after about `seconds`. `speed` is kept between the steps. Works for numbers and vectors.
template<class T> T SmoothDamp(T now, T goal, T& speed, float seconds, float dt)
{
    if (!(seconds > 0))
    {
        speed = T(0);
        return goal;
    }
    const float pull = 2 / seconds, left = std::exp(-pull * dt);
    const T away = now - goal, push = (speed + away * pull) * dt;
    speed = (speed - push * pull) * left;
    return goal + (away + push) * left;
}
}
