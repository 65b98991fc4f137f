#pragma once
#include "machine/Device.h"
#include "ui/Clicks.h"
#include "ui/Label.h"

namespace GameMain
{
// Messages before the game's texts are there. A button without an action is hidden; none closes it by itself.
class BootDialog final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Boot/Dialog";

    void Show(const std::string& message, const ClickAction& ok, const ClickAction& cancel = {});
    void Fail(const std::string& message) { Show(message, &Device::Quit); } // for good: the only button quits
    void Hide() { Host()->SetActive(false); }

    void Widgets(auto&& bind)
    {
        bind("ImageBackground/Text", _text);
        bind("ImageBackground/Buttons/ButtonOk", _buttonOk);
        bind("ImageBackground/Buttons/ButtonCancel", _buttonCancel);
    }

private:
    Ref<Label> _text;
    Ref<Button> _buttonOk, _buttonCancel;
};
}
