#pragma once
#include "ui/Clicks.h"
#include "ui/Label.h"

namespace GameMain
{
// A message with one button, which covers the window that it belongs to. Its layout is Trade/MessageDialog.xml;
// in ShopWindow.xml, its path is Dialogs/ErrorDialog.
class MessageDialog final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Trade/MessageDialog";

    void Show(std::string_view text, ClickAction confirmed = {}) // OK runs `confirmed`, then hides the dialog
    {
        _textContent->SetText(text);
        SetClickActions(*_buttonOk, *this, {std::move(confirmed), [this] { Host()->SetActive(false); }});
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
