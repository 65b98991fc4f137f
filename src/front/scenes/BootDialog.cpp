#include "scenes/BootDialog.h"

namespace GameMain
{
void BootDialog::Show(const std::string& message, const ClickAction& ok, const ClickAction& cancel)
{
    _text->SetText(message);
    SetClicks(*_buttonOk, *this, {ok});
    SetClicks(*_buttonCancel, *this, {cancel});
    _buttonOk->Host()->SetActive(bool(ok));
    _buttonCancel->Host()->SetActive(bool(cancel));
    Host()->SetActive(true);
}
}
