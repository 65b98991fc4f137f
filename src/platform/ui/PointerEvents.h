#pragma once
#include "runtime/Object.h"
#include <glm/vec2.hpp>

namespace Platform
{
enum class Key : uint8_t;

struct PointerEvent
{
    int finger;                       // its ID, -1 for the wheel
    glm::vec2 position, start, delta; // pixels
    Ref<Object> pressed;              // the object that took the press; may be null
    Ref<Object> over;                 // the object under the finger now; may be null
};

// Interfaces for pointer events. A component derives from them besides Component. A press, click, drag or turn of the
// wheel goes to the target or, if it has no such handler, to its nearest parent that has one.
struct HoverHandler // for the target and all its parents; a mouse without a held button doesn't count
{
    virtual void PointerEnter(const PointerEvent&) {}
    virtual void PointerExit(const PointerEvent&) {}

protected:
    ~HoverHandler() = default;
};
struct MoveHandler // for the target and all its parents, in each frame in which a finger moves
{
    virtual void PointerMove(const PointerEvent&) = 0;

protected:
    ~MoveHandler() = default;
};
// The object that got the press also gets the release, wherever the finger is then. PointerUp comes earlier if the
// finger begins to drag another object.
struct PressHandler
{
    virtual void PointerDown(const PointerEvent&) {}
    virtual void PointerUp(const PointerEvent&) {}

protected:
    ~PressHandler() = default;
};
struct ClickHandler // the finger came down and was released on the same object
{
    virtual void PointerClick(const PointerEvent&) = 0;

protected:
    ~ClickHandler() = default;
};
struct LongPressHandler // the finger rests; its release then causes no click
{
    virtual void LongPress(const PointerEvent&) = 0;
    virtual void LongPressEnd(const PointerEvent&) {}

protected:
    ~LongPressHandler() = default;
};
struct DragHandler // in each frame in which the finger moves, once it has passed the drag threshold
{
    virtual void BeginDrag(const PointerEvent&) {}
    virtual void Drag(const PointerEvent&) = 0;
    virtual void EndDrag(const PointerEvent&) {}

protected:
    ~DragHandler() = default;
};
struct RunningHandler // keeps moving after a drag; a touch on it then only stops it, and isn't passed on
{
    virtual bool Stop() = 0; // false if the movement was too slow to see; the touch is then handled as usual

protected:
    ~RunningHandler() = default;
};
struct WheelHandler
{
    virtual void Wheel(const PointerEvent&) = 0; // delta: notches

protected:
    ~WheelHandler() = default;
};
// On an object with a graphic; only the topmost visible one is called, and only if a finger could reach it.
struct BackHandler
{
    virtual void GoBack() = 0; // the Back key was pressed

protected:
    ~BackHandler() = default;
};
struct TypingHandler // gets typed text and keys while it has the focus
{
    virtual void KeyTyped(Key key, bool control, bool shift) = 0;
    virtual void TextTyped(std::string_view text) = 0;
    virtual void FocusLost() = 0;

protected:
    ~TypingHandler() = default;
};
}
