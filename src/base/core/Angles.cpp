#include "core/Angles.h"
#include "runtime/Numbers.h"

namespace VuriZaz
{
float ClampDegree(float degree) { return std::fmod(degree + 360, 360.f); }

float ToSignedDegree(float degree)
{
    if (degree > 180) return degree - 360;
    return degree < -180 ? degree + 360 : degree;
}

EnumDegreeDirection GetRotatingDirection(float source, float target)
{
    bool isRight = false;
    if (source < 180)
    {
        const float turnAcrossZero = 360 - target + source;
        isRight = target >= source && turnAcrossZero >= 180;
    }
    else
    {
        const float turnAcrossZero = 360 - source + target;
        isRight = target > source || turnAcrossZero < 180;
    }
    return isRight ? DEGREE_DIRECTION_RIGHT : DEGREE_DIRECTION_LEFT;
}

float GetDegreeDifference(float source, float target)
{
    const float difference = std::abs(target - source);
    // Between two angles in the same half of the circle, the turn across 0 is never the shorter one.
    const bool canLeaveHalf = source < 180 ? target > source : target < source;
    return canLeaveHalf && difference > 180 ? 360 - difference : difference;
}

bool IsCWAcuteAngle(float begin, float end) { return 360 - begin + end > begin - end; }
// Counts the turn across 0 in whole degrees, as older clients do. That only matters for turns of nearly 180 degrees.
bool IsCCWAcuteAngle(float begin, float end)
{
    return end - begin <= float(std::abs(int64_t(Truncate<int32_t>(360 - end + begin))));
}

float GetInterpolatedRotation(float begin, float end, float rate)
{
    const bool isGrowing = begin < end;
    const bool isDirectTurnShorter = isGrowing ? IsCCWAcuteAngle(begin, end) : IsCWAcuteAngle(begin, end);
    if (isDirectTurnShorter) return GetLinearInterpolation(begin, end, rate);
    // Across 0: from `begin + 360` down to `end`, or from `begin` up to `end + 360`.
    return isGrowing ? (end - 360 - begin) * rate + begin + 360 : (end + 360 - begin) * rate + begin;
}

float GetDegreeFromPosition(float x, float y)
{
    constexpr float DegreesPerRadian = 57.29578f, MinLength = 0.00001f;
    x = std::floor(x);
    y = std::floor(y);
    const float length = std::sqrt(x * x + y * y);
    const float degree = std::acos(length > MinLength ? y / length : 0) * DegreesPerRadian;
    return x < 0 ? 360 - degree : degree;
}
}
