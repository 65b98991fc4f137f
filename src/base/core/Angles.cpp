#include "core/Angles.h"
#include "runtime/Numbers.h"

namespace VuriZaz
{
float ClampDegree(float degree) { return std::fmod(degree + 360, 360.f); }

float ToSignedDegree(float degree) { return degree > 180 ? degree - 360 : degree < -180 ? degree + 360 : degree; }

EnumDegreeDirection GetRotatingDirection(float source, float target)
{
    const bool right = source < 180 ? target >= source && 360 - target + source >= 180
                                    : target > source || 360 - source + target < 180;
    return right ? DEGREE_DIRECTION_RIGHT : DEGREE_DIRECTION_LEFT;
}

float GetDegreeDifference(float source, float target)
{
    const float difference = std::abs(target - source);
    // Within the same half of the circle, the direct turn is always the shorter one.
    return (source < 180) == (target >= source) && difference > 180 ? 360 - difference : difference;
}

bool IsCWAcuteAngle(float begin, float end) { return 360 - begin + end > begin - end; }
bool IsCCWAcuteAngle(float begin, float end)
{
    return end - begin <= float(std::abs(int64_t(Truncate<int32_t>(360 - end + begin))));
}

float GetInterpolatedRotation(float begin, float end, float rate)
{
    if (begin < end)
        return IsCCWAcuteAngle(begin, end) ? GetLinearInterpolation(begin, end, rate)
                                           : (end - 360 - begin) * rate + begin + 360;
    return begin - end < 360 - begin + end ? GetLinearInterpolation(begin, end, rate)
                                           : (end + 360 - begin) * rate + begin;
}

float GetDegreeFromPosition(float x, float y)
{
    x = std::floor(x);
    y = std::floor(y);
    const float length = std::sqrt(x * x + y * y);
    const float degree = std::acos(length > 0.00001f ? y / length : 0) * 57.29578f;
    return x < 0 ? 360 - degree : degree;
}
}
