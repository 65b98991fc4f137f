#include "ui/UIDialog.h"
#include "locale/TR.h"
#include "ui/Canvas.h"

namespace GameMain
{
void UIDialog::Created()
{
    SingletonBehaviour::Created();
    // The template has a negative order, below all screens. The dialog belongs above them.
    if (const Ref<Canvas> canvas = Host()->Get<Canvas>()) canvas->SortingOrder = -canvas->SortingOrder;
    Hide();
}

void UIDialog::Show(std::string_view title, std::string_view message, std::string_view buttonText,
                    ClickAction onConfirm)
{
    _title->SetText(title);
    _message->SetText(message);
    _buttonText->SetText(TR::LocalizeInterface(buttonText));
    SetClickActions(*_buttonOk, *this, {std::move(onConfirm), [this] { Hide(); }});
    Host()->SetActive(true);
}

void UIDialog::ShowLocalized(std::string_view title, std::string_view message, std::string_view buttonText)
{
    Show(TR::LocalizeInterface(title), TR::LocalizeInterface(message), buttonText, {});
}
void UIDialog::ShowError(std::string_view message) { Show(TR::LocalizeInterface("ERROR"), message, "ACCEPT", {}); }
void UIDialog::ShowInfo(std::string_view message) { Show(TR::LocalizeInterface("INFO"), message, "ACCEPT", {}); }
}
