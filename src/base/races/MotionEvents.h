#pragma once
#include "races/Attacks.h"

// Events during a motion. Positions are in centimetres, relative to the actor or the bone.
namespace VuriZaz
{
OPEN_ENUMERATION(EnumMotionEventType, int32_t, MOTION_EVENT_TYPE_NONE, MOTION_EVENT_TYPE_EFFECT,
                 MOTION_EVENT_TYPE_SCREEN_WAVING, MOTION_EVENT_TYPE_SCREEN_FLASHING,
                 MOTION_EVENT_TYPE_SPECIAL_ATTACKING, MOTION_EVENT_TYPE_SOUND, MOTION_EVENT_TYPE_FLY,
                 MOTION_EVENT_TYPE_CHARACTER_SHOW, MOTION_EVENT_TYPE_CHARACTER_HIDE, MOTION_EVENT_TYPE_WARP,
                 MOTION_EVENT_TYPE_EFFECT_TO_TARGET, MOTION_EVENT_TYPE_UNK11, MOTION_EVENT_TYPE_UNK12,
                 MOTION_EVENT_TYPE_MAX_NUM)

struct MotionEventData
{
    EnumMotionEventType Type = MOTION_EVENT_TYPE_NONE;
    uint32_t Frame = 0; // time in 1/60 seconds, at the motion's normal speed
    float StartingTime = 0, DurationTime = 0;

    virtual ~MotionEventData() = default;
    virtual bool Load(const TextScript::Dictionary& group) = 0; // reads its own keys from a legacy file
    static void Fields(auto& self, auto&& field)
    {
        field("Frame", self.Frame);
        field("DurationTime", self.DurationTime);
    }
};

// Events without data of their own.
template<EnumMotionEventType Is> struct PlainMotionEvent final : MotionEventData
{
    static constexpr auto Kind = Is;
    bool Load(const TextScript::Dictionary&) override { return true; }
    static void Fields(auto& self, auto&& field) { MotionEventData::Fields(self, field); }
};
using MotionEventDataScreenFlashing = PlainMotionEvent<MOTION_EVENT_TYPE_SCREEN_FLASHING>; // has no effect yet
using MotionEventDataCharacterShow = PlainMotionEvent<MOTION_EVENT_TYPE_CHARACTER_SHOW>;
using MotionEventDataCharacterHide = PlainMotionEvent<MOTION_EVENT_TYPE_CHARACTER_HIDE>;
using MotionEventDataWarp = PlainMotionEvent<MOTION_EVENT_TYPE_WARP>;
using MotionEventDataUnk12 = PlainMotionEvent<MOTION_EVENT_TYPE_UNK12>;

struct MotionEventDataEffect final : MotionEventData
{
    static constexpr auto Kind = MOTION_EVENT_TYPE_EFFECT;
    // Attached to a bone; moves along; placed relative to the scene's origin.
    bool IsAttaching = false, IsFollowing = false, IsIndependent = false;
    std::string AttachingBoneName, EffectFileName;
    glm::vec3 EffectPosition{0};

    bool Load(const TextScript::Dictionary& group) override;
    static void Fields(auto& self, auto&& field)
    {
        MotionEventData::Fields(self, field);
        field("IsAttaching", self.IsAttaching);
        field("IsFollowing", self.IsFollowing);
        field("IsIndependent", self.IsIndependent);
        field("AttachingBoneName", self.AttachingBoneName);
        field("EffectFileName", self.EffectFileName);
        field("EffectPosition", self.EffectPosition);
    }
};

struct MotionEventDataScreenWaving final : MotionEventData
{
    static constexpr auto Kind = MOTION_EVENT_TYPE_SCREEN_WAVING;
    int32_t Power = 0;          // 200 is the strongest
    int32_t AffectingRange = 0; // greatest distance from the local player, in centimetres

    bool Load(const TextScript::Dictionary& group) override;
    static void Fields(auto& self, auto&& field)
    {
        MotionEventData::Fields(self, field);
        field("Power", self.Power);
        field("AffectingRange", self.AffectingRange);
    }
};

// Opens an area for DurationTime, in which everybody is hit.
struct MotionEventDataAttack final : MotionEventData
{
    static constexpr auto Kind = MOTION_EVENT_TYPE_SPECIAL_ATTACKING;
    VuriZaz::CollisionData CollisionData;
    VuriZaz::AttackData AttackData;
    bool IsEnableHitProcess = true;

    bool Load(const TextScript::Dictionary& group) override;
    static void Fields(auto& self, auto&& field)
    {
        MotionEventData::Fields(self, field);
        field("Area", self.CollisionData);
        field("Attack", self.AttackData);
        field("IsEnableHitProcess", self.IsEnableHitProcess);
    }
};

struct MotionEventDataSound final : MotionEventData
{
    static constexpr auto Kind = MOTION_EVENT_TYPE_SOUND;
    std::string SoundFileName;

    bool Load(const TextScript::Dictionary& group) override;
    static void Fields(auto& self, auto&& field)
    {
        MotionEventData::Fields(self, field);
        field("SoundFileName", self.SoundFileName);
    }
};

struct MotionEventDataFly final : MotionEventData
{
    static constexpr auto Kind = MOTION_EVENT_TYPE_FLY;
    std::string FlyFileName, AttachingBoneName;
    glm::vec3 FlyPosition{0};
    bool IsAttaching = false; // starts at the bone

    bool Load(const TextScript::Dictionary& group) override;
    static void Fields(auto& self, auto&& field)
    {
        MotionEventData::Fields(self, field);
        field("FlyFileName", self.FlyFileName);
        field("AttachingBoneName", self.AttachingBoneName);
        field("FlyPosition", self.FlyPosition);
        field("IsAttaching", self.IsAttaching);
    }
};

struct MotionEventDataEffectToTarget final : MotionEventData
{
    static constexpr auto Kind = MOTION_EVENT_TYPE_EFFECT_TO_TARGET;
    std::string EffectFileName;
    glm::vec3 EffectPosition{0};
    bool IsFollowing = false, IsFishingEffect = false; // the latter: shown at the fishing float

    bool Load(const TextScript::Dictionary& group) override;
    static void Fields(auto& self, auto&& field)
    {
        MotionEventData::Fields(self, field);
        field("EffectFileName", self.EffectFileName);
        field("EffectPosition", self.EffectPosition);
        field("IsFollowing", self.IsFollowing);
        field("IsFishingEffect", self.IsFishingEffect);
    }
};

struct MotionEventDataUnk11 final : MotionEventData
{
    static constexpr auto Kind = MOTION_EVENT_TYPE_UNK11;
    int32_t AnimationSpeed = 0;

    bool Load(const TextScript::Dictionary& group) override;
    static void Fields(auto& self, auto&& field)
    {
        MotionEventData::Fields(self, field);
        field("AnimationSpeed", self.AnimationSpeed);
    }
};
}
