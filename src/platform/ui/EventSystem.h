#pragma once
#include "runtime/Signal.h"
#include "ui/Input.h"
#include "ui/PointerEvents.h"

namespace Platform
{
// Finds what lies under fingers and tells it. The target is the topmost graphic that takes fingers; each finger has its
// own press, drag and hover.
class EventSystem
{
public:
    static EventSystem* Current();

    Signal<void()> Pressing;                           // by any finger, before one looks what lies there: what turns or slides has to be in its place
    Signal<void(const Ref<Object>& /*what*/)> Pressed; // by any finger, before what lies there is told
    float DragThreshold = 10;                          // pixels; below 1 it acts as 10
    bool IsDrag(glm::vec2 start, glm::vec2 now) const; // farther than that, so it is no tap any more
    float LongPressTime = 0.5f;

    struct Hit
    {
        Ref<Object> object;
        int layer;
    };
    static std::vector<Hit> HitAll(glm::vec2 pixels); // the topmost first
    static Ref<Object> HitTop(glm::vec2 pixels);      // none where the world lies open
    static bool Reaches(const Object& object);        // would a press on its middle be for it?
    bool BeganOver(int finger) const;                 // did it come down on a screen?
    bool IsOver(int finger) const;                    // is it over one now?
    bool Holds(const Object& object) const;           // would a finger click it if it came up now?

    const Touch* TouchOf(const Object& handler) const; // the finger whose press or drag it took, until that comes up; may be none
    void PressWhatRests(Object& handler);              // by a finger that came down there on something else, which took nothing and is gone

    // What has been pressed in it doesn't count any more. For a window that changes its question; one that opens by itself, under fingers
    // that are busy, takes no touch at all for a while, which begins anew as long as a thumb hammers on where it was before.
    static constexpr float TimeToLook = 1, TimeToSee = 0.3f; // seconds; the second for what the player waits for
    void Forget(const Object& window, float seconds = 0);
    void ForgetPress(const Object& row); // the same for a row that comes to show another thing: only a press that began before
    bool IsDeaf(glm::vec2 pixels, const Ref<Object>& top) const;

    // Who gets typed text and keys, if anybody. A press elsewhere takes it away.
    Ref<TypingHandler> Focus() const { return _focus; }
    template<class T> void SetFocus(T& field) { GiveFocus(Ref<T>(field), field.Host()); }
    void DropFocus() { GiveFocus({}, {}); }

    // Or keys are the game's. Whose field goes without his doing hasn't looked up yet: what he types on is nobody's until he pauses.
    bool IsTyping() const;

private:
    friend class Input;
    struct Finger
    {
        int id;
        glm::vec2 told;                   // where it was when we last spoke of it
        std::vector<Ref<Object>> entered; // outermost first
        Ref<Object> target, down, click, drag, hold;
        Ref<Object> pressed; // who counts as pressed: took the press, or else would take the click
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
    double _looksUp = 0; // when, whose field has gone
    Key _typed = Key::None;
    void LookAnew(glm::vec2 pixels, const Ref<Object>& top, bool isDeaf);
    struct Deaf
    {
        Ref<Object> window;
        float seconds;
        double until;
    };
    std::vector<Deaf> _deaf;
    std::vector<std::pair<glm::vec2, double>> _hammered; // where a finger came down lately, and when
    struct
    {
        glm::vec2 place{0};
        Ref<Object> taker; // of a click there
        double until = 0;
    } _tapped; // last: what lies there may change by it
    struct
    {
        glm::vec2 place{0};
        Ref<Object> taker; // of the click: he may come back
        double until = -1;
    } _unseen; // where it has changed, and until when nobody knows
};
}
