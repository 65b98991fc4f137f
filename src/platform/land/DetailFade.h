#pragma once
#include <algorithm>
#include <array>
#include <cstddef>
#include <numeric>

namespace Platform
{
// The opacity of something in each of its levels of detail. The new level fades in over the old one, then that fades
// out, so that nobody notices the change. If the camera turns back meanwhile, the change is reversed.
struct DetailFade
{
    static constexpr size_t Levels = 3;
    static constexpr size_t Hidden = Levels; // used as a level for "not drawn"
    static constexpr float SlowSeconds = 1;  // for objects that appear or disappear

    std::array<float, Levels> opacities{};
    float scale = 1; // of a tree that is still growing
    bool isFinished = true;

    void Reset(size_t level)
    {
        opacities = {};
        if (level < Hidden) opacities[level] = 1;
    }
    // Fades towards `level`. changeSeconds: for a change between two levels.
    void Advance(size_t level, float frameTime, float changeSeconds)
    {
        const bool isChangeOfLevel = level < Hidden && std::ranges::count(opacities, 1.0f);
        const float step = frameTime / (isChangeOfLevel ? changeSeconds : SlowSeconds);
        if (level < Hidden) opacities[level] = std::min(opacities[level] + step, 1.0f);
        const bool canOthersFade = level == Hidden || opacities[level] == 1;
        for (size_t i = 0; i < Levels; ++i)
            if (i != level && canOthersFade) opacities[i] = std::max(opacities[i] - step, 0.0f);
        scale = std::min(scale + frameTime / SlowSeconds, 1.0f);
        const float sum = std::accumulate(opacities.begin(), opacities.end(), 0.0f);
        isFinished = scale == 1 && sum == float(level < Hidden);
    }
};
}
