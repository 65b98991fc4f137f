#pragma once
#include "core/Names.h"
#include "drawing/MeshView.h"
#include "effects/Curves.h"

// Single trees of a scene, beside the woods that a map's land draws by itself.
namespace GameMain
{
// Branches, fronds and leaves in several degrees of detail, and a picture for far away. Trees keep what the scene shows; who wants
// another degree asks for it.
class TreeLodGroup final : public Component
{
public:
    struct Lod
    {
        float LodValue; // from 1, near, to 0, far
        Ref<MeshView> Renderer;
    };
    enum Part : uint8_t { Branch, Frond, Leaf, Parts };

    // The finest comes first. They throw for a level outside 0 to 1, and for one that isn't lower than the last.
    void AddBranchRenderer(float lodLevel, Ref<MeshView> renderer) { Add(Branch, lodLevel, renderer); }
    void AddFrondRenderer(float lodLevel, Ref<MeshView> renderer) { Add(Frond, lodLevel, renderer); }
    void AddLeafRenderer(float lodLevel, Ref<MeshView> renderer) { Add(Leaf, lodLevel, renderer); }
    void SetBillboardRenderer(float lodLevel, Ref<MeshView> renderer);
    void SetLodLimits(float near, float far) { _near = near, _far = far; }
    void SetBranchAlphaCurve(Curve curve) { _alphaTests[Branch] = std::move(curve); }
    void SetFrondAlphaCurve(Curve curve) { _alphaTests[Frond] = std::move(curve); }
    void SetLeafAlphaCurve(Curve curve) { _alphaTests[Leaf] = std::move(curve); }
    void SetBillboardFadeoutCurve(Curve curve) { _billboardFadeOut = std::move(curve); }

    float ComputeLodLevel() const; // as far as the main camera is; 0 without one
    void UpdateLod(Part part, float level);
    void ActivateImpostor(float level);
    size_t Current(Part part) const { return _current[part]; }

private:
    void Add(Part part, float lodLevel, Ref<MeshView> renderer);
    float _near = 0, _far = 0; // units
    std::array<std::vector<Lod>, Parts> _lods;
    std::array<Curve, Parts> _alphaTests;
    std::array<size_t, Parts> _current{};
    Lod _billboardLod{};
    Curve _billboardFadeOut;
};

// Gives the colours of one tree to all that shows it.
class ImportedTree final : public Component
{
public:
    void Created() override;
    void SetColors(Colour branch, Colour frond, Colour leaf) { _branchColor = branch, _frondColor = frond, _leafColor = leaf; }
    void SetAmbients(Colour branch, Colour frond, Colour leaf) { _branchAmbient = branch, _frondAmbient = frond, _leafAmbient = leaf; }
    void SetDiffuseScale(float x, float y, float z) { _diffuseScale = {x, y, z}; }
    void UpdateMaterial(); // with what was set
    static void Fields(auto& self, auto&& field)
    {
        field("BranchColor", self._branchColor), field("FrondColor", self._frondColor), field("LeafColor", self._leafColor);
        field("BranchAmbient", self._branchAmbient), field("FrondAmbient", self._frondAmbient), field("LeafAmbient", self._leafAmbient);
        field("DiffuseScale", self._diffuseScale);
    }

private:
    std::shared_ptr<MaterialValues> _values;
    Colour _branchColor, _frondColor, _leafColor, _branchAmbient, _frondAmbient, _leafAmbient;
    glm::vec3 _diffuseScale{1};
};
}
