#include "effects/runtime/TimeEventHelpers.h"
#include <algorithm>

namespace GameMain
{
namespace
{
constexpr uint32_t White = 0xFFFFFFFF;

// Exactly the second key's value at its time.
float Interpolate(const ParticleKeyFrame& a, const ParticleKeyFrame& b, float time)
{
    return b.value + (b.time - time) / (b.time - a.time) * (a.value - b.value);
}

uint32_t Interpolate(const ColorOverTime& a, const ColorOverTime& b, float time)
{
    const float fraction = (time - a.time) / (b.time - a.time);
    return TimeEventHelpers::MulColor(a.color, 1 - fraction) + TimeEventHelpers::MulColor(b.color, fraction);
}

// Returns the second of the two keys between which the time is; null if it isn't between two keys.
template<class Key> const Key* FindSegmentEnd(const Keys<Key>& keys, float time)
{
    const auto found = std::ranges::lower_bound(keys, time, {}, &Key::time);
    return found == keys.begin() || found == keys.end() ? nullptr : &*found;
}

template<class Key> auto EvaluateKeys(const Keys<Key>& keys, float time, auto Key::* value)
{
    if (const Key* end = FindSegmentEnd(keys, time)) return Interpolate(end[-1], *end, time);
    return time > keys.front().time ? keys.back().*value : keys.front().*value;
}

bool AreDescending(const float* times, size_t count)
{
    bool areDescending = true;
    for (size_t i = 1; i < count; ++i)
        areDescending &= times[i - 1] >= times[i]; // no early return, so that the compiler can vectorize the loop
    return areDescending;
}

// For descending times, such as the ages of particles with the oldest first: each time is evaluated only in its own
// segment.
template<class Key, class Value>
void EvaluateDescending(const Keys<Key>& keys, const float* __restrict times, Value* __restrict values, size_t count,
                        Value Key::* value)
{
    size_t i = 0;
    const auto skipTimesAfter = [&](float begin) {
        while (i < count && times[i] > begin)
            ++i;
        return i;
    };
    std::fill_n(values, skipTimesAfter(keys.back().time), keys.back().*value);
    for (size_t k = keys.size() - 1; k > 0 && i < count; --k)
    {
        const Key a = keys[k - 1], b = keys[k];
        if (a.time == b.time) continue;
        const size_t first = i, end = skipTimesAfter(a.time);
        for (size_t n = first; n < end; ++n)
            values[n] = Interpolate(a, b, times[n]);
    }
    std::fill(values + i, values + count, keys.front().*value);
}

template<class Key, class Value>
void EvaluateMany(const Keys<Key>& keys, const float* __restrict times, Value* __restrict values, size_t count,
                  Value Key::* value)
{
    if (AreDescending(times, count)) return EvaluateDescending(keys, times, values, count, value);
    constexpr size_t MaxKeysWithoutSearch = 8;
    if (keys.size() > MaxKeysWithoutSearch)
    {
        for (size_t i = 0; i < count; ++i)
            values[i] = EvaluateKeys(keys, times[i], value);
        return;
    }
    // Evaluates all segments for all times, and keeps the value of the right one. These loops can be vectorized.
    std::fill_n(values, count, keys.front().*value);
    for (size_t k = 1; k < keys.size(); ++k)
    {
        const Key a = keys[k - 1], b = keys[k];
        if (a.time == b.time) continue;
        for (size_t i = 0; i < count; ++i)
        {
            const Value inSegment = Interpolate(a, b, times[i]);
            values[i] = times[i] > a.time ? inSegment : values[i];
        }
    }
    const Key last = keys.back();
    for (size_t i = 0; i < count; ++i)
        values[i] = times[i] > last.time ? last.*value : values[i];
}
}

float TimeEventHelpers::Evaluate(const Curve& keys, float time)
{
    return keys.empty() ? 0 : EvaluateKeys(keys, time, &ParticleKeyFrame::value);
}
uint32_t TimeEventHelpers::EvaluateColor(const ColorCurve& keys, float time)
{
    return keys.empty() ? White : EvaluateKeys(keys, time, &ColorOverTime::color);
}

void TimeEventHelpers::Evaluate(const Curve& keys, const float* times, float* values, size_t count)
{
    if (keys.size() < 2)
        std::fill_n(values, count, keys.empty() ? 0 : keys[0].value);
    else
        EvaluateMany(keys, times, values, count, &ParticleKeyFrame::value);
}

void TimeEventHelpers::EvaluateColor(const ColorCurve& keys, const float* times, uint32_t* colors, size_t count)
{
    if (keys.size() < 2)
        std::fill_n(colors, count, keys.empty() ? White : keys[0].color);
    else
        EvaluateMany(keys, times, colors, count, &ColorOverTime::color);
}

glm::vec3 TimeEventHelpers::EvaluatePosition(const PositionCurve& keys, float time)
{
    if (keys.empty()) return glm::vec3(0);
    const PositionOverTime* segmentEnd = FindSegmentEnd(keys, time);
    if (!segmentEnd) return time > keys.front().time ? keys.back().position : keys.front().position;
    const PositionOverTime &a = segmentEnd[-1], &b = *segmentEnd;
    if (a.movingType == MOVING_TYPE_DIRECT)
        return b.position + (a.position - b.position) * ((b.time - time) / (b.time - a.time));
    const float u = (time - a.time) / (b.time - a.time);
    const glm::vec3 control = a.position + a.controlPoint;
    return b.position * (u * u) + a.position * ((1 - u) * (1 - u)) + control * (2 * u * (1 - u));
}

uint32_t TimeEventHelpers::MulColor(uint32_t color, float factor)
{
    constexpr uint32_t EvenBytes = 0x00FF00FF, OddBytes = 0xFF00FF00; // two channels are multiplied at a time
    const auto k = uint32_t(int32_t(factor * 256));
    return (k * (color >> 8 & EvenBytes) & OddBytes) | ((color & EvenBytes) * k >> 8 & EvenBytes);
}
}
