#include "effects/legacy/EffectExtensions.h"
#include "effects/runtime/TimeEventHelpers.h"
#include <algorithm>
#include <cmath>
#include <glm/common.hpp>

namespace VuriZaz::Effect
{
using GameMain::TimeEventHelpers;

bool ReadField(std::string_view text, MinMaxCurve& value)
{
    const size_t bar = text.find('|');
    value.lower.clear();
    if (bar != text.npos && !ReadField(text.substr(0, bar), value.lower)) return false;
    return ReadField(text.substr(bar == text.npos ? 0 : bar + 1), value.upper);
}

float MinMaxCurve::Evaluate(float time, float between) const
{
    const float most = TimeEventHelpers::Evaluate(upper, time);
    return lower.empty() ? most : std::lerp(TimeEventHelpers::Evaluate(lower, time), most, between);
}

SampledMinMaxCurve::SampledMinMaxCurve(const MinMaxCurve& curve, int32_t samples)
    : _samples(size_t(std::max(samples, 1)))
{
    for (size_t i = 0; i < _samples.size(); ++i)
        _samples[i] = curve.Evaluate(float(i) / float(_samples.size()));
}

float SampledMinMaxCurve::Evaluate(float time, float maximum) const
{
    return EffectExtensions::EvaluateSampledCurve(_samples, time, maximum);
}

float EffectExtensions::EvaluateMinMaxCurve(const MinMaxCurve& curve, float time, float maximum, float between)
{
    return curve.Evaluate(maximum > 0 ? std::min(time, maximum) / maximum : 0, between);
}

float EffectExtensions::EvaluateSampledCurve(std::span<const float> samples, float time, float maximum)
{
    const float last = float(samples.size() - 1),
                place = maximum > 0 ? std::clamp(time / maximum * float(samples.size()), 0.0f, last) : 0;
    const float before = std::floor(place);
    return std::lerp(samples[size_t(before)], samples[size_t(std::ceil(place))], place - before);
}

glm::vec3 EffectExtensions::GetBlendValue(const GameMain::PositionCurve& keys, float time)
{
    if (keys.empty()) return glm::vec3(0);
    const auto after = std::ranges::lower_bound(keys, time, {}, &GameMain::PositionOverTime::time);
    if (after == keys.end()) return keys.back().position;
    if (after == keys.begin() || after->time == time) return after->position;
    const auto before = after - 1;
    return glm::mix(before->position, after->position, (time - before->time) / (after->time - before->time));
}
}
