#pragma once
#include <algorithm>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <vector>

namespace Platform
{
// An animation curve of a glTF file: linear, in steps, or smooth with a tangent before and after each value.
struct GltfCurve
{
    std::vector<float> times{};
    std::vector<glm::vec4> values{}; // three for each time if smooth: tangent, value, tangent
    bool isRotation = false, isStep = false, isSmooth = false;

    glm::vec4 At(float time) const
    {
        const auto next = size_t(std::ranges::upper_bound(times, time) - times.begin());
        const size_t a = next ? next - 1 : 0, b = std::min(next, times.size() - 1); // the times before and after
        const glm::vec4 from = isSmooth ? values[a * 3 + 1] : values[a], to = isSmooth ? values[b * 3 + 1] : values[b];
        if (a == b || isStep) return from;
        const float span = times[b] - times[a], t = span > 0 ? std::clamp((time - times[a]) / span, 0.0f, 1.0f) : 0;
        if (!isSmooth)
        {
            const bool isLongWay = isRotation && glm::dot(from, to) < 0; // -to is the same rotation
            return glm::mix(from, isLongWay ? -to : to, t);
        }
        const glm::vec4 tangentAfterA = values[a * 3 + 2] * span, tangentBeforeB = values[b * 3] * span;
        const float t2 = t * t, t3 = t2 * t;
        return from * (2 * t3 - 3 * t2 + 1) + tangentAfterA * (t3 - 2 * t2 + t) + to * (3 * t2 - 2 * t3) +
               tangentBeforeB * (t3 - t2);
    }
};
}
