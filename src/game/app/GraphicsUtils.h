#pragma once
#include <cstdint>

namespace GameMain
{
class GraphicsUtils
{
public:
    // How large the world is drawn, as a factor of the screen: many pixels cost more than a phone has. Quality is 0 to 5.
    static float CalculateRenderScale(int32_t qualityLevel, int32_t screenWidth, int32_t screenHeight);
};
}
