#pragma once
#include "effects/FlyManager.h"
#include "entities/EntityCreateData.h"
#include "runtime/Routine.h"

namespace GameMain
{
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
    static void SetTemporary(std::string file);       // the one that the server has named last: EFFECT_TEMP
    static const CommonFly* Find(EnumFlyIndex index);
    static std::span<const CommonEffect> All(); // also before
    static std::span<const CommonFly> AllFlies();
};
}
