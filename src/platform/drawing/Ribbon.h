#pragma once
#include "drawing/FilledMesh.h"
#include "drawing/InstancedDraw.h"
#include "runtime/Object.h"
#include <deque>

namespace Platform
{
// A strip that connects pairs of points, built anew for each frame.
class Ribbon
{
public:
    struct Edge
    {
        glm::vec3 left, right;
        Colour colourLeft{}, colourRight{};
    };
    // In this frame, for the main camera.
    void Draw(std::span<const Edge> edges, const std::shared_ptr<const Material>& material);

private:
    std::shared_ptr<FilledMesh<RibbonVertex>> _mesh = std::make_shared<FilledMesh<RibbonVertex>>("Ribbon");
};

// Shows the path of a moving object through the air. Older parts fade.
class Trail final : public Component
{
public:
    static constexpr int Order = 1100; // after the followed object has moved

    Asset<Platform::Material> Material; // null = plain
    Ref<Object> Follows;                // null = its own object
    glm::vec3 From{0}, To{0, 1, 0};     // edges of the strip, relative to that object
    Colour Tint{255, 233, 196, 176};
    float Seconds = 0.18f;
    bool Shimmers = false; // like hot air; only without a Material
    bool IsDrawn = true;   // false: the trail gets no longer, and its existing part fades

    void LateUpdate(float dt) override;
    void Deactivated() override { _pastEdges.clear(); }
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
    struct PastEdge
    {
        float age; // seconds
        glm::vec3 from, to;
    };
    std::deque<PastEdge> _pastEdges; // one for each frame, the oldest first
    std::vector<Ribbon::Edge> _edges;
    Ribbon _ribbon;
};

// A thread between two objects, such as a fishing line.
class LineView final : public Component
{
public:
    static constexpr int Order = 1100;

    Ref<Object> To; // the other end; the thread begins at its own object
    Colour Tint{235, 235, 225, 200};
    float Width = 0.012f;
    float Sag = 0; // units by which the middle hangs down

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
