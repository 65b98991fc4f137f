#pragma once
#include "drawing/CameraShots.h"
#include "runtime/Layers.h"

namespace Platform
{
// A ring around the target. A FreeLook camera moves on three of them and in between.
struct Orbit
{
    float Height = 0, Radius = 5;       // Height: units above the target
    float Amplitude = 0, Frequency = 0; // strength and speed of the shaking there; 0 = none
    static void Fields(auto& self, auto&& field)
    {
        field("Height", self.Height);
        field("Radius", self.Radius);
        field("Amplitude", self.Amplitude);
        field("Frequency", self.Frequency);
    }
};

// An axis that fingers turn. `Input`, from -1 to 1, sets the wanted speed.
struct LookAxis
{
    float Value = 0, MaxSpeed = 180, AccelTime = 0.1f; // MaxSpeed: Value per second; AccelTime: seconds to reach it
    float Input = 0, Speed = 0;                        // Speed: the current one
    void Step(float dt);
    static void Fields(auto& self, auto&& field)
    {
        field("Value", self.Value);
        field("MaxSpeed", self.MaxSpeed);
        field("AccelTime", self.AccelTime);
    }
};

// Moves its shot around a walking target and keeps the target in sight: the shot rises in front of a steep slope, and
// comes nearer where rising isn't enough. Everything else between them fades, see OcclusionFader.
class FreeLook final : public Component
{
public:
    static constexpr int Order = 900; // before the camera moves to its shot

    enum class Stage : uint8_t { Body, Aim, Noise, Final };
    struct State
    {
        glm::vec3 raw{0};        // the position; extensions may change it
        glm::vec3 correction{0}; // added to `raw`
        glm::quat rotation{1, 0, 0, 0};
        glm::vec3 Corrected() const { return raw + correction; }
    };
    // A component on the same object that is called after each stage.
    struct Extension
    {
        virtual void AfterStage(FreeLook& rig, Stage stage, State& state) = 0;

    protected:
        ~Extension() = default;
    };

    enum class BindingMode : uint8_t {
        LockToTargetNoRoll,     // turns with the target
        SimpleFollowWithWorldUp // trails behind the target, wherever the target looks
    };

    Ref<Object> Follow, LookAt; // the shot moves with Follow and looks at LookAt; without LookAt, at Follow
    Orbit Top{7, 7}, Middle{2.5f, 8}, Bottom{-1.3f, 6}; // Bottom is below the feet: the ground stops the camera earlier
    LookAxis X, Y{0.5f, 2};                             // X: degrees around the target; Y: 0 = lowest ring, 1 = highest
    BindingMode Binding = BindingMode::LockToTargetNoRoll;
    bool AvoidsObstacles = true;
    LayerMask Obstacles;     // empty = the ground
    float LookHeight = 1.3f; // units above the feet of the object that it looks at
    float LookUp = 0;        // degrees by which the shot is then turned up, to show more of what is ahead

    std::array<Orbit*, 3> Orbits() { return {&Top, &Middle, &Bottom}; }
    void TurnTo(glm::vec3 position); // turns until the target is between the camera and `position`
    void Created() override;
    void Deactivated() override;
    void LateUpdate(float dt) override;
    static void Fields(auto& self, auto&& field)
    {
        field("Follow", self.Follow);
        field("LookAt", self.LookAt);
        field("Top", self.Top);
        field("Middle", self.Middle);
        field("Bottom", self.Bottom);
        field("X", self.X);
        field("Y", self.Y);
        field("AvoidsObstacles", self.AvoidsObstacles);
        field("Obstacles", self.Obstacles);
        field("LookHeight", self.LookHeight);
        field("LookUp", self.LookUp);
    }

private:
    bool MoveOnRings(State& state, float dt); // returns true if the target has jumped to another position
    void UpdateHeading(glm::vec3 target, bool hasJumped);
    glm::vec3 OffsetOnRings() const; // from the target, if the heading is 0
    void Shake(State& state, float dt);
    void NotifyExtensions(Stage stage, State& state);
    void UpdateFader(glm::vec3 chest, glm::vec3 eye, float dt) const;

    // ---- the ground between the target and the camera; `path` leads from the target's chest to the camera
    void AvoidGround(State& state, glm::vec3 chest, float dt);
    void UpdateTurnSpeed(float dt);
    glm::vec3 ChestAt(glm::vec3 position) const;            // chest height above the ground there, also on steep slopes
    float FreeLength(glm::vec3 from, glm::vec3 path) const; // units from the beginning of the path to the ground
    float FreeShare(glm::vec3 from, glm::vec3 path) const;  // the same as a share of its length
    float FindRise(glm::vec3 chest, glm::vec3 path) const;
    float FindRiseForTurn(glm::vec3 chest, glm::vec3 path) const;
    float FindRiseForWalk(glm::vec3 chest, glm::vec3 path) const;

    glm::vec3 _target{0};     // position of Follow in the last frame, with a smoothed height
    float _heading = 0;       // degrees; the camera looks there while X.Value is 0
    float _lastX = 0;         // X.Value of the last frame
    float _lastDirection = 0; // _heading + X.Value of the last frame
    float _turnSpeed = 0;     // degrees per second
    float _shakeTime = 0;
    float _freeShare = 1; // share of the distance that the ground leaves
    float _rise = 0;      // degrees by which the camera is higher than its ring, to look over the ground
    bool _hasStarted = false, _wasTrailing = false;
};
}
