#pragma once
#include "screens/items/CharacterPreview.h"
#include "screens/items/UITooltip.h"
#include "ui/ListView.h"
#include "ui/Toggle.h"
#include "ui/popup/PopupSub.h"
#include "ui/skills/SkillRow.h"

namespace GameMain
{
// A row of the skill list, which updates itself when its skill changes.
class SkillCellView final : public ListRow<int32_t>
{
public:
    void Created() override;
    void SetData(const int32_t& skillIndex) override
    {
        _skillIndex = skillIndex;
        _row->SetSkill(skillIndex);
    }
    void Widgets(auto&& bind) { bind(".", _row); }

private:
    int32_t _skillIndex = 0;
    Ref<SkillRow> _row;
};
class SkillList final : public ListView<int32_t>
{
};

// The player's skills by group. The selected skill has a tooltip and can be raised, and a copy of the player performs
// it.
class PopupSkill final : public PopupSub
{
public:
    static constexpr auto Template = "UserInterface/GUI/PopupCharacter/Skill";

    void Created() override;
    void Activated() override;
    void Deactivated() override { _preview->Clear(); }
    void Started() override;
    void Update(float) override;
    void Widgets(auto&& bind)
    {
        for (size_t i = 0; i < std::size(_tabs); ++i)
        {
            bind("SkillWindow/Content/Tabs/Toggle" + std::to_string(i), _tabs[i]);
            bind("SkillWindow/Content/Tabs/Toggle" + std::to_string(i) + "/Text", _tabTexts[i]);
        }
        bind("SkillWindow/Content/List", _list);
        bind("SkillWindow/Content/Later", _hintNoSkills);
        bind("SkillWindow/Content/TextRemainPoint", _textRemainPoint);
        bind("TooltipWell/TooltipScroller/Content/Tooltip", _tooltip);
        bind("Buttons", _trButtons);
        bind("Buttons/ButtonUpgrade", _btnUpgrade);
        bind("Preview", _preview);
    }

private:
    void NameTabs();
    void LoadSkillGroup(std::string_view key);
    std::vector<int32_t> GetSkills(std::string_view key) const;
    // Returns true if the tab shows the skills that a path would teach, to a player without a path.
    bool IsPreview() const;
    bool IsPathShown() const;    // false: the tab shows riding or support skills
    int32_t RemainPoint() const; // points that the player can spend on the skills of the tab
    void RefreshRemainPoint();
    void CellViewSelected(int32_t skillIndex);
    void RefreshTooltip();
    void PlaySkill() const;
    void RequestUpgrade() const;

    EnumJob _job = JOB_WARRIOR;
    std::string_view _selectedGroup;  // key of GameSkill::SkillMap
    int32_t _selectedSkillIndex = -1; // -1 = none
    int32_t _remainPoint = 0;         // RemainPoint() as shown
    Ref<Toggle> _tabs[4];
    Ref<Label> _tabTexts[4], _textRemainPoint;
    Ref<SkillList> _list;
    Ref<UITooltip> _tooltip;
    Ref<Object> _trButtons, _hintNoSkills; // _hintNoSkills tells a new player when they get skills
    Ref<Button> _btnUpgrade;
    Ref<CharacterPreview> _preview;
};
}
