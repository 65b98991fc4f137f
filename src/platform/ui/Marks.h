#pragma once
#include <cstdint>

namespace Platform
{
// Bits that identify the class of a component without a cast, see Component::Mark. Colliders use the missing bit, 64.
enum UiMark : uint8_t {
    RectangleMark = 1,
    GraphicMark = 2,
    GroupMark = 4,
    CanvasMark = 8,
    ClipMark = 16,
    LayoutMark = 32,
    FadeOutMark = 128
};
}
