#include "ui/Gestures.h"
#include "machine/Device.h"
#include "runtime/Object.h"
#include "ui/EventSystem.h"
#include <algorithm>
#include <glm/geometric.hpp>

namespace Platform
{
glm::vec2 GestureFinger::ScaledDelta() const
{
    constexpr float ReferenceDpi = 200;
    const float dpi = Device::Dpi;
    return (current - last) * (dpi > 0 ? ReferenceDpi / dpi : 1);
}

std::vector<GestureFinger> Gestures::Fingers(bool withThoseOnScreens)
{
    std::vector<GestureFinger> fingers;
    const EventSystem& events = *EventSystem::Current();
    for (int i = 0; i < Input::TouchCount(); ++i)
    {
        const Touch& touch = Input::Touch(i);
        const bool beganOver = events.BeganOver(touch.id);
        if (beganOver && !withThoseOnScreens) continue;
        fingers.push_back({.id = touch.id,
                           .start = touch.start,
                           .last = touch.last,
                           .current = touch.current,
                           .beganOver = beganOver,
                           .isOver = events.IsOver(touch.id)});
    }
    return fingers;
}

glm::vec2 Gestures::ScaledDelta(const std::vector<GestureFinger>& fingers)
{
    glm::vec2 sum(0);
    for (const GestureFinger& f : fingers)
        sum += f.ScaledDelta();
    return fingers.empty() ? sum : sum / float(fingers.size());
}

float Gestures::PinchRatio(const std::vector<GestureFinger>& fingers)
{
    if (fingers.size() < 2) return 1;
    const float previous = glm::distance(fingers[0].last, fingers[1].last);
    const float current = glm::distance(fingers[0].current, fingers[1].current);
    return previous > 1 && current > 1 ? previous / current : 1; // up to a pixel, the ratio would jump
}

void PinchZoom::LateUpdate(float)
{
    const float ratio = Gestures::PinchRatio(Gestures::Fingers());
    if (ratio == 1) return;
    Zoom = std::clamp(Zoom * ratio, MinZoom, std::max(MinZoom, MaxZoom));
    SetZoom(Zoom);
}

void PitchYaw::LateUpdate(float)
{
    const auto fingers = Gestures::Fingers();
    if (fingers.size() == 1)
    {
        const glm::vec2 movement = fingers[0].ScaledDelta() * GetSensitivity();
        Pitch = std::clamp(Pitch - movement.y * PitchSensitivity, MinPitch, std::max(MinPitch, MaxPitch));
        Yaw += movement.x * YawSensitivity;
    }
    Host()->SetLocalAngles({Pitch, Yaw, 0});
}

void RotateEffect::Update(float dt) { Host()->Rotate({0, 1, 0}, (Fast ? FastSpeed : SlowSpeed) * dt); }
}
