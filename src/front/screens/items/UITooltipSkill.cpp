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
// Returns the highest level to show for a grade. Levels are counted from 1 in each grade. A normal skill has only 19:
// with the 20th it reaches the next grade.
int32_t GetLevelsOfGrade(int32_t grade) { return grade == SKILL_MASTER || grade == SKILL_GRAND_MASTER ? 10 : 20; }

// Returns the level counted through all grades.
int32_t GetTotalLevel(int32_t grade, int32_t level)
{
    switch (grade)
    {
    case SKILL_PERFECT_MASTER: return 40;
    case SKILL_GRAND_MASTER: return level + 29;
    case SKILL_MASTER: return level + 19;
    default: return level;
    }
}

// Writes the text of one skill into a tooltip.
class SkillText
{
public:
    SkillText(UITooltip& tooltip, int32_t skill, int32_t grade, int32_t level)
        : _tooltip(tooltip), _skill(skill), _grade(grade), _level(level), _data(GameSkill::GetSkillData(skill))
    {
    }

    void AppendTitle(int32_t grade)
    {
        static constexpr const char* gradeKeys[] = {"SKILL_GRADE_NAME_MASTER", "SKILL_GRADE_NAME_GRAND_MASTER",
                                                    "SKILL_GRADE_NAME_PERFECT_MASTER"};
        _tooltip.SetTitle(GameSkill::GetSkillName(_skill, grade));
        if (grade < SKILL_MASTER || grade > SKILL_PERFECT_MASTER) return;
        const std::string name = GameSkill::GetSkillName(_skill, SKILL_NORMAL);
        _tooltip.AppendDescription(TR::LocalizeGame(gradeKeys[grade - SKILL_MASTER], name),
                                   UITooltip::CAN_LEVEL_UP_COLOR);
    }

    void AppendDefaultData(int32_t grade)
    {
        AppendTitle(grade);
        if (const int32_t requiredLevel = GameSkill::GetSkillLevelLimit(_skill); requiredLevel > 0)
        {
            const bool isReached = GamePlayer::Instance().GetStatus(POINT_LEVEL) >= requiredLevel;
            _tooltip.AppendDescription(TR::LocalizeGame("TOOLTIP_ITEM_LIMIT_LEVEL", requiredLevel),
                                       isReached ? UITooltip::NORMAL_COLOR : UITooltip::NEGATIVE_COLOR);
        }
        _tooltip.AppendDescription(GameSkill::GetSkillDesc(_skill));
    }

    void AppendSkillConditionData()
    {
        const int32_t count = _data ? _data->GetSkillConditionCount() : 0;
        if (count > 0) _tooltip.AppendSpace();
        for (int32_t i = 0; i < count; i++)
        {
            const std::string key = _data->GetConditionLocalizedKey(i), text = TR::LocalizeSkill(key);
            const bool hasText = text != key;
            if (hasText) _tooltip.CreateText(text, UITooltip::CONDITION_COLOR);
        }
    }

    // Shows the effects at this level and at the next one. `slot` is the player's slot of the skill.
    void AppendSkillData(uint32_t slot)
    {
        const GamePlayer& player = GamePlayer::Instance();
        int32_t maxLevel = GetLevelsOfGrade(player.GetSkillGrade(slot));
        if (_data && _data->MaxLevel) maxLevel = std::min<int32_t>(maxLevel, _data->MaxLevel);
        if (_level >= 1 && HasLevelToShow(_level))
        {
            _tooltip.AppendSpace();
            if (_grade != SKILL_PERFECT_MASTER)
                Write({}, _level == maxLevel ? "TOOLTIP_SKILL_LEVEL_MASTER" : "TOOLTIP_SKILL_LEVEL", _level);
            AppendEffects(player.GetSkillCurrentEfficientPercentage(slot), UITooltip::ENABLE_COLOR);
        }

        if (_grade == SKILL_PERFECT_MASTER || _level >= maxLevel) return;
        _tooltip.AppendSpace();
        if (!HasLevelToShow(_level + 1)) return;
        const bool hasNoHighestLevel = _skill == 141 || _skill == 142; // the present tables have neither
        if (hasNoHighestLevel)
            Write(UITooltip::DISABLE_COLOR, "TOOLTIP_NEXT_SKILL_LEVEL_3", _level + 1);
        else
            Write(UITooltip::DISABLE_COLOR, "TOOLTIP_NEXT_SKILL_LEVEL_1", _level + 1, maxLevel);
        AppendEffects(player.GetSkillNextEfficientPercentage(slot), UITooltip::DISABLE_COLOR);
    }

