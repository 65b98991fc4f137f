#pragma once
#include "core/EnumHelper.h"
#include "core/Enumerations.h"
#include "tables/TableRow.h"
#include <vector>

namespace GameMain::MetaData
{
// A skill. Its formulas can use the player's points, such as "str", and the skill's power as "k" or "SkillPoint". An
// empty text means that there is no formula.
struct SkillData final : TableRow<SkillData>
{
    static constexpr int32_t MELEE_SKILL_TARGET_RANGE = 170; // centimetres

    COLUMN(int32_t, Id)
    COLUMN(EnumSkillType, Type)
    COLUMN(std::string_view, LocaleName) // not used, like the next one: texts have keys made from the ID
    COLUMN(std::string_view, LocaleDescription)
    COLUMN(uint8_t, MaxLevel)
    COLUMN(uint8_t, LevelUpPoint) // not used
    COLUMN(uint8_t, LevelLimit)   // level that the character needs, 0 = none
    COLUMN(bool, IsNoMotion)
    COLUMN(std::string_view, IconReference)   // not used: SkillGrade has the icons
    COLUMN(std::string_view, MotionReference) // not used
    COLUMN(std::string_view, FormulaCooltime) // seconds
    COLUMN(std::string_view, FormulaTargetCount)
    COLUMN(std::string_view, FormulaNeedSP)
    COLUMN(std::string_view, FormulaMotionLoopCount)
    COLUMN(std::string_view, FormulaContinuationSP) // not used
    COLUMN(std::string_view, Duration)              // formula, seconds
    COLUMN(EnumSkillAttribute, Attribute)
    COLUMN(EnumSkillNeedWeapon, NeedWeapon) // only with SKILL_ATTRIBUTE_WEAPON_LIMITATION
    COLUMN(int32_t, TargetRange)            // centimetres
    COLUMN(int32_t, MotionIndex)            // if the grade has none
    COLUMN(int32_t, MotionIndexForMe)       // not used
    COLUMN(bool, IsRequirement)             // not used, like the next three
    COLUMN(std::string_view, RequireSkillName)
    COLUMN(uint8_t, RequireSkillLevel)
    COLUMN(std::string_view, ImageReference)
    KEY(SkillData_Key_Id, Id)
    INDEX(Index_Id, Id)

    bool IsNeedTarget() const { return Has(SKILL_ATTRIBUTE_NEED_TARGET); }
    bool IsToggleSkill() const { return Has(SKILL_ATTRIBUTE_TOGGLE); }
    bool IsMeleeSkill() const { return Has(SKILL_ATTRIBUTE_MELEE_ATTACK); }
    bool IsUseHPSkill() const { return Has(SKILL_ATTRIBUTE_USE_HP); }
    bool CanChangeDirection() const { return Has(SKILL_ATTRIBUTE_CAN_CHANGE_DIRECTION); }
    bool IsStandingSkill() const { return Has(SKILL_ATTRIBUTE_STANDING_SKILL); }
    bool IsOnlyForAlliance() const { return Has(SKILL_ATTRIBUTE_ONLY_FOR_ALLIANCE); }
    bool CanUseForMe() const { return Has(SKILL_ATTRIBUTE_CAN_USE_FOR_ME); }
    bool IsNeedCorpse() const { return Has(SKILL_ATTRIBUTE_NEED_CORPSE); }
    bool IsFanRange() const { return Has(SKILL_ATTRIBUTE_FAN_RANGE); }
    bool CanUseIfNotEnough() const { return Has(SKILL_ATTRIBUTE_CAN_USE_IF_NOT_ENOUGH); }
    bool IsNeedEmptyBottle() const { return Has(SKILL_ATTRIBUTE_NEED_EMPTY_BOTTLE); }
    bool IsNeedPoisonBottle() const { return Has(SKILL_ATTRIBUTE_NEED_POISON_BOTTLE); }
    bool IsAttackSkill() const { return Has(SKILL_ATTRIBUTE_ATTACK_SKILL); }
    bool IsTimeIncreaseSkill() const { return Has(SKILL_ATTRIBUTE_TIME_INCREASE_SKILL); }
    bool IsChargeSkill() const { return Has(SKILL_ATTRIBUTE_CHARGE_ATTACK); }
    bool IsOnlyForGuildWar() const { return Has(SKILL_ATTRIBUTE_ONLY_FOR_GUILD_WAR); }
    bool IsMovingSkill() const { return Has(SKILL_ATTRIBUTE_MOVING_SKILL); }
    bool IsHorseSkill() const { return Has(SKILL_ATTRIBUTE_HORSE_SKILL); }
    bool IsCircleRange() const { return Has(SKILL_ATTRIBUTE_CIRCLE_RANGE); }
    bool IsAutoSearchTarget() const { return Has(SKILL_ATTRIBUTE_SEARCH_TARGET); }
    bool IsCanUseSkill() const { return !Has(SKILL_ATTRIBUTE_PASSIVE); }

