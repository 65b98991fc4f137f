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
// Keys of GameSkill::SkillMap. The groups "1" and "2" are the two paths of a class.
constexpr std::string_view Riding = "HORSE", Support = "SUPPORT", NoGroup = "0";
constexpr std::string_view GroupsByTab[] = {"1", "2", Riding, Support};
constexpr uint32_t PreviewVid = 2147483637; // of the copy that this window shows; no real character has it

// Makes a tab as wide as its name while there is room for all tabs, and always wide enough for the name's longest word.
void FitTab(LayoutItem& tab, const Label& name)
{
    constexpr float Margins = 32, MinMargins = 4; // units
    constexpr float WideLetters = 1.05f;          // the longest word may have wider letters than the others
    size_t longestWord = 0, letters = Length(name.Text());
    for (const auto word : std::views::split(std::string_view(name.Text()), ' '))
        longestWord = std::max(longestWord, Length({word.begin(), word.end()}));
    const float wordFraction = WideLetters * float(longestWord) / float(std::max<size_t>(letters, 1));
    const float width = name.PreferredSize().x;
    tab.Preferred.x = width + Margins;
    tab.Minimum.x = width * std::min(wordFraction, 1.0f) + MinMargins;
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
    SetClickActions(*_btnUpgrade, *this, {[this] { RequestUpgrade(); }});
    for (size_t i = 0; i < std::size(_tabs); ++i)
        _tabs[i]->Changed.Add(*this, [this, i](bool isOn) {
            if (isOn) LoadSkillGroup(GroupsByTab[i]);
        });
    NameTabs();
}

void PopupSkill::Activated() { ShowPlayerCopy(*_preview, PreviewVid); }

void PopupSkill::NameTabs()
{
    const GameSkill::SkillGroup names = GameSkill::Instance().GetSkillGroup(_job);
    for (const auto& [group, name] : names) // the two paths and riding
        if (group >= 1 && group <= 3) _tabTexts[group - 1]->SetText(name);
    _tabTexts[3]->SetText(TR::L("SKILL_SUPPORT_TITLE", EnumLocalizeType::Interface));
    for (size_t i = 0; i < std::size(_tabs); ++i)
        FitTab(*_tabs[i]->Host()->Get<LayoutItem>(), *_tabTexts[i]);
}

// Shows a tab for the player's own path only. A player without a path can view both, and starts with an empty list.
void PopupSkill::Started()
{
    const int32_t path = GameNetworkStream::Instance().GetMainActorSkillGroup(); // 0 = none yet
    const SkillInstance& riding = GamePlayer::Instance().GetSkill(SkillIndex_Riding);
    const bool hasSecondPath = _job != JOB_WOLFMAN;
    _tabs[0]->Host()->SetActive(path < 2);
    _tabs[1]->Host()->SetActive(path == 2 || (path == 0 && hasSecondPath));
    _tabs[2]->Host()->SetActive(riding.Index && riding.Grade >= 1 && riding.Level); // from riding level 20 on
    _tabs[path == 2 ? 1 : 0]->SetQuiet(path != 0);
    LoadSkillGroup(path == 1 || path == 2 ? GroupsByTab[path - 1] : NoGroup);
}

void PopupSkill::LoadSkillGroup(std::string_view key)
{
    _selectedGroup = key;
    _selectedSkillIndex = -1;
    _list->ShowSelected(-1);
    _list->SetDataSource(std::make_shared<ObservableList<int32_t>>(GetSkills(key)));
    _list->ScrollTo(0);
    _hintNoSkills->SetActive(key == NoGroup);
    RefreshRemainPoint();
    RefreshTooltip();
}

std::vector<int32_t> PopupSkill::GetSkills(std::string_view key) const
{
    const auto* groups = GameSkill::Instance().GetSkillMap(_job);
    const auto* group = groups ? FindIn(*groups, key) : nullptr;
    std::vector<int32_t> skills = group ? *group : std::vector<int32_t>();
    const int32_t ownEmpire = GameNetworkStream::Instance().GetMainActorEmpire();
    if (key == Support && ownEmpire)
    {
        // The languages of the other empires are skills, too.
        for (int32_t empire = EMPIRE_A; empire <= int32_t(EMPIRE_C); ++empire)
            if (empire != ownEmpire) skills.push_back(SkillIndex_Language1 + empire - EMPIRE_A);
    }
    if (IsPreview()) return skills;
    // The slots of these skills have the same numbers; those of skills that the player can't have are empty.
    std::erase_if(skills, [](int32_t skill) { return !GamePlayer::Instance().GetSkillIndex(uint32_t(skill)); });
    return skills;
}

bool PopupSkill::IsPreview() const
{
    const bool hasPath = GameNetworkStream::Instance().GetMainActorSkillGroup() != 0;
    return !hasPath && IsPathShown();
}

bool PopupSkill::IsPathShown() const { return _selectedGroup != Riding && _selectedGroup != Support; }

int32_t PopupSkill::RemainPoint() const
{
    EnumPointTypes type = POINT_SKILL;
    if (_selectedGroup == Riding) type = POINT_HORSE_SKILL;
    if (_selectedGroup == Support) type = POINT_SUB_SKILL;
    return std::max(GamePlayer::Instance().GetStatus(type), 0);
}

void PopupSkill::RefreshRemainPoint()
{
    _remainPoint = RemainPoint();
    _textRemainPoint->SetText(TR::LocalizeGame("TOOLTIP_REST_USABLE_COUNT", _remainPoint));
    _textRemainPoint->Host()->SetActive(IsPathShown()); // points for riding and support skills aren't shown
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
    const bool isSkillSelected = _selectedSkillIndex >= 0;
    _trButtons->SetActive(isSkillSelected && !IsPreview());
    if (!isSkillSelected) return _tooltip->HidePanel();
    _tooltip->SetPanelActive(true);
    const SkillInstance& skill = GamePlayer::Instance().GetSkill(uint32_t(_selectedSkillIndex));
    _tooltip->SetSkill(_selectedSkillIndex, _selectedSkillIndex, skill.Grade, skill.Level);
    _btnUpgrade->Interactable =
        skill.Grade < SKILL_PERFECT_MASTER && GameSkill::CanLevelUpSkill(_selectedSkillIndex, skill.Level);
}

// Lets the copy of the player perform the selected skill.
void PopupSkill::PlaySkill() const
{
    const MetaData::SkillData* skill = GameSkill::GetSkillData(_selectedSkillIndex);
    if (!skill || !_preview->Entity()) return;
    const int32_t grade = GamePlayer::Instance().GetSkillGrade(uint32_t(_selectedSkillIndex));
    constexpr float Power = 0.5f; // 0 to 1; decides how often the animation repeats
    _preview->Entity()->UseSkill(uint32_t(skill->Id), skill->GetSkillMotionIndex(grade),
                                 skill->GetMotionLoopCount(Power), /*isMovingSkill=*/false);
}

void PopupSkill::RequestUpgrade() const { GameRequests::SendCommand(fmt::format("/skillup {}", _selectedSkillIndex)); }
}
