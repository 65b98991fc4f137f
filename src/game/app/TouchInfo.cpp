#include "app/TouchInfo.h"
#include "runtime/Clock.h"
#include "runtime/Scene.h"
#include "ui/Input.h"
#include "ui/Joystick.h"

namespace GameMain
{
namespace
{
// Returns the distance between the first two fingers in pixels.
float GetSpan() { return glm::distance(Input::Touch(0).current, Input::Touch(1).current); }
}

double TouchInfo::Now() { return Clock::Time(); }

void TouchInfo::Follow(int fingerId)
{
    _fingerId = fingerId;
    _isNewTouch = true;
}

void TouchInfo::OnPointerDown(const PointerEvent&)
{
    const Ref<Object> found = Scene::Find("Joystick");
    const Ref<Joystick> joystick = found ? found->Get<Joystick>() : nullptr;
    const bool isJoystickDragged = joystick && joystick->IsDragged();
    const int touches = Input::TouchCount();
    if (touches == 1 && !isJoystickDragged)
        Follow(Input::Touch(0).id);
    else if (touches == 2 && isJoystickDragged)
    {
        const int otherFinger = Input::Touch(0).id == joystick->PointerId() ? 1 : 0;
        Follow(Input::Touch(otherFinger).id);
    }
    else
    {
        Follow(NoFinger);
        _zoomSpan = touches == 2 ? GetSpan() : 0;
    }
    _previousTouchTime = std::exchange(_currentTouchTime, Now());
}

void TouchInfo::OnPointerUp(const PointerEvent&)
{
    Follow(NoFinger);
    _zoomSpan = 0;
    _lastPosition = {};
    _status = EnTouchStatus::None;
}

void TouchInfo::Update()
{
    if (_fingerId != NoFinger)
    {
        if (const Touch* touch = Input::Find(_fingerId)) TestDrag({touch->current, 0});
    }
    else if (_zoomSpan > 0 && Input::TouchCount() == 2)
    {
        _status = EnTouchStatus::Zoom;
        const float span = GetSpan();
        _zoomDelta = span - std::exchange(_zoomSpan, span);
    }
}

// Detects the start of a drag. It compares the position with that of the last frame, not with the start of the touch: a
// slow movement is no drag.
void TouchInfo::TestDrag(glm::vec3 position)
{
    constexpr float Threshold = 2; // pixels
    const bool hasLastPosition = !std::exchange(_isNewTouch, false);
    if (hasLastPosition && _status == EnTouchStatus::None && glm::distance(position, _lastPosition) > Threshold)
        _status = EnTouchStatus::Drag;
    _lastPosition = position;
}

bool TouchInfo::IsDoubleClick() const
{
    constexpr double MaxInterval = 0.4; // seconds
    const double interval = _currentTouchTime - _previousTouchTime;
    return interval > 0 && interval < MaxInterval;
}
}
