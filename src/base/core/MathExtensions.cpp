#include "core/MathExtensions.h"

namespace VuriZaz
{
void EaseOutInterpolation::Setup(float start, float end, float time)
{
    if (IsZero(time)) time = 0.01f;
    _value = _lastValue = start;
    _remainingTime = time;
    const float twice = 2 * (end - start);
    _speed = twice / time;
    _acceleration = twice / (time * time) - 2 * (twice / time) / time;
}

void EaseOutInterpolation::Interpolate(float time)
{
    _speed += _acceleration * time;
    _lastValue = _value;
    _value += _speed * time;
    _remainingTime -= time;
    if (!IsPlaying()) _value = _lastValue = 0;
}
}
