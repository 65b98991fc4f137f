#pragma once
#include "drawing/World.h"

namespace Platform
{
// Many equal things at rest, drawn together without an object for each: trees, stones, grass. Who fills it leaves out
// what the camera doesn't see.
class Crowd final : public Component
{
public:
    std::shared_ptr<const Platform::Mesh> Mesh;
    std::shared_ptr<const Platform::Material> Material;          // a solid one
    std::vector<std::span<const WorldList::Instance>> Instances; // in the world; they stay where they are while it shows them
    bool IsSeen = true, CastsShadow = false;
    std::vector<WorldList::Instance> Fading; // by the alpha of their tints

    struct Part // of the mesh
    {
        size_t from, indices;
        float share; // that is seen
    };
    std::vector<Part> Parts; // all that are left of its single instance, unless that is whole
    bool IsWhole = true;

    static const std::vector<Crowd*>& All() { return _all; } // with those that died in this frame
    void Activated() override { _all.push_back(this); }
    void Deactivated() override { std::erase(_all, this); }

private:
    static inline std::vector<Crowd*> _all;
};
}
