#include "data/ItemData.h"
#include "entities/CommonEffects.h"
#include "entities/GameEntity.h"

// The glow of refined weapons and armour.
namespace GameMain
{
namespace
{
constexpr int32_t MinGlowLevel = 7, CostumeGlowLevel = 9; // refinement levels

struct WeaponGlow
{
    uint32_t right = 0, left = 0; // effects for level 7; 0 = none
    glm::vec3 offset{0};          // from the hand
};

WeaponGlow GetWeaponGlow(EnumWeaponSubTypes weapon)
{
    constexpr glm::vec3 BelowFist(0, -0.18f, 0.2f); // claws aren't ahead of the fist
    switch (weapon)
    {
    case WEAPON_DAGGER: return {GLOW_SMALL_RIGHT, GLOW_SMALL_LEFT};
    case WEAPON_CLAW: return {GLOW_SMALL_RIGHT, GLOW_SMALL_LEFT, BelowFist};
    case WEAPON_BOW: return {GLOW_BOW};
    case WEAPON_BELL:
    case WEAPON_ARROW: return {GLOW_SMALL_RIGHT};
    case WEAPON_FAN: return {GLOW_FAN};
    default: return {GLOW_BLADE};
    }
}

int32_t GetGlowLevel(const ItemData& item)
{
    if (item.GetType() == ITEM_TYPE_COSTUME) return CostumeGlowLevel;
    constexpr int32_t Reduction = 3; // most items have 3 in GainSocketPct, which leaves their refinement level
    return std::max(int32_t(item.GetRefine()) + item.GainSocketPct - Reduction, 0);
}

bool IsWeapon(const ItemData& item)
{
    const bool isCostume = item.GetType() == ITEM_TYPE_COSTUME;
    return isCostume ? item.GetCostumeType() == COSTUME_WEAPON : item.GetType() == ITEM_TYPE_WEAPON;
}

bool IsArmourOrCostume(const ItemData& item)
{
    const bool isCostume = item.GetType() == ITEM_TYPE_COSTUME;
    return isCostume ? item.GetCostumeType() == COSTUME_BODY : item.GetType() == ITEM_TYPE_ARMOR;
}

bool IsBetween(int32_t item, int32_t first, int32_t last) { return item >= first && item <= last; }
bool IsFineArmour(int32_t item) { return IsBetween(item, 12010, 12049) || IsBetween(item, 21080, 21089); }
bool IsPreciousArmour(int32_t item) { return IsBetween(item, 20760, 20959); }
}

void GameEntity::ShowRefineEffect(const ItemData& item)
{
    if (_isSoul) return;
    if (IsWeapon(item))
        ShowWeaponGlow(item);
    else if (IsArmourOrCostume(item))
        ShowArmourGlow(item);
}

void GameEntity::ShowWeaponGlow(const ItemData& item)
{
    ClearWeaponRefineEffect();
    const int32_t level = GetGlowLevel(item);
    if (level < MinGlowLevel) return;
    const uint32_t offset = uint32_t(level - MinGlowLevel);
    const WeaponGlow glow = GetWeaponGlow(item.GetWeaponType());
    Ref<IParticleEffect> instance; // ends with ClearWeaponRefineEffect()
    _swordRefineEffectRight = AttachEffect(glow.right + offset, instance, glow.offset);
    if (glow.left) _swordRefineEffectLeft = AttachEffect(glow.left + offset, instance, glow.offset);
}

void GameEntity::ShowArmourGlow(const ItemData& item)
{
    ClearArmorRefineEffect();
    const auto show = [this](uint32_t effect) { _armorRefineEffect = AttachEffect(EnumEffect(effect)); };
    if (item.GetType() != ITEM_TYPE_COSTUME)
    {
        if (item.GetArmorType() != ARMOR_BODY) return; // for example a helmet
        if (IsFineArmour(item.Id))
        {
            show(GLOW_FINE_ARMOUR_1);
            show(GLOW_FINE_ARMOUR_2);
        }
        if (IsPreciousArmour(item.Id)) show(GLOW_PRECIOUS_ARMOUR);
    }
    const int32_t level = GetGlowLevel(item);
    if (level >= MinGlowLevel) show(GLOW_ARMOUR + uint32_t(level - MinGlowLevel));
}

void GameEntity::ClearWeaponRefineEffect()
{
    for (int32_t* glow : {&_swordRefineEffectRight, &_swordRefineEffectLeft})
        if (const int32_t effect = std::exchange(*glow, 0)) _actor->DetachEffect(effect);
}

void GameEntity::ClearArmorRefineEffect()
{
    for (const uint32_t effect : {GLOW_FINE_ARMOUR_1, GLOW_FINE_ARMOUR_2, GLOW_PRECIOUS_ARMOUR})
        _actor->DetachEffect(int32_t(effect));
    if (const int32_t effect = std::exchange(_armorRefineEffect, 0)) _actor->DetachEffect(effect);
}
}
