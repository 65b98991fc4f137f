#pragma once
#include "machine/Device.h"
#include "ui/Clicks.h"
#include "ui/Label.h"

namespace GameMain
{
// Shows messages before the game's texts are loaded. A button without an action is hidden; no button closes the dialog
// by itself.
class BootDialog final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Boot/Dialog";

    // `cancel` has to quit the game, or `ok` if there is no `cancel`: the Back key doesn't press this button.
    void Show(const std::string& message, const ClickAction& ok, const ClickAction& cancel = {});
    // Shows an error that can't be closed: the only button quits the game.
    void Fail(const std::string& message) { Show(message, &Device::Quit); }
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
