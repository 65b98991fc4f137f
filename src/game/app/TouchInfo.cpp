#include "app/TouchInfo.h"
#include "runtime/Clock.h"
#include "runtime/Scene.h"
#include "ui/Input.h"
#include "ui/Joystick.h"

namespace GameMain
{
namespace
{
float Span() { return glm::distance(Input::Touch(0).current, Input::Touch(1).current); }
}

double TouchInfo::Now() { return Clock::Time(); }

void TouchInfo::Follow(int fingerId)
{
    _fingerId = fingerId;
    _updateCount = fingerId == NoFinger ? -1 : 0;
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
        Follow(Input::Touch(Input::Touch(0).id == joystick->PointerId() ? 1 : 0).id); // the other finger
    else
    {
        Follow(NoFinger);
        _zoomSpan = touches == 2 ? Span() : 0;
    }
    _previousTouch = std::exchange(_currentTouch, Now());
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
        if (const Touch* touch = Input::Find(_fingerId))
        {
            TestDrag({touch->current, 0});
            ++_updateCount;
        }
    }
    else if (_zoomSpan > 0 && Input::TouchCount() == 2)
    {
        _status = EnTouchStatus::Zoom;
        const float span = Span();
        _zoomDelta = span - std::exchange(_zoomSpan, span);
    }
}

// Compares the position with that of the last frame, not with the start of the touch.
void TouchInfo::TestDrag(glm::vec3 position)
{
    constexpr float Threshold = 2; // pixels
    if (_updateCount != 0 && _status == EnTouchStatus::None && glm::distance(position, _lastPosition) > Threshold)
        _status = EnTouchStatus::Drag;
    _lastPosition = position;
}

bool TouchInfo::IsDoubleClick() const
{
    const double between = _currentTouch - _previousTouch;
    return between > 0 && between < 0.4;
}
}
