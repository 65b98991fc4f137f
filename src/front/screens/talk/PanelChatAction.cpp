#include "screens/talk/PanelChatAction.h"
#include "core/TextureManager.h"
#include "model/GameChat.h"
#include "model/events/ChatWindowEvents.h"
#include "model/events/MessageEvents.h"
#include "ui/Clicks.h"
#include "ui/logic/UILogicHelper.h"

namespace GameMain
{
void PanelChatAction::Created()
{
    for (const Ref<Button>& button : {_buttonBackground, _buttonClose}) SetClicks(*button, *this, {[this] { OnButtonCloseClick(); }});
}

void PanelChatAction::ShowAction(const std::string& characterName, EnumChatType type, const std::string& message, UtcTime time, uint32_t hash)
{
    SetClicks(*_buttonWhisper, *this, {[=, this] { OnClickWhisper(characterName); }});
    SetClicks(*_buttonReport, *this, {[=, this] { OnClickReport(characterName, type, message, time, hash); }});
    SetClicks(*_buttonFriend, *this, {[=, this] { OnClickFriend(characterName); }});
    SetClicks(*_buttonExclude, *this, {[=, this] { OnClickExclude(characterName); }});
    SetClicks(*_buttonGuildInvite, *this, {[=, this] { OnClickGuildInvite(characterName); }});
    _textCharacterName->SetText(characterName);
    _textDetail->SetText({});
    ShowFace(characterName);
    Host()->SetActive(true);
}

void PanelChatAction::ShowFace(const std::string& characterName)
{
    const ChatSet* set = GameChat::Instance().GetChatSet(0);
    const ChatLine* line = set ? FindBy(set->Lines, characterName, &ChatLine::Username) : nullptr;
    if (line) _imageIcon->SetPicture(TextureManager::Instance().GetOrCreateSprite(UILogicHelper::GetRaceToFaceImage(EnumRace(line->Race))));
}

void PanelChatAction::OnClickWhisper(const std::string& characterName)
{
    MessageEvents::Instance().WhisperRequest(characterName);
    OnButtonCloseClick();
}

void PanelChatAction::OnClickReport(const std::string& characterName, EnumChatType type, const std::string& message, UtcTime time, uint32_t hash)
{
    ChatWindowEvents::Instance().ReportRequestGeneral(characterName, type, message, time, hash);
    OnButtonCloseClick();
}
}
