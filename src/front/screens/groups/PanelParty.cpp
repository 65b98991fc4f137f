#include "screens/groups/PanelParty.h"
#include "core/TextExtensions.h"
#include "locale/TR.h"
#include "model/GamePlayer.h"
#include "model/events/PartyEvents.h"
#include "session/GameRequests.h"
#include "ui/Clicks.h"
#include "ui/EventSystem.h"

namespace GameMain
{
namespace
{
// Lets the Back key close the settings. A BackButton would press one of their buttons instead, and the last one ends
// the party.
class BackKeyClosesSettings final : public Component, public BackHandler
{
public:
    void GoBack() override { SettingsToggle->Set(false); }
    Ref<Toggle> SettingsToggle;
};
}

void PanelParty::Created()
{
    RegisterWidgetHandlers();
    RegisterPartyHandlers();
    ExitParty(); // there is no party yet
}

float PanelParty::Bottom() const
{
    constexpr float ListTop = 204; // units from the upper edge
    if (!_controller->Count()) return 0;
    return _canvas->Enabled() ? ListTop + _controller->Height() : ListTop;
}

void PanelParty::LateUpdate(float)
{
    const glm::vec2 position = _cards->Position();
    const float top = FindCardsTop();
    if (position.y == -top) return;
    _cards->SetPosition({position.x, -top});
    EventSystem::Current()->CancelPresses(*_cards->Host(), EventSystem::ExpectedContentDelay);
}

// Returns units from the upper edge. If the screen is too narrow to show a member's card beside the enemy's health, the
// card moves below it. The card stays there until it is closed, so that a finger about to give a role doesn't remove
// the member.
float PanelParty::FindCardsTop() const
{
    constexpr float DefaultTop = 12, TopBelowEnemy = 129;
    constexpr float EnemyWidth = 310;
    if (!_controller->IsCardOpen()) return DefaultTop;
    const float enemyLeft = (Rectangle::Of(*Host())->Size().x - EnemyWidth) / 2;
    const float cardRight = _cards->Position().x + _cards->Size().x;
    const bool isCovered = enemyLeft < cardRight && IsEnemyShown && IsEnemyShown();
    return isCovered ? TopBelowEnemy : -_cards->Position().y;
}

void PanelParty::RegisterWidgetHandlers()
{
    _toggleHide->Changed.Add(*this, [this](bool isOn) {
        _canvas->SetEnabled(isOn);
        if (!isOn) _controller->CloseCard();
    });
    _toggleSetting->Changed.Add(*this, [this](bool isOn) { _trPartySetting->SetActive(isOn); });
    _trPartySetting->Add<BackKeyClosesSettings>()->SettingsToggle = _toggleSetting;
    EventSystem::Current()->Pressed.Add(*this, [this](const Ref<Object>& object) {
        if (!object || !object->FindInParents<PanelParty>()) _toggleSetting->Set(false); // the player taps elsewhere
    });
    SetClickActions(*_buttonSettingDistribution, *this, {[this] { ShowDistribution(!_trDistribution->Active()); }});
    SetClickActions(*_buttonDistributionClose, *this, {[this] { ShowDistribution(false); }});
    // The same request for both: a party ends when its leader leaves.
    for (const Ref<Button>& button : {_buttonSettingDisband, _buttonSettingExit})
        SetClickActions(*button, *this, {[] { GameRequests::Instance().SendPartyExitPacket(); }});
    _buttonSettingHeal->Host()->SetActive(false); // the game doesn't offer it
    const auto selectOnToggle = [this](const Ref<Toggle>& toggle, EnumPartyExpDistributionType type) {
        toggle->Changed.Add(*this, [type](bool isOn) {
            if (isOn) GameRequests::Instance().SendPartyParameterPacket(type);
        });
    };
    selectOnToggle(_toggleDistributionLevel, PARTY_EXP_DISTRIBUTION_NON_PARITY);
    selectOnToggle(_toggleDistributionParity, PARTY_EXP_DISTRIBUTION_PARITY);
    ShowLeaderSettings(false);
}

void PanelParty::RegisterPartyHandlers()
{
    PartyEvents& party = PartyEvents::Instance();
    party.EventPartyParameter.Add(*this, [this](EnumPartyExpDistributionType type) { OnPartyParameter(type); });
    party.EventPartyAddMember.Add(*this,
                                  [this](uint32_t pid, const std::string& name) { OnPartyAddMember(pid, name); });
    party.EventPartyLinkMember.Add(*this, [this](uint32_t pid, uint32_t vid) { OnPartyLinkMember(pid, vid); });
    party.EventPartyRemoveMember.Add(*this, [this](uint32_t pid) { OnPartyRemoveMember(pid); });
    party.EventPartyUpdateMemberInfo.Add(*this, [this](uint32_t pid) { OnPartyUpdateMemberInfo(pid); });
    const auto unlink = [this](uint32_t vid) {
        _controller->Unlink(vid);
        _controller->ReloadData();
    };
    constexpr uint32_t AllMembers = 0;
    party.EventPartyUnlinkMember.Add(*this, [unlink](uint32_t vid) {
        if (vid != AllMembers) unlink(vid); // a message without a VID unlinks nobody
    });
    party.EventPartyUnlinkAllMember.Add(*this, [unlink] { unlink(AllMembers); });
}

// ---- members

void PanelParty::OnPartyAddMember(uint32_t pid, const std::string& name)
{
    const bool isFirst = !_controller->Count();
    _controller->Add(pid, IsBlank(name) ? TR::LocalizeGame("PARTY_MEMBER_OFFLINE") : name);
    _controller->ReloadData();
    for (const Ref<Toggle>& toggle : {_toggleHide, _toggleSetting})
        toggle->Host()->SetActive(true);
    if (isFirst) _toggleHide->Set(true); // shows the list
}

void PanelParty::OnPartyLinkMember(uint32_t pid, uint32_t vid)
{
    PartyData* member = _controller->Find(pid);
    if (!member) return;
    member->Vid = vid;
    member->IsLinked = true;
    _controller->ReloadData();
}

// Also compares the names, because the player has no VID while unlinked.
void PanelParty::OnPartyRemoveMember(uint32_t pid)
{
    const PartyData* member = _controller->Find(pid);
    if (!member) return;
    GamePlayer& player = GamePlayer::Instance();
    const bool isPlayer = member->Vid && player.IsMainCharacterIndex(member->Vid);
    if (isPlayer || member->CharacterName == player.GetName())
    {
        ExitParty();
        return player.ExitParty();
    }
    _controller->Remove(pid);
    player.RemovePartyMember(pid);
    _controller->ReloadData();
}

void PanelParty::ExitParty()
{
    for (const Ref<Toggle>& toggle : {_toggleHide, _toggleSetting})
    {
        toggle->Set(false);
        toggle->Host()->SetActive(false);
    }
    _trPartySetting->SetActive(false);
    ShowDistribution(false);
    _controller->Clear();
    _canvas->SetEnabled(false);
}

void PanelParty::OnPartyUpdateMemberInfo(uint32_t pid)
{
    const PartyData* row = _controller->Find(pid);
    if (!row) return;
    _controller->RefreshMember(pid);
    const GamePlayer& player = GamePlayer::Instance();
    const PartyMemberInfo* member = player.GetPartyMember(pid);
    const bool isPlayer = row->Vid && player.IsMainCharacterIndex(row->Vid);
    if (isPlayer && member) ShowLeaderSettings(member->State == PARTY_ROLE_LEADER);
}

// ---- settings

void PanelParty::ShowLeaderSettings(bool isLeader)
{
    _toggleDistributionLevel->Interactable = isLeader;
    _toggleDistributionParity->Interactable = isLeader;
    _buttonSettingDisband->Host()->SetActive(isLeader);
    _buttonSettingExit->Host()->SetActive(!isLeader);
}

// Sets the toggles without raising their events; otherwise two quick changes would trigger each other forever.
void PanelParty::OnPartyParameter(EnumPartyExpDistributionType type)
{
    _toggleDistributionLevel->SetQuiet(type == PARTY_EXP_DISTRIBUTION_NON_PARITY);
    _toggleDistributionParity->SetQuiet(type == PARTY_EXP_DISTRIBUTION_PARITY);
}

void PanelParty::ShowDistribution(bool isShown)
{
    _trDistribution->SetActive(isShown);
    _buttonSettingDistribution->Host()->SetActive(!isShown);
}
}