    void AppendPartySkillData()
    {
        const int32_t level = GetTotalLevel(_grade, _level);
        if (level < 1) return;
        _tooltip.AppendSpace();
        Write({}, "TOOLTIP_PARTY_SKILL_LEVEL", level);
        const auto writeRole = [&](int32_t minLevel, const char* key, EnumPartyRole role) {
            if (level >= minLevel) Write({}, key, PartyRoles[role].GetBonus(size_t(level)));
        };
        // These levels are only for the tooltip. The roles themselves need those of PartyRoles.
        writeRole(10, "PARTY_SKILL_ATTACKER", PARTY_ROLE_ATTACKER);
        writeRole(20, "PARTY_SKILL_BERSERKER", PARTY_ROLE_BERSERKER);
        writeRole(20, "PARTY_SKILL_TANKER", PARTY_ROLE_TANKER);
        writeRole(25, "PARTY_SKILL_BUFFER", PARTY_ROLE_BUFFER);
        writeRole(35, "PARTY_SKILL_SKILL_MASTER", PARTY_ROLE_SKILL_MASTER);
        writeRole(40, "PARTY_SKILL_DEFENDER", PARTY_ROLE_DEFENDER);
    }

    void AppendRidingData()
    {
        constexpr int32_t MaxLevel = 30;
        AppendTitle(_grade);
        _tooltip.AppendDescription(GameSkill::GetSkillDesc(_skill));
        _tooltip.AppendSpace();
        Write({}, "TOOLTIP_SKILL_LEVEL_WITH_MAX", GetTotalLevel(_grade, _level), MaxLevel);
    }

    void AppendSummonData()
    {
        constexpr int32_t MaxLevel = 10;
        AppendTitle(_grade);
        _tooltip.AppendDescription(GameSkill::GetSkillDesc(_skill));
        _tooltip.AppendSpace();
        Write({}, _level == MaxLevel ? "TOOLTIP_SKILL_LEVEL_MASTER" : "TOOLTIP_SKILL_LEVEL", _level);
        AppendSummonDescription(_level, UITooltip::NORMAL_COLOR);
        if (_level == MaxLevel) return;
        _tooltip.AppendSpace();
        Write({}, "TOOLTIP_SKILL_LEVEL", _level + 1);
        AppendSummonDescription(_level + 1, UITooltip::NEGATIVE_COLOR);
    }

private:
    void Write(glm::vec4 colour, std::string_view key, const auto&... args) // adds a line; {} = the normal colour
    {
        _tooltip.CreateText(TR::LocalizeGame(key, args...), colour);
    }

    // A skill without effects still shows its level if it has a cooldown or a cost, although neither is listed. As it
    // only matters whether there is one, the level can stand in for the skill's power.
    bool HasLevelToShow(int32_t level) const
    {
        return _data && (_data->GetSkillAffectDescriptionCount() > 0 || _data->GetSkillCoolTime(float(level)) != 0 ||
                         _data->GetSkillNeedSP(level) > 0);
    }

    void AppendEffects(float skillPower, glm::vec4 colour)
    {
        const int32_t count = _data->GetSkillAffectDescriptionCount();
        for (int32_t i = 0; i < count; i++)
            _tooltip.CreateText(_data->GetSkillAffectDescription(i, skillPower), colour);
    }

    void AppendSummonDescription(int32_t level, glm::vec4 colour)
    {
        if (level >= 0) Write(colour, "SKILL_SUMMON_DESCRIPTION", GetHorseCallChance(level));
    }

    UITooltip& _tooltip;
    const int32_t _skill, _grade, _level;
    const MetaData::SkillData* const _data; // null for an unknown skill
};
}

void UITooltip::SetSkill(int32_t slot, int32_t skillId, int32_t grade, int32_t level)
{
    if (skillId == 0) return;
    Clear();
    _itemName.clear();
    const GamePlayer& player = GamePlayer::Instance();
    const auto ownSlot = uint32_t(player.GetSkillSlotIndex(skillId).value_or(slot));
    const bool isLeadership = skillId == SkillIndex_Tongsol;
    SkillText text(*this, skillId, grade, isLeadership ? player.GetSkillLevel(ownSlot) : level);
    if (isLeadership)
    {
        text.AppendDefaultData(SKILL_NORMAL);
        text.AppendPartySkillData();
    }
    else if (skillId == SkillIndex_Riding)
        text.AppendRidingData();
    else if (skillId == SkillIndex_Summon)
        text.AppendSummonData();
    else if (GameSkill::GetSkillType(skillId) == SKILL_TYPE_GUILD)
    {
        text.AppendDefaultData(SKILL_NORMAL);
        text.AppendSkillConditionData();
    }
    else
    {
        text.AppendDefaultData(grade);
        text.AppendSkillConditionData();
        text.AppendSkillData(ownSlot);
    }
    ShowTooltip();
    if (!_headerIcon) return;
    _headerIcon->SetSkill(skillId, grade, 0);
    _headerIcon->Host()->SetActive(true);
}
}
