#include "screens/groups/PanelPartyMemberInfo.h"
#include "core/PartyRoles.h"
#include "core/TextureManager.h"
#include "locale/TR.h"
#include "model/GameChat.h"
#include "model/GamePlayer.h"
#include "model/events/ChatWindowEvents.h"
#include "screens/groups/PartyRows.h"
#include "session/GameRequests.h"
#include "ui/Clicks.h"

namespace GameMain
{
void PanelPartyMemberInfo::Created()
{
    for (int32_t role = 0; role < PARTY_ROLE_MAX_NUM; ++role)
    {
        _states[role]->Host()->Find("Icon")->Get<Image>()->SetPicture(
            TextureManager::Instance().GetOrCreateSprite(PartyRolePicture(role)));
        _states[role]->Changed.Add(*this, [this, role](bool isOn) { SetRole(EnumPartyRole(role), isOn); });
    }
    _stateKick->Changed.Add(*this, [this](bool isOn) {
        if (!isOn) return;
        GameRequests::Instance().SendPartyRemovePacket(_pid);
        Hide();
    });
    SetClickActions(*_buttonClose, *this, {[this] {
        ChatWindowEvents::Instance().OnPartyUnSelectMember();
        Hide();
    }});
}

void PanelPartyMemberInfo::ShowMember(uint32_t pid)
{
    const PartyMemberInfo* member = pid ? GamePlayer::Instance().GetPartyMember(pid) : nullptr;
    if (!member) return Hide();
    _name->SetText(GameChat::RemoveRichText(member->Name));
    Refresh(pid);
    Host()->SetActive(true);
}

int32_t PanelPartyMemberInfo::LeadershipLevel()
{
    constexpr int32_t LevelsPerGrade = 20;
    const GamePlayer& player = GamePlayer::Instance();
    return player.GetSkillLevel(SkillIndex_Tongsol) + LevelsPerGrade * player.GetSkillGrade(SkillIndex_Tongsol);
}

void PanelPartyMemberInfo::Refresh(uint32_t pid)
{
    const GamePlayer& player = GamePlayer::Instance();
    const PartyMemberInfo* member = player.GetPartyMember(pid);
    if (!member) return;
    const auto ownPid = player.PartyMemberVIDToPID(player.GetMainCharacterIndex());
    const bool isLeader = ownPid && player.GetPartyMember(*ownPid)->State == PARTY_ROLE_LEADER;
    const bool canManage = isLeader && *ownPid != pid;
    _pid = pid;
    _role->SetPicture(TextureManager::Instance().GetOrCreateSprite(PartyRolePicture(member->State)));
    ShowAffects(member->Affects);
    ShowRoles(member->State, canManage);
    _stateKick->SetQuiet(false);
    _stateKick->Host()->SetActive(canManage);
}

void PanelPartyMemberInfo::ShowAffects(std::span<const int16_t> affects)
{
    bool hasAffects = false;
    for (size_t i = 0; i < std::min(std::size(_affects), affects.size()); ++i)
    {
        const bool isActive = affects[i] > 0;
        hasAffects |= isActive;
        _affects[i]->SetActive(isActive);
        if (!isActive) continue;
        const Ref<Label> text = _affects[i]->Find("TextBuff")->Get<Label>();
        if (_affectKeys[i].empty()) _affectKeys[i] = text->Text();
        text->SetText(TR::LocalizeGame(_affectKeys[i], affects[i]));
    }
    _affectList->SetActive(hasAffects);
}

// Shows the roles that the player's own skill Leadership allows, even if the player isn't the leader. Neither the
// leader's role nor the normal one is among them: tapping the selected role removes it.
void PanelPartyMemberInfo::ShowRoles(EnumPartyRole currentRole, bool canChange)
{
    const int32_t leadershipLevel = LeadershipLevel();
    bool hasRoles = false;
    _state = currentRole;
    for (int32_t role = 0; role < PARTY_ROLE_MAX_NUM; ++role)
    {
        const bool isAvailable = currentRole != PARTY_ROLE_LEADER && leadershipLevel >= PartyRoles[role].Leadership;
        hasRoles |= isAvailable;
        _states[role]->SetQuiet(role == currentRole);
        _states[role]->Interactable = canChange;
        _states[role]->Host()->SetActive(isAvailable);
    }
    _roleList->SetActive(hasRoles);
}

// When the role changes, the toggle of the old role goes off first. Then the toggle of the new role goes on. So the
// first Remove below is only sent in a layout whose toggles have no ToggleGroup.
void PanelPartyMemberInfo::SetRole(EnumPartyRole role, bool isOn)
{
    GameRequests& requests = GameRequests::Instance();
    constexpr bool Assign = true, Remove = false;
    if (isOn)
    {
        if (_state > PARTY_ROLE_NORMAL) requests.SendPartySetStatePacket(_pid, _state, Remove);
        if (role > PARTY_ROLE_NORMAL) requests.SendPartySetStatePacket(_pid, role, Assign);
        _state = role;
    }
    else if (_state == role)
    {
        requests.SendPartySetStatePacket(_pid, role, Remove);
        _state = PARTY_ROLE_NORMAL;
    }
}
}
