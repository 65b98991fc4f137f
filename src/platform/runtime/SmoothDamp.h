#pragma once
#include <cmath>

namespace Platform
{
// A step towards a goal that may move, as on a damped spring: it starts and arrives gently, never swings, and is there after about
// so many seconds. `speed` is kept between the steps. Numbers and vectors alike.
template<class T> T SmoothDamp(T now, T goal, T& speed, float seconds, float dt)
{
    if (!(seconds > 0)) return speed = T(0), goal;
    const float pull = 2 / seconds, left = std::exp(-pull * dt);
    const T away = now - goal, push = (speed + away * pull) * dt;
    speed = (speed - push * pull) * left;
    return goal + (away + push) * left;
}
}
