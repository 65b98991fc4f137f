#pragma once
#include "ui/Clicks.h"
#include "ui/Label.h"

namespace GameMain
{
// A message in front of the intro scene that the player answers with one of at most two buttons.
class PanelModal final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Common/PanelModal";

    void Choice(std::string_view message, std::string_view button1) { Choice(message, {}, button1); }
    // A press runs the action, then closes the panel, so the action can't show the next message in it. For `endsGame`,
    // see SetClickActions().
    void Choice(std::string_view message, ClickAction firstAction, std::string_view button1, bool endsGame = false);
    // With autoClose, a press closes the panel and then runs the action, which may show the next message. Without it,
    // the caller closes the panel.
    void Choice(std::string_view message, ClickAction firstAction, std::string_view button1, ClickAction secondAction,
                std::string_view button2, bool autoClose);
    void HideAllButtons(); // the message stays until the caller closes it
    void CloseCommonModal();

    void Widgets(auto&& bind)
    {
        bind("CommonModal", _trCommonModal);
        bind("CommonModal/TextMessage", _textMessage);
        bind("CommonModal/Buttons/Button1", _button1);
        bind("CommonModal/Buttons/Button1/Text", _textButton1);
        bind("CommonModal/Buttons/Button2", _button2);
        bind("CommonModal/Buttons/Button2/Text", _textButton2);
    }

private:
    void Show(std::string_view message);

    Ref<Object> _trCommonModal;
    Ref<Label> _textMessage, _textButton1, _textButton2;
    Ref<Button> _button1, _button2;
};
}
