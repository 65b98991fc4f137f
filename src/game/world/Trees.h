#pragma once
#include "core/Namespaces.h"
#include "drawing/MeshView.h"
#include "effects/Curves.h"

// Single trees of a scene. Woods are drawn by the map's land instead.
namespace GameMain
{
// Branches, fronds and leaves in several levels of detail, and a billboard for a far tree. The level doesn't change by
// itself: call UpdateLod() or ActivateImpostor().
class TreeLodGroup final : public Component
{
public:
    struct Lod
    {
        float LodValue; // from 1, near, to 0, far
        Ref<MeshView> Renderer;
    };
    enum Part : uint8_t { Branch, Frond, Leaf, PartCount };

    // Add the finest level first, with 1: nearer than the first level, UpdateLod() shows the last one. These functions
    // throw for a level outside 0 to 1, and for one that isn't lower than the last of its part.
    void AddBranchRenderer(float lodLevel, Ref<MeshView> renderer) { Add(Branch, lodLevel, renderer); }
    void AddFrondRenderer(float lodLevel, Ref<MeshView> renderer) { Add(Frond, lodLevel, renderer); }
    void AddLeafRenderer(float lodLevel, Ref<MeshView> renderer) { Add(Leaf, lodLevel, renderer); }
    void SetBillboardRenderer(float lodLevel, Ref<MeshView> renderer);
    void SetLodLimits(float near, float far) // distances in units for the levels 1 and 0
    {
        _near = near;
        _far = far;
    }
    // Alpha tests by level.
    void SetBranchAlphaCurve(Curve curve) { _alphaTests[Branch] = std::move(curve); }
    void SetFrondAlphaCurve(Curve curve) { _alphaTests[Frond] = std::move(curve); }
    void SetLeafAlphaCurve(Curve curve) { _alphaTests[Leaf] = std::move(curve); }
    void SetBillboardFadeoutCurve(Curve curve) { _billboardFadeOut = std::move(curve); }

    float ComputeLodLevel() const;          // by the distance to the main camera; 0 without one
    void UpdateLod(Part part, float level); // shows the meshes for this level
    void ActivateImpostor(float level);     // shows the billboard, and the coarsest meshes while they aren't faded out
    size_t Current(Part part) const { return _current[part]; } // index of the shown level

private:
    void Add(Part part, float lodLevel, Ref<MeshView> renderer);
    float _near = 0, _far = 0; // units
    std::array<std::vector<Lod>, PartCount> _lods;
    std::array<Curve, PartCount> _alphaTests;
    std::array<size_t, PartCount> _current{};
    Lod _billboardLod{};
    Curve _billboardFadeOut; // not used yet: the billboard doesn't fade
};

// Gives the colours of a tree to its meshes, except those with a material "billboard_...". The shaders don't use them
// yet.
class ImportedTree final : public Component
{
public:
    void Created() override;
    void SetColors(Colour branch, Colour frond, Colour leaf)
    {
        _branchColor = branch;
        _frondColor = frond;
        _leafColor = leaf;
    }
    void SetAmbients(Colour branch, Colour frond, Colour leaf)
    {
        _branchAmbient = branch;
        _frondAmbient = frond;
        _leafAmbient = leaf;
    }
    void SetDiffuseScale(float x, float y, float z) { _diffuseScale = {x, y, z}; }
    void UpdateMaterial(); // applies the values that were set
    static void Fields(auto& self, auto&& field)
    {
        field("BranchColor", self._branchColor);
        field("FrondColor", self._frondColor);
        field("LeafColor", self._leafColor);
        field("BranchAmbient", self._branchAmbient);
        field("FrondAmbient", self._frondAmbient);
        field("LeafAmbient", self._leafAmbient);
        field("DiffuseScale", self._diffuseScale);
    }

private:
    std::shared_ptr<MaterialValues> _values;
    Colour _branchColor, _frondColor, _leafColor, _branchAmbient, _frondAmbient, _leafAmbient;
    glm::vec3 _diffuseScale{1};
};
}
