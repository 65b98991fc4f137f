#include "core/GameTypes.h"
#include "core/PartyRoles.h"
#include "data/SkillData.h"
#include "locale/TR.h"
#include "model/GamePlayer.h"
#include "model/GameSkill.h"
#include "screens/items/UITooltip.h"

// The tooltips of skills: their effects now and at the next level.
namespace GameMain
{
namespace
{
constexpr int32_t PartySkill = 121, SupportSkill = 130, SummonSkill = 131, PerfectMaster = 3;

class SkillText
{
public:
    SkillText(UITooltip& tooltip, int32_t skill, int32_t grade, int32_t level)
        : _tooltip(tooltip), _skill(skill), _grade(grade), _level(level), _row(GameSkill::GetSkillData(skill))
    {
    }

    void AppendTitle(int32_t grade)
    {
        static constexpr const char* grades[] = {"SKILL_GRADE_NAME_MASTER", "SKILL_GRADE_NAME_GRAND_MASTER",
                                                 "SKILL_GRADE_NAME_PERFECT_MASTER"};
        _tooltip.SetTitle(GameSkill::GetSkillName(_skill, grade));
        if (grade >= 1 && grade <= 3)
            _tooltip.AppendDescription(TR::LocalizeGame(grades[grade - 1], GameSkill::GetSkillName(_skill, 0)),
                                       UITooltip::CAN_LEVEL_UP_COLOR);
    }

    void AppendDefaultData(int32_t grade)
    {
        AppendTitle(grade);
        if (const int32_t limit = GameSkill::GetSkillLevelLimit(_skill); limit > 0)
        {
            const bool isReached = GamePlayer::Instance().GetStatus(POINT_LEVEL) >= limit;
            _tooltip.AppendDescription(TR::LocalizeGame("TOOLTIP_ITEM_LIMIT_LEVEL", limit),
                                       isReached ? UITooltip::NORMAL_COLOR : UITooltip::NEGATIVE_COLOR);
        }
        _tooltip.AppendDescription(GameSkill::GetSkillDesc(_skill));
    }

    void AppendSkillConditionData()
    {
        const int32_t count = _row ? _row->GetSkillConditionCount() : 0;
        if (count > 0) _tooltip.AppendSpace();
        for (int32_t i = 0; i < count; i++)
        {
            const std::string key = _row->GetConditionLocalizedKey(i), text = TR::LocalizeSkill(key);
            if (text != key) _tooltip.CreateText(text, UITooltip::CONDITION_COLOR);
        }
    }

    void AppendSkillData(uint32_t slot)
    {
        const GamePlayer& player = GamePlayer::Instance();
        const int32_t ownGrade = player.GetSkillGrade(slot), ofGrade = ownGrade == 1 || ownGrade == 2 ? 10 : 20;
        // Some skills have fewer levels.
        const int32_t cap = _row && _row->MaxLevel ? std::min<int32_t>(ofGrade, _row->MaxLevel) : ofGrade;
        if (_level >= 1 && HasLevelTexts(_level))
        {
            _tooltip.AppendSpace();
            if (_grade != PerfectMaster)
                Write({}, _level == cap ? "TOOLTIP_SKILL_LEVEL_MASTER" : "TOOLTIP_SKILL_LEVEL", _level);
            AppendEffects(player.GetSkillCurrentEfficientPercentage(slot), UITooltip::ENABLE_COLOR);
        }
        if (_grade == PerfectMaster || _level >= cap) return;
        _tooltip.AppendSpace();
        if (!HasLevelTexts(_level + 1)) return;
        if (_skill == 141 || _skill == 142)
            Write(UITooltip::DISABLE_COLOR, "TOOLTIP_NEXT_SKILL_LEVEL_3", _level + 1); // they have no highest level
        else
            Write(UITooltip::DISABLE_COLOR, "TOOLTIP_NEXT_SKILL_LEVEL_1", _level + 1, cap);
        AppendEffects(player.GetSkillNextEfficientPercentage(slot), UITooltip::DISABLE_COLOR);
    }

