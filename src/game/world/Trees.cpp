#include "world/Trees.h"
#include "drawing/Camera.h"
#include "effects/runtime/TimeEventHelpers.h"
#include <glm/geometric.hpp>
#include <stdexcept>

namespace GameMain
{
namespace
{
void CheckLevel(float lodLevel)
{
    if (!(lodLevel >= 0 && lodLevel <= 1)) throw std::out_of_range("lodLevel must be in [0.0, 1.0]");
}

void Show(const TreeLodGroup::Lod& lod, bool isShown)
{
    if (lod.Renderer) lod.Renderer->SetEnabled(isShown);
}

void SetAlphaTest(const TreeLodGroup::Lod& lod, float value)
{
    if (lod.Renderer && lod.Renderer->Material) lod.Renderer->Material->values.Set("_AlphaTest", value);
}
}

void TreeLodGroup::Add(Part part, float lodLevel, Ref<MeshView> renderer)
{
    CheckLevel(lodLevel);
    if (!_lods[part].empty() && lodLevel >= _lods[part].back().LodValue)
        throw std::logic_error("lods must be added by order");
    _lods[part].push_back({lodLevel, renderer});
}

void TreeLodGroup::SetBillboardRenderer(float lodLevel, Ref<MeshView> renderer)
{
    CheckLevel(lodLevel);
    _billboardLod = {lodLevel, renderer};
}

float TreeLodGroup::ComputeLodLevel() const
{
    const Ref<Camera> camera = Camera::Main();
    if (!camera) return 0;
    const float distance = glm::distance(camera->Host()->Position(), Host()->Position());
    if (_far == _near) return distance <= _near ? 1 : 0;
    return std::clamp(1 - (distance - _near) / (_far - _near), 0.0f, 1.0f);
}

void TreeLodGroup::UpdateLod(Part part, float level)
{
    const std::vector<Lod>& lods = _lods[part];
    if (lods.empty()) return;
    const auto fits = [&](size_t i) { return level <= lods[i].LodValue && level > lods[i + 1].LodValue; };
    size_t current = 0;
    while (current + 1 < lods.size() && !fits(current))
        ++current; // ends with the last one if none fits
    for (size_t i = 0; i < lods.size(); ++i)
        Show(lods[i], i == current);
    SetAlphaTest(lods[current], TimeEventHelpers::Evaluate(_alphaTests[part], level));
    _current[part] = current;
}

void TreeLodGroup::ActivateImpostor(float level)
{
    constexpr float MinInvisible = 254; // with this alpha test, nothing is visible
    for (size_t part = 0; part < PartCount; ++part)
    {
        const std::vector<Lod>& lods = _lods[part];
        if (lods.empty()) continue;
        for (size_t i = 0; i + 1 < lods.size(); ++i)
            Show(lods[i], false);
        const float alphaTest = TimeEventHelpers::Evaluate(_alphaTests[part], level);
        Show(lods.back(), alphaTest < MinInvisible);
        SetAlphaTest(lods.back(), alphaTest);
    }
    Show(_billboardLod, true);
}

void ImportedTree::Created()
{
    _values = std::make_shared<MaterialValues>();
    UpdateMaterial();
    for (const Ref<MeshView>& view : Host()->AllInChildren<MeshView>())
        if (view->Material && !view->Material->name.starts_with("billboard_")) view->Values = _values;
}

void ImportedTree::UpdateMaterial()
{
    _values->Set("_BranchColor", _branchColor);
    _values->Set("_FrondColor", _frondColor);
    _values->Set("_LeafColor", _leafColor);
    _values->Set("_BranchAmbient", _branchAmbient);
    _values->Set("_FrondAmbient", _frondAmbient);
    _values->Set("_LeafAmbient", _leafAmbient);
    _values->Set("_Color", _leafAmbient); // for shaders with a single colour
    _values->Set("_DiffuseScale", glm::vec4(_diffuseScale, 0));
}
}
