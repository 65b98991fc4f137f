#pragma once
#include "drawing/Material.h"
#include "drawing/Mesh.h"
#include "runtime/Object.h"

namespace Platform
{
struct SkinPose;
class FadeGroup;

// Shows a mesh where its object stands. Equal meshes of one material are drawn together.
class MeshView : public Component
{
public:
    Asset<Platform::Mesh> Mesh;
    Asset<Platform::Material> Material;
    std::shared_ptr<const MaterialValues> Values; // instead of the material's; views that share them are drawn together
    Colour Tint;
    // x: 1 = dissolves. y: 1 = appears, 2 = is hidden, 3 = hidden from others only. z: shines. w: Clock::Time() of its
    // start.
    glm::vec4 Look{0};
    bool CastsShadow = true;

    // In no order; includes those that were destroyed in this frame.
    static const std::vector<MeshView*>& All() { return _all; }

    Ref<FadeGroup> PartOf() const; // may be null
    float Share() const;           // current opacity, from Look

    void Activated() override;
    void Deactivated() override;
    static void Fields(auto& self, auto&& field)
    {
        field("Tint", self.Tint);
        field("CastsShadow", self.CastsShadow);
    }

    virtual const SkinPose* Posed() const { return nullptr; } // null = as the mesh was made

private:
    static inline std::vector<MeshView*> _all;
    size_t _place = 0;
    Ref<FadeGroup> _body;
};
}