    bool CanUseWeaponType(EnumWeaponSubTypes weaponType) const;
    bool IsNeedBow() const
    {
        return Has(SKILL_ATTRIBUTE_WEAPON_LIMITATION) && HasFlagUnsafe(NeedWeapon, SKILL_NEED_WEAPON_BOW);
    }
    int32_t GetTargetRange() const
    {
        return IsMeleeSkill() || IsChargeSkill() ? MELEE_SKILL_TARGET_RANGE : TargetRange;
    }

    // Text keys; empty if `index` is out of range.
    std::string GetNameLocalizedKey(int32_t grade) const; // 1 to 3; others take the nearest
    std::string GetDescriptionLocalizedKey() const;
    std::string GetAffectLocalizedKey(int32_t index) const;    // 0 to 2
    std::string GetConditionLocalizedKey(int32_t index) const; // 0 to 3

    int32_t GetSkillConditionCount() const;
    int32_t GetSkillAffectDescriptionCount() const;
    uint32_t GetSkillMotionIndex(int32_t grade) const; // of the grade, 0 to 3, or of the skill if that has none

    // Results of formulas for the local player's points and the given power of the skill; 0 without a formula. An
    // invalid formula throws.
    uint32_t GetSkillCoolTime(float skillPoint) const;
    float GetCooldown(float skillPoint, int32_t castingSpeed) const; // seconds until it can be used again
    int32_t GetDuration(float skillPoint) const;                     // seconds that its effects last
    int32_t GetNeedSP(float skillPoint) const;
    int32_t GetTargetCount(float skillPoint) const;
    uint32_t GetMotionLoopCount(float skillPoint) const;
    // Takes the level in place of the power, so the result only tells whether there is a cost. 1 without a formula.
    int32_t GetSkillNeedSP(int32_t skillLevel) const;

    // A state is a variable of a formula. HasState() returns whether formulas may use the name.
    static bool HasState(std::string_view stateName, EnumValueType minMaxType = VALUE_TYPE_FREE);
    // Reads the local player's point that the variable stands for, 0 for an unknown name. Returns false only for an
    // invalid `minMaxType`.
    static bool GetState(std::string_view stateName, int32_t& state, EnumValueType minMaxType = VALUE_TYPE_FREE);

    struct Affect
    {
        std::string_view type; // "HP", "STUN"; see SkillAffectDataNew
        float min = 0, max = 0;
    };
    std::vector<Affect> GetEffects(float skillPoint) const; // all effects, with the values in the tooltip
    // `affectIndex` counts the rows of all skills; a row of another skill gives an empty type.
    Affect GetNewAffectData(int32_t affectIndex, float skillCurrentPercentage) const;
    // Returns a line of the tooltip, counted from 0; empty if there is none.
    std::string GetSkillAffectDescription(int32_t affectIndex, float skillPoint) const;

private:
    bool Has(EnumSkillAttribute attribute) const { return HasFlagUnsafe(Attribute, attribute); }
};
}
