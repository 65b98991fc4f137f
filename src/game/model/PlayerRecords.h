#pragma once
#include "core/Items.h"
#include "runtime/Enumeration.h"
#include <string>

// Records and enumerations of the player's model. The server uses the same values.
namespace GameMain
{
// The bar has four pages. The server may also send the slots after them, which are stored but never used.
inline constexpr int32_t QuickSlotCount = 36, UsableQuickSlotCount = 32, QuickPageSize = 8;

// A skill slot. Its number is that of its skill, except for slots 7 and 8: they hold the learned one of the skills 112
// to 115, and of 116 to 119.
struct SkillInstance
{
    int32_t Index = 0; // the skill, 0 = none
    EnumSkillGradeType Grade = SKILL_NORMAL;
    uint8_t Level = 0; // within the grade; 0 = not learned
    // Power of this level and the next one, as a factor: 1.25 = 125 %.
    float CurEfficientPercentage = 0, NextEfficientPercentage = 0;
    float CoolTime = 0;      // length of the last cooldown in seconds
    double LastUsedTime = 0; // ElapsedTimer seconds
    bool IsActive = false;   // a toggle skill that is switched on
};

struct PartyMemberInfo
{
    uint32_t VID = 0; // ID in the world; 0 while the member isn't near
    uint32_t PID = 0; // permanent ID of the character
    std::string Name;
    EnumPartyRole State = PARTY_ROLE_NORMAL;
    uint8_t HPPercentage = 0;
    std::array<int16_t, 7> Affects{}; // values of the party's bonuses; 0 = none
};

// Abilities of a pet; flags.
ENUMERATION(EPetOption, uint32_t, Followable = 1, Mountable = 2, Summonable = 4, Combatable = 8, Picking = 16)

// The kind of the reserved action: the target is a place on the ground, an item, a character or a shop.
OPEN_ENUMERATION(EnumTouchMode, uint8_t, TM_NONE, TM_POSITION, TM_ITEM, TM_ACTOR, TM_SHOP, TM_USE_SKILL)
OPEN_ENUMERATION(EnumTouchState, uint8_t, TS_CLICK, TS_DOUBLE_CLICK) // a tap selects, a double tap acts
OPEN_ENUMERATION(EnumMouseButtonType, uint8_t, MBT_LEFT, MBT_RIGHT, MBT_MIDDLE, MBT_NUM)
OPEN_ENUMERATION(EnumMouseButtonFunction, uint8_t, MBF_SMART, MBF_MOVE, MBF_CAMERA, MBF_ATTACK, MBF_SKILL, MBF_AUTO)
OPEN_ENUMERATION(EnumMouseButtonState, uint8_t, MBS_CLICK, MBS_PRESS) // a click is the release of the button
OPEN_ENUMERATION(EnumDirection, uint8_t, DIR_UP, DIR_DOWN, DIR_LEFT, DIR_RIGHT)
OPEN_ENUMERATION(EnumKeyboard_UD, uint8_t, KEYBOARD_UD_NONE, KEYBOARD_UD_UP, KEYBOARD_UD_DOWN)
OPEN_ENUMERATION(EnumKeyboard_LR, uint8_t, KEYBOARD_LR_NONE, KEYBOARD_LR_LEFT, KEYBOARD_LR_RIGHT)

// The action that the player's character carries out as soon as it is near enough.
struct ReservedAction
{
    EnumTouchMode Mode = TM_NONE;
    uint32_t VID = 0; // of a character, a shop or an item on the ground

    // Only for TM_USE_SKILL:
    uint32_t SkillSlotIndex = 0;
    float SkillRange = 0;                // greatest distance to the target
    double SkillTime = 0;                // game time when it was reserved
    std::optional<uint32_t> NextSkill{}; // slot of the skill to use after this one
};

struct PetInfo
{
    uint32_t VID = 0;
    uint32_t Vnum = 0; // kind of the pet
    std::string Name;
    EPetOption Options{};
};
}
