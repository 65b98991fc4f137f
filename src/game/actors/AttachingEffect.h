#pragma once
#include "effects/IParticleEffect.h"
#include "races/Motions.h"
#include "runtime/Object.h"

namespace GameMain
{
using namespace VuriZaz;

// What ends it: a time, somebody who takes it off, or the motion.
OPEN_ENUMERATION(EnumEffectLifeType, int32_t, EFFECT_LIFE_NORMAL, EFFECT_LIFE_INFINITE, EFFECT_LIFE_WITH_MOTION)

// An effect that goes with an actor.
struct AttachingEffect
{
    static constexpr EnumEffectLifeType LifeType = EFFECT_LIFE_INFINITE; // of all of them

    int32_t EffectIndex = 0; // its number, or a hash of its name: each is there once
    Ref<IParticleEffect> EffectInstance;
    EnumPart Part = PART_MAIN; // whose bone it follows
    std::string BoneName;      // empty: the actor itself
    Ref<Object> BoneTransform;
    glm::vec3 Position{0}; // seen from there
    glm::vec3 Rotation{0}; // degrees, added to the bone's by smoke
    bool IsSmoke = false;
};
}
