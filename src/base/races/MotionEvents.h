#pragma once
#include "races/Attacks.h"

// Events during a motion. Positions are relative to the actor or the bone, and in centimetres; only the area of a
// MotionEventDataAttack is in metres.
namespace VuriZaz
{
// The purpose of UNK11 and UNK12 in old files isn't known. Actors log them, and keep their target during a motion with
// UNK11.
OPEN_ENUMERATION(EnumMotionEventType, int32_t, MOTION_EVENT_TYPE_NONE, MOTION_EVENT_TYPE_EFFECT,
                 MOTION_EVENT_TYPE_SCREEN_WAVING, MOTION_EVENT_TYPE_SCREEN_FLASHING,
                 MOTION_EVENT_TYPE_SPECIAL_ATTACKING, MOTION_EVENT_TYPE_SOUND, MOTION_EVENT_TYPE_FLY,
                 MOTION_EVENT_TYPE_CHARACTER_SHOW, MOTION_EVENT_TYPE_CHARACTER_HIDE, MOTION_EVENT_TYPE_WARP,
                 MOTION_EVENT_TYPE_EFFECT_TO_TARGET, MOTION_EVENT_TYPE_UNK11, MOTION_EVENT_TYPE_UNK12,
                 MOTION_EVENT_TYPE_MAX_NUM)

struct MotionEventData
{
    static constexpr float FramesPerSecond = 60;

    EnumMotionEventType Type = MOTION_EVENT_TYPE_NONE;
    uint32_t Frame = 0;                       // when it happens, at the motion's normal speed
    float StartingTime = 0, DurationTime = 0; // seconds; the start is the time of the frame

    virtual ~MotionEventData() = default;
    virtual bool Load(const TextScript::Dictionary& group) = 0; // reads its own keys from a legacy file
    static void Fields(auto& self, auto&& field)
    {
        field("Frame", self.Frame);
        field("DurationTime", self.DurationTime);
    }
};

// Events without data of their own.
template<EnumMotionEventType EventType> struct PlainMotionEvent final : MotionEventData
{
    static constexpr auto Kind = EventType;
    bool Load(const TextScript::Dictionary&) override { return true; }
    static void Fields(auto& self, auto&& field) { MotionEventData::Fields(self, field); }
};
using MotionEventDataScreenFlashing = PlainMotionEvent<MOTION_EVENT_TYPE_SCREEN_FLASHING>; // does nothing
using MotionEventDataCharacterShow = PlainMotionEvent<MOTION_EVENT_TYPE_CHARACTER_SHOW>;
using MotionEventDataCharacterHide = PlainMotionEvent<MOTION_EVENT_TYPE_CHARACTER_HIDE>;
using MotionEventDataWarp = PlainMotionEvent<MOTION_EVENT_TYPE_WARP>;
using MotionEventDataUnk12 = PlainMotionEvent<MOTION_EVENT_TYPE_UNK12>;

struct MotionEventDataEffect final : MotionEventData
{
    static constexpr auto Kind = MOTION_EVENT_TYPE_EFFECT;
    bool IsIndependent = false; // its position is relative to the scene's origin
    bool IsAttaching = false;   // begins at the bone instead of the actor's root
    // With IsAttaching: moves with the bone. Other effects follow the actor anyway, unless they are independent.
    bool IsFollowing = false;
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
    int32_t AffectingRange = 0; // maximum distance from the local player, in centimetres

    bool Load(const TextScript::Dictionary& group) override;
    static void Fields(auto& self, auto&& field)
    {
        MotionEventData::Fields(self, field);
        field("Power", self.Power);
        field("AffectingRange", self.AffectingRange);
    }
};

// An area that exists for DurationTime and hits each enemy in it once.
struct MotionEventDataAttack final : MotionEventData
{
    static constexpr auto Kind = MOTION_EVENT_TYPE_SPECIAL_ATTACKING;
    VuriZaz::CollisionData CollisionData;
    VuriZaz::AttackData AttackData;
    bool IsEnableHitProcess = true; // whether hits are reported to the server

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

// Fires a projectile.
struct MotionEventDataFly final : MotionEventData
{
    static constexpr auto Kind = MOTION_EVENT_TYPE_FLY;
    std::string FlyFileName, AttachingBoneName;
    glm::vec3 FlyPosition{0};
    bool IsAttaching = false; // starts at the bone instead of the actor's root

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

// Shows an effect at the target of the attack or skill.
struct MotionEventDataEffectToTarget final : MotionEventData
{
    static constexpr auto Kind = MOTION_EVENT_TYPE_EFFECT_TO_TARGET;
    std::string EffectFileName;
    glm::vec3 EffectPosition{0};
    bool IsFollowing = false;     // moves with the target
    bool IsFishingEffect = false; // is shown at the fishing float instead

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

// Its purpose isn't known.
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
