#pragma once
#include "runtime/Object.h"
#include <glm/vec2.hpp>

namespace Platform
{
enum class Key : uint8_t;

struct PointerEvent
{
    int finger;                       // its id, -1 for the wheel
    glm::vec2 position, start, delta; // pixels
    Ref<Object> pressed;              // who took the press, may be none
    Ref<Object> over;                 // what lies under the finger now, may be none
};

// A component gets the events whose interface it implements, besides deriving from Component. A press, click, drag or turn
// of the wheel goes to the nearest object from the target upwards that handles it.
struct HoverHandler // of the target and all above it; a mouse without button counts for nothing
{
    virtual void PointerEnter(const PointerEvent&) {}
    virtual void PointerExit(const PointerEvent&) {}

protected:
    ~HoverHandler() = default;
};
struct MoveHandler
{
    virtual void PointerMove(const PointerEvent&) = 0;

protected:
    ~MoveHandler() = default;
};
struct PressHandler // who got the press gets the release, wherever the finger is then
{
    virtual void PointerDown(const PointerEvent&) {}
    virtual void PointerUp(const PointerEvent&) {}

protected:
    ~PressHandler() = default;
};
struct ClickHandler // press and release on the same handler
{
    virtual void PointerClick(const PointerEvent&) = 0;

protected:
    ~ClickHandler() = default;
};
struct LongPressHandler // held without dragging; then the release gives no click
{
    virtual void LongPress(const PointerEvent&) = 0;
    virtual void LongPressEnd(const PointerEvent&) {}

protected:
    ~LongPressHandler() = default;
};
struct DragHandler // from the drag threshold on, in each frame in which the finger moved
{
    virtual void BeginDrag(const PointerEvent&) {}
    virtual void Drag(const PointerEvent&) = 0;
    virtual void EndDrag(const PointerEvent&) {}

protected:
    ~DragHandler() = default;
};
struct RunningHandler // moves on by itself after a drag; a touch on it only stops it, and means nothing to what lies there
{
    virtual bool Stop() = 0; // false: nobody could see it run

protected:
    ~RunningHandler() = default;
};
struct WheelHandler
{
    virtual void Wheel(const PointerEvent&) = 0; // delta: notches

protected:
    ~WheelHandler() = default;
};
struct BackHandler // beside a graphic; only the topmost one that shows is told, and only if a finger could reach it
{
    virtual void GoBack() = 0;

protected:
    ~BackHandler() = default;
};
struct TypingHandler // has the focus
{
    virtual void KeyTyped(Key key, bool control, bool shift) = 0;
    virtual void TextTyped(std::string_view text) = 0;
    virtual void FocusLost() = 0;

protected:
    ~TypingHandler() = default;
};
}
