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
    Signal<void(const Ref<Object>& /*target*/)> Pressed; // by any finger, before the target's handlers are called
    float DragThreshold = 10; // pixels; below 1, as on a screen of unknown size, it acts as 10
    // True if the finger moved farther than DragThreshold, which makes it a drag and no tap.
    bool IsDrag(glm::vec2 start, glm::vec2 current) const;
    float LongPressTime = 0.5f; // seconds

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
    // Sends `handler` the press of a finger that came down there earlier, on something that took nothing and is gone.
    void AdoptRestingFinger(Object& handler);

    // Seconds for which new content ignores touches, until the player can have noticed it: a window that opens by
    // itself, and content that the player waits for.
    static constexpr float UnexpectedContentDelay = 1, ExpectedContentDelay = 0.3f;

    // Cancels all presses in a window whose content changes, such as a dialog with its next question. With `seconds`,
    // the window also ignores touches for that time. If `seconds` is at least UnexpectedContentDelay, the time starts
    // again whenever a finger taps where it tapped before.
    void CancelPresses(const Object& window, float seconds = 0);
    void CancelPress(const Object& row); // cancels only the current press, for a row that now shows another item
    bool IsInputBlocked(glm::vec2 pixels, const Ref<Object>& top) const; // `top`: the topmost object there, or null

    // The component that gets typed text and keys; null without one. A press elsewhere takes the focus away.
    Ref<TypingHandler> Focus() const { return _focus; }
    template<class T> void SetFocus(T& field) { ChangeFocus(Ref<T>(field), field.Host()); }
    void DropFocus() { ChangeFocus({}, {}); }

    // True while keys don't control the game: while a field has the focus, and after it has lost the focus by itself,
    // because the player may be typing on. Those keys are ignored until the player pauses.
    bool IsTyping() const;

private:
    friend class Input;
    struct Finger
    {
        int id;
        glm::vec2 lastPosition;           // at the last event
        std::vector<Ref<Object>> hovered; // `target` and its parents, outermost first
        Ref<Object> target;               // the topmost object under the finger
        // The objects whose handlers get these events of the finger; null = none.
        Ref<Object> pressTarget, clickTarget, dragTarget, longPressTarget;
        Ref<Object> pressed; // took the press, or else would take the click
        bool beganOnScreen = false, isDragging = false, isLongPress = false;
        bool isNew = true; // came down in this frame
        bool hasEnded = false;
        float heldTime = 0; // seconds
    };

    // A window that ignores touches for `seconds`.
    struct InputBlock
    {
        Ref<Object> window;
        float seconds;
        double until;
        bool Blocks(const Ref<Object>& target, double time) const;
    };
    struct RecentPress
    {
        glm::vec2 position;
        double time;
    };
    struct RecentClick
    {
        glm::vec2 position{0};
        Ref<Object> target;
        double until = -1; // the time after which this click doesn't matter any more
    };

    static void Step();
    void HandleEvent(const InputEvent& event);
    void HandleKey(const InputEvent& event);
    void Press(const Touch& touch);
    static void FindTargets(Finger& finger, const Ref<Object>& target);
    void Move(Finger& finger, const Touch& touch);
    void BeginDrag(Finger& finger, const Touch& touch);
    void Release(Finger& finger, Touch& touch, bool isLost);
    void Click(const Finger& finger, const PointerEvent& event);
    void CheckContentAfterClick();
    void UpdateHover(Finger& finger, const Touch& touch, Ref<Object> target);
    void UpdateLongPress(Finger& finger, const Touch& touch);
    void EndLongPress(Finger& finger, const Touch& touch);
    void ExtendBlocks(glm::vec2 pixels, const Ref<Object>& top, bool isBlocked);
    static void GoBack();
    void TurnWheel(glm::vec2 notches);
    void ChangeFocus(Ref<TypingHandler> field, Ref<Object> host);
    static PointerEvent MakeEvent(const Finger& finger, const Touch& touch);

    std::vector<Finger> _fingers;
    Ref<TypingHandler> _focus;
    Ref<Object> _focusHost;
    double _typingUntil = 0; // until then, the player may not have noticed that the text field has gone
    Key _lastKey = Key::None;
    std::vector<InputBlock> _blocks;
    std::vector<RecentPress> _recentPresses;
    RecentClick _lastClick;    // until its time ends, new content at its position counts as its result
    RecentClick _changedClick; // a click that has changed the content there; the player hasn't seen the new one yet
};
}
