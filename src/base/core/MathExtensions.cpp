#include "core/MathExtensions.h"

namespace VuriZaz
{
void EaseOutInterpolation::Setup(float start, float end, float time)
{
    if (IsZero(time)) time = 0.01f;
    _value = _lastValue = start;
    _remainingTime = time;
    // Begins at twice the average speed and slows down evenly, to 0 at the end.
    _speed = 2 * (end - start) / time;
    _acceleration = -_speed / time;
}

void EaseOutInterpolation::Interpolate(float time)
{
    _speed += _acceleration * time;
    _lastValue = _value;
    _value += _speed * time;
    _remainingTime -= time;
    if (!IsPlaying()) _value = _lastValue = 0; // a finished push moves nothing any more
}
}
