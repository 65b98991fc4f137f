#pragma once
#include "core/Namespaces.h"
#include "drawing/Shapes.h"
#include <cmath>
#include <concepts>
#include <cstdint>
#include <glm/geometric.hpp>
#include <glm/vec3.hpp>
#include <limits>
#include <string>
#include <string_view>

// Small arithmetic. Comparisons with NaN are false.
namespace VuriZaz
{
// The smallest number above 0, the tolerance of the comparisons below, except for LowAccuracyApprox(). So they are
// exact, but infinities never equal each other, and ApproxEquals() takes doubles for equal that differ by less than the
// smallest float.
template<std::floating_point T> inline constexpr T SmallestPositive = std::numeric_limits<T>::denorm_min();

template<std::floating_point T> bool ApproxEquals(T a, T b) { return std::abs(a - b) < T(SmallestPositive<float>); }
inline bool LowAccuracyApprox(float a, float b) { return std::abs(a - b) < 0.001f; }
template<std::floating_point T> bool IsZero(T v) { return std::abs(v) < SmallestPositive<T>; }
inline bool IsZero(glm::vec2 v) { return IsZero(v.x) && IsZero(v.y); }
template<std::floating_point T> bool Positive(T v) { return v >= SmallestPositive<T>; }
template<std::floating_point T> bool Negative(T v) { return v <= -SmallestPositive<T>; }
inline bool ZeroOrNegative(float v) { return v < SmallestPositive<float>; }
inline bool ZeroOrPositive(float v) { return v > -SmallestPositive<float>; }
constexpr double Clamp01(double v) // 1 for NaN
{
    if (v < 0) return 0;
    return v <= 1 ? v : 1;
}

// Component by component; a zero divisor gives infinity or NaN.
inline glm::vec3 Multiply(glm::vec3 a, glm::vec3 b) { return a * b; }
inline glm::vec2 Multiply(glm::vec2 a, glm::vec2 b) { return a * b; }
inline glm::vec3 Divide(glm::vec3 dividend, glm::vec3 divisor) { return dividend / divisor; }
inline glm::vec2 Divide(glm::vec2 dividend, glm::vec2 divisor) { return dividend / divisor; }
inline Rect Scale(Rect rect, glm::vec2 factor) { return {rect.min * factor, rect.max * factor}; }
inline glm::vec3 NormalizedOrZero(glm::vec3 v) // zero if `v` is too short to have a direction
{
    constexpr float MinLength = 0.00001f;
    const float length = glm::length(v);
    return length < MinLength ? glm::vec3(0) : v / length;
}

// The key of a combo attack: the motion mode in the upper 16 bits, the combo type in the lower 16.
constexpr uint32_t make_combo_key(uint32_t motionMode, uint32_t comboType) { return motionMode << 16 | comboType; }
constexpr uint32_t combo_key_get_motion_mode(uint32_t key) { return key >> 16; }
constexpr uint32_t combo_key_get_combo_type(uint32_t key) { return key & 0xFFFF; }

constexpr int32_t AddLayerToLayerMask(int32_t mask, int layer) { return mask | int32_t(1u << (layer & 31)); }
constexpr int32_t RemoveLayerFromLayerMask(int32_t mask, int layer) { return mask & ~int32_t(1u << (layer & 31)); }

// Turns FF112233 into 112233FF; throws for less than two characters.
inline std::string ConvertARGBtoRGBA(std::string_view color)
{
    return std::string(color.substr(2)) + std::string(color.substr(0, 2));
}

// The movement of a push: fast at first, slowing to a stop. While IsPlaying(), move by GetChangingValue() after each
// step.
class EaseOutInterpolation
{
public:
    void Initialize() { *this = {}; }
    void Setup(float start, float end, float time); // seconds
    void Interpolate(float time);                   // one step of `time` seconds
    bool IsPlaying() const { return _remainingTime > 0; }
    float GetValue() const { return _value; }
    // The change in the last step; 0 for the step that ends the push.
    float GetChangingValue() const { return _value - _lastValue; }

private:
    float _remainingTime = 0, _value = 0, _speed = 0, _acceleration = 0;
    float _lastValue = 0; // before the last step
};
}
