#pragma once
#include "drawing/Camera.h"

namespace Platform
{
// A place for the camera. The one with the highest priority is live, among equals the one that was shown last.
class Shot final : public Component
{
public:
    float FieldOfView = 47, OrthographicSize = 0, WideAs = 0; // as of a camera
    int Priority = 0;

    static const Shot* Live(); // none without one
    void Activated() override { _shown.push_back(this); }
    void Deactivated() override { std::erase(_shown, this); }
    static void Fields(auto& self, auto&& field)
    {
        field("FieldOfView", self.FieldOfView);
        field("OrthographicSize", self.OrthographicSize);
        field("WideAs", self.WideAs);
        field("Priority", self.Priority);
    }

private:
    static inline std::vector<Shot*> _shown;
};

// Keeps its shot at a distance from somebody, who stays in the middle however the shot is turned.
class Framing final : public Component
{
public:
    static constexpr int Order = 900; // before the camera goes to its shot
    Ref<Object> Follow;
    float Distance = 10;
    glm::vec3 Offset{0}; // from whom it follows to the middle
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

// Takes its camera to the live shot, and follows that one when it moves.
class ShotBlender final : public Component
{
public:
    static constexpr int Order = 1000;
    float Seconds = 2;             // of the next way to another shot, where it arrives gently; 0: it cuts
    bool IgnoresTimeScale = false; // goes on while the game stands still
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
    View _from;
    int32_t _shot = 0;           // its id
    float _whole = 0, _left = 0; // of the way, in seconds
};
}
