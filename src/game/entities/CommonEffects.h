#pragma once
#include "effects/FlyManager.h"
#include "entities/EntityCreateData.h"
#include "runtime/Routine.h"

namespace GameMain
{
// The effects of affects, emoticons and empires.
constexpr uint32_t EffectOf(EnumAffect affect) { return uint32_t(EFFECT_AFFECT) + affect; }
constexpr uint32_t EffectOf(EnumEmoticon emoticon) { return uint32_t(EFFECT_EMOTICON) + emoticon; }
constexpr uint32_t EffectOf(EnumEmpire empire) { return uint32_t(EFFECT_EMPIRE) + empire; }

// Further effects on weapons and armour.
enum EnumEquipmentEffect : uint32_t {
    ENCHANTED_SHORT_BLADE = EFFECT_WEAPON + 1,
    ENCHANTED_LONG_BLADE,
    // The glow of refined items: the effect for level 7, followed by those for levels 8 and 9.
    GLOW_BLADE = EFFECT_REFINED + 1,
    GLOW_BOW = GLOW_BLADE + 3,
    GLOW_FAN = GLOW_BOW + 3,
    GLOW_SMALL_RIGHT = GLOW_FAN + 3, // daggers, claws and the like
    GLOW_SMALL_LEFT = GLOW_SMALL_RIGHT + 3,
    GLOW_ARMOUR = GLOW_SMALL_LEFT + 3,
    // The glow of some kinds of armour, at any level.
    GLOW_FINE_ARMOUR_1 = GLOW_ARMOUR + 3,
    GLOW_FINE_ARMOUR_2,
    GLOW_PRECIOUS_ARMOUR,
};

struct CommonEffect
{
    uint32_t effect;         // EnumEffect or EnumEquipmentEffect
    const char* attachPoint; // a bone, "PART_WEAPON" or "PART_WEAPON_LEFT"; "" = none
    const char* file;        // an effect script, or a template
};

// A projectile.
struct CommonFly
{
    EnumFlyIndex index;
    EnumIndexFlyType type;
    const char* file;
};

// The effects and projectiles that all characters share. Register() loads one per frame to avoid stutter.
class CommonEffects
{
public:
    static Routine Register();                        // also registers the texts for emoticons
    static const CommonEffect* Find(uint32_t effect); // null before its registration
    static void SetTemporary(std::string file);       // for EFFECT_TEMP, which the server names
    static const CommonFly* Find(EnumFlyIndex index);
    static std::span<const CommonEffect> All(); // also before registration
    static std::span<const CommonFly> AllFlies();
};
}
