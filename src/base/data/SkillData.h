#pragma once
#include "core/Enumerations.h"
#include "tables/TableRow.h"

namespace GameMain::MetaData
{
// A skill. Formulas see the player's points and, as "k" or "SkillPoint", the skill's power; empty = none.
struct SkillData final : TableRow<SkillData>
{
    static constexpr int32_t MELEE_SKILL_TARGET_RANGE = 170;

    COLUMN(int32_t, Id)
    COLUMN(EnumSkillType, Type)
    COLUMN(std::string_view, LocaleName)
    COLUMN(std::string_view, LocaleDescription)
    COLUMN(uint8_t, MaxLevel)
    COLUMN(uint8_t, LevelUpPoint)
    COLUMN(uint8_t, LevelLimit) // of the character, 0 = none
    COLUMN(bool, IsNoMotion)
    COLUMN(std::string_view, IconReference)
    COLUMN(std::string_view, MotionReference)
    COLUMN(std::string_view, FormulaCooltime) // seconds
    COLUMN(std::string_view, FormulaTargetCount)
    COLUMN(std::string_view, FormulaNeedSP)
    COLUMN(std::string_view, FormulaMotionLoopCount)
    COLUMN(std::string_view, FormulaContinuationSP)
    COLUMN(std::string_view, Duration)
    COLUMN(EnumSkillAttribute, Attribute)
    COLUMN(EnumSkillNeedWeapon, NeedWeapon) // only with SKILL_ATTRIBUTE_WEAPON_LIMITATION
    COLUMN(int32_t, TargetRange)            // hundredths of a metre
    COLUMN(int32_t, MotionIndex)            // when the grade has none
    COLUMN(int32_t, MotionIndexForMe)
    COLUMN(bool, IsRequirement)
    COLUMN(std::string_view, RequireSkillName)
    COLUMN(uint8_t, RequireSkillLevel)
    COLUMN(std::string_view, ImageReference)
    KEY(SkillData_Key_Id, Id)
    INDEX(Index_Id, Id)
};
}
