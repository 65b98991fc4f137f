#pragma once
#include "core/Enumerations.h"
#include "tables/TableRow.h"

// Rows that belong to a skill, by `SkillId`.
namespace GameMain::MetaData
{
// A grade of a skill. Each skill has four rows: grades 0 to 3, in order.
struct SkillGrade final : TableRow<SkillGrade>
{
    COLUMN(int32_t, SkillId)
    COLUMN(std::string_view, LocaleName)     // not used
    COLUMN(std::string_view, ImageReference) // icon
    COLUMN(int32_t, MotionIndex)
    COLUMN(uint8_t, GradeId)
    DOUBLE_KEY(Key_SkillId_Grade, SkillId, GradeId)
    INDEX(Index_SkillId, SkillId)
};

// A line of the skill's tooltip with a condition for using it.
struct SkillCondition final : TableRow<SkillCondition>
{
    COLUMN(int32_t, SkillId)
    COLUMN(std::string_view, LocaleName) // not used
    COLUMN(int32_t, Order)               // not used: the order of the rows counts
    INDEX(Index_SkillId, SkillId)
};

// A point that the character needs to learn the skill. Not checked yet.
struct SkillRequireStat final : TableRow<SkillRequireStat>
{
    COLUMN(int32_t, SkillId)
    COLUMN(uint8_t, Point, EnumPointTypes)
    COLUMN(uint8_t, Level)
    INDEX(Index_SkillId, SkillId)
};

// A line of the skill's tooltip with one of its effects.
struct SkillAffectData final : TableRow<SkillAffectData>
{
    COLUMN(int32_t, SkillId)
    COLUMN(std::string_view, LocaleDescription) // "5_affect1": the first line of skill 5
    COLUMN(std::string_view, MinFormula)        // empty = the line isn't shown
    COLUMN(std::string_view, MaxFormula)
    INDEX(Index_SkillId, SkillId)
};

// The same effects by type. One formula gives both the lowest and the highest value, with different variables.
struct SkillAffectDataNew final : TableRow<SkillAffectDataNew>
{
    COLUMN(int32_t, SkillId)
    COLUMN(std::string_view, Type) // "HP"
    COLUMN(std::string_view, Poly) // formula
    COLUMN(int32_t, dbPartition)   // not used
    INDEX(Index_SkillId, SkillId)
};
}
