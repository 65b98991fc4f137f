#pragma once
#include "entities/EntityCreateData.h"
#include "runtime/Routine.h"

namespace GameMain
{
// What flies to a character or away from it.
OPEN_ENUMERATION(EnumFlyIndex, int32_t, FLY_NONE, FLY_EXP, FLY_HP_MEDIUM, FLY_HP_BIG, FLY_SP_SMALL, FLY_SP_MEDIUM, FLY_SP_BIG, FLY_FIREWORK1, FLY_FIREWORK2,
                 FLY_FIREWORK3, FLY_FIREWORK4, FLY_FIREWORK5, FLY_FIREWORK6, FLY_FIREWORK_XMAS, FLY_CHAIN_LIGHTNING, FLY_HP_SMALL, FLY_SKILL_MUYEONG, FLY_SOUL)
OPEN_ENUMERATION(EnumIndexFlyType, int32_t, INDEX_FLY_TYPE_NORMAL, INDEX_FLY_TYPE_FIRE_CRACKER, INDEX_FLY_TYPE_AUTO_FIRE)

struct CommonEffect
{
    uint32_t effect;         // EnumEffect
    const char* attachPoint; // a bone or the part of a weapon, "" for none
    const char* file;        // an effect script, or a template
};
struct CommonFly
{
    EnumFlyIndex index;
    EnumIndexFlyType type;
    const char* file;
};

// The effects and projectiles that all characters share. They come one a frame, so that none of them holds it up.
class CommonEffects
{
public:
    static Routine Register();                        // and the texts that show an emoticon
    static const CommonEffect* Find(uint32_t effect); // as registered last, none before
    static const CommonFly* Find(EnumFlyIndex index);
};
}
