#pragma once
#include <cstdint>

namespace GameMain
{
class GraphicsUtils
{
public:
    // Returns the world's resolution as a factor of the screen's. Screens with many pixels get a smaller factor.
    // Quality levels are 0 (fast) to 5 (best).
    static float CalculateRenderScale(int32_t qualityLevel, int32_t screenWidth, int32_t screenHeight);
};
}
