#pragma once
#include "runtime/Enumeration.h"
#include <glm/vec2.hpp>
#include <optional>
#include <string>
#include <vector>

namespace Platform
{
// D0 to D9 are the digits above the letters. `Back` is the Back key of a phone, and Escape on a keyboard.
ENUMERATION(Key, uint8_t, None, A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z, D0, D1,
            D2, D3, D4, D5, D6, D7, D8, D9, F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12, Left, Right, Up, Down,
            Home, End, PageUp, PageDown, Enter, Back, Tab, Space, Backspace, Delete, Insert, Minus, Equals, Comma,
            Period, Slash, Shift, Control, Alt, Count)

// An event of an input device. The surface, a script or a test posts it; EventSystem handles it in the next frame.
struct InputEvent
{
    enum Kind : uint8_t {
        FingerDown,
        FingerMove,
        FingerUp,
        FingerLost,
        MouseDown,
        MouseMove,
        MouseUp,
        Wheel,
        KeyDown,
        KeyUp,
        Text
    } kind;
    int64_t id = 0;        // the device's ID of the finger; mouse buttons: 0 left, 1 right, 2 middle
    glm::vec2 position{0}; // pixels from the lower left corner; for the wheel: notches to the right and up
    Key key = Key::None;
    std::string text{}; // typed, UTF-8
};

// A finger on the screen or the held left mouse button, from the press to the end of the frame of its release.
struct Touch
{
    int id;                         // the smallest free number, from 0
    glm::vec2 start, last, current; // pixels; `last`: in the previous frame
    bool ended = false;
    int64_t device = 0; // the device's ID of the finger, or MouseFinger
};
inline constexpr int64_t MouseFinger = -1; // ID of the "finger" of the left mouse button

class Input
{
public:
    static void Post(InputEvent event);

    static int TouchCount() { return int(_touches.size()); }
    static const Platform::Touch& Touch(int i) { return _touches.at(size_t(i)); } // ordered by id
    static const Platform::Touch* Find(int id);                                   // null if there is no such finger
    static glm::vec2 PointerPosition() { return _touches.empty() ? _mouse : _touches[0].current; }
    static bool MouseHeld(int button) { return _buttons >> button & 1; }
    static glm::vec2 Wheel() { return _wheel; } // of this frame

    // Both return false while the player is typing, see EventSystem::IsTyping.
    static bool Pressed(Key key); // in this frame
    static bool Held(Key key);
    static void ReleaseAll(); // fingers and keys, as when the window loses the focus
    static void Clear();      // forgets all input; for tests

private:
    friend class EventSystem;
    // Applies and returns the next event; null if there is none. The left mouse button counts as a finger.
    static std::optional<InputEvent> Next();
    static Platform::Touch* FindByDevice(int64_t device); // null if the finger isn't on the screen
    static void HandleMouse(InputEvent& event);
    static void AddTouch(const InputEvent& event);
    static void BeginStep();
    static void EndFrame();
    static const bool IsRegistered; // its initialisation registers the steps of the frame

    static inline std::vector<InputEvent> _queue;
    static inline size_t _handledCount = 0; // events at the front of the queue
    static inline std::vector<Platform::Touch> _touches;
    static inline glm::vec2 _mouse{0}, _wheel{0};
    static inline uint32_t _buttons = 0; // held mouse buttons, one bit each
    static inline bool _held[size_t(Key::Count)] = {};
    static inline bool _pressed[size_t(Key::Count)] = {}; // in this frame
};
}
