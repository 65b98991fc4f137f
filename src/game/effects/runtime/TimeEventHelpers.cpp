#include "effects/runtime/TimeEventHelpers.h"
#include <algorithm>
#include <cmath>

namespace GameMain
{
namespace
{
// Interpolates between two keys, the second included.
float Between(const ParticleKeyFrame& a, const ParticleKeyFrame& b, float time)
{
    return b.value + (b.time - time) / (b.time - a.time) * (a.value - b.value);
}

uint32_t Between(const ColorOverTime& a, const ColorOverTime& b, float time)
{
    const float share = (time - a.time) / (b.time - a.time);
    return TimeEventHelpers::MulColor(a.color, 1 - share) + TimeEventHelpers::MulColor(b.color, share);
}

// Returns the first key that isn't before `time`. Null if there is none, or no key before it.
template<class Key> const Key* SegmentEnd(const Keys<Key>& keys, float time)
{
    const auto found = std::ranges::lower_bound(keys, time, {}, &Key::time);
    return found == keys.begin() || found == keys.end() ? nullptr : &*found;
}

template<class Key> auto At(const Keys<Key>& keys, float time, auto Key::* value)
{
    if (const Key* end = SegmentEnd(keys, time)) return Between(end[-1], *end, time);
    return time > keys.front().time ? keys.back().*value : keys.front().*value;
}

bool Fall(const float* times, size_t count)
{
    bool falls = true;
    for (size_t i = 1; i < count; ++i)
        falls &= times[i - 1] >= times[i];
    return falls;
}

// For descending times, such as the ages of particles with the oldest first: each time is evaluated only in its own
// segment.
template<class Key, class Value>
void AtFalling(const Keys<Key>& keys, const float* __restrict times, Value* __restrict values, size_t count,
               Value Key::* value)
{
    size_t i = 0;
    const auto upTo = [&](float begin) {
        while (i < count && times[i] > begin)
            ++i;
        return i;
    };
    std::fill_n(values, upTo(keys.back().time), keys.back().*value);
    for (size_t k = keys.size() - 1; k > 0 && i < count; --k)
    {
        const Key a = keys[k - 1], b = keys[k];
        if (a.time == b.time) continue;
        const size_t first = i, end = upTo(a.time);
        for (size_t n = first; n < end; ++n)
            values[n] = Between(a, b, times[n]);
    }
    std::fill(values + i, values + count, keys.front().*value);
}

template<class Key, class Value>
void AtMany(const Keys<Key>& keys, const float* __restrict times, Value* __restrict values, size_t count,
            Value Key::* value)
{
    if (Fall(times, count)) return AtFalling(keys, times, values, count, value);
    constexpr size_t FewKeys = 8; // with more keys, a search for each time is faster
    if (keys.size() > FewKeys)
    {
        for (size_t i = 0; i < count; ++i)
            values[i] = At(keys, times[i], value);
        return;
    }
    std::fill_n(values, count, keys.front().*value);
    for (size_t k = 1; k < keys.size(); ++k)
    {
        const Key a = keys[k - 1], b = keys[k];
        if (a.time == b.time) continue;
        for (size_t i = 0; i < count; ++i)
        {
            const Value here = Between(a, b, times[i]);
            values[i] = times[i] > a.time ? here : values[i];
        }
    }
    const Key last = keys.back();
    for (size_t i = 0; i < count; ++i)
        values[i] = times[i] > last.time ? last.*value : values[i];
}
}

float TimeEventHelpers::Evaluate(const Curve& keys, float time)
{
    return keys.empty() ? 0 : At(keys, time, &ParticleKeyFrame::value);
}
uint32_t TimeEventHelpers::EvaluateColor(const ColorCurve& keys, float time)
{
    return keys.empty() ? ~0u : At(keys, time, &ColorOverTime::color);
}

void TimeEventHelpers::Evaluate(const Curve& keys, const float* times, float* values, size_t count)
{
    if (keys.size() < 2)
        std::fill_n(values, count, keys.empty() ? 0 : keys[0].value);
    else
        AtMany(keys, times, values, count, &ParticleKeyFrame::value);
}

void TimeEventHelpers::EvaluateColor(const ColorCurve& keys, const float* times, uint32_t* colors, size_t count)
{
    if (keys.size() < 2)
        std::fill_n(colors, count, keys.empty() ? ~0u : keys[0].color);
    else
        AtMany(keys, times, colors, count, &ColorOverTime::color);
}

glm::vec3 TimeEventHelpers::EvaluatePosition(const PositionCurve& keys, float time)
{
    if (keys.empty()) return glm::vec3(0);
    const PositionOverTime* b = SegmentEnd(keys, time);
    if (!b) return time > keys.front().time ? keys.back().position : keys.front().position;
    const PositionOverTime& a = b[-1];
    if (a.movingType == MOVING_TYPE_DIRECT)
        return b->position + (a.position - b->position) * std::abs((b->time - time) / (b->time - a.time));
    const float u = (time - a.time) / (b->time - a.time);
    return b->position * (u * u) + a.position * ((1 - u) * (1 - u)) + (a.position + a.controlPoint) * (2 * u * (1 - u));
}

uint32_t TimeEventHelpers::MulColor(uint32_t color, float factor) // two channels at a time
{
    const auto k = uint32_t(int32_t(factor * 256));
    return (k * (color >> 8 & 0x00FF00FF) & 0xFF00FF00) | ((color & 0x00FF00FF) * k >> 8 & 0x00FF00FF);
}
}
