#include "scenes/BootDialog.h"

namespace GameMain
{
void BootDialog::Show(const std::string& message, const ClickAction& ok, const ClickAction& cancel)
{
    _text->SetText(message);
    SetClickActions(*_buttonOk, *this, {ok}, /*endsGame=*/!cancel);
    SetClickActions(*_buttonCancel, *this, {cancel}, /*endsGame=*/true);
    _buttonOk->Host()->SetActive(bool(ok));
    _buttonCancel->Host()->SetActive(bool(cancel));
    Host()->SetActive(true);
}
}
