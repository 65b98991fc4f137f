#include "ui/Components.h"
#include "ui/PanelMenu.h"
#include "ui/PanelModal.h"
#include "ui/PopupGuildDialogs.h"
#include "ui/UIDialog.h"
#include "ui/UIQuestionDialog.h"

namespace GameMain
{
void RegisterDialogs()
{
    using namespace UI::Dialogs;
    RegisterComponent<PanelMenu>("PanelMenu");
    RegisterComponent<PanelModal>("PanelModal");
    RegisterComponent<UIQuestionDialog>("UIQuestionDialog");
    RegisterComponent<UIDialog>("UIDialog");
    RegisterComponent<PopupDialogInfo>("PopupDialogInfo");
    RegisterComponent<PopupDialogMoney>("PopupDialogMoney");
    RegisterComponent<PopupDialogPassword>("PopupDialogPassword");
    RegisterComponent<PopupDialogChangePassword>("PopupDialogChangePassword");
    RegisterComponent<PopupDialogGuildDeclareWar>("PopupDialogGuildDeclareWar");
    RegisterComponent<PopupDialogSelectGrade>("PopupDialogSelectGrade");
}
}
