#pragma once
#include "core/Enumerations.h"
#include "tables/TableRow.h"

// Rows that belong to a skill by its number.
namespace GameMain::MetaData
{
// Four rows a skill, grades 0 to 3 in order.
struct SkillGrade final : TableRow<SkillGrade>
{
    COLUMN(int32_t, SkillId)
    COLUMN(std::string_view, LocaleName)
    COLUMN(std::string_view, ImageReference) // icon
    COLUMN(int32_t, MotionIndex)
    COLUMN(uint8_t, GradeId)
    DOUBLE_KEY(Key_SkillId_Grade, SkillId, GradeId)
    INDEX(Index_SkillId, SkillId)
};

// One row for each condition line of the tooltip.
struct SkillCondition final : TableRow<SkillCondition>
{
    COLUMN(int32_t, SkillId)
    COLUMN(std::string_view, LocaleName)
    COLUMN(int32_t, Order)
    INDEX(Index_SkillId, SkillId)
};

struct SkillRequireStat final : TableRow<SkillRequireStat>
{
    COLUMN(int32_t, SkillId)
    COLUMN(uint8_t, Point, EnumPointTypes)
    COLUMN(uint8_t, Level)
    INDEX(Index_SkillId, SkillId)
};

// One row for each effect line of the tooltip.
struct SkillAffectData final : TableRow<SkillAffectData>
{
    COLUMN(int32_t, SkillId)
    COLUMN(std::string_view, LocaleDescription) // "5_affect1": skill and line
    COLUMN(std::string_view, MinFormula)        // empty = no line
    COLUMN(std::string_view, MaxFormula)
    INDEX(Index_SkillId, SkillId)
};

// The same effects by type, with one formula for the minimum and the maximum.
struct SkillAffectDataNew final : TableRow<SkillAffectDataNew>
{
    COLUMN(int32_t, SkillId)
    COLUMN(std::string_view, Type) // "HP"
    COLUMN(std::string_view, Poly)
    COLUMN(int32_t, dbPartition)
    INDEX(Index_SkillId, SkillId)
};
}
