#include "ui/EventSystem.h"
#include "runtime/Clock.h"
#include "runtime/Frame.h"
#include "runtime/Guard.h"
#include "ui/Canvas.h"
#include "ui/InputAction.h"
#include "ui/TouchPad.h"
#include <algorithm>
#include <glm/geometric.hpp>
#include <utility>

namespace Platform
{
namespace
{
template<class Handler> Handler* HandlerIn(Component& c)
{
    return IsAlive(c.Id()) && c.IsActive() ? dynamic_cast<Handler*>(&c) : nullptr;
}

template<class Handler> Ref<Object> Nearest(Ref<Object> from)
{
    for (; from; from = from->Parent())
        for (const auto& c : from->Components())
            if (HandlerIn<Handler>(*c)) return from;
    return {};
}

// Calls the handlers of an object, and stops when one of them destroys or hides it.
template<class Handler> void Tell(Ref<Object> to, void (Handler::*event)(const PointerEvent&), const PointerEvent& what)
{
    for (size_t i = 0; IsAlive(to.Id()) && to->ActiveInTree() && i < to->Components().size(); ++i)
        if (Component& c = *to->Components()[i]; Handler* handler = HandlerIn<Handler>(c))
            Guard(c.Type().name(), [&] { (handler->*event)(what); });
}
}

EventSystem* EventSystem::Current()
{
    static EventSystem& system = *new EventSystem;
    return &system;
}

bool EventSystem::IsDrag(glm::vec2 start, glm::vec2 now) const
{
    return glm::distance(start, now) > (DragThreshold < 1 ? 10 : DragThreshold);
}

bool EventSystem::BeganOver(int id) const
{
    return std::ranges::any_of(_fingers, [&](const Finger& f) { return f.id == id && f.began; });
}

bool EventSystem::IsOver(int id) const
{
    return std::ranges::any_of(_fingers, [&](const Finger& f) { return f.id == id && f.target; });
}

bool EventSystem::IsPressed(const Object& object) const
{
    return std::ranges::any_of(_fingers, [&](const Finger& f) {
        return !f.ended && f.click.Get() == &object && std::ranges::find(f.entered, f.click) != f.entered.end();
    });
}

static bool IsIn(Ref<Object> one, const Object& window)
{
    while (one && one.Get() != &window)
        one = one->Parent();
    return bool(one);
}

void EventSystem::CancelPress(const Object& row)
{
    for (Finger& finger : _fingers)
        if (IsIn(finger.click, row)) finger.click = finger.hold = {};
}

void EventSystem::CancelPresses(const Object& window, float seconds)
{
    CancelPress(window);
    for (Ref<Object>* taker : {&_tapped.taker, &_unseen.taker})
        if (IsIn(*taker, window)) *taker = {}; // its button has another meaning now
    std::erase_if(_blocks, [](const InputBlock& one) { return !one.window || one.until <= Clock::Time(); });
    if (seconds > 0) _blocks.emplace_back(Ref<Object>(const_cast<Object&>(window)), seconds, Clock::Time() + seconds);
}

void EventSystem::Click(const Finger& finger, const PointerEvent& event)
{
    constexpr double Answer = 2; // seconds
    _tapped = {event.position, finger.click, Clock::Time() + Answer};
    if (finger.click->Get<TouchPad>()) _tapped.until = 0; // things in the world also move by themselves
    Tell(finger.click, &ClickHandler::PointerClick, event);
    LookBelow();
}

// A quick second tap is meant for the target of the first. If something else appears there, at once or when the server
// answers, it ignores touches until the player can have seen it.
void EventSystem::LookBelow()
{
    if (Clock::Time() >= _tapped.until || Nearest<ClickHandler>(HitTop(_tapped.place)) == _tapped.taker) return;
    _unseen = {_tapped.place, _tapped.taker, Clock::Time() + ExpectedContentDelay};
    _tapped.until = 0;
}

static bool IsSamePlace(glm::vec2 one, glm::vec2 other)
{
    constexpr float Finger = 80 / Canvas::Reference.y; // width of a finger, as a share of the screen's height
    return glm::distance(one, other) < Finger * Canvas::Screen().y;
}

bool EventSystem::IsInputBlocked(glm::vec2 pixels, const Ref<Object>& top) const
{
    // Earliest time of the press: during a slow frame, the player has seen nothing new.
    const double pressed = Clock::Time() - Clock::Delta();
    const bool isBack = _unseen.taker && Nearest<ClickHandler>(top) == _unseen.taker;
    if (pressed < _unseen.until && IsSamePlace(_unseen.place, pixels) && !isBack) return true;
    return std::ranges::any_of(
        _blocks, [&](const InputBlock& one) { return one.window && pressed < one.until && IsIn(top, *one.window); });
}

// Restarts the time in which a window ignores touches while the player keeps tapping where they tapped before it
// opened: those taps are meant for what was there. A first tap that is ignored restarts nothing: it is an answer, only
// too early.
void EventSystem::ExtendBlock(glm::vec2 pixels, const Ref<Object>& top, bool isBlocked)
{
    const double now = Clock::Time();
    std::erase_if(_hammered, [now](const auto& one) { return now - one.second > UnexpectedContentDelay; });
    const bool goesOn = std::ranges::any_of(_hammered, [&](const auto& one) { return IsSamePlace(one.first, pixels); });
    if (!isBlocked || goesOn) _hammered.emplace_back(pixels, now);
    for (InputBlock& one : _blocks)
        if (isBlocked && goesOn && one.seconds >= UnexpectedContentDelay && one.window && now < one.until &&
            IsIn(top, *one.window))
            one.until = now + one.seconds;
}

PointerEvent EventSystem::EventOf(const Finger& finger, const Touch& touch)
{
    return {finger.id, touch.current, touch.start, touch.current - finger.told, finger.pressed, finger.target};
}

const Touch* EventSystem::TouchOf(const Object& handler) const
{
    const auto found =
        std::ranges::find_if(_fingers, [&](const Finger& f) { return !f.ended && f.down.Get() == &handler; });
    return found == _fingers.end() ? nullptr : Input::Find(found->id);
}

void EventSystem::PressWhatRests(Object& handler)
{
    for (Finger& finger : _fingers)
    {
        const Touch* touch = Input::Find(finger.id);
        if (!touch || finger.ended || finger.pressed || finger.drag || finger.hold ||
            Nearest<PressHandler>(HitTop(touch->start)).Get() != &handler)
            continue;
        finger.down = finger.drag = finger.pressed = handler;
        finger.told = touch->start; // so that `delta` covers the movement since the press
        return Tell(finger.down, &PressHandler::PointerDown, EventOf(finger, *touch));
    }
}

void EventSystem::Step()
{
    EventSystem& system = *Current();
    std::erase_if(system._fingers, [](const Finger& f) { return f.ended || !Input::Find(f.id); });
    system.LookBelow();
    Input::BeginStep();
    while (const auto event = Input::Next())
        system.Take(*event);
    for (Finger& finger : system._fingers)
        if (const Touch* touch = Input::Find(finger.id); touch && !finger.ended)
        {
            system.Move(finger, *touch);
            system.Hold(finger, *touch);
        }
    InputAction::Step();
}

void EventSystem::Take(const InputEvent& event)
{
    using Kind = InputEvent::Kind;
    const bool isNewKey = event.kind == Kind::KeyDown && Input::_pressed[size_t(event.key)];
    if (event.kind == Kind::Wheel || isNewKey) _tapped.until = 0; // later changes are no answer to the last click
    switch (event.kind)
    {
    case Kind::FingerDown: Press(*Input::Of(event.id)); break;
    case Kind::FingerUp:
    case Kind::FingerLost:
        if (Touch* touch = Input::Of(event.id))
            for (Finger& finger : _fingers)
                if (finger.id == touch->id && !finger.ended) Release(finger, *touch, event.kind == Kind::FingerLost);
        break;
    case Kind::Wheel: TurnWheel(event.position); break;
    case Kind::KeyDown:
    {
        // a held key repeats itself, which isn't typing.
        const bool isAnother = std::exchange(_typed, event.key) != event.key;
        if (!_focus)
        {
            if (isAnother && IsTyping()) _looksUp = Clock::Time() + UnexpectedContentDelay;
            // Meant for this screen.
            if (event.key == Key::Back && std::exchange(Input::_pressed[size_t(Key::Back)], false))
            {
                _looksUp = 0;
                GoBack();
            }
            break;
        }
        Input::_pressed[size_t(event.key)] = false; // hidden from the game, even if the field gives up the focus now
        Guard("Typing", [&] {
            _focus->KeyTyped(event.key, Input::_held[size_t(Key::Control)], Input::_held[size_t(Key::Shift)]);
        });
        if (event.key == Key::Enter || event.key == Key::Back) _looksUp = 0; // the player has ended the input
        break;
    }
    case Kind::Text:
        if (_focus) Guard("Typing", [&] { _focus->TextTyped(event.text); });
        break;
    default: break;
    }
}

static Ref<Object> StopRunning(Ref<Object> under)
{
    for (; under; under = under->Parent())
        for (const auto& c : under->Components())
            if (RunningHandler* running = HandlerIn<RunningHandler>(*c); running && running->Stop()) return under;
    return {};
}

void EventSystem::Press(const Touch& touch)
{
    if (std::ranges::any_of(_fingers, [&](const Finger& f) { return f.id == touch.id && !f.ended; })) return;
    Pressing.RaiseGuarded("Press");
    Finger& finger = _fingers.emplace_back(touch.id, touch.start);
    const Ref<Object> target = HitTop(touch.start), focused = _focusHost;
    const bool isBlocked = IsInputBlocked(touch.start, target);
    ExtendBlock(touch.start, target, isBlocked);
    finger.began = target || isBlocked;
    Hover(finger, touch, target);
    if (isBlocked) return;
    Pressed.RaiseGuarded("Press", target);
    if (const Ref<Object> stopped = StopRunning(target))
        finger.drag = finger.pressed = stopped;
    else
    {
        finger.down = Nearest<PressHandler>(target);
        finger.click = Nearest<ClickHandler>(target);
        finger.drag = Nearest<DragHandler>(target);
        finger.hold = Nearest<LongPressHandler>(target);
        finger.pressed = finger.down ? finger.down : finger.click;
    }
    if (finger.drag && IsIn(_tapped.taker, *finger.drag))
        _tapped.until = 0; // the content follows the finger, so the player expects the change
    if (focused && finger.pressed != focused) Guard("Typing", [this] { DropFocus(); });
    _looksUp = 0;
    Tell(finger.down, &PressHandler::PointerDown, EventOf(finger, touch));
}

void EventSystem::Hover(Finger& finger, const Touch& touch, Ref<Object> target)
{
    if (finger.target == target) return;
    finger.target = target;
    std::vector<Ref<Object>> now;
    for (Ref<Object> o = target; o; o = o->Parent())
        now.insert(now.begin(), o);
    const auto was = std::exchange(finger.entered, now);
    const PointerEvent event = EventOf(finger, touch);
    const auto in = [](const auto& all, const auto& one) { return std::ranges::find(all, one) != all.end(); };
    for (size_t i = was.size(); i--;)
        if (!in(now, was[i])) Tell(was[i], &HoverHandler::PointerExit, event);
    for (const auto& o : now)
        if (!in(was, o)) Tell(o, &HoverHandler::PointerEnter, event);
}

void EventSystem::Move(Finger& finger, const Touch& touch)
{
    Hover(finger, touch, HitTop(touch.current)); // something may have covered the target of a resting finger
    if (finger.hold && std::ranges::find(finger.entered, finger.hold) == finger.entered.end()) EndHold(finger, touch);
    if (!finger.holding && IsDrag(touch.start, touch.current)) finger.hold = {}; // even if nothing handles the drag
    if (touch.current == finger.told) return;
    for (Ref<Object> o = finger.target; o;)
    {
        const Ref<Object> above = o->Parent();
        Tell(o, &MoveHandler::PointerMove, EventOf(finger, touch));
        o = above;
    }
    if (!finger.dragging && finger.drag && IsDrag(touch.start, touch.current)) BeginDrag(finger, touch);
    if (finger.dragging) Tell(finger.drag, &DragHandler::Drag, EventOf(finger, touch));
    finger.told = touch.current;
}

void EventSystem::BeginDrag(Finger& finger, const Touch& touch)
{
    finger.dragging = true;
    EndHold(finger, touch);
    if (finger.pressed != finger.drag) // the press turns out to be a drag of another object
    {
        Tell(finger.down, &PressHandler::PointerUp, EventOf(finger, touch));
        finger.down = finger.pressed = {};
    }
    if (finger.click != finger.drag) finger.click = {};
    Tell(finger.drag, &DragHandler::BeginDrag, EventOf(finger, touch));
}

void EventSystem::Release(Finger& finger, Touch& touch, bool lost)
{
    Move(finger, touch);
    EndHold(finger, touch);
    finger.ended = touch.ended = true;
    const PointerEvent event = EventOf(finger, touch);
    Tell(finger.down, &PressHandler::PointerUp, event);
    if (!lost && finger.click && Nearest<ClickHandler>(finger.target) == finger.click) Click(finger, event);
    if (finger.dragging) Tell(finger.drag, &DragHandler::EndDrag, event);
    for (size_t i = finger.entered.size(); i--;)
        Tell(finger.entered[i], &HoverHandler::PointerExit, event);
}

void EventSystem::Hold(Finger& finger, const Touch& touch)
{
    if (std::exchange(finger.fresh, false) || !finger.hold || finger.holding) return;
    finger.time += Clock::UnscaledDelta();
    if (finger.time < LongPressTime) return;
    finger.holding = true;
    finger.click = {};
    Tell(finger.hold, &LongPressHandler::LongPress, EventOf(finger, touch));
}

void EventSystem::EndHold(Finger& finger, const Touch& touch)
{
    if (std::exchange(finger.holding, false))
        Tell(finger.hold, &LongPressHandler::LongPressEnd, EventOf(finger, touch));
    finger.hold = {};
}

void EventSystem::GoBack()
{
    struct : CanvasPass
    {
        void VisitGraphic(Graphic& graphic, const GroupState&) override
        {
            for (const auto& c : graphic.Host()->Components())
                if (HandlerIn<BackHandler>(*c)) handler = *c;
        }
        Ref<Component> handler;
    } top;
    Canvas::Visit(top);
    if (top.handler && IsReachable(*top.handler->Host()))
        Guard("Back", [&] { dynamic_cast<BackHandler&>(*top.handler).GoBack(); });
}

void EventSystem::TurnWheel(glm::vec2 notches)
{
    const glm::vec2 at = Input::PointerPosition();
    const Ref<Object> target = HitTop(at);
    Tell(Nearest<WheelHandler>(target), &WheelHandler::Wheel, {-1, at, at, notches, {}, target});
}

void EventSystem::GiveFocus(Ref<TypingHandler> field, Ref<Object> host)
{
    if (_focus == field) return;
    const auto was = std::exchange(_focus, field);
    _focusHost = host;
    if (was) was->FocusLost();
    if (!_focus) _looksUp = Clock::Time() + UnexpectedContentDelay;
}

bool EventSystem::IsTyping() const { return _focus || Clock::Time() < _looksUp; }
}
