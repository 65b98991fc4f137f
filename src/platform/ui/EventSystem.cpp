#include "ui/EventSystem.h"
#include "runtime/Clock.h"
#include "runtime/Frame.h"
#include "runtime/Guard.h"
#include "ui/Canvas.h"
#include "ui/InputAction.h"
#include "ui/ScreenPart.h"
#include "ui/TouchPad.h"
#include <algorithm>
#include <glm/geometric.hpp>
#include <utility>

namespace Platform
{
namespace
{
template<class Handler> Handler* GetHandler(Component& component)
{
    return IsAlive(component.Id()) && component.IsActive() ? dynamic_cast<Handler*>(&component) : nullptr;
}

// Returns `object` or its nearest parent that has such a handler; null if there is none.
template<class Handler> Ref<Object> FindTarget(Ref<Object> object)
{
    for (; object; object = object->Parent())
        for (const auto& component : object->Components())
            if (GetHandler<Handler>(*component)) return object;
    return {};
}

// Calls the handlers of an object, and stops when one of them destroys or hides it.
template<class Handler>
void Send(Ref<Object> target, void (Handler::*method)(const PointerEvent&), const PointerEvent& event)
{
    for (size_t i = 0; IsAlive(target.Id()) && target->ActiveInTree() && i < target->Components().size(); ++i)
    {
        Component& component = *target->Components()[i];
        if (Handler* handler = GetHandler<Handler>(component))
            Guard(component.Type().name(), [&] { (handler->*method)(event); });
    }
}

bool Contains(const std::vector<Ref<Object>>& objects, const Ref<Object>& object)
{
    return std::ranges::find(objects, object) != objects.end();
}

bool IsIn(const Ref<Object>& object, const Object& window) { return object && IsWithin(*object, window); }

// Returns whether one finger could mean both positions.
bool IsNear(glm::vec2 a, glm::vec2 b)
{
    constexpr float FingerWidth = 80 / Canvas::Reference.y; // as a share of the screen's height
    return glm::distance(a, b) < FingerWidth * Canvas::Screen().y;
}
}

EventSystem* EventSystem::Current()
{
    static EventSystem& system = *new EventSystem;
    return &system;
}

bool EventSystem::IsDrag(glm::vec2 start, glm::vec2 current) const
{
    return glm::distance(start, current) > (DragThreshold < 1 ? 10 : DragThreshold);
}

bool EventSystem::BeganOver(int id) const
{
    return std::ranges::any_of(_fingers, [&](const Finger& f) { return f.id == id && f.beganOnScreen; });
}

bool EventSystem::IsOver(int id) const
{
    return std::ranges::any_of(_fingers, [&](const Finger& f) { return f.id == id && f.target; });
}

bool EventSystem::IsPressed(const Object& object) const
{
    return std::ranges::any_of(_fingers, [&](const Finger& f) {
        return !f.hasEnded && f.clickTarget.Get() == &object && Contains(f.hovered, f.clickTarget);
    });
}

// ---- touches that the player can't have meant

void EventSystem::CancelPress(const Object& row)
{
    for (Finger& finger : _fingers)
        if (IsIn(finger.clickTarget, row)) finger.clickTarget = finger.longPressTarget = {};
}

void EventSystem::CancelPresses(const Object& window, float seconds)
{
    CancelPress(window);
    for (RecentClick* click : {&_lastClick, &_changedClick})
        if (IsIn(click->target, window)) click->target = {}; // this button has another meaning now
    const double now = Clock::Time();
    std::erase_if(_blocks, [now](const InputBlock& block) { return !block.window || block.until <= now; });
    if (seconds > 0) _blocks.emplace_back(Ref<Object>(const_cast<Object&>(window)), seconds, now + seconds);
}

bool EventSystem::InputBlock::Blocks(const Ref<Object>& target, double time) const
{
    return window && time < until && IsIn(target, *window);
}

void EventSystem::Click(const Finger& finger, const PointerEvent& event)
{
    constexpr double MaxReplyTime = 2; // seconds in which the server's reply may change the content
    _lastClick = {event.position, finger.clickTarget, Clock::Time() + MaxReplyTime};
    if (finger.clickTarget->Get<TouchPad>()) _lastClick.until = 0; // things in the world also move by themselves
    Send(finger.clickTarget, &ClickHandler::PointerClick, event);
    _typingUntil = 0; // if the click has closed a text field, the player has ended the input
    CheckContentAfterClick();
}

// A quick second tap is meant for the target of the first. If something else appears there, at once or when the server
// replies, it ignores touches until the player can have seen it.
void EventSystem::CheckContentAfterClick()
{
    if (Clock::Time() >= _lastClick.until) return;
    if (FindTarget<ClickHandler>(HitTop(_lastClick.position)) == _lastClick.target) return;
    _changedClick = {_lastClick.position, _lastClick.target, Clock::Time() + ExpectedContentDelay};
    _lastClick.until = 0;
}

bool EventSystem::IsInputBlocked(glm::vec2 pixels, const Ref<Object>& top) const
{
    // Earliest time of the press: during a slow frame, the player has seen nothing new.
    const double time = Clock::Time() - Clock::Delta();
    const bool isOldTargetBack = _changedClick.target && FindTarget<ClickHandler>(top) == _changedClick.target;
    if (time < _changedClick.until && IsNear(_changedClick.position, pixels) && !isOldTargetBack) return true;
    return std::ranges::any_of(_blocks, [&](const InputBlock& block) { return block.Blocks(top, time); });
}

// Remembers a press. Restarts the time in which a window ignores touches while the player keeps tapping where they
// tapped before it opened: those taps are meant for what was there.
void EventSystem::ExtendBlocks(glm::vec2 pixels, const Ref<Object>& top, bool isBlocked)
{
    const double now = Clock::Time();
    std::erase_if(_recentPresses, [now](const RecentPress& p) { return now - p.time > UnexpectedContentDelay; });
    const bool isRepeated =
        std::ranges::any_of(_recentPresses, [&](const RecentPress& p) { return IsNear(p.position, pixels); });
    if (isBlocked && !isRepeated) return; // meant for the window, only too early
    _recentPresses.emplace_back(pixels, now);
    if (!isBlocked) return;
    for (InputBlock& block : _blocks)
        if (block.seconds >= UnexpectedContentDelay && block.Blocks(top, now)) block.until = now + block.seconds;
}

// ---- fingers

PointerEvent EventSystem::MakeEvent(const Finger& finger, const Touch& touch)
{
    return {.finger = finger.id,
            .position = touch.current,
            .start = touch.start,
            .delta = touch.current - finger.lastPosition,
            .pressed = finger.pressed,
            .over = finger.target};
}

const Touch* EventSystem::TouchOf(const Object& handler) const
{
    const auto found =
        std::ranges::find_if(_fingers, [&](const Finger& f) { return !f.hasEnded && f.pressTarget.Get() == &handler; });
    return found == _fingers.end() ? nullptr : Input::Find(found->id);
}

void EventSystem::AdoptRestingFinger(Object& handler)
{
    for (Finger& finger : _fingers)
    {
        const Touch* touch = Input::Find(finger.id);
        const bool isFree =
            touch && !finger.hasEnded && !finger.pressed && !finger.dragTarget && !finger.longPressTarget;
        if (!isFree || FindTarget<PressHandler>(HitTop(touch->start)).Get() != &handler) continue;
        finger.pressTarget = finger.dragTarget = finger.pressed = handler;
        finger.lastPosition = touch->start; // so that `delta` covers the movement since the press
        return Send(finger.pressTarget, &PressHandler::PointerDown, MakeEvent(finger, *touch));
    }
}

void EventSystem::Step()
{
    EventSystem& system = *Current();
    std::erase_if(system._fingers, [](const Finger& f) { return f.hasEnded || !Input::Find(f.id); });
    system.CheckContentAfterClick();
    Input::BeginStep();
    while (const auto event = Input::Next())
        system.HandleEvent(*event);
    for (Finger& finger : system._fingers)
        if (const Touch* touch = Input::Find(finger.id); touch && !finger.hasEnded)
        {
            system.Move(finger, *touch);
            system.UpdateLongPress(finger, *touch);
        }
    InputAction::Step();
}

void EventSystem::HandleEvent(const InputEvent& event)
{
    using Kind = InputEvent::Kind;
    const bool isNewKey = event.kind == Kind::KeyDown && Input::_pressed[size_t(event.key)];
    if (event.kind == Kind::Wheel || isNewKey) _lastClick.until = 0; // later changes don't result from the last click
    switch (event.kind)
    {
    case Kind::FingerDown: Press(*Input::FindByDevice(event.id)); break;
    case Kind::FingerUp:
    case Kind::FingerLost:
        if (Touch* touch = Input::FindByDevice(event.id))
            for (Finger& finger : _fingers)
                if (finger.id == touch->id && !finger.hasEnded) Release(finger, *touch, event.kind == Kind::FingerLost);
        break;
    case Kind::Wheel: TurnWheel(event.position); break;
    case Kind::KeyDown: HandleKey(event); break;
    case Kind::Text:
        if (_focus) Guard("Typing", [&] { _focus->TextTyped(event.text); });
        break;
    default: break;
    }
}

// Stops `object` or its nearest parent that keeps moving after a drag. Returns the stopped object, or null.
static Ref<Object> StopRunning(Ref<Object> object)
{
    for (; object; object = object->Parent())
        for (const auto& component : object->Components())
            if (RunningHandler* running = GetHandler<RunningHandler>(*component); running && running->Stop())
                return object;
    return {};
}

void EventSystem::Press(const Touch& touch)
{
    if (std::ranges::any_of(_fingers, [&](const Finger& f) { return f.id == touch.id && !f.hasEnded; })) return;
    Pressing.RaiseGuarded("Press");
    Finger& finger = _fingers.emplace_back(touch.id, touch.start);
    const Ref<Object> target = HitTop(touch.start);
    const Ref<Object> focused = _focusHost;
    const bool isBlocked = IsInputBlocked(touch.start, target);
    ExtendBlocks(touch.start, target, isBlocked);
    finger.beganOnScreen = target || isBlocked;
    UpdateHover(finger, touch, target);
    if (isBlocked) return;
    Pressed.RaiseGuarded("Press", target);
    FindTargets(finger, target);
    if (finger.dragTarget && IsIn(_lastClick.target, *finger.dragTarget))
        _lastClick.until = 0; // the content follows the finger, so the player expects the change
    if (focused && finger.pressed != focused) Guard("Typing", [this] { DropFocus(); });
    _typingUntil = 0;
    Send(finger.pressTarget, &PressHandler::PointerDown, MakeEvent(finger, touch));
}

void EventSystem::FindTargets(Finger& finger, const Ref<Object>& target)
{
    if (const Ref<Object> stopped = StopRunning(target)) // the touch only stops it, and may drag it again
    {
        finger.dragTarget = finger.pressed = stopped;
        return;
    }
    finger.pressTarget = FindTarget<PressHandler>(target);
    finger.clickTarget = FindTarget<ClickHandler>(target);
    finger.dragTarget = FindTarget<DragHandler>(target);
    finger.longPressTarget = FindTarget<LongPressHandler>(target);
    finger.pressed = finger.pressTarget ? finger.pressTarget : finger.clickTarget;
}

void EventSystem::UpdateHover(Finger& finger, const Touch& touch, Ref<Object> target)
{
    if (finger.target == target) return;
    finger.target = target;
    std::vector<Ref<Object>> hovered;
    for (Ref<Object> object = target; object; object = object->Parent())
        hovered.insert(hovered.begin(), object);
    const std::vector<Ref<Object>> previous = std::exchange(finger.hovered, hovered);
    const PointerEvent event = MakeEvent(finger, touch);
    for (size_t i = previous.size(); i--;) // the innermost object first
        if (!Contains(hovered, previous[i])) Send(previous[i], &HoverHandler::PointerExit, event);
    for (const Ref<Object>& object : hovered)
        if (!Contains(previous, object)) Send(object, &HoverHandler::PointerEnter, event);
}

void EventSystem::Move(Finger& finger, const Touch& touch)
{
    UpdateHover(finger, touch, HitTop(touch.current)); // something may have covered the target of a resting finger
    if (finger.longPressTarget && !Contains(finger.hovered, finger.longPressTarget)) EndLongPress(finger, touch);
    const bool isDrag = IsDrag(touch.start, touch.current);
    if (!finger.isLongPress && isDrag) finger.longPressTarget = {}; // even if nothing handles the drag
    if (touch.current == finger.lastPosition) return;
    for (Ref<Object> object = finger.target; object;)
    {
        const Ref<Object> parent = object->Parent(); // a handler may destroy the object
        Send(object, &MoveHandler::PointerMove, MakeEvent(finger, touch));
        object = parent;
    }
    if (!finger.isDragging && finger.dragTarget && isDrag) BeginDrag(finger, touch);
    if (finger.isDragging) Send(finger.dragTarget, &DragHandler::Drag, MakeEvent(finger, touch));
    finger.lastPosition = touch.current;
}

void EventSystem::BeginDrag(Finger& finger, const Touch& touch)
{
    finger.isDragging = true;
    EndLongPress(finger, touch);
    if (finger.pressed != finger.dragTarget) // the press turns out to be a drag of another object
    {
        Send(finger.pressTarget, &PressHandler::PointerUp, MakeEvent(finger, touch));
        finger.pressTarget = finger.pressed = {};
    }
    if (finger.clickTarget != finger.dragTarget) finger.clickTarget = {};
    Send(finger.dragTarget, &DragHandler::BeginDrag, MakeEvent(finger, touch));
}

void EventSystem::Release(Finger& finger, Touch& touch, bool isLost)
{
    Move(finger, touch);
    EndLongPress(finger, touch);
    finger.hasEnded = touch.ended = true;
    const PointerEvent event = MakeEvent(finger, touch);
    Send(finger.pressTarget, &PressHandler::PointerUp, event);
    const bool isClick = !isLost && finger.clickTarget && FindTarget<ClickHandler>(finger.target) == finger.clickTarget;
    if (isClick) Click(finger, event);
    if (finger.isDragging) Send(finger.dragTarget, &DragHandler::EndDrag, event);
    for (size_t i = finger.hovered.size(); i--;)
        Send(finger.hovered[i], &HoverHandler::PointerExit, event);
}

void EventSystem::UpdateLongPress(Finger& finger, const Touch& touch)
{
    if (std::exchange(finger.isNew, false) || !finger.longPressTarget || finger.isLongPress) return;
    finger.heldTime += Clock::UnscaledDelta();
    if (finger.heldTime < LongPressTime) return;
    finger.isLongPress = true;
    finger.clickTarget = {};
    Send(finger.longPressTarget, &LongPressHandler::LongPress, MakeEvent(finger, touch));
}

void EventSystem::EndLongPress(Finger& finger, const Touch& touch)
{
    if (std::exchange(finger.isLongPress, false))
        Send(finger.longPressTarget, &LongPressHandler::LongPressEnd, MakeEvent(finger, touch));
    finger.longPressTarget = {};
}

void EventSystem::TurnWheel(glm::vec2 notches)
{
    const glm::vec2 position = Input::PointerPosition();
    const Ref<Object> target = HitTop(position);
    const PointerEvent event{
        .finger = -1, .position = position, .start = position, .delta = notches, .pressed = {}, .over = target};
    Send(FindTarget<WheelHandler>(target), &WheelHandler::Wheel, event);
}

// ---- keys and typing

void EventSystem::HandleKey(const InputEvent& event)
{
    // A held key repeats, and players press a key again if it did nothing. Neither may prolong the pause.
    const bool isOtherKey = std::exchange(_lastKey, event.key) != event.key;
    if (_focus)
    {
        Input::_pressed[size_t(event.key)] = false; // hidden from the game, even if the field gives up the focus now
        Guard("Typing", [&] {
            _focus->KeyTyped(event.key, Input::_held[size_t(Key::Control)], Input::_held[size_t(Key::Shift)]);
        });
        if (event.key == Key::Enter || event.key == Key::Back) _typingUntil = 0; // the player has ended the input
        return;
    }
    if (isOtherKey && IsTyping()) _typingUntil = Clock::Time() + UnexpectedContentDelay;
    if (event.key != Key::Back || !std::exchange(Input::_pressed[size_t(Key::Back)], false)) return;
    _typingUntil = 0;
    GoBack();
}

namespace
{
struct FindBackHandler final : CanvasPass
{
    void VisitGraphic(Graphic& graphic, const GroupState&) override
    {
        for (const auto& component : graphic.Host()->Components())
            if (GetHandler<BackHandler>(*component)) topmost = *component;
    }
    Ref<Component> topmost;
};
}

void EventSystem::GoBack()
{
    FindBackHandler pass;
    Canvas::Visit(pass);
    if (pass.topmost && IsReachable(*pass.topmost->Host()))
        Guard("Back", [&] { dynamic_cast<BackHandler&>(*pass.topmost).GoBack(); });
}

void EventSystem::ChangeFocus(Ref<TypingHandler> field, Ref<Object> host)
{
    if (_focus == field) return;
    const auto previous = std::exchange(_focus, field);
    _focusHost = host;
    if (previous) previous->FocusLost();
    if (!_focus) _typingUntil = Clock::Time() + UnexpectedContentDelay;
}

bool EventSystem::IsTyping() const { return _focus || Clock::Time() < _typingUntil; }
}
