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

    // Ignored if too many are shown.
    virtual void Create(Ref<Object> target, int32_t damage, bool miss, bool critical, bool self);
    // For new numbers.
    void SetTemplate(Asset<Template> ui, Ref<Object> parent)
    {
        _template = std::move(ui);
        _parent = parent;
    }
    void LateUpdateComponent(DamageText& text);
    size_t CountActive() const { return _pool ? _pool->Count() - _pool->Kept() : 0; }

    void Created() override;

private:
    glm::vec2 FreePlace(glm::vec3 at);

    struct Taken
    {
        glm::vec2 at;
        double until;
    };
    std::vector<Taken> _taken; // where numbers have just begun to rise
    Asset<Template> _template;
    Ref<Object> _parent;
    std::optional<ObjectPool<Ref<DamageText>>> _pool;
};
}
