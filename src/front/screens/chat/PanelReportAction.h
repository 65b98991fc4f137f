#pragma once
#include "core/Enumerations.h"
#include "runtime/Clock.h"
#include "ui/Button.h"
#include "ui/Label.h"
#include "ui/Toggle.h"

namespace GameMain
{
using namespace Platform;
struct WhisperData;

// Reports a chat line or a whole private conversation to the operators, with one of seven reasons.
class PanelReportAction final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Chat/PanelReportAction";

    void ShowGeneral(const std::string& characterName, EnumChatType type, const std::string& message, UtcTime time,
                     uint32_t hash);
    void ShowWhisper(const std::string& characterName);
    void ReportGeneral();
    void ReportWhisper();
    void OnClickReportType(int32_t type) { _reportType = uint8_t(type); }
    void InitDefaultHandler(); // makes the OK button close the dialog without a report
    void OnButtonOkClick() { Host()->SetActive(false); }
    void OnButtonCancelClick() { Host()->SetActive(false); }

    void Created() override;
    void Widgets(auto&& bind)
    {
        bind("Window/Types/Type0", _reasonToggles[0]);
        bind("Window/Types/Type1", _reasonToggles[1]);
        bind("Window/Types/Type2", _reasonToggles[2]);
        bind("Window/Types/Type3", _reasonToggles[3]);
        bind("Window/Types/Type4", _reasonToggles[4]);
        bind("Window/Types/Type5", _reasonToggles[5]);
        bind("Window/Types/Type6", _reasonToggles[6]);
        bind("Window/Text/Label", _textCharacterName);
        bind("Window/Buttons/ButtonOk", _buttonOk);
        bind("Window/Buttons/ButtonCancel", _buttonCancel);
    }
    static void Operations(auto&& operation) { operation("OnClickReportType", &PanelReportAction::OnClickReportType); }

private:
    void Open(const std::string& characterName, std::string_view label, std::function<void()> report);

    uint8_t _reportType = 0;    // index of the selected reason
    std::string _characterName; // of the reported player

    // The reported chat line
    std::string _message;
    EnumChatType _type = CHAT_TYPE_TALKING;
    UtcTime _time{};
    uint32_t _hash = 0; // identifies the line

    std::shared_ptr<WhisperData> _whisperData; // the reported private conversation

    Ref<Toggle> _reasonToggles[7];
    Ref<Label> _textCharacterName;
    Ref<Button> _buttonOk, _buttonCancel;
};
}
