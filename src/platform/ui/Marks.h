#pragma once
#include <cstdint>

namespace Platform
{
// How passes over screens know a component's class, see Component::Mark. 64 marks colliders.
enum UiMark : uint8_t { RectangleMark = 1, GraphicMark = 2, GroupMark = 4, CanvasMark = 8, ClipMark = 16, LayoutMark = 32, FadeOutMark = 128 };
}
