#pragma once
#include "runtime/Component.h"
#include <glm/vec2.hpp>
#include <vector>

namespace Platform
{
struct GestureFinger
{
    int id;
    glm::vec2 start, last, current; // pixels
    bool beganOver, isOver;         // came down on a screen, not on the world; is over one now
    glm::vec2 ScaledDelta() const;  // movement since the last frame, as on a screen with 200 dots per inch
};

// The fingers that touch the world instead of a screen, and their gestures.
class Gestures
{
public:
    static std::vector<GestureFinger> Fingers(bool withThoseOnScreens = false); // true: also those that touch a screen
    static glm::vec2 ScaledDelta(const std::vector<GestureFinger>& fingers);    // the mean of their movements
    // Below 1 while two fingers move apart; 1 with fewer than two.
    static float PinchRatio(const std::vector<GestureFinger>& fingers);
};

// Changes a zoom value with two fingers; smaller = nearer.
class PinchZoom : public Component
{
public:
    float Zoom = 50, MinZoom = 10, MaxZoom = 60;
    virtual void SetZoom(float /*current*/) {} // called after each change
    void LateUpdate(float dt) override;
    static void Fields(auto& self, auto&& field)
    {
        field("Zoom", self.Zoom);
        field("Least", self.MinZoom);
        field("Most", self.MaxZoom);
    }
};

// Turns the object with one finger.
class PitchYaw : public Component
{
public:
    float Pitch = 0, Yaw = 0, MinPitch = -90, MaxPitch = 90;
    float PitchSensitivity = 0.25f, YawSensitivity = 0.25f; // degrees per scaled pixel
    virtual float GetSensitivity() { return 1; }
    void RotateTo(glm::vec2 degrees)
    {
        Pitch = degrees.x;
        Yaw = degrees.y;
    }
    void LateUpdate(float dt) override;
    static void Fields(auto& self, auto&& field)
    {
        field("Pitch", self.Pitch);
        field("Yaw", self.Yaw);
        field("LeastPitch", self.MinPitch);
        field("MostPitch", self.MaxPitch);
        field("PitchSensitivity", self.PitchSensitivity);
        field("YawSensitivity", self.YawSensitivity);
    }
};

// Turns its object about its own upright axis, slowly or fast. Purely decorative.
class RotateEffect final : public Component
{
public:
    float SlowSpeed = 30, FastSpeed = 180; // degrees a second
    bool Fast = false;
    void Update(float dt) override;
    static void Fields(auto& self, auto&& field)
    {
        field("SlowSpeed", self.SlowSpeed);
        field("FastSpeed", self.FastSpeed);
        field("Fast", self.Fast);
    }
};
}
