#pragma once
#include "core/Namespaces.h"
#include "runtime/Enumeration.h"
#include "runtime/Fields.h"

// Collision areas and attacks of characters.
namespace VuriZaz
{
namespace TextScript
{
class Dictionary;
}

// Purpose of a collision area. BODY keeps characters apart, and hits are tested against DEFENDING.
OPEN_ENUMERATION(EnumCollisionType, int32_t, COLLISION_TYPE_NONE, COLLISION_TYPE_BODY, COLLISION_TYPE_ATTACKING,
                 COLLISION_TYPE_DEFENDING, COLLISION_TYPE_SPLASH)
// SPLASH hits all enemies in reach, SNIPE only the chosen target.
OPEN_ENUMERATION(EnumAttackType, int32_t, ATTACK_TYPE_SPLASH, ATTACK_TYPE_SNIPE)
// Effect on the victim: GREAT knocks it down, GOOD makes it flinch.
OPEN_ENUMERATION(EnumHitType, int32_t, HIT_TYPE_NONE, HIT_TYPE_GREAT, HIT_TYPE_GOOD)
// Kind of attack that a motion shows.
OPEN_ENUMERATION(EnumMotionType, int32_t, MOTION_TYPE_NONE, MOTION_TYPE_NORMAL, MOTION_TYPE_COMBO, MOTION_TYPE_SKILL)

struct SphereData
{
    glm::vec3 Position{0}; // metres, relative to its bone or the actor
    float Radius = 0;
    static void Fields(auto& self, auto&& field)
    {
        field("Position", self.Position);
        field("Radius", self.Radius);
    }
};

struct CollisionData
{
    EnumCollisionType CollisionType = COLLISION_TYPE_NONE;
    std::vector<VuriZaz::SphereData> SphereData;

    bool LoadCollisionData(const TextScript::Dictionary& group);
    static void Fields(auto& self, auto&& field)
    {
        field("CollisionType", self.CollisionType);
        field("Sphere", self.SphereData);
    }
};

struct AttackData
{
    EnumAttackType AttackType = ATTACK_TYPE_SPLASH;
    EnumHitType HittingType = HIT_TYPE_NONE;
    float InvisibleTime = 0;   // seconds until a weapon can hit the same victim again; areas hit it only once
    float ExternalForce = 0;   // strength of the push
    float StiffenTime = 0;     // seconds of the hit stop for attacker and victim; not visible yet
    int32_t HitLimitCount = 0; // the attack hits fewer victims than this; 0 = the limit of normal attacks

    bool LoadAttackData(const TextScript::Dictionary& group);
    static void Fields(auto& self, auto&& field)
    {
        field("AttackType", self.AttackType);
        field("HittingType", self.HittingType);
        field("InvisibleTime", self.InvisibleTime);
        field("ExternalForce", self.ExternalForce);
        field("StiffenTime", self.StiffenTime);
        field("HitLimitCount", self.HitLimitCount);
    }
};

// Position of the weapon at a moment of an attack: centimetres, relative to the actor.
struct HitDataCapsule
{
    float Time = 0; // seconds
    glm::vec3 Start{0}, End{0};
    bool IsForPlayers = false; // only for masked players; the monster itself doesn't reach so far
    static void Fields(auto& self, auto&& field)
    {
        field("Time", self.Time);
        field("Start", self.Start);
        field("End", self.End);
        field("IsForPlayers", self.IsForPlayers);
    }
};

// A hit of an attack, during which the weapon moves from capsule to capsule.
struct HitData
{
    float AttackStartTime = 0, AttackEndTime = 0; // seconds since the start of the motion
    float WeaponLength = 0;                       // centimetres
    std::string BoneName;
    std::vector<HitDataCapsule> HitCapsules; // sorted by time

    size_t FindIndexOfTime(float time) const; // of the first capsule at that time or later; past the end without one
    bool Load(const TextScript::Dictionary& group);
    static void Fields(auto& self, auto&& field)
    {
        field("AttackStartTime", self.AttackStartTime);
        field("AttackEndTime", self.AttackEndTime);
        field("WeaponLength", self.WeaponLength);
        field("BoneName", self.BoneName);
        field("Capsule", self.HitCapsules);
    }
};

struct MotionAttackData : AttackData
{
    EnumMotionType MotionType = MOTION_TYPE_NONE;
    std::vector<HitData> HitDataContainer;
    static void Fields(auto& self, auto&& field)
    {
        AttackData::Fields(self, field);
        field("MotionType", self.MotionType);
        field("Hit", self.HitDataContainer);
    }
};
}
