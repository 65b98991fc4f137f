#include "ui/Input.h"
#include "drawing/Surface.h"
#include "runtime/Clock.h"
#include "runtime/Find.h"
#include "runtime/Frame.h"
#include "ui/EventSystem.h"
#include <algorithm>
#include <utility>

namespace Platform
{
const bool Input::IsRegistered = [] {
    Frame::AddToStep(FrameStep::Pointer, &EventSystem::Step);
    Frame::AddToStep(FrameStep::Saving, &Input::EndFrame); // the last step: the whole frame sees its input
    static const Lifetime Life;
    Surface::FocusChanged().Add(Life, [](bool isFocused) {
        if (!isFocused) ReleaseAll();
    });
    return true;
}();

void Input::Post(InputEvent event) { _queue.push_back(std::move(event)); }

bool Input::Pressed(Key key) { return _pressed[size_t(key)] && !EventSystem::Current()->IsTyping(); }
bool Input::Held(Key key) { return _held[size_t(key)] && !EventSystem::Current()->IsTyping(); }

Touch* Input::FindByDevice(int64_t device)
{
    const auto found = std::ranges::find_if(_touches, [&](const auto& t) { return t.device == device && !t.ended; });
    return found == _touches.end() ? nullptr : &*found;
}

const Touch* Input::Find(int id) { return FindBy(_touches, id, &Platform::Touch::id); }

// Remembers the state of the mouse. The left button turns into a finger.
void Input::HandleMouse(InputEvent& event)
{
    using Kind = InputEvent::Kind;
    _mouse = event.position;
    if (event.kind == Kind::MouseDown) _buttons |= 1u << event.id;
    if (event.kind == Kind::MouseUp) _buttons &= ~(1u << event.id);
    if (event.id != 0 && event.kind != Kind::MouseMove) return;
    // The kinds for fingers and for the mouse have the same order: down, move, up.
    event.kind = Kind(event.kind - Kind::MouseDown + Kind::FingerDown);
    event.id = MouseFinger;
}

void Input::AddTouch(const InputEvent& event)
{
    int id = 0; // the smallest free one
    auto next = _touches.begin();
    for (; next != _touches.end() && next->id == id; ++next)
        ++id;
    _touches.insert(
        next,
        {.id = id, .start = event.position, .last = event.position, .current = event.position, .device = event.id});
}

std::optional<InputEvent> Input::Next()
{
    if (_handledCount == _queue.size())
    {
        _queue.clear();
        _handledCount = 0;
        return {};
    }
    InputEvent event = std::move(_queue[_handledCount++]);
    using Kind = InputEvent::Kind;
    if (event.kind >= Kind::MouseDown && event.kind <= Kind::MouseUp) HandleMouse(event);
    Platform::Touch* touch = FindByDevice(event.id);
    switch (event.kind)
    {
    case Kind::FingerDown:
        if (!touch) AddTouch(event); // otherwise the device repeats itself
        break;
    case Kind::FingerMove:
    case Kind::FingerUp:
        if (touch) touch->current = event.position;
        Clock::KeepSmooth();
        break;
    case Kind::Wheel: _wheel += event.position; break;
    // Held keys repeat themselves.
    case Kind::KeyDown: _pressed[size_t(event.key)] |= !std::exchange(_held[size_t(event.key)], true); break;
    case Kind::KeyUp: _held[size_t(event.key)] = false; break;
    default: break;
    }
    return event;
}

void Input::BeginStep()
{
    for (auto& touch : _touches)
        touch.last = touch.current;
}

void Input::EndFrame()
{
    std::erase_if(_touches, [](const auto& t) { return t.ended; });
    std::ranges::fill(_pressed, false);
    _wheel = {0, 0};
}

void Input::ReleaseAll()
{
    for (const auto& touch : _touches)
        if (!touch.ended) Post({.kind = InputEvent::FingerLost, .id = touch.device, .position = touch.current});
    for (size_t key = 0; key < std::size(_held); ++key)
        if (_held[key]) Post({.kind = InputEvent::KeyUp, .key = Key(key)});
    _buttons = 0;
}

void Input::Clear()
{
    _queue.clear();
    _touches.clear();
    _handledCount = 0;
    _buttons = 0;
    std::ranges::fill(_held, false);
    EventSystem& system = *EventSystem::Current();
    system._lastClick.until = system._changedClick.until = system._typingUntil = 0;
    EndFrame();
}
}
