#pragma once
#include "drawing/CameraShots.h"
#include "runtime/Layers.h"

namespace Platform
{
// One of the rings around its target on which a free look moves.
struct Orbit
{
    float Height = 0, Radius = 5;       // Height: above the target
    float Amplitude = 0, Frequency = 0; // how strongly and how fast it shakes there; 0: not at all
    static void Fields(auto& self, auto&& field)
    {
        field("Height", self.Height);
        field("Radius", self.Radius);
        field("Amplitude", self.Amplitude);
        field("Frequency", self.Frequency);
    }
};

// What fingers turn: `Input` of -1 to 1 brings it to its full speed within some seconds.
struct LookAxis
{
    float Value = 0, MaxSpeed = 180, AccelTime = 0.1f; // Value a second
    float Input = 0, Speed = 0;                        // Speed: now
    void Step(float dt);
    static void Fields(auto& self, auto&& field)
    {
        field("Value", self.Value);
        field("MaxSpeed", self.MaxSpeed);
        field("AccelTime", self.AccelTime);
    }
};

// Moves its shot around a target that walks, and keeps it in sight: over him before a steep slope, and nearer where the ground leaves
// no other way. All else that comes between them isn't drawn, see InSight.
class FreeLook final : public Component
{
public:
    static constexpr int Order = 900; // before the camera goes to its shot

    enum class Stage : uint8_t { Body, Aim, Noise, Final };
    struct State
    {
        glm::vec3 raw{0};        // extensions may change it
        glm::vec3 correction{0}; // comes on top of it
        glm::quat rotation{1, 0, 0, 0};
        glm::vec3 Corrected() const { return raw + correction; }
    };
    // A component beside it that looks on after each stage.
    struct Extension
    {
        virtual void AfterStage(FreeLook& rig, Stage stage, State& state) = 0;

    protected:
        ~Extension() = default;
    };

    enum class BindingMode : uint8_t { LockToTargetNoRoll, SimpleFollowWithWorldUp };

    Ref<Object> Follow, LookAt; // the shot moves with the one and looks at the other
    Orbit Top{7, 7}, Middle{2.5f, 8}, Bottom{-1.3f, 6};
    LookAxis X, Y{0.5f, 2};                                // degrees around it; 0 on the lowest ring to 1 on the highest
    BindingMode Binding = BindingMode::LockToTargetNoRoll; // it turns with the target, or trails behind it
    bool AvoidsObstacles = true;
    LayerMask Obstacles;     // none: the ground
    float LookHeight = 1.3f; // above the feet of whom it looks at
    float LookUp = 0;        // degrees that it then turns up: he stands low on the screen, and more lies ahead of him

    std::array<Orbit*, 3> Orbits() { return {&Top, &Middle, &Bottom}; }
    void TurnTo(glm::vec3 place); // it lies ahead of the target then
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
    bool Body(State& state, float dt); // true: he is suddenly elsewhere
    void Avoid(State& state, glm::vec3 from, float dt);
    glm::vec3 ChestAt(glm::vec3 place) const;           // of who stands there, however steep the way to it is
    float FreeWay(glm::vec3 from, glm::vec3 way) const; // units of it
    float FindRise(glm::vec3 from, glm::vec3 way) const;
    void Noise(State& state, float dt);
    void Tell(Stage stage, State& state);

    glm::vec3 _target{0};
    float _heading = 0, _turned = 0, _time = 0;
    float _looks = 0, _turns = 0; // where to, in degrees; how fast that changes, a second
    float _share = 1, _rise = 0;  // of the distance that obstacles leave; degrees that it looks further down for them
    bool _began = false, _trails = false;
};
}
