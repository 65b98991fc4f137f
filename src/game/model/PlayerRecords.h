#pragma once
#include "core/Items.h"
#include "runtime/Enumeration.h"
#include <string>

// What the player's model keeps. The server counts in these numbers.
namespace GameMain
{
inline constexpr int32_t QuickSlotCount = 36, UsableQuickSlotCount = 32, QuickPageSize = 8;

// One skill slot. Slots have the number of their skill, except 7 and 8.
struct SkillInstance
{
    int32_t Index = 0; // the skill, 0 = none
    EnumSkillGradeType Grade = SKILL_NORMAL;
    uint8_t Level = 0;                                             // within the grade
    float CurEfficientPercentage = 0, NextEfficientPercentage = 0; // power of this level and the next one: 1.25 = 125 %
    float CoolTime = 0;                                            // seconds, of the last use
    double LastUsedTime = 0;                                       // on the client's clock
    bool IsActive = false;                                         // a toggle skill that is switched on
};

struct PartyMemberInfo
{
    uint32_t VID = 0; // 0 while the member is out of reach
    uint32_t PID = 0;
    std::string Name;
    EnumPartyRole State = PARTY_ROLE_NORMAL;
    uint8_t HPPercentage = 0;
    std::array<int16_t, 7> Affects{};
};

ENUMERATION(EPetOption, uint32_t, Followable = 1, Mountable = 2, Summonable = 4, Combatable = 8, Picking = 16)

struct PetInfo
{
    uint32_t VID = 0, Vnum = 0;
    std::string Name;
    EPetOption Options{};
};
}
