#include "drawing/CameraShots.h"
#include "runtime/Clock.h"
#include <cmath>

namespace Platform
{
const Shot* Shot::Live()
{
    const Shot* live = nullptr;
    for (const Shot* shot : _shown)
        if (IsAlive(shot->Id()) && (!live || shot->Priority >= live->Priority)) live = shot; // the last of equals
    return live;
}

void ShotBlender::LateUpdate(float dt)
{
    const Shot* shot = Shot::Live();
    const Ref<Camera> camera = Host()->Get<Camera>();
    if (!shot || !camera) return;
    _left = std::max(_left - (IgnoresTimeScale ? Clock::UnscaledDelta() : dt), 0.0f);
    if (_shot != shot->Id())
    {
        const bool isFirst = !std::exchange(_shot, shot->Id());
        _from = {Host()->Position(), Host()->Rotation(), camera->FieldOfView};
        _left = _whole = isFirst ? 0 : Seconds;
    }
    const float left = _left > 0 ? _left / _whole : 0, share = 1 - left * left;
    Host()->SetPosition(glm::mix(_from.position, shot->Host()->Position(), share));
    Host()->SetRotation(glm::slerp(_from.rotation, shot->Host()->Rotation(), share));
    camera->OrthographicSize = shot->OrthographicSize;
    camera->WideAs = shot->WideAs;
    camera->FieldOfView = std::lerp(_from.fieldOfView, shot->FieldOfView, share);
}
}
