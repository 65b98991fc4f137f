// Fingers for tests of screens. Each call takes a frame.
#pragma once
#include "testing/Testing.h"
#include "ui/EventSystem.h"
#include "ui/Rectangle.h"

namespace Platform::Testing
{
inline glm::vec2 MiddleOf(const Ref<Object>& object)
{
    return object->PointToWorld(glm::vec3(Rectangle::Of(*object)->Local().Centre(), 0));
}

struct Finger
{
    int64_t id = 0;
    glm::vec2 at{0};

    void Down(glm::vec2 place) { Send(InputEvent::FingerDown, at = place); }
    void Down(const Ref<Object>& object) { Down(MiddleOf(object)); }
    void Move(glm::vec2 place) { Send(InputEvent::FingerMove, at = place); }
    void Up() { Send(InputEvent::FingerUp, at); }

private:
    void Send(InputEvent::Kind kind, glm::vec2 place) const
    {
        Input::Post({.kind = kind, .id = id, .position = place});
        Frames(1);
    }
};

inline void Tap(const Ref<Object>& object)
{
    Finger finger;
    finger.Down(object);
    finger.Up();
}

inline void TapTwice(glm::vec2 place) // at the same place, whatever the first tap has changed there
{
    Finger finger;
    for (int taps = 0; taps < 2; ++taps)
    {
        finger.Down(place);
        finger.Up();
    }
}

inline void PressKey(Key key)
{
    Input::Post({.kind = InputEvent::KeyDown, .key = key});
    Input::Post({.kind = InputEvent::KeyUp, .key = key});
    Frames(1);
}

inline void Type(std::string text)
{
    Input::Post({.kind = InputEvent::Text, .text = std::move(text)});
    Frames(1);
}
}
