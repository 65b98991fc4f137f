#pragma once
#include "drawing/World.h"

namespace Platform
{
// Many equal plants, stones or buildings that don't move, drawn together without an object for each. The code that
// fills it in leaves out what the camera doesn't see.
class InstancedMesh final : public Component
{
public:
    std::shared_ptr<const Platform::Mesh> Mesh;
    std::shared_ptr<const Platform::Material> Material; // has to be opaque
    // Their memory has to stay valid while they are shown.
    std::vector<std::span<const RenderQueue::Instance>> Instances;
    bool IsSeen = true, CastsShadow = false;
    std::vector<RenderQueue::Instance> Fading; // more instances, transparent by the alpha of their tints

    struct Part // of the mesh
    {
        size_t firstIndex, indexCount;
        float opacity;
    };
    bool IsWhole = true; // false: there is a single instance, and only `Parts` of it are drawn
    std::vector<Part> Parts;

    static const std::vector<InstancedMesh*>& All() { return _all; } // includes those that were destroyed in this frame
    void Activated() override { _all.push_back(this); }
    void Deactivated() override { std::erase(_all, this); }

private:
    static inline std::vector<InstancedMesh*> _all;
};
}
