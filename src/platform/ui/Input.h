#pragma once
#include "runtime/Enumeration.h"
#include <glm/vec2.hpp>
#include <optional>
#include <string>
#include <vector>

namespace Platform
{
// Digits are those above the letters. `Back` is a phone's key and Escape on a keyboard.
ENUMERATION(Key, uint8_t, None, A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z, D0, D1, D2, D3, D4, D5, D6, D7, D8, D9, F1, F2,
            F3, F4, F5, F6, F7, F8, F9, F10, F11, F12, Left, Right, Up, Down, Home, End, PageUp, PageDown, Enter, Back, Tab, Space, Backspace, Delete, Insert,
            Minus, Equals, Comma, Period, Slash, Shift, Control, Alt, Count)

// What a device tells. The surface, a script or a test hands them in; they count in the pointer step of the next frame.
struct InputEvent
{
    enum Kind : uint8_t { FingerDown, FingerMove, FingerUp, FingerLost, MouseDown, MouseMove, MouseUp, Wheel, KeyDown, KeyUp, Text } kind;
    int64_t id = 0;     // of the finger, as its device counts; mouse: 0 left, 1 right, 2 middle
    glm::vec2 place{0}; // pixels from the lower left corner; of the wheel: notches to the right and up
    Key key = Key::None;
    std::string text{}; // typed, UTF-8
};

// A finger on the glass, or the left mouse button held. It exists from the press to the end of the frame of its release.
struct Touch
{
    int id; // the smallest that is free, from 0
    glm::vec2 start, last, current;
    bool ended = false;
    int64_t device = 0; // its id there, -1 for the mouse
};

class Input
{
public:
    static void Post(InputEvent event);

    static int TouchCount() { return int(_touches.size()); }
    static const Platform::Touch& Touch(int i) { return _touches.at(size_t(i)); } // ordered by id
    static const Platform::Touch* Find(int id);                                   // none for a finger that is not there
    static glm::vec2 PointerPosition() { return _touches.empty() ? _mouse : _touches[0].current; }
    static bool MouseHeld(int button) { return _buttons >> button & 1; }
    static glm::vec2 Wheel() { return _wheel; } // of this frame

    // Both are false while somebody types.
    static bool Pressed(Key key); // in this frame
    static bool Held(Key key);
    static void LetGo(); // all fingers and keys, as when another program gets them
    static void Clear(); // as if nothing was ever touched; for tests

private:
    friend class EventSystem;
    static std::optional<InputEvent> Next();    // takes the next one into account and gives it, a mouse button as a finger
    static Platform::Touch* Of(int64_t device); // still on the glass
    static void BeginStep();
    static void EndFrame();
    static const bool Filled; // its steps of the frame

    static inline std::vector<InputEvent> _queue;
    static inline size_t _taken = 0;
    static inline std::vector<Platform::Touch> _touches;
    static inline glm::vec2 _mouse{0}, _wheel{0};
    static inline uint32_t _buttons = 0;
    static inline bool _held[size_t(Key::Count)] = {}, _pressed[size_t(Key::Count)] = {};
};
}
