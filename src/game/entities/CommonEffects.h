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
