#include "app/GraphicsUtils.h"
#include <algorithm>

namespace GameMain
{
float GraphicsUtils::CalculateRenderScale(int32_t qualityLevel, int32_t screenWidth, int32_t screenHeight)
{
    struct ScreenSize
    {
        int64_t maxPixels;
        float scales[6]; // for each quality level
    };
    static constexpr ScreenSize ScreenSizes[] = {
        {921'600, {0.7f, 0.8f, 0.9f, 1.0f, 1.1f, 1.2f}},       // 1280 x 720
        {2'073'600, {0.6f, 0.7f, 0.8f, 0.9f, 1.0f, 1.0f}},     // 1920 x 1080
        {3'686'400, {0.55f, 0.65f, 0.75f, 0.8f, 0.85f, 0.9f}}, // 2560 x 1440
        {INT64_MAX, {0.5f, 0.6f, 0.65f, 0.7f, 0.75f, 0.8f}},
    };
    const int64_t pixels = int64_t(screenWidth) * screenHeight;
    const auto size = std::ranges::find_if(ScreenSizes, [&](const ScreenSize& s) { return pixels <= s.maxPixels; });
    return size->scales[std::clamp(qualityLevel, 0, 5)];
}
}
