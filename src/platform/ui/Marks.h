#pragma once
#include <cstdint>

namespace Platform
{
// Bits that identify the class of a component without a cast, see Component::TypeFlags. Colliders use the missing
// bit, 64.
enum UiMark : uint8_t {
    RectangleFlag = 1,
    GraphicFlag = 2,
    GroupFlag = 4,
    CanvasFlag = 8,
    ClipFlag = 16,
    LayoutFlag = 32,
    FadeOutFlag = 128
};
}
