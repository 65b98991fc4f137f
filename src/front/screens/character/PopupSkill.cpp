#include "screens/character/PopupSkill.h"
#include "core/GameTypes.h"
#include "data/SkillData.h"
#include "locale/TR.h"
#include "model/GamePlayer.h"
#include "model/GameSkill.h"
#include "model/events/QuickBarEvents.h"
#include "screens/character/PlayerCopy.h"
#include "session/GameNetworkStream.h"
#include "text/Encoding.h"
#include "ui/Clicks.h"
#include "ui/Layout.h"
#include <ranges>

namespace GameMain
{
namespace
{
constexpr std::string_view Riding = "HORSE", Support = "SUPPORT", Groups[] = {"1", "2", Riding, Support}; // by tab
constexpr uint32_t PreviewVid = 2147483637;

// Makes a tab as wide as its name while there is room for all tabs, and always wide enough for the name's longest word.
void FitTab(LayoutItem& tab, const Label& name)
{
    constexpr float Margins = 32, Least = 4, Wide = 1.05f; // Wide: allowance for wide letters
    size_t longest = 0;
    for (const auto word : std::views::split(std::string_view(name.Text()), ' '))
        longest = std::max(longest, Length({word.begin(), word.end()}));
    const float width = name.PreferredSize().x;
    tab.Preferred.x = width + Margins;
    tab.Minimum.x =
        Least + width * std::min(1.0f, Wide * float(longest) / float(std::max<size_t>(Length(name.Text()), 1)));
    Layout::ContentChanged(*tab.Host());
}
}

void SkillCellView::Created()
{
    QuickBarEvents::Instance().EventSetSkill.Add(*this, [this](int32_t skillIndex) {
        if (skillIndex == _skillIndex) SetData(skillIndex);
    });
}

void PopupSkill::Created()
{
    _job = RaceToJob(GameNetworkStream::Instance().GetMainActorRace());
    QuickBarEvents::Instance().EventSetSkill.Add(*this, [this](int32_t skillIndex) {
        if (skillIndex != _selectedSkillIndex) return;
        RefreshRemainPoint();
        RefreshTooltip();
    });
    _list->ItemSelected.Add(*this, [this](int32_t row) { CellViewSelected((*_list->DataSource())[size_t(row)]); });
    SetClicks(*_btnUpgrade, *this, {[this] { Raise(); }});
    for (size_t i = 0; i < std::size(_tabs); ++i)
        _tabs[i]->Changed.Add(*this, [this, i](bool isOn) {
            if (isOn) LoadSkillGroup(Groups[i]);
        });
    NameTabs();
}

void PopupSkill::Activated() { ShowPlayer(*_preview, PreviewVid); }

void PopupSkill::NameTabs()
{
    const GameSkill::SkillGroup names = GameSkill::Instance().GetSkillGroup(_job);
    for (const auto& [group, name] : names)
        if (group >= 1 && group <= 3) _tabTexts[group - 1]->SetText(name);
    _tabTexts[3]->SetText(TR::L("SKILL_SUPPORT_TITLE", EnumLocalizeType::Interface));
    for (size_t i = 0; i < std::size(_tabs); ++i)
        FitTab(*_tabs[i]->Host()->Get<LayoutItem>(), *_tabTexts[i]);
}

// Shows a tab for the player's own path only. A player without a path can view both, and starts with an empty list.
void PopupSkill::Started()
{
    const int32_t group = GameNetworkStream::Instance().GetMainActorSkillGroup();
    constexpr uint32_t RidingSkill = 130;
    const SkillInstance& riding = GamePlayer::Instance().GetSkill(RidingSkill);
    _tabs[0]->Host()->SetActive(group < 2);
    _tabs[1]->Host()->SetActive(group == 2 || (group == 0 && _job != JOB_WOLFMAN));
    _tabs[2]->Host()->SetActive(riding.Index && riding.Grade >= 1 && riding.Level);
    _tabs[group == 2 ? 1 : 0]->SetQuiet(group != 0);
    LoadSkillGroup(group == 1 || group == 2 ? Groups[group - 1] : "0");
}

void PopupSkill::LoadSkillGroup(std::string_view key)
{
    _selectedGroup = key;
    _selectedSkillIndex = -1;
    _list->ShowSelected(-1);
    _list->SetDataSource(std::make_shared<ObservableList<int32_t>>(GetSkills(key)));
    _list->ScrollTo(0);
    _later->SetActive(key == "0");
    RefreshRemainPoint();
    RefreshTooltip();
}

std::vector<int32_t> PopupSkill::GetSkills(std::string_view key) const
{
    const auto* groups = GameSkill::Instance().GetSkillMap(_job);
    const auto* group = groups ? FindIn(*groups, key) : nullptr;
    std::vector<int32_t> skills = group ? *group : std::vector<int32_t>();
    constexpr int32_t FirstLanguage = 126; // one for each empire; players don't learn their own
    const int32_t empire = GameNetworkStream::Instance().GetMainActorEmpire();
    for (int32_t other = EMPIRE_A; key == Support && empire && other <= int32_t(EMPIRE_C); ++other)
        if (other != empire) skills.push_back(FirstLanguage + other - EMPIRE_A);
    if (IsPreview()) return skills; // a player without a path sees what each path would teach
    std::erase_if(skills, [](int32_t skill) { return !GamePlayer::Instance().GetSkillIndex(uint32_t(skill)); });
    return skills;
}

bool PopupSkill::IsPreview() const { return !GameNetworkStream::Instance().GetMainActorSkillGroup() && IsPathShown(); }

bool PopupSkill::IsPathShown() const { return _selectedGroup != Riding && _selectedGroup != Support; }

int32_t PopupSkill::RemainPoint() const
{
    const EnumPointTypes points = IsPathShown()              ? POINT_SKILL
                                  : _selectedGroup == Riding ? POINT_HORSE_SKILL
                                                             : POINT_SUB_SKILL;
    return std::max(GamePlayer::Instance().GetStatus(points), 0);
}

void PopupSkill::RefreshRemainPoint()
{
    _textRemainPoint->SetText(TR::LocalizeGame("TOOLTIP_REST_USABLE_COUNT", _remainPoint = RemainPoint()));
    _textRemainPoint->Host()->SetActive(IsPathShown());
}

// Polls the remaining points, as each new level adds some.
void PopupSkill::Update(float)
{
    if (RemainPoint() != _remainPoint) RefreshRemainPoint();
}

void PopupSkill::CellViewSelected(int32_t skillIndex)
{
    _selectedSkillIndex = skillIndex;
    RefreshTooltip();
    PlaySkill();
}

void PopupSkill::RefreshTooltip()
{
    const bool isChosen = _selectedSkillIndex >= 0;
    _trButtons->SetActive(isChosen && !IsPreview());
    if (!isChosen) return _tooltip->HidePanel();
    _tooltip->SetPanelActive(true);
    const SkillInstance& skill = GamePlayer::Instance().GetSkill(uint32_t(_selectedSkillIndex));
    _tooltip->SetSkill(_selectedSkillIndex, _selectedSkillIndex, skill.Grade, skill.Level);
    _btnUpgrade->Interactable =
        skill.Grade < SKILL_PERFECT_MASTER && GameSkill::CanLevelUpSkill(_selectedSkillIndex, skill.Level);
}

void PopupSkill::PlaySkill() const
{
    const MetaData::SkillData* skill = GameSkill::GetSkillData(_selectedSkillIndex);
    if (!skill || !_preview->Entity()) return;
    const int32_t grade = GamePlayer::Instance().GetSkillGrade(uint32_t(_selectedSkillIndex));
    constexpr float SomePower = 0.5f;
    _preview->Entity()->UseSkill(uint32_t(skill->Id), skill->GetSkillMotionIndex(grade),
                                 skill->GetMotionLoopCount(SomePower), false);
}

void PopupSkill::Raise() const { GameRequests::SendCommand(fmt::format("/skillup {}", _selectedSkillIndex)); }
}
