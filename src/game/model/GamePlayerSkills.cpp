#include "core/Timer.h"
#include "data/SkillData.h"
#include "entities/IGameEntity.h"
#include "model/GameSkill.h"
#include "model/PlayerSkills.h"
#include "model/events/CharacterEvents.h"
#include "model/events/QuickBarEvents.h"
#include "session/GameNetworkStream.h"

namespace GameMain
{
using MetaData::SkillData;

namespace
{
constexpr uint8_t MaxTotalLevel = 40; // through all grades

// Only toggle skills are looked up here. A skill may have several affects.
constexpr SkillAffect AffectsOfSkills[] = {
    {3, AFFECT_JEONGWI},    {4, AFFECT_GEOMGYEONG},        {19, AFFECT_CHEONGEUN},       {49, AFFECT_GYEONGGONG},
    {34, AFFECT_EUNHYEONG}, {64, AFFECT_GONGPO},           {65, AFFECT_JUMAGAP},         {94, AFFECT_HOSIN},
    {95, AFFECT_BOHO},      {11, AFFECT_KWAESOK},          {96, AFFECT_GICHEON},         {11, AFFECT_JEUNGRYEOK},
    {66, AFFECT_PABEOP},    {19, AFFECT_FALLEN_CHEONGEUN}, {63, AFFECT_GWIGEOM},         {78, AFFECT_MUYEONG},
    {79, AFFECT_HEUKSIN},   {17, AFFECT_RED_POSSESSION},   {17, AFFECT_BLUE_POSSESSION},
};

bool IsSlot(int32_t slot) { return slot >= 0 && slot < SKILL_MAX_NUM; }
}

void PlayerSkills::ClearSkillData(bool)
{
    _skillSlots.clear();
    _skills = {};
    for (SkillInstance& skill : _skills)
        skill.NextEfficientPercentage = float(GetSkillPower(1)) / 100;
    const GameNetworkStream& session = GameNetworkStream::Instance();
    GameSkill::Instance().RegisterSkill(session.GetMainActorRace(), std::to_string(session.GetMainActorSkillGroup()),
                                        EnumEmpire(session.GetMainActorEmpire()));
}

void PlayerSkills::SetSkill(int32_t slotIndex, int32_t skillIndex)
{
    if (!IsSlot(slotIndex)) return;
    _skills[size_t(slotIndex)].Index = skillIndex;
    _skillSlots[skillIndex] = slotIndex;
}

void PlayerSkills::SetSkillLevel(int32_t skillIndex, uint8_t grade, uint8_t level)
{
    const auto slot = GetSkillSlotIndex(skillIndex);
    if (!slot) return;
    SkillInstance& skill = _skills[size_t(*slot)];
    constexpr uint8_t lastLevelsBefore[] = {0, 19, 29, 39}; // by grade: the last level of the grade before
    if (grade < std::size(lastLevelsBefore))
    {
        skill.Grade = EnumSkillGradeType(grade);
        skill.Level = uint8_t(level - lastLevelsBefore[grade]);
    }
    const bool isValid = level <= MaxTotalLevel;
    skill.CurEfficientPercentage = isValid ? float(GetSkillPower(level)) / 100 : 0;
    skill.NextEfficientPercentage = isValid ? float(GetSkillPower(level + 1)) / 100 : 0;
    QuickBarEvents::Instance().OnSetSkill(skillIndex);
    RefreshQuickSlotSkills(*slot);
}

std::optional<int32_t> PlayerSkills::GetSkillSlotIndex(int32_t skillIndex) const
{
    const int32_t* slot = FindIn(_skillSlots, skillIndex);
    return slot ? std::optional(*slot) : std::nullopt;
}

const SkillInstance& PlayerSkills::GetSkill(uint32_t slot) const
{
    static const SkillInstance none;
    return slot < SKILL_MAX_NUM ? _skills[slot] : none;
}

EnumSkillType PlayerSkills::GetSkillType(int32_t skillIndex)
{
    const SkillData* row = GameSkill::GetSkillData(skillIndex);
    return row ? row->Type : SKILL_TYPE_NONE;
}

// The level after the highest one has the same power; there is no next level to show.
int32_t PlayerSkills::GetSkillPower(uint8_t level)
{
    if (level > MaxTotalLevel + 1) return 0;
    return int32_t(Skill_Power_By_Level[std::min(level, MaxTotalLevel)]);
}
float PlayerSkills::GetSkillPowerByLevel(int32_t level)
{
    return level >= 0 && size_t(level) < std::size(Skill_Power_By_Level) ? float(Skill_Power_By_Level[level]) : 0;
}

void PlayerSkills::RefreshQuickSlotSkills(int32_t slot) const
{
    for (int32_t i = 0; i < UsableQuickSlotCount; ++i)
    {
        const QuickSlot quickSlot = GetGlobalQuickSlotData(i);
        if (quickSlot.Type == SLOT_TYPE_SKILL && quickSlot.Position == slot)
            QuickBarEvents::Instance().OnRefreshQuickSlot(i);
    }
}

void PlayerSkills::ActivateSkillSlot(int32_t slot)
{
    if (!IsSlot(slot))
        return Log::Error("GamePlayer.ActivateSkill(slotIndex={}/{}) - OUT OF RANGE", slot, SKILL_MAX_NUM);
    _skills[size_t(slot)].IsActive = true;
    CharacterEvents::Instance().ActivateSkillSlot(slot);
}

void PlayerSkills::DeactivateSkillSlot(int32_t slot)
{
    if (!IsSlot(slot))
        return Log::Error("GamePlayer.DeactivateSkill(slotIndex={}/{}) - OUT OF RANGE", slot, SKILL_MAX_NUM);
    _skills[size_t(slot)].IsActive = false;
    CharacterEvents::Instance().DeactivateSkillSlot(slot);
}

void PlayerSkills::SetComboSkillFlag(bool flag)
{
    const int32_t level = GetSkillLevel(SkillIndex_Combo);
    const auto actor = GetMainActor();
    if (level < 1 || !actor) return;
    constexpr int32_t MaxComboType = 2;
    actor->SetComboType(flag ? std::min(level, MaxComboType) : 0);
    if (flag) // support skills have their own ID as the slot
        ActivateSkillSlot(SkillIndex_Combo);
    else
        DeactivateSkillSlot(SkillIndex_Combo);
}

void PlayerSkills::RunCoolTime(uint32_t slot)
{
    const SkillData* row = slot < SKILL_MAX_NUM ? GameSkill::GetSkillData(GetSkillIndex(slot)) : nullptr;
    if (!row) return Log::Error("GamePlayer..SendUseSkill(skillSlotIndex={}) - NOT CHECK", slot);
    SkillInstance& skill = _skills[slot];
    skill.CoolTime = row->GetCooldown(skill.CurEfficientPercentage, GetStatus(POINT_CASTING_SPEED));
    skill.LastUsedTime = ElapsedTimer::GetTime();
    QuickBarEvents::Instance().OnUseSkill(slot, skill.CoolTime);
}

bool PlayerSkills::IsSkillCoolTime(uint32_t slot) const
{
    return GetSkillElapsedCoolTime(slot) < GetSkillCoolTime(slot);
}

float PlayerSkills::GetSkillElapsedCoolTime(uint32_t slot) const
{
    return slot < SKILL_MAX_NUM ? float(ElapsedTimer::GetTime() - GetSkill(slot).LastUsedTime) : 0;
}

std::optional<int32_t> PlayerSkills::AffectIndexToSkillIndex(EnumAffect affect)
{
    const auto found = std::ranges::find(AffectsOfSkills, affect, &SkillAffect::affect);
    return found == std::end(AffectsOfSkills) ? std::nullopt : std::optional(found->skill);
}

// Returns the slot of the toggle skill that gives this affect.
std::optional<int32_t> PlayerSkills::FindToggleSlot(EnumAffect affect) const
{
    const auto skill = AffectIndexToSkillIndex(affect);
    const SkillData* row = skill ? GameSkill::GetSkillData(*skill) : nullptr;
    return row && row->IsToggleSkill() ? GetSkillSlotIndex(*skill) : std::nullopt;
}

void PlayerSkills::SetAffect(EnumAffect affect)
{
    CharacterEvents::Instance().SetAffect(affect);
    if (const auto slot = FindToggleSlot(affect)) ActivateSkillSlot(*slot);
}

void PlayerSkills::ResetAffect(EnumAffect affect)
{
    CharacterEvents::Instance().ResetAffect(affect);
    if (const auto slot = FindToggleSlot(affect)) DeactivateSkillSlot(*slot);
}

void PlayerSkills::ClearAffects()
{
    CharacterEvents::Instance().ClearAffects();
    for (const SkillAffect& skillAffect : AffectsOfSkills)
        if (const auto slot = FindToggleSlot(skillAffect.affect); slot && IsSkillActive(uint32_t(*slot)))
            DeactivateSkillSlot(*slot);
}
}
