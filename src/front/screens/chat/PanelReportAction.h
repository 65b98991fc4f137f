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
    void InitDefaultHandler(); // OK only closes
    void OnButtonOkClick() { Host()->SetActive(false); }
    void OnButtonCancelClick() { Host()->SetActive(false); }

    void Created() override;
    void Widgets(auto&& bind)
    {
        static constexpr const char* Types[] = {"Window/Types/Type0", "Window/Types/Type1", "Window/Types/Type2",
                                                "Window/Types/Type3", "Window/Types/Type4", "Window/Types/Type5",
                                                "Window/Types/Type6"};
        for (size_t type = 0; type < std::size(Types); ++type)
            bind(Types[type], _types[type]);
        bind("Window/Text/Label", _textCharacterName);
        bind("Window/Buttons/ButtonOk", _buttonOk);
        bind("Window/Buttons/ButtonCancel", _buttonCancel);
    }
    static void Operations(auto&& operation) { operation("OnClickReportType", &PanelReportAction::OnClickReportType); }

private:
    void Open(const std::string& characterName, std::string_view shown, std::function<void()> report);

    uint8_t _reportType = 0;
    std::string _characterName, _message;
    EnumChatType _type = CHAT_TYPE_TALKING;
    UtcTime _time{};
    uint32_t _hash = 0;
    std::shared_ptr<WhisperData> _whisperData;

    Ref<Toggle> _types[7];
    Ref<Label> _textCharacterName;
    Ref<Button> _buttonOk, _buttonCancel;
};
}
