#pragma once
#include "runtime/Signal.h"
#include "ui/Input.h"
#include "ui/PointerEvents.h"

namespace Platform
{
// Sends pointer events to the objects under fingers. The target of a finger is the topmost graphic that takes fingers.
// Each finger has its own press, drag and hover.
class EventSystem
{
public:
    static EventSystem* Current();

    // By any finger, before its target is searched: handlers can finish animations that move it.
    Signal<void()> Pressing;
    Signal<void(const Ref<Object>& /*what*/)> Pressed; // by any finger, before the target's handlers are called
    float DragThreshold = 10;                          // pixels; below 1 it acts as 10
    // True if it moved farther than DragThreshold, which makes it a drag and no tap.
    bool IsDrag(glm::vec2 start, glm::vec2 now) const;
    float LongPressTime = 0.5f;

    struct Hit
    {
        Ref<Object> object;
        int layer;
    };
    static std::vector<Hit> HitAll(glm::vec2 pixels); // the topmost first
    static Ref<Object> HitTop(glm::vec2 pixels);      // null where only the world is visible
    static bool IsReachable(const Object& object);    // would a press on its centre hit it or its children?
    bool BeganOver(int finger) const;                 // did the finger come down on a screen, not on the world?
    bool IsOver(int finger) const;                    // is the finger over a screen now?
    bool IsPressed(const Object& object) const;       // would a finger that came up now click it?

    // The finger whose press `handler` took, while it is down; null without one.
    const Touch* TouchOf(const Object& handler) const;
    // Gives `handler` a finger that came down there earlier, on something that took nothing and is gone.
    void PressWhatRests(Object& handler);

    // Cancels all presses in a window whose content changes, such as a dialog with its next question. With `seconds`,
    // for a window that opens by itself, it also ignores touches for that time, which starts again while a finger keeps
    // tapping where it tapped before.

    // Seconds; ExpectedContentDelay is for content that the player waits for.
    static constexpr float UnexpectedContentDelay = 1, ExpectedContentDelay = 0.3f;
    void CancelPresses(const Object& window, float seconds = 0);
    void CancelPress(const Object& row); // cancels only the current press, for a row that now shows another item
    bool IsInputBlocked(glm::vec2 pixels, const Ref<Object>& top) const;

    // The component that gets typed text and keys; null without one. A press elsewhere takes the focus away.
    Ref<TypingHandler> Focus() const { return _focus; }
    template<class T> void SetFocus(T& field) { GiveFocus(Ref<T>(field), field.Host()); }
    void DropFocus() { GiveFocus({}, {}); }

    // True while keys don't control the game: while a field has the focus, and after it has lost the focus by itself,
    // because the player may be typing on. Those keys are ignored until the player pauses.
    bool IsTyping() const;

private:
    friend class Input;
    struct Finger
    {
        int id;
        glm::vec2 told;                   // position at the last event
        std::vector<Ref<Object>> entered; // outermost first
        Ref<Object> target, down, click, drag, hold;
        Ref<Object> pressed; // took the press, or else would take the click
        bool began = false, dragging = false, holding = false, fresh = true, ended = false;
        float time = 0;
    };

    static void Step();
    void Take(const InputEvent& event);
    void Press(const Touch& touch);
    void Move(Finger& finger, const Touch& touch);
    void BeginDrag(Finger& finger, const Touch& touch);
    void Release(Finger& finger, Touch& touch, bool lost);
    void Click(const Finger& finger, const PointerEvent& event);
    void LookBelow();
    void Hover(Finger& finger, const Touch& touch, Ref<Object> target);
    void Hold(Finger& finger, const Touch& touch);
    void EndHold(Finger& finger, const Touch& touch);
    static void GoBack();
    void TurnWheel(glm::vec2 notches);
    void GiveFocus(Ref<TypingHandler> field, Ref<Object> host);
    static PointerEvent EventOf(const Finger& finger, const Touch& touch);

    std::vector<Finger> _fingers;
    Ref<TypingHandler> _focus;
    Ref<Object> _focusHost;
    double _looksUp = 0; // until then, the player may not have noticed that the text field has gone
    Key _typed = Key::None;
    void ExtendBlock(glm::vec2 pixels, const Ref<Object>& top, bool isBlocked);
    struct InputBlock
    {
        Ref<Object> window;
        float seconds;
        double until;
    };
    std::vector<InputBlock> _blocks;
    std::vector<std::pair<glm::vec2, double>> _hammered; // recent presses: position and time
    struct
    {
        glm::vec2 place{0};
        Ref<Object> taker; // took the click
        double until = 0;
    } _tapped; // the last click; the content below it may change in answer
    struct
    {
        glm::vec2 place{0};
        Ref<Object> taker; // took that click; it may come back
        double until = -1;
    } _unseen; // where a click has changed the content, and until when the player can't have seen it
};
}
