#include "screens/chat/PanelReportAction.h"
#include "model/GameChat.h"
#include "model/GameData.h"
#include "model/GamePlayer.h"
#include "ui/Clicks.h"
#include "webapi/ReportServices.h"

namespace GameMain
{
namespace
{
int32_t ServerId()
{
    const auto server = GameData::Instance().GetGameServer();
    return server ? server->Id : 0;
}
}

void PanelReportAction::Created()
{
    for (int32_t type = 0; type < int32_t(std::size(_reasonToggles)); ++type)
        // A tap raises this for the old reason first and then for the new one, which remains.
        _reasonToggles[type]->Changed.Add(*this, [this, type](bool) { OnClickReportType(type); });
    SetClickActions(*_buttonCancel, *this, {[this] { OnButtonCancelClick(); }});
}

void PanelReportAction::InitDefaultHandler()
{
    SetClickActions(*_buttonOk, *this, {[this] { OnButtonOkClick(); }});
}

void PanelReportAction::Open(const std::string& characterName, std::string_view label, std::function<void()> report)
{
    _characterName = characterName;
    _textCharacterName->SetText(label);
    for (const Ref<Toggle>& toggle : _reasonToggles)
        toggle->SetQuiet(toggle == _reasonToggles[0]);
    OnClickReportType(0);
    SetClickActions(*_buttonOk, *this, {std::move(report)});
    Host()->SetActive(true);
}

void PanelReportAction::ShowGeneral(const std::string& characterName, EnumChatType type, const std::string& message,
                                    UtcTime time, uint32_t hash)
{
    _type = type;
    _message = message;
    _time = time;
    _hash = hash;
    Open(characterName, "<b>" + GameChat::RemoveRichText(characterName) + "</b>: " + message,
         [this] { ReportGeneral(); });
}

void PanelReportAction::ShowWhisper(const std::string& characterName)
{
    _whisperData = GameChat::Instance().GetWhisper(characterName);
    Open(characterName, "<b>" + GameChat::RemoveRichText(characterName) + "</b>", [this] { ReportWhisper(); });
}

void PanelReportAction::ReportGeneral()
{
    OnButtonOkClick();
    API::ReportGeneralInput input{.ReportType = _reportType,
                                  .ChatType = _type,
                                  .CharacterName = _characterName,
                                  .Message = _message,
                                  .Time = Clock::ToLocal(_time),
                                  .ReporterCharacterName = GamePlayer::Instance().GetName(),
                                  .Hash = _hash};
    std::make_shared<API::ReportGeneralService>(ServerId(), std::move(input))->Run();
}

void PanelReportAction::ReportWhisper()
{
    OnButtonOkClick();
    const EnumWhisperType type = _whisperData->Type;
    if (type != WHISPER_TYPE_CHAT && type != WHISPER_TYPE_GM) return; // only the server has written
    API::ReportWhisperInput input{.ReportType = _reportType,
                                  .WhisperType = type,
                                  .CharacterName = _characterName,
                                  .ReporterCharacterName = GamePlayer::Instance().GetName(),
                                  .Messages = {}};
    for (const WhisperChat& line : _whisperData->Chats)
        input.Messages.push_back({line.IsSelf, line.Message, line.Time, line.Hash});
    std::make_shared<API::ReportWhisperService>(ServerId(), std::move(input))->Run();
}
}
