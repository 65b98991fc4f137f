#pragma once
#include "assets/Template.h"
#include "core/ComponentSystem.h"
#include "effects/DamageText.h"
#include "ui/ObjectPool.h"

namespace GameMain
{
// Shows the damage numbers that rise from characters. They are children of its object, and outlive scenes with it.
class DamageEffectManager : public ComponentSystemHS<DamageText, DamageEffectManager>
{
public:
    static constexpr std::string_view Model = "GamePlay/DamageEffect/DamageText.xml";

    // Shows a number above the target, unless too many are shown already. `self` = the local player was hit.
    virtual void Create(Ref<Object> target, int32_t damage, bool miss, bool critical, bool self);
    // The template and the parent of new numbers.
    void SetTemplate(Asset<Template> ui, Ref<Object> parent)
    {
        _template = std::move(ui);
        _parent = parent;
    }
    void LateUpdateComponent(DamageText& text);
    size_t CountActive() const { return _pool ? _pool->Count() - _pool->CountFree() : 0; }

    void Created() override;

private:
    glm::vec2 FindFreeOffset(glm::vec3 start);

    struct OccupiedSpot // where a number has just begun to rise
    {
        glm::vec2 position; // as the camera sees it
        double endTime;
    };
    std::vector<OccupiedSpot> _occupiedSpots;
    Asset<Template> _template;
    Ref<Object> _parent;
    std::optional<ObjectPool<Ref<DamageText>>> _pool;
};
}
