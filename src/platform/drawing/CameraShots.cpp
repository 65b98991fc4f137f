#include "drawing/CameraShots.h"
#include "runtime/Clock.h"
#include <cmath>

namespace Platform
{
const Shot* Shot::Live()
{
    const Shot* live = nullptr;
    for (const Shot* shot : _active)
        if (IsAlive(shot->Id()) && (!live || shot->Priority >= live->Priority)) live = shot; // >=: the last of equals
    return live;
}

void ShotBlender::LateUpdate(float dt)
{
    const Shot* shot = Shot::Live();
    const Ref<Camera> camera = Host()->Get<Camera>();
    if (!shot || !camera) return;
    _secondsLeft = std::max(_secondsLeft - (IgnoresTimeScale ? Clock::UnscaledDelta() : dt), 0.0f);
    if (_shot != shot->Id())
    {
        const bool isFirst = !std::exchange(_shot, shot->Id());
        _start = {Host()->Position(), Host()->Rotation(), camera->FieldOfView};
        _secondsLeft = _duration = isFirst ? 0 : Seconds;
    }
    const float left = _secondsLeft > 0 ? _secondsLeft / _duration : 0;
    const float progress = 1 - left * left; // slows down at the end
    Host()->SetPosition(glm::mix(_start.position, shot->Host()->Position(), progress));
    Host()->SetRotation(glm::slerp(_start.rotation, shot->Host()->Rotation(), progress));
    camera->OrthographicSize = shot->OrthographicSize;
    camera->WideAs = shot->WideAs;
    camera->FieldOfView = std::lerp(_start.fieldOfView, shot->FieldOfView, progress);
}
}
