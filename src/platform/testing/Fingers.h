// Fingers and keys for tests of screens. Each event of a finger and each press of a key takes a frame.
#pragma once
#include "testing/Testing.h"
#include "ui/EventSystem.h"
#include "ui/Rectangle.h"

namespace Platform::Testing
{
inline glm::vec2 CentreOf(const Ref<Object>& object)
{
    return object->PointToWorld(glm::vec3(Rectangle::Of(*object)->Local().Centre(), 0));
}

struct Finger
{
    int64_t id = 0; // different for fingers that touch at the same time
    glm::vec2 position{0};

    void Down(glm::vec2 to) { Send(InputEvent::FingerDown, to); }
    void Down(const Ref<Object>& object) { Down(CentreOf(object)); }
    void Move(glm::vec2 to) { Send(InputEvent::FingerMove, to); }
    void Up() { Send(InputEvent::FingerUp, position); }

private:
    void Send(InputEvent::Kind kind, glm::vec2 to)
    {
        position = to;
        Input::Post({.kind = kind, .id = id, .position = position});
        Frames(1);
    }
};

inline void Tap(const Ref<Object>& object)
{
    Finger finger;
    finger.Down(object);
    finger.Up();
}

inline void TapTwice(glm::vec2 position) // at this position, even if the first tap moves what was there
{
    Finger finger;
    for (int taps = 0; taps < 2; ++taps)
    {
        finger.Down(position);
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
