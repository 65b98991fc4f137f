#pragma once
#include "effects/IParticleEffect.h"
#include "races/Motions.h"
#include "runtime/Object.h"

namespace GameMain
{
using namespace VuriZaz;

// How an effect ends: after a time, by removal, or with the motion.
OPEN_ENUMERATION(EnumEffectLifeType, int32_t, EFFECT_LIFE_NORMAL, EFFECT_LIFE_INFINITE, EFFECT_LIFE_WITH_MOTION)

// An effect that is attached to an actor.
struct AttachingEffect
{
    static constexpr EnumEffectLifeType LifeType = EFFECT_LIFE_INFINITE; // the same for all

    int32_t EffectIndex = 0; // number of the effect, or a hash of its file's address; unique for an actor
    Ref<IParticleEffect> EffectInstance{};
    EnumPart Part = PART_MAIN;   // the part with the bone
    std::string BoneName;        // empty = the actor itself
    Ref<Object> BoneTransform{}; // null while the bone isn't known, or without one
    glm::vec3 Position{0};       // relative to the bone
    glm::vec3 Rotation{0};       // degrees; added to the rotation of the bone, only for smoke
    bool IsSmoke = false;
};
}
