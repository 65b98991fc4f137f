#pragma once
#include "drawing/Material.h"
#include "drawing/Mesh.h"
#include "runtime/Object.h"

namespace Platform
{
struct SkinPose;
class FadeGroup;

// How a view appears and disappears, and how much it shines.
struct MeshAppearance
{
    enum Visibility : uint8_t {
        Visible,
        FadingIn,
        HiddenFromAll,
        HiddenFromOthers // the player still sees it, a little transparent
    };
    bool isDissolving = false;
    Visibility visibility = Visible;
    float shine = 0;      // of metal in the sun; weapons have 1 added, by which the shader knows them
    float changeTime = 0; // Clock::Time() when the other values changed; fading takes a second

    glm::vec4 ForShader() const { return {isDissolving, visibility, shine, changeTime}; }
};

// Shows a mesh where its object stands. Equal meshes of one material are drawn together.
class MeshView : public Component
{
public:
    Asset<Platform::Mesh> Mesh;
    Asset<Platform::Material> Material;
    std::shared_ptr<const MaterialValues> Values; // override the material's; views that share them are drawn together
    Colour Tint;
    MeshAppearance Appearance;
    bool CastsShadow = true;

    // In no order; includes those that were destroyed in this frame.
    static const std::vector<MeshView*>& All() { return _all; }

    Ref<FadeGroup> GetFadeGroup() const; // the group that it fades with; may be null
    float Opacity() const;               // current opacity, from Appearance

    void Activated() override;
    void Deactivated() override;
    static void Fields(auto& self, auto&& field)
    {
        field("Tint", self.Tint);
        field("CastsShadow", self.CastsShadow);
    }

    virtual const SkinPose* CurrentPose() const { return nullptr; } // null = as the mesh was made

private:
    static inline std::vector<MeshView*> _all;
    size_t _index = 0; // in _all
    Ref<FadeGroup> _fadeGroup;
};
}