    void AppendPartySkillData()
    {
        const int32_t level = LevelOfAllGrades();
        if (level < 1) return;
        _tooltip.AppendSpace();
        Write({}, "TOOLTIP_PARTY_SKILL_LEVEL", level);
        const auto tell = [&](int32_t from, const char* key, EnumPartyRole role) {
            if (level >= from) Write({}, key, PartyRoles[role].GetBonus(size_t(level)));
        };
        tell(10, "PARTY_SKILL_ATTACKER", PARTY_ROLE_ATTACKER);
        tell(20, "PARTY_SKILL_BERSERKER", PARTY_ROLE_BERSERKER);
        tell(20, "PARTY_SKILL_TANKER", PARTY_ROLE_TANKER);
        tell(25, "PARTY_SKILL_BUFFER", PARTY_ROLE_BUFFER);
        tell(35, "PARTY_SKILL_SKILL_MASTER", PARTY_ROLE_SKILL_MASTER);
        tell(40, "PARTY_SKILL_DEFENDER", PARTY_ROLE_DEFENDER);
    }

    void AppendSupportSkillData()
    {
        AppendTitle(_grade);
        _tooltip.AppendDescription(GameSkill::GetSkillDesc(_skill));
        _tooltip.AppendSpace();
        Write({}, "TOOLTIP_SKILL_LEVEL_WITH_MAX", LevelOfAllGrades(), 30);
    }

    void AppendSummonData()
    {
        AppendTitle(_grade);
        _tooltip.AppendDescription(GameSkill::GetSkillDesc(_skill));
        _tooltip.AppendSpace();
        Write({}, _level == 10 ? "TOOLTIP_SKILL_LEVEL_MASTER" : "TOOLTIP_SKILL_LEVEL", _level);
        AppendSummonDescription(_level, UITooltip::NORMAL_COLOR);
        if (_level == 10) return;
        _tooltip.AppendSpace();
        Write({}, "TOOLTIP_SKILL_LEVEL", _level + 1);
        AppendSummonDescription(_level + 1, UITooltip::NEGATIVE_COLOR);
    }

private:
    void Write(glm::vec4 colour, std::string_view key, const auto&... args)
    {
        _tooltip.CreateText(TR::LocalizeGame(key, args...), colour);
    }
    int32_t LevelOfAllGrades() const
    {
        return _grade == PerfectMaster ? 40 : _grade == 2 ? _level + 29 : _grade == 1 ? _level + 19 : _level;
    }

    bool HasLevelTexts(int32_t level) const
    {
        return _row && (_row->GetSkillAffectDescriptionCount() > 0 || _row->GetSkillCoolTime(float(level)) != 0 ||
                        _row->GetSkillNeedSP(level) > 0);
    }

    void AppendEffects(float value, glm::vec4 colour)
    {
        const int32_t count = _row->GetSkillAffectDescriptionCount();
        for (int32_t i = 0; i < count; i++)
            _tooltip.CreateText(_row->GetSkillAffectDescription(i, value), colour);
    }

    void AppendSummonDescription(int32_t level, glm::vec4 colour)
    {
        if (level >= 0) Write(colour, "SKILL_SUMMON_DESCRIPTION", GetHorseCallChance(level));
    }

    UITooltip& _tooltip;
    const int32_t _skill, _grade, _level;
    const MetaData::SkillData* const _row;
};
}

void UITooltip::SetSkill(int32_t slot, int32_t skillId, int32_t grade, int32_t level)
{
    if (skillId == 0) return;
    Clear();
    _itemName.clear();
    const GamePlayer& player = GamePlayer::Instance();
    const auto ownSlot = uint32_t(player.GetSkillSlotIndex(skillId).value_or(slot));
    SkillText text(*this, skillId, grade, skillId == PartySkill ? player.GetSkillLevel(ownSlot) : level);
    if (skillId == SupportSkill)
        text.AppendSupportSkillData();
    else if (skillId == SummonSkill)
        text.AppendSummonData();
    else
    {
        const bool isParty = skillId == PartySkill,
                   isGuild = !isParty && GameSkill::GetSkillType(skillId) == SKILL_TYPE_GUILD;
        text.AppendDefaultData(isParty || isGuild ? 0 : grade);
        if (isParty)
            text.AppendPartySkillData();
        else
            text.AppendSkillConditionData();
        if (!isParty && !isGuild) text.AppendSkillData(ownSlot);
    }
    ShowTooltip();
    if (!_headerIcon) return;
    _headerIcon->SetSkill(skillId, grade, 0);
    _headerIcon->Host()->SetActive(true);
}
}
