#pragma once
#include "effects/Curves.h"
#include <cstddef>
#include <glm/vec4.hpp>

namespace GameMain
{
// Evaluates a curve at a time: linear between two keys, and constant before the first and after the last one. Of
// several keys at that time, the first counts.
class TimeEventHelpers
{
public:
    static constexpr float Fps60DeltaT = 0.0166667f; // seconds of a frame at 60 frames per second

    static float Evaluate(const Curve& keys, float time);                     // 0 without keys
    static glm::vec3 EvaluatePosition(const PositionCurve& keys, float time); // 0 without keys
    static uint32_t EvaluateColor(const ColorCurve& keys, float time);        // 0xAARRGGBB, white without keys
    static uint32_t MulColor(uint32_t color, float factor);
    static glm::vec4 DWToColorFloat4(uint32_t color) // from 0xAARRGGBB to red, green, blue, alpha between 0 and 1
    {
        constexpr float PerStep = 0.003921569f; // 1 / 255
        return glm::vec4(int32_t(color >> 16 & 0xFF), int32_t(color >> 8 & 0xFF), int32_t(color & 0xFF),
                         int32_t(color >> 24)) *
               PerStep;
    }

    // The same for many times at once, with exactly the same results.
    static void Evaluate(const Curve& keys, const float* times, float* values, size_t count);
    static void EvaluateColor(const ColorCurve& keys, const float* times, uint32_t* colors, size_t count);
};
}
