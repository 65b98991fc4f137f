#pragma once
#include "core/Singleton.h"
#include "ui/Clicks.h"
#include "ui/Label.h"

namespace GameMain
{
// A message above all screens: `UIDialog::Instance().ShowError(reason)`. A new message replaces the old one.
class UIDialog final : public SingletonBehaviour<UIDialog>
{
public:
    static constexpr auto Template = "UserInterface/GUI/Common/Dialog";

    // `buttonText` is a text key.
    void Show(std::string_view title, std::string_view message, std::string_view buttonText, ClickAction onConfirm);
    void ShowLocalized(std::string_view title, std::string_view message, std::string_view buttonText); // text keys
    void ShowError(std::string_view message);
    void ShowInfo(std::string_view message);
    void Hide() { Host()->SetActive(false); }

    void Created() override;
    void Widgets(auto&& bind)
    {
        bind("Dialog/Title", _title);
        bind("Dialog/Message", _message);
        bind("Dialog/ButtonOk", _buttonOk);
        bind("Dialog/ButtonOk/Text", _buttonText);
    }

private:
    Ref<Label> _title, _message, _buttonText;
    Ref<Button> _buttonOk;
};
}
