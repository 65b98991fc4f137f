#pragma once
#include "drawing/World.h"

namespace Platform
{
// Many equal things that don't move, such as trees, stones and grass, drawn together without an object for each. The
// code that fills it leaves out what the camera doesn't see.
class InstancedMesh final : public Component
{
public:
    std::shared_ptr<const Platform::Mesh> Mesh;
    std::shared_ptr<const Platform::Material> Material; // has to be solid
    // In the world; their memory has to stay valid while they are shown.
    std::vector<std::span<const RenderQueue::Instance>> Instances;
    bool IsSeen = true, CastsShadow = false;
    std::vector<RenderQueue::Instance> Fading; // more instances, which fade by the alpha of their tints

    struct Part // of the mesh
    {
        size_t firstIndex, indexCount;
        float opacity;
    };
    std::vector<Part> Parts; // the remaining parts of its single instance, unless IsWhole
    bool IsWhole = true;

    static const std::vector<InstancedMesh*>& All() { return _all; } // includes those that were destroyed in this frame
    void Activated() override { _all.push_back(this); }
    void Deactivated() override { std::erase(_all, this); }

private:
    static inline std::vector<InstancedMesh*> _all;
};
}
