#pragma once
#include "model/PlayerItems.h"

namespace GameMain
{
// The part of GamePlayer for skills and the quick bar.
class PlayerSkills : public PlayerItems
{
public:
    // ---- skills (GamePlayerSkills.cpp), slots 0 to 254. Most slots have the number of their skill, see SkillInstance.
    void ClearSkillData(bool isAll); // also assigns the skills of the character's class to their slots; ignores `isAll`
    void SetSkill(int32_t slotIndex, int32_t skillIndex);
    // `level` counts through all grades, as on the server: 20 is level 1 of the second grade.
    void SetSkillLevel(int32_t skillIndex, uint8_t grade, uint8_t level);
    std::optional<int32_t> GetSkillSlotIndex(int32_t skillIndex) const;
    const SkillInstance& GetSkill(uint32_t slot) const;
    int32_t GetSkillIndex(uint32_t slot) const { return GetSkill(slot).Index; }
    int32_t GetSkillGrade(uint32_t slot) const { return GetSkill(slot).Grade; }
    int32_t GetSkillLevel(uint32_t slot) const { return GetSkill(slot).Level; }
    bool IsSkillActive(uint32_t slot) const { return GetSkill(slot).IsActive; } // a toggle skill that is switched on
    float GetSkillCurrentEfficientPercentage(uint32_t slot) const { return GetSkill(slot).CurEfficientPercentage; }
    float GetSkillNextEfficientPercentage(uint32_t slot) const { return GetSkill(slot).NextEfficientPercentage; }
    static EnumSkillType GetSkillType(int32_t skillIndex);
    // Power in percent. `level` counts through all grades, up to 40. For level 41 the first one repeats the highest
    // power, and the second one returns 0.
    static int32_t GetSkillPower(uint8_t level);
    static float GetSkillPowerByLevel(int32_t level);
    void RefreshQuickSlotSkills(int32_t slot) const; // redraws the quick slots with this skill
    void ActivateSkillSlot(int32_t slot);
    void DeactivateSkillSlot(int32_t slot);
    void SetComboSkillFlag(bool flag);
    void RunCoolTime(uint32_t slot); // starts the cooldown
    bool IsSkillCoolTime(uint32_t slot) const;
    float GetSkillCoolTime(uint32_t slot) const { return GetSkill(slot).CoolTime; }
    float GetSkillElapsedCoolTime(uint32_t slot) const; // seconds since the last use
    // Called when an affect of the character begins or ends. Also switches the toggle skill that gives it on or off.
    void SetAffect(EnumAffect affect);
    void ResetAffect(EnumAffect affect);
    void ClearAffects();
    static std::optional<int32_t> AffectIndexToSkillIndex(EnumAffect affect); // the skill that gives it

    // ---- quick slots (GamePlayerQuickSlots.cpp). A global index counts through all pages, a local one through the
    // current page. The server replies to each request with a packet that makes the change.

    // The slots before this one are for walking, as many from here on for riding.
    static constexpr int32_t FirstRidingQuickSlot = 16;
    void AddQuickSlot(int32_t index, EnumSlotType type, uint8_t position);
    void DeleteQuickSlot(int32_t index) { AddQuickSlot(index, SLOT_TYPE_NONE, 0); }
    void MoveQuickSlot(int32_t source, int32_t target); // swaps the two
    int32_t GetQuickPageIndex() const { return _quickPageIndex; }
    int32_t LocalQuickSlotIndexToGlobalQuickSlotIndex(int32_t local) const
    {
        return local + GetQuickPageIndex() * QuickPageSize;
    }
    QuickSlot& RefGlobalQuickSlot(int32_t index); // for changes, which have no effect if the index is out of range
    QuickSlot& RefLocalQuickSlot(int32_t local)
    {
        return RefGlobalQuickSlot(LocalQuickSlotIndexToGlobalQuickSlotIndex(local));
    }
    QuickSlot GetGlobalQuickSlotData(int32_t index) const;
    // Takes a global index, despite its name. On the first page, the only one so far, both are the same.
    QuickSlot GetLocalQuickSlotData(int32_t index) const { return GetGlobalQuickSlotData(index); }
    void RequestAddLocalQuickSlot(int32_t local, EnumSlotType type, uint8_t position);
    void RequestAddToEmptyLocalQuickSlot(EnumSlotType type, uint8_t position);
    void RequestMoveGlobalQuickSlotToLocalQuickSlot(int32_t globalIndex, int32_t local);
    void RequestDeleteGlobalQuickSlot(int32_t index);

protected:
    std::array<SkillInstance, SKILL_MAX_NUM> _skills;
    std::array<QuickSlot, QuickSlotCount> _quickSlots;
    int32_t _quickPageIndex = 0; // nothing changes the page yet

private:
    std::optional<int32_t> FindToggleSlot(EnumAffect affect) const;

    std::map<int32_t, int32_t> _skillSlots; // slot by skill
    QuickSlot _unusedQuickSlot;             // for RefGlobalQuickSlot() with an index out of range
};
}
