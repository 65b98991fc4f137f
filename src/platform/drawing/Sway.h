#pragma once
#include "runtime/Object.h"

namespace Platform
{
// A gentle movement to and fro.
struct Swing
{
    struct Offset // from the transformation at rest
    {
        glm::vec3 position{0};
        glm::quat rotation{1, 0, 0, 0};
        float scale = 1;
    };

    glm::vec3 Move{0}, Turn{0}; // maximum offsets: units, degrees
    float Grow = 0;             // maximum change of the size, as a share
    float Period = 0;           // seconds; 0 = no swinging
    glm::vec3 Spin{0};          // constant rotation, degrees per second; a swing by Turn replaces it
    bool Moves() const { return Period > 0 || Spin != glm::vec3(0); }
    Offset At(double seconds, float start = 0) const; // start: share of the period by which it is ahead
    static void Fields(auto& self, auto&& field)
    {
        field("Move", self.Move);
        field("Turn", self.Turn);
        field("Grow", self.Grow);
        field("Period", self.Period);
        field("Spin", self.Spin);
    }
};

// Swings its object about its position: a camera, a cape, a flame. Each axis has a period of its own, so that the
// movement doesn't visibly repeat.
class Sway final : public Component
{
public:
    Platform::Swing Swing;
    float Start = 0; // share of the period; 0 = at rest

    void Created() override;
    void Update(float dt) override;
    static void Fields(auto& self, auto&& field)
    {
        Platform::Swing::Fields(self.Swing, field);
        field("Start", self.Start);
    }

private:
    glm::vec3 _position{0}, _scale{1}; // local transformation at rest
    glm::quat _rotation{1, 0, 0, 0};
    double _time = 0;
};
}
