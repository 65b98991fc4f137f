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
    std::vector<float> times;
    std::vector<glm::vec4> values; // three for each time if smooth: tangent, value, tangent
    bool isTurn, isStep, isSmooth;

    glm::vec4 At(float time) const
    {
        const auto next = size_t(std::ranges::upper_bound(times, time) - times.begin());
        const size_t a = next ? next - 1 : 0, b = std::min(next, times.size() - 1), width = isSmooth ? 3 : 1,
                     own = isSmooth ? 1 : 0;
        const glm::vec4 from = values[a * width + own], to = values[b * width + own];
        if (a == b || isStep) return from;
        const float span = times[b] - times[a], t = span > 0 ? std::clamp((time - times[a]) / span, 0.0f, 1.0f) : 0,
                    t2 = t * t, t3 = t2 * t;
        if (!isSmooth) return glm::mix(from, isTurn && glm::dot(from, to) < 0 ? -to : to, t); // the shorter way around
        return from * (2 * t3 - 3 * t2 + 1) + values[a * 3 + 2] * (span * (t3 - 2 * t2 + t)) + to * (3 * t2 - 2 * t3) +
               values[b * 3] * (span * (t3 - t2));
    }
};
}
