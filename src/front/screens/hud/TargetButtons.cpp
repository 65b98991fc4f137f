#include "screens/hud/TargetButtons.h"
#include "entities/CharacterManager.h"
#include "model/GameExchange.h"
#include "model/GameGuild.h"
#include "model/GameMessenger.h"
#include "model/GamePlayer.h"
#include "model/events/ChatWindowEvents.h"
#include "model/events/MessageEvents.h"
#include "session/GameRequests.h"
#include "webapi/RemoteConfig.h"

namespace GameMain
{
namespace
{
void Show(TargetButtons& buttons, EnumTargetButton button) { buttons.set(size_t(button)); }
void Hide(TargetButtons& buttons, EnumTargetButton button) { buttons.reset(size_t(button)); }
void Replace(TargetButtons& buttons, EnumTargetButton old, EnumTargetButton button)
{
    Hide(buttons, old);
    Show(buttons, button);
}

void AddActionsOnPartyMember(TargetButtons& buttons, uint32_t vid)
{
    const CharacterManager& characters = CharacterManager::Instance();
    Hide(buttons, TARGET_BUTTON_FIGHT);
    if (characters.IsPartyLeader(vid)) // the player leaves a party on the card of its leader
        Show(buttons, TARGET_BUTTON_LEAVE_PARTY);
    else if (characters.IsPartyLeader(GamePlayer::Instance().GetMainCharacterIndex()))
        Show(buttons, TARGET_BUTTON_EXCLUDE);
}

void AddActionsOnOthers(TargetButtons& buttons, uint32_t vid)
{
    const GamePlayer& player = GamePlayer::Instance();
    const CharacterManager& characters = CharacterManager::Instance();
    // IsPartyMember() is true for members of any party.
    if (player.GetPartyMembers().empty())
        Show(buttons, characters.IsPartyMember(vid) ? TARGET_BUTTON_REQUEST_ENTER_PARTY : TARGET_BUTTON_INVITE_PARTY);
    else if (characters.IsPartyLeader(player.GetMainCharacterIndex()))
        Show(buttons, TARGET_BUTTON_INVITE_PARTY);

    if (player.IsRevengeEntity(vid))
        Replace(buttons, TARGET_BUTTON_FIGHT, TARGET_BUTTON_AVENGE);
    else if (player.IsChallengeEntity(vid))
        Replace(buttons, TARGET_BUTTON_FIGHT, TARGET_BUTTON_ACCEPT_FIGHT);
    else if (player.IsCantFightEntity(vid))
        Hide(buttons, TARGET_BUTTON_FIGHT);

    if (player.IsSameEmpire(vid)) return;
    // Empires are enemies: no friendship or party is offered between them, and attacks need no challenge.
    for (const auto button :
         {TARGET_BUTTON_INVITE_PARTY, TARGET_BUTTON_REQUEST_ENTER_PARTY, TARGET_BUTTON_FRIEND, TARGET_BUTTON_FIGHT})
        Hide(buttons, button);
}

bool CanInviteToGuild(uint32_t vid, const std::string& name)
{
    const GameGuild& guild = GameGuild::Instance();
    const auto entity = CharacterManager::Instance().GetEntity(vid);
    return guild.MainPlayerHasAuthority(GUILD_AUTH_ADD_MEMBER) && !guild.IsMemberByName(name) && entity &&
           entity->GetGuildID() == 0;
}
}

bool MayActOnTarget(uint32_t vid) { return !GamePlayer::Instance().IsPVPEntity(vid) && !GamePlayer::IsObserverMode(); }

TargetButtons FindTargetButtons(uint32_t vid, const std::string& name)
{
    const GamePlayer& player = GamePlayer::Instance();
    TargetButtons buttons;
    for (const auto button : {TARGET_BUTTON_WHISPER, TARGET_BUTTON_EXCHANGE, TARGET_BUTTON_FIGHT,
                              TARGET_BUTTON_EMOTION_ALLOW, TARGET_BUTTON_REPORT})
        Show(buttons, button);
    if (API::RemoteConfig::Instance().GetCurrentServer().IsViewEquipmentEnabled)
        Show(buttons, TARGET_BUTTON_VIEW_EQUIPMENT);
    if (CanInviteToGuild(vid, name)) Show(buttons, TARGET_BUTTON_INVITE_GUILD);
    if (!GameMessenger::Instance().IsFriendByName(name)) Show(buttons, TARGET_BUTTON_FRIEND);
    if (player.IsPartyMemberByVID(vid))
        AddActionsOnPartyMember(buttons, vid);
    else
        AddActionsOnOthers(buttons, vid);
    if (player.GetCharacterDistance(vid) > float(ExchangeLimitRange)) Hide(buttons, TARGET_BUTTON_EXCHANGE);
    return buttons;
}

void PressTargetButton(EnumTargetButton button, uint32_t vid, const std::string& name)
{
    GameRequests& requests = GameRequests::Instance();
    const auto target = CharacterManager::Instance().GetEntity(vid);
    switch (button)
    {
    case TARGET_BUTTON_WHISPER: MessageEvents::Instance().WhisperRequest(name); break;
    case TARGET_BUTTON_EXCHANGE:
        GameExchange::Instance().RequestedVID = vid;
        requests.SendExchangeStartPacket(vid);
        break;
    case TARGET_BUTTON_FIGHT:
    case TARGET_BUTTON_ACCEPT_FIGHT:
    case TARGET_BUTTON_AVENGE: GameRequests::SendCommand(fmt::format("/pvp {}", vid)); break;
    case TARGET_BUTTON_FRIEND: requests.SendMessengerAddByVIDPacket(vid); break;
    case TARGET_BUTTON_INVITE_PARTY: requests.SendPartyInvitePacket(vid); break;
    case TARGET_BUTTON_LEAVE_PARTY: requests.SendPartyExitPacket(); break;
    case TARGET_BUTTON_EXCLUDE: requests.SendPartyRemovePacketVID(vid); break;
    case TARGET_BUTTON_INVITE_GUILD: requests.SendGuildAddMemberPacket(vid); break;
    // FindTargetButtons() doesn't offer the next two: the first is on the card of the player's own character, and
    // observers have a button of their own on the screen.
    case TARGET_BUTTON_DISMOUNT: GameRequests::SendCommand("/dismount"); break;
    case TARGET_BUTTON_EXIT_OBSERVER: GameRequests::SendCommand("/observer_exit"); break;
    case TARGET_BUTTON_VIEW_EQUIPMENT: GameRequests::SendCommand(fmt::format("/view_equip {}", vid)); break;
    case TARGET_BUTTON_REQUEST_ENTER_PARTY: GameRequests::SendCommand(fmt::format("/party_request {}", vid)); break;
    case TARGET_BUTTON_EMOTION_ALLOW: GameRequests::SendCommand(fmt::format("/emotion_allow {}", vid)); break;
    case TARGET_BUTTON_REPORT:
        if (target && target->IsPC()) // reports the player, not a chat line: so the message is empty and the hash 0
            ChatWindowEvents::Instance().ReportRequestGeneral(target->GetName(), CHAT_TYPE_INFO, std::string(),
                                                              Clock::UtcNow(), 0u);
        break;
    case TARGET_BUTTON_BUILDING_DESTROY:
    case TARGET_BUTTON_VOTE_BLOCK_CHAT: break; // never offered
    }
}
}
