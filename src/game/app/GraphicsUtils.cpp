#include "app/GraphicsUtils.h"
#include <algorithm>

namespace GameMain
{
float GraphicsUtils::CalculateRenderScale(int32_t qualityLevel, int32_t screenWidth, int32_t screenHeight)
{
    struct Class
    {
        int64_t pixels; // up to so many
        float scale[6];
    };
    static constexpr Class Classes[] = {
        {921'600, {0.7f, 0.8f, 0.9f, 1.0f, 1.1f, 1.2f}},
        {2'073'600, {0.6f, 0.7f, 0.8f, 0.9f, 1.0f, 1.0f}},
        {3'686'400, {0.55f, 0.65f, 0.75f, 0.8f, 0.85f, 0.9f}},
        {INT64_MAX, {0.5f, 0.6f, 0.65f, 0.7f, 0.75f, 0.8f}},
    };
    const int64_t pixels = int64_t(screenWidth) * screenHeight;
    return std::ranges::find_if(Classes, [&](const Class& c) { return pixels <= c.pixels; })
        ->scale[std::clamp(qualityLevel, 0, 5)];
}
}
