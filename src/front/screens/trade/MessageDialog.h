#pragma once
#include "ui/Clicks.h"
#include "ui/Label.h"

namespace GameMain
{
// A message with one button inside a window of the shell, which it covers. Its layout is Trade/MessageDialog.xml; in ShopWindow.xml it
// stands at Dialogs/ErrorDialog.
class MessageDialog final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Trade/MessageDialog";

    void Show(std::string_view text, ClickAction confirmed = {}) // it is hidden after that
    {
        _textContent->SetText(text);
        SetClicks(*_buttonOk, *this, {std::move(confirmed), [this] { Host()->SetActive(false); }});
        Host()->SetActive(true);
    }

    void Widgets(auto&& bind)
    {
        bind("Background/Content", _textContent);
        bind("Background/Buttons/ButtonOk", _buttonOk);
    }

private:
    Ref<Label> _textContent;
    Ref<Button> _buttonOk;
};
}
