#pragma once
#include "drawing/FilledMesh.h"
#include "drawing/InstancedDraw.h"
#include "runtime/Object.h"
#include <deque>

namespace Platform
{
// A strip between pairs of points, built anew for each frame.
class Ribbon
{
public:
    struct Edge
    {
        glm::vec3 left, right;
        Colour colourLeft{}, colourRight{};
    };
    // For the main camera, until the next frame.
    void Draw(std::span<const Edge> edges, const std::shared_ptr<const Material>& material);

private:
    std::shared_ptr<FilledMesh<RibbonVertex>> _mesh = std::make_shared<FilledMesh<RibbonVertex>>("Ribbon");
};

// Shows the path of a moving object through the air. Older parts fade.
class Trail final : public Component
{
public:
    static constexpr int Order = 1100; // after the followed object has moved

    Asset<Platform::Material> Material; // null = a plain one that glows
    Ref<Object> Follows;                // null = its own object
    glm::vec3 From{0}, To{0, 1, 0};     // edges of the strip, relative to that object
    Colour Tint{255, 233, 196, 176};
    float Seconds = 0.18f;
    bool Shimmers = false; // the air behind it shimmers; only without a Material
    bool IsDrawn = true;   // false: adds nothing, and the existing part fades

    void LateUpdate(float dt) override;
    void Deactivated() override { _points.clear(); }
    static void Fields(auto& self, auto&& field)
    {
        field("Material", self.Material);
        field("Follows", self.Follows);
        field("From", self.From);
        field("To", self.To);
        field("Tint", self.Tint);
        field("Seconds", self.Seconds);
        field("Shimmers", self.Shimmers);
        field("IsDrawn", self.IsDrawn);
    }

private:
    struct Point
    {
        float age;
        glm::vec3 from, to;
    };
    std::deque<Point> _points; // the oldest first
    std::vector<Ribbon::Edge> _edges;
    Ribbon _ribbon;
};

// A thread between two objects.
class LineView final : public Component
{
public:
    static constexpr int Order = 1100;

    Ref<Object> To; // from its own object
    Colour Tint{235, 235, 225, 200};
    float Width = 0.012f;
    float Sag = 0; // how far its middle hangs down

    void LateUpdate(float dt) override;
    static void Fields(auto& self, auto&& field)
    {
        field("To", self.To);
        field("Tint", self.Tint);
        field("Width", self.Width);
        field("Sag", self.Sag);
    }

private:
    std::vector<Ribbon::Edge> _edges;
    Ribbon _ribbon;
};
}
