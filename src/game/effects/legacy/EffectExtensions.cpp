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
    if (bar == text.npos) return ReadField(text, value.upper);
    return ReadField(text.substr(0, bar), value.lower) && ReadField(text.substr(bar + 1), value.upper);
}

float MinMaxCurve::Evaluate(float time, float fraction) const
{
    const float max = TimeEventHelpers::Evaluate(upper, time);
    return lower.empty() ? max : std::lerp(TimeEventHelpers::Evaluate(lower, time), max, fraction);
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

float EffectExtensions::EvaluateMinMaxCurve(const MinMaxCurve& curve, float time, float maximum, float fraction)
{
    return curve.Evaluate(maximum > 0 ? std::min(time, maximum) / maximum : 0, fraction);
}

float EffectExtensions::EvaluateSampledCurve(std::span<const float> samples, float time, float maximum)
{
    const float lastIndex = float(samples.size() - 1);
    const float index = maximum > 0 ? std::clamp(time / maximum * float(samples.size()), 0.0f, lastIndex) : 0;
    const float before = std::floor(index), after = std::ceil(index);
    return std::lerp(samples[size_t(before)], samples[size_t(after)], index - before);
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
