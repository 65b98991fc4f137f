// Only for particles in templates. EffectManager plays all other effects: see "Which implementation to use" in
// docs/architecture.md.
#pragma once
#include "effects/Curves.h"
#include <span>

namespace VuriZaz::Effect
{
// A number over a time from 0 to 1, or a range of numbers. In files a curve, or two for the lower and the upper limit:
// "0 1, 1 2 | 0 3".
struct MinMaxCurve
{
    GameMain::Curve lower, upper; // `lower` may be empty

    // `fraction` selects a number within the range: 0 = the lower limit, 1 = the upper one.
    float Evaluate(float time, float fraction = 1) const;
};
bool ReadField(std::string_view text, MinMaxCurve& value);

// A MinMaxCurve that was sampled in advance: fast, and usable on any thread. Of a range, it has only the upper limit.
class SampledMinMaxCurve
{
public:
    SampledMinMaxCurve() = default; // always 0
    SampledMinMaxCurve(const MinMaxCurve& curve, int32_t samples);
    std::span<const float> Samples() const { return _samples; }
    int32_t SampleSize() const { return int32_t(_samples.size()); }
    float Evaluate(float time, float maximum) const; // `maximum` is the time at the end of the curve

private:
    std::vector<float> _samples{0};
};

class EffectExtensions
{
public:
    // `maximum` is the time at the end of the curve.
    static float EvaluateMinMaxCurve(const MinMaxCurve& curve, float time, float maximum, float fraction = 1);
    static float EvaluateSampledCurve(std::span<const float> samples, float time, float maximum);
    static glm::vec3 GetBlendValue(const GameMain::PositionCurve& keys, float time); // linear, even in Bezier curves
};
}
