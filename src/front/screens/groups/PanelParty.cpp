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
class BackClosesSetting final : public Component, public BackHandler
{
public:
    void GoBack() override { Switch->Set(false); }
    Ref<Toggle> Switch;
};
}

void PanelParty::Created()
{
    ListenToWidgets();
    ListenToParty();
    ExitParty(); // there is no party yet
}

float PanelParty::Bottom() const
{
    constexpr float Top = 204;
    if (!_controller->Count()) return 0;
    return _canvas->Enabled() ? Top + _controller->Height() : Top;
}

// Moves a member's card down if the screen is too narrow to show it beside the enemy's health. The card stays there
// until it is closed, so that a finger about to give a role doesn't remove the member.
void PanelParty::LateUpdate(float)
{
    constexpr float Top = 12, BelowFoe = 129, HalfOfFoe = 155;
    const glm::vec2 place = _cards->Position();
    const bool isFoeThere =
        IsFoeShown && IsFoeShown() && Rectangle::Of(*Host())->Size().x / 2 - HalfOfFoe < place.x + _cards->Size().x;
    const float from = !_controller->IsCardOpen() ? Top : isFoeThere ? BelowFoe : -place.y;
    if (place.y == -from) return;
    _cards->SetPosition({place.x, -from});
    EventSystem::Current()->CancelPresses(*_cards->Host(), EventSystem::ExpectedContentDelay);
}

void PanelParty::ListenToWidgets()
{
    _toggleHide->Changed.Add(*this, [this](bool isOn) {
        _canvas->SetEnabled(isOn);
        if (!isOn) _controller->CloseCard();
    });
    _toggleSetting->Changed.Add(*this, [this](bool isOn) { _trPartySetting->SetActive(isOn); });
    _trPartySetting->Add<BackClosesSetting>()->Switch = _toggleSetting;
    EventSystem::Current()->Pressed.Add(*this, [this](const Ref<Object>& what) {
        if (!what || !what->FindInParents<PanelParty>()) _toggleSetting->Set(false); // the player taps elsewhere
    });
    SetClickActions(*_buttonSettingDistribution, *this, {[this] { ShowDistribution(!_trDistribution->Active()); }});
    SetClickActions(*_buttonDistributionClose, *this, {[this] { ShowDistribution(false); }});
    for (const Ref<Button>& button : {_buttonSettingDisband, _buttonSettingExit})
        SetClickActions(*button, *this, {[] { GameRequests::Instance().SendPartyExitPacket(); }});
    _buttonSettingHeal->Host()->SetActive(false);
    const auto choose = [this](const Ref<Toggle>& toggle, EnumPartyExpDistributionType type) {
        toggle->Changed.Add(*this, [type](bool isOn) {
            if (isOn) GameRequests::Instance().SendPartyParameterPacket(type);
        });
    };
    choose(_toggleDistributionLevel, PARTY_EXP_DISTRIBUTION_NON_PARITY);
    choose(_toggleDistributionParity, PARTY_EXP_DISTRIBUTION_PARITY);
    ShowAsLeader(false);
}

void PanelParty::ListenToParty()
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
    party.EventPartyUnlinkMember.Add(*this, [unlink](uint32_t vid) {
        if (vid) unlink(vid);
    });
    party.EventPartyUnlinkAllMember.Add(*this, [unlink] { unlink(0); });
}

// ---- members

void PanelParty::OnPartyAddMember(uint32_t pid, const std::string& name)
{
    const bool isFirst = !_controller->Count();
    _controller->Add(pid, IsBlank(name) ? TR::LocalizeGame("PARTY_MEMBER_OFFLINE") : name);
    _controller->ReloadData();
    for (const Ref<Toggle>& toggle : {_toggleHide, _toggleSetting})
        toggle->Host()->SetActive(true);
    if (isFirst) _toggleHide->Set(true);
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
    if ((member->Vid && player.IsMainCharacterIndex(member->Vid)) || member->CharacterName == player.GetName())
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

// ---- settings

void PanelParty::OnPartyUpdateMemberInfo(uint32_t pid)
{
    const PartyData* entry = _controller->Find(pid);
    if (!entry) return;
    _controller->RefreshMember(pid);
    const GamePlayer& player = GamePlayer::Instance();
    const PartyMemberInfo* member = player.GetPartyMember(pid);
    if (entry->Vid && player.IsMainCharacterIndex(entry->Vid) && member)
        ShowAsLeader(member->State == PARTY_ROLE_LEADER);
}

void PanelParty::ShowAsLeader(bool isLeader)
{
    _toggleDistributionLevel->Interactable = _toggleDistributionParity->Interactable = isLeader;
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
