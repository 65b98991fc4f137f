#include "screens/chat/PanelChatAction.h"
#include "core/TextureManager.h"
#include "entities/CharacterManager.h"
#include "model/GameChat.h"
#include "model/GameMessenger.h"
#include "model/events/ChatWindowEvents.h"
#include "model/events/MessageEvents.h"
#include "screens/chat/ChatView.h"
#include "screens/hud/TargetButtons.h"
#include "session/GameRequests.h"
#include "ui/Clicks.h"
#include "ui/logic/UILogicHelper.h"

namespace GameMain
{
namespace
{
uint32_t FindVID(const std::string& characterName) // 0 = not nearby
{
    const Ref<IGameEntity> sender = CharacterManager::Instance().GetEntity(characterName);
    return sender ? sender->GetVID() : 0;
}
}

void PanelChatAction::Created()
{
    for (const Ref<Button>& button : {_buttonBackground, _buttonClose})
        SetClickActions(*button, *this, {[this] { OnButtonCloseClick(); }});
}

void PanelChatAction::ShowAction(const std::string& characterName, EnumChatType type, const std::string& message,
                                 UtcTime time, uint32_t hash)
{
    SetClickActions(*_buttonWhisper, *this, {[=, this] { OnClickWhisper(characterName); }});
    SetClickActions(*_buttonReport, *this, {[=, this] { OnClickReport(characterName, type, message, time, hash); }});
    SetClickActions(*_buttonFriend, *this, {[=, this] { OnClickFriend(characterName); }});
    SetClickActions(*_buttonExclude, *this, {[=, this] { OnClickExclude(characterName); }});
    SetClickActions(*_buttonGuildInvite, *this, {[=, this] { OnClickGuildInvite(characterName); }});
    _textCharacterName->SetText(characterName);
    ShowFace(characterName);
    UpdateButtons(characterName);
    Host()->SetActive(true);
}

void PanelChatAction::ShowFace(const std::string& characterName)
{
    const ChatSet* set = GameChat::Instance().GetChatSet(UI::Chat::MainChatSet);
    const ChatLine* line = set ? FindBy(set->Lines, characterName, &ChatLine::Username) : nullptr;
    if (line)
        _imageIcon->SetPicture(
            TextureManager::Instance().GetOrCreateSprite(UILogicHelper::GetRaceToFaceImage(EnumRace(line->Race))));
}

void PanelChatAction::OnClickWhisper(const std::string& characterName)
{
    MessageEvents::Instance().WhisperRequest(characterName);
    OnButtonCloseClick();
}

void PanelChatAction::OnClickReport(const std::string& characterName, EnumChatType type, const std::string& message,
                                    UtcTime time, uint32_t hash)
{
    ChatWindowEvents::Instance().ReportRequestGeneral(characterName, type, message, time, hash);
    OnButtonCloseClick();
}

// Only exclusion and invitations to the guild need the player nearby; the other actions work by name.
void PanelChatAction::UpdateButtons(const std::string& characterName)
{
    const uint32_t vid = FindVID(characterName);
    const TargetButtons available = vid ? FindTargetButtons(vid, characterName) : TargetButtons();
    _buttonFriend->Interactable = !GameMessenger::Instance().IsFriendByName(characterName);
    _buttonExclude->Interactable = available.test(TARGET_BUTTON_EXCLUDE);
    _buttonGuildInvite->Interactable = available.test(TARGET_BUTTON_INVITE_GUILD);
}

void PanelChatAction::OnClickFriend(const std::string& characterName)
{
    GameRequests::Instance().SendMessengerAddByNamePacket(characterName);
    OnButtonCloseClick();
}

void PanelChatAction::OnClickExclude(const std::string& characterName)
{
    if (const uint32_t vid = FindVID(characterName)) PressTargetButton(TARGET_BUTTON_EXCLUDE, vid, characterName);
    OnButtonCloseClick();
}

void PanelChatAction::OnClickGuildInvite(const std::string& characterName)
{
    if (const uint32_t vid = FindVID(characterName)) PressTargetButton(TARGET_BUTTON_INVITE_GUILD, vid, characterName);
    OnButtonCloseClick();
}
}
