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

int32_t PanelPartyMemberInfo::Leadership()
{
    const GamePlayer& player = GamePlayer::Instance();
    return player.GetSkillLevel(SkillIndex_Tongsol) + 20 * player.GetSkillGrade(SkillIndex_Tongsol);
}

void PanelPartyMemberInfo::Refresh(uint32_t pid)
{
    const GamePlayer& player = GamePlayer::Instance();
    const PartyMemberInfo* member = player.GetPartyMember(pid);
    if (!member) return;
    const auto ownPid = player.PartyMemberVIDToPID(player.GetMainCharacterIndex());
    const bool isLeader = ownPid && player.GetPartyMember(*ownPid)->State == PARTY_ROLE_LEADER;
    _pid = pid;
    _role->SetPicture(TextureManager::Instance().GetOrCreateSprite(PartyRolePicture(member->State)));
    ShowAffects(member->Affects);
    ShowRoles(member->State, isLeader && *ownPid != pid);
    _stateKick->SetQuiet(false);
    _stateKick->Host()->SetActive(isLeader && *ownPid != pid);
}

void PanelPartyMemberInfo::ShowAffects(std::span<const int16_t> affects)
{
    bool isAny = false;
    for (size_t i = 0; i < std::min(std::size(_affects), affects.size()); ++i)
    {
        const bool isShown = affects[i] >= 1;
        isAny |= isShown;
        _affects[i]->SetActive(isShown);
        if (!isShown) continue;
        const Ref<Label> text = _affects[i]->Find("TextBuff")->Get<Label>();
        if (_affectKeys[i].empty()) _affectKeys[i] = text->Text();
        text->SetText(TR::LocalizeGame(_affectKeys[i], affects[i]));
    }
    _affectList->SetActive(isAny);
}

// Offers neither the leader's role nor an empty one: tapping the selected role removes it.
void PanelPartyMemberInfo::ShowRoles(EnumPartyRole state, bool isLeader)
{
    const int32_t leadership = Leadership();
    bool isAny = false;
    _state = state;
    for (int32_t role = 0; role < PARTY_ROLE_MAX_NUM; ++role)
    {
        const bool isShown = state != PARTY_ROLE_LEADER && leadership >= PartyRoles[role].Leadership;
        isAny |= isShown;
        _states[role]->SetQuiet(role == state);
        _states[role]->Interactable = isLeader;
        _states[role]->Host()->SetActive(isShown);
    }
    _choice->SetActive(isAny);
}

// When the role changes, the event of the old role's toggle comes first.
void PanelPartyMemberInfo::SetRole(EnumPartyRole role, bool isOn)
{
    GameRequests& requests = GameRequests::Instance();
    if (isOn ? _state > PARTY_ROLE_NORMAL : _state == role) requests.SendPartySetStatePacket(_pid, _state, false);
    if (isOn && role > PARTY_ROLE_NORMAL) requests.SendPartySetStatePacket(_pid, role, true);
    if (isOn || _state == role) _state = isOn ? role : PARTY_ROLE_NORMAL;
}
}
