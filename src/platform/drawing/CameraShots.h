#pragma once
#include "drawing/Camera.h"

namespace Platform
{
// A position and view for the camera. The camera uses the live shot: the active one with the highest priority; among
// equal ones, the one that was activated last.
class Shot final : public Component
{
public:
    float FieldOfView = 47, OrthographicSize = 0, WideAs = 0; // as in Camera
    int Priority = 0;

    static const Shot* Live(); // null without one
    void Activated() override { _active.push_back(this); }
    void Deactivated() override { std::erase(_active, this); }
    static void Fields(auto& self, auto&& field)
    {
        field("FieldOfView", self.FieldOfView);
        field("OrthographicSize", self.OrthographicSize);
        field("WideAs", self.WideAs);
        field("Priority", self.Priority);
    }

private:
    static inline std::vector<Shot*> _active;
};

// Keeps its shot at a distance from an object, which stays in the middle of the picture however the shot is turned.
class Framing final : public Component
{
public:
    static constexpr int Order = 900; // before the camera moves to its shot
    Ref<Object> Follow;
    float Distance = 10;
    glm::vec3 Offset{0}; // from the followed object to the middle of the picture
    void LateUpdate(float) override
    {
        if (Follow) Host()->SetPosition(Follow->Position() + Offset - Host()->Forward() * Distance);
    }
    static void Fields(auto& self, auto&& field)
    {
        field("Follow", self.Follow);
        field("Distance", self.Distance);
        field("Offset", self.Offset);
    }
};

// Moves its camera to the live shot, and follows that shot when it moves.
class ShotBlender final : public Component
{
public:
    static constexpr int Order = 1000;
    float Seconds = 2;             // duration of the next move to another shot, which slows down at its end; 0 = cut
    bool IgnoresTimeScale = false; // also moves while game time stands still
    void LateUpdate(float dt) override;
    static void Fields(auto& self, auto&& field)
    {
        field("Seconds", self.Seconds);
        field("IgnoresTimeScale", self.IgnoresTimeScale);
    }

private:
    struct View
    {
        glm::vec3 position{0};
        glm::quat rotation{1, 0, 0, 0};
        float fieldOfView = 0;
    };
    View _start;         // of the current move
    int32_t _shot = 0;   // ID of the shot to which the camera moves; 0 = none yet
    float _duration = 0; // seconds of the current move
    float _secondsLeft = 0;
};
}
