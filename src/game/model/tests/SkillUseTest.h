#pragma once
#include "ControlTest.h"
#include "model/GameSkill.h"

namespace GameMain::Testing
{
// A character that has learned skills of all kinds, on level 1, with 100 HP and SP. The slots have the skills' numbers.
struct SkillUseTest : ControlTest
{
    enum Skill : uint32_t {
        Strike = 1, // an attack with a range of 3 units
        Charge,     // begins with a dash to the target
        Toggle,
        Plain,
        OtherPlain,
        NeedsSword = 7, // 6 isn't in the table, and no test uses it
        NeedsBow,
        CostsTooMuchHp,
        CostsTooMuchSp,
        CostsNothing, // wrong data
        ForCorpses,
        ForFriends,
        FiveTargets,
        OnHorseback,
        NeedsEmptyBottle,
        NeedsPoisonBottle,
        FiveTargetsInFan
    };

    SkillUseTest()
    {
        tables.Use();
        GameSkill::Create(skills.emplace());
        for (int32_t skill = Strike; skill <= int32_t(FiveTargetsInFan); ++skill)
        {
            player.SetSkill(skill, skill);
            player.SetSkillLevel(skill, SKILL_NORMAL, 1);
        }
        player.SetStatus(POINT_SP, 100);
        player.SetStatus(POINT_HP, 100);
        clock.Step(1000); // no skill is cooling down
        TakeEvents();
    }
    // Returns the events, and "used" if the skill was used.
    std::string Use(uint32_t slot)
    {
        const bool isUsed = player.UseSkill(slot);
        return TakeEvents() + (isUsed ? " used" : "");
    }

    // Item 27801 is the bait in the tests of auto-hunt.
    GameTables tables{
        {{"ItemData", "Id,Type,SubType\n27801,,\n8000,ITEM_TYPE_WEAPON,WEAPON_ARROW\n"},
         {"SkillData",
          "Id,Type,IsNoMotion,FormulaCooltime,FormulaTargetCount,FormulaNeedSP,Attribute,NeedWeapon,TargetRange,"
          "MotionIndex\n"
          "1,SKILL_TYPE_ACTIVE,0,10,,10,SKILL_ATTRIBUTE_ATTACK_SKILL|SKILL_ATTRIBUTE_NEED_TARGET,,300,4\n"
          "2,SKILL_TYPE_ACTIVE,0,10,,10,SKILL_ATTRIBUTE_CHARGE_ATTACK|SKILL_ATTRIBUTE_NEED_TARGET,,0,5\n"
          "3,SKILL_TYPE_ACTIVE,0,10,,10,SKILL_ATTRIBUTE_TOGGLE|SKILL_ATTRIBUTE_STANDING_SKILL,,0,5\n"
          "4,SKILL_TYPE_ACTIVE,0,10,,10,,,0,5\n"
          "5,SKILL_TYPE_ACTIVE,0,10,,10,,,0,5\n"
          "7,SKILL_TYPE_ACTIVE,0,10,,10,SKILL_ATTRIBUTE_WEAPON_LIMITATION,SKILL_NEED_WEAPON_SWORD,0,5\n"
          "8,SKILL_TYPE_ACTIVE,0,10,,10,SKILL_ATTRIBUTE_WEAPON_LIMITATION,SKILL_NEED_WEAPON_BOW,0,5\n"
          "9,SKILL_TYPE_ACTIVE,0,10,,101,SKILL_ATTRIBUTE_USE_HP,,0,5\n"
          "10,SKILL_TYPE_ACTIVE,0,10,,101,,,0,5\n"
          "11,SKILL_TYPE_ACTIVE,0,10,,0,,,0,5\n"
          "12,SKILL_TYPE_ACTIVE,0,10,,10,SKILL_ATTRIBUTE_NEED_TARGET|SKILL_ATTRIBUTE_NEED_CORPSE,,0,5\n"
          "13,SKILL_TYPE_ACTIVE,0,10,,10,SKILL_ATTRIBUTE_NEED_TARGET|SKILL_ATTRIBUTE_ONLY_FOR_ALLIANCE,,300,5\n"
          "14,SKILL_TYPE_ACTIVE,0,10,5,10,SKILL_ATTRIBUTE_NEED_TARGET,,900,5\n"
          "15,SKILL_TYPE_HORSE,0,10,,10,SKILL_ATTRIBUTE_HORSE_SKILL,,0,5\n"
          "16,SKILL_TYPE_ACTIVE,0,10,,10,SKILL_ATTRIBUTE_NEED_EMPTY_BOTTLE,,0,5\n"
          "17,SKILL_TYPE_ACTIVE,0,10,,10,SKILL_ATTRIBUTE_NEED_POISON_BOTTLE,,0,5\n"
          "18,SKILL_TYPE_ACTIVE,0,10,5,10,SKILL_ATTRIBUTE_NEED_TARGET|SKILL_ATTRIBUTE_FAN_RANGE,,900,5\n"}}};
    std::optional<GameSkill> skills;
};
}
