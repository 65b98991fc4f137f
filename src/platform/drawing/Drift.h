#pragma once
#include "runtime/Object.h"

namespace Platform
{
struct Swing
{
    struct Away // from its place
    {
        glm::vec3 position{0};
        glm::quat rotation{1, 0, 0, 0};
        float scale = 1;
    };

    glm::vec3 Move{0}, Turn{0}; // how far at most: units, degrees
    float Grow = 0;             // share of its size
    float Period = 0;           // seconds; 0: it doesn't swing
    glm::vec3 Spin{0};          // goes round: degrees a second
    bool Moves() const { return Period > 0 || Spin != glm::vec3(0); }
    Away At(double seconds, float start = 0) const; // start: share of the period
    static void Fields(auto& self, auto&& field)
    {
        field("Move", self.Move), field("Turn", self.Turn), field("Grow", self.Grow), field("Period", self.Period);
        field("Spin", self.Spin);
    }
};

// Swings gently about the place where its object stands: a camera, a cape, a flame. Each axis has a time of its own, so
// that nobody sees it come back.
class Drift final : public Component
{
public:
    Platform::Swing Swing;
    float Start = 0; // share of the period; 0: at its place

    void Created() override;
    void Update(float dt) override;
    static void Fields(auto& self, auto&& field)
    {
        Platform::Swing::Fields(self.Swing, field);
        field("Start", self.Start);
    }

private:
    glm::vec3 _position{0}, _scale{1};
    glm::quat _rotation{1, 0, 0, 0};
    double _time = 0;
};
}
