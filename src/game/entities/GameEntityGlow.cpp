#include "data/ItemData.h"
#include "entities/GameEntity.h"

// The glow of refined weapons and armour.
namespace GameMain
{
namespace
{
struct Glow
{
    int32_t right = 0, left = 0; // effects for level 7; 0 = none
    glm::vec3 at{0};             // offset from the hand
};
constexpr int32_t FirstGlowing = 7;

Glow GlowOf(EnumWeaponSubTypes weapon)
{
    switch (weapon)
    {
    case WEAPON_DAGGER: return {EFFECT_REFINED + 10, EFFECT_REFINED + 13};
    case WEAPON_CLAW:
        return {EFFECT_REFINED + 10, EFFECT_REFINED + 13, {0, -0.18f, 0.2f}}; // below the fist, not ahead of it
    case WEAPON_BOW: return {EFFECT_REFINED + 4};
    case WEAPON_BELL:
    case WEAPON_ARROW: return {EFFECT_REFINED + 10};
    case WEAPON_FAN: return {EFFECT_REFINED + 7};
    default: return {EFFECT_REFINED + 1};
    }
}
int32_t RefineOf(const ItemData& item) { return std::max(int32_t(item.GetRefine()) + item.GainSocketPct, 3) - 3; }
bool IsIn(int32_t item, int32_t first, int32_t last) { return item >= first && item <= last; }
}

void GameEntity::ShowRefineEffect(const ItemData& item)
{
    if (_isSoul) return;
    const bool isCostume = item.GetType() == ITEM_TYPE_COSTUME;
    const int32_t refine = isCostume ? FirstGlowing + 2 : RefineOf(item), level = refine - FirstGlowing;
    if (item.GetType() == ITEM_TYPE_WEAPON || (isCostume && item.GetCostumeType() == COSTUME_WEAPON))
    {
        ClearWeaponRefineEffect();
        if (level < 0) return;
        const Glow glow = GlowOf(item.GetWeaponType());
        Ref<IParticleEffect> shown;
        _swordRefineEffectRight = AttachEffect(uint32_t(glow.right + level), shown, glow.at);
        if (glow.left) _swordRefineEffectLeft = AttachEffect(uint32_t(glow.left + level), shown, glow.at);
    }
    else if (item.GetType() == ITEM_TYPE_ARMOR || (isCostume && item.GetCostumeType() == COSTUME_BODY))
    {
        ClearArmorRefineEffect();
        if (!isCostume && item.GetArmorType() != ARMOR_BODY) return;
        const auto show = [&](int32_t effect) { _armorRefineEffect = AttachEffect(EnumEffect(effect)); };
        if (!isCostume && (IsIn(item.Id, 12010, 12049) || IsIn(item.Id, 21080, 21089)))
        {
            show(EFFECT_REFINED + 19);
            show(EFFECT_REFINED + 20);
        }
        if (!isCostume && IsIn(item.Id, 20760, 20959)) show(EFFECT_REFINED + 21);
        if (level >= 0) show(EFFECT_REFINED + 16 + level);
    }
}

void GameEntity::ClearWeaponRefineEffect()
{
    for (int32_t* glow : {&_swordRefineEffectRight, &_swordRefineEffectLeft})
        if (const int32_t effect = std::exchange(*glow, 0)) _actor->DetachEffect(effect);
}

void GameEntity::ClearArmorRefineEffect()
{
    for (const int32_t own : {EFFECT_REFINED + 19, EFFECT_REFINED + 20, EFFECT_REFINED + 21})
        _actor->DetachEffect(own);
    if (const int32_t effect = std::exchange(_armorRefineEffect, 0)) _actor->DetachEffect(effect);
}
}
