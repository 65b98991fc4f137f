// Only for particles in templates. EffectManager plays all other effects: see "Which implementation to use" in
// docs/architecture.md.
#pragma once
#include "effects/Curves.h"
#include <span>

namespace VuriZaz::Effect
{
// A number over a time from 0 to 1. In files a curve, or the lower and the upper limit: "0 1, 1 2 | 0 3".
struct MinMaxCurve
{
    GameMain::Curve lower, upper; // without `lower`, only `upper` counts

    float Evaluate(float time, float between = 1) const; // between: 0 the lower limit, 1 the upper one
};
bool ReadField(std::string_view text, MinMaxCurve& value);

// A MinMaxCurve that was sampled in advance: fast, and usable on any thread.
class SampledMinMaxCurve
{
public:
    SampledMinMaxCurve() = default; // always 0
    SampledMinMaxCurve(const MinMaxCurve& curve, int32_t samples);
    std::span<const float> Samples() const { return _samples; }
    int32_t SampleSize() const { return int32_t(_samples.size()); }
    float Evaluate(float time, float maximum) const;

private:
    std::vector<float> _samples{0};
};

class EffectExtensions
{
public:
    static float EvaluateMinMaxCurve(const MinMaxCurve& curve, float time, float maximum, float between = 1);
    static float EvaluateSampledCurve(std::span<const float> samples, float time, float maximum);
    static glm::vec3 GetBlendValue(const GameMain::PositionCurve& keys, float time); // always linear between two keys
};
}
