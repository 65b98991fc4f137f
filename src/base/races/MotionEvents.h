#pragma once
#include "races/Attacks.h"

// What happens at moments of a motion. Places are in centimetres, seen from the actor or the bone.
namespace VuriZaz
{
OPEN_ENUMERATION(EnumMotionEventType, int32_t, MOTION_EVENT_TYPE_NONE, MOTION_EVENT_TYPE_EFFECT, MOTION_EVENT_TYPE_SCREEN_WAVING,
                 MOTION_EVENT_TYPE_SCREEN_FLASHING, MOTION_EVENT_TYPE_SPECIAL_ATTACKING, MOTION_EVENT_TYPE_SOUND, MOTION_EVENT_TYPE_FLY,
                 MOTION_EVENT_TYPE_CHARACTER_SHOW, MOTION_EVENT_TYPE_CHARACTER_HIDE, MOTION_EVENT_TYPE_WARP, MOTION_EVENT_TYPE_EFFECT_TO_TARGET,
                 MOTION_EVENT_TYPE_UNK11, MOTION_EVENT_TYPE_UNK12, MOTION_EVENT_TYPE_MAX_NUM)

struct MotionEventData
{
    EnumMotionEventType Type = MOTION_EVENT_TYPE_NONE;
    uint32_t Frame = 0; // when it happens: 60 a second, at the motion's own speed
    float StartingTime = 0, DurationTime = 0;

    virtual ~MotionEventData() = default;
    virtual bool Load(const TextScript::Dictionary& group) = 0; // its own keys of a legacy file
    static void Fields(auto& self, auto&& field) { field("Frame", self.Frame), field("DurationTime", self.DurationTime); }
};

// The kinds that say no more than when.
template<EnumMotionEventType Is> struct PlainMotionEvent final : MotionEventData
{
    static constexpr auto Kind = Is;
    bool Load(const TextScript::Dictionary&) override { return true; }
    static void Fields(auto& self, auto&& field) { MotionEventData::Fields(self, field); }
};
using MotionEventDataScreenFlashing = PlainMotionEvent<MOTION_EVENT_TYPE_SCREEN_FLASHING>; // nothing flashes yet
using MotionEventDataCharacterShow = PlainMotionEvent<MOTION_EVENT_TYPE_CHARACTER_SHOW>;
using MotionEventDataCharacterHide = PlainMotionEvent<MOTION_EVENT_TYPE_CHARACTER_HIDE>;
using MotionEventDataWarp = PlainMotionEvent<MOTION_EVENT_TYPE_WARP>;
using MotionEventDataUnk12 = PlainMotionEvent<MOTION_EVENT_TYPE_UNK12>;

struct MotionEventDataEffect final : MotionEventData
{
    static constexpr auto Kind = MOTION_EVENT_TYPE_EFFECT;
    bool IsAttaching = false, IsFollowing = false, IsIndependent = false; // at a bone; goes along; counts from the scene's origin
    std::string AttachingBoneName, EffectFileName;
    glm::vec3 EffectPosition{0};

    bool Load(const TextScript::Dictionary& group) override;
    static void Fields(auto& self, auto&& field)
    {
        MotionEventData::Fields(self, field);
        field("IsAttaching", self.IsAttaching), field("IsFollowing", self.IsFollowing), field("IsIndependent", self.IsIndependent);
        field("AttachingBoneName", self.AttachingBoneName), field("EffectFileName", self.EffectFileName), field("EffectPosition", self.EffectPosition);
    }
};

struct MotionEventDataScreenWaving final : MotionEventData
{
    static constexpr auto Kind = MOTION_EVENT_TYPE_SCREEN_WAVING;
    int32_t Power = 0;          // 200 is the strongest
    int32_t AffectingRange = 0; // centimetres to the local player

    bool Load(const TextScript::Dictionary& group) override;
    static void Fields(auto& self, auto&& field)
    {
        MotionEventData::Fields(self, field);
        field("Power", self.Power), field("AffectingRange", self.AffectingRange);
    }
};

// Opens an area in which everybody is hit, for DurationTime.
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
        field("Area", self.CollisionData), field("Attack", self.AttackData), field("IsEnableHitProcess", self.IsEnableHitProcess);
    }
};

struct MotionEventDataSound final : MotionEventData
{
    static constexpr auto Kind = MOTION_EVENT_TYPE_SOUND;
    std::string SoundFileName;

    bool Load(const TextScript::Dictionary& group) override;
    static void Fields(auto& self, auto&& field) { MotionEventData::Fields(self, field), field("SoundFileName", self.SoundFileName); }
};

struct MotionEventDataFly final : MotionEventData
{
    static constexpr auto Kind = MOTION_EVENT_TYPE_FLY;
    std::string FlyFileName, AttachingBoneName;
    glm::vec3 FlyPosition{0};
    bool IsAttaching = false; // it leaves from the bone

    bool Load(const TextScript::Dictionary& group) override;
    static void Fields(auto& self, auto&& field)
    {
        MotionEventData::Fields(self, field);
        field("FlyFileName", self.FlyFileName), field("AttachingBoneName", self.AttachingBoneName), field("FlyPosition", self.FlyPosition);
        field("IsAttaching", self.IsAttaching);
    }
};

struct MotionEventDataEffectToTarget final : MotionEventData
{
    static constexpr auto Kind = MOTION_EVENT_TYPE_EFFECT_TO_TARGET;
    std::string EffectFileName;
    glm::vec3 EffectPosition{0};
    bool IsFollowing = false, IsFishingEffect = false; // the latter: where the float lies

    bool Load(const TextScript::Dictionary& group) override;
    static void Fields(auto& self, auto&& field)
    {
        MotionEventData::Fields(self, field);
        field("EffectFileName", self.EffectFileName), field("EffectPosition", self.EffectPosition);
        field("IsFollowing", self.IsFollowing), field("IsFishingEffect", self.IsFishingEffect);
    }
};

struct MotionEventDataUnk11 final : MotionEventData
{
    static constexpr auto Kind = MOTION_EVENT_TYPE_UNK11;
    int32_t AnimationSpeed = 0;

    bool Load(const TextScript::Dictionary& group) override;
    static void Fields(auto& self, auto&& field) { MotionEventData::Fields(self, field), field("AnimationSpeed", self.AnimationSpeed); }
};
}
