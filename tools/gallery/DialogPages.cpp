#include "Pages.h"
#include "assets/Template.h"
#include "locale/TR.h"
#include "ui/Panel.h"
#include "ui/PanelMenu.h"
#include "ui/PanelModal.h"
#include "ui/PopupGuildDialogs.h"
#include "ui/UIDialog.h"
#include "ui/UIQuestionDialog.h"
#include "webapi/RemoteConfig.h"

using namespace GameMain;
using namespace GameMain::UI::Dialogs;

namespace
{
template<class T> Ref<T> OpenAlone(const Ref<Object>& page)
{
    OpenGameData();
    page->Add<Panel>()->Style = "screen";
    return OpenScreen<T>(page);
}
std::string Ok() { return TR::LocalizeInterface("OK"); }
std::string Cancel() { return TR::LocalizeInterface("CANCEL"); }
}

void BuildModal(Ref<Object> page)
{
    OpenAlone<PanelModal>(page)->Choice(
        "There is no connection to the server. Please check your network and try again.", {}, Ok(), {}, Cancel(), true);
}

void BuildMenu(Ref<Object> page)
{
    static API::RemoteConfig config;
    API::RemoteConfig::Create(config).Global.IsMallEnabled = true;
    config.Global.IsCollectionEnabled = true;
    OpenAlone<PanelMenu>(page)->Host()->SetActive(true);
}

void BuildQuestion(Ref<Object> page)
{
    const Ref<UIQuestionDialog> question = OpenAlone<UIQuestionDialog>(page);
    // Texts of the game have line breaks as a backslash and an n. The dialog replaces them.
    question->SetQuestionDialog(
        "Drop item", "Do you really want to drop <b><color=#F4DFA9>Red Potion</color></b>?\\nIt is lost for good.",
        Ok(), Cancel());
    question->Host()->SetActive(true);
}

void BuildError(Ref<Object> page)
{
    OpenAlone<UIDialog>(page)->ShowError("The server has refused this name. Please choose another one.");
}

void BuildAmount(Ref<Object> page)
{
    const Ref<PopupDialogMoney> dialog = OpenAlone<PopupDialogMoney>(page);
    dialog->SetTitle("Put down gold");
    dialog->Initialize({}, {}, 1250000, 18400000);
    dialog->Host()->SetActive(true);
}

void BuildPassword(Ref<Object> page)
{
    const Ref<PopupDialogPassword> dialog = OpenAlone<PopupDialogPassword>(page);
    dialog->ShowDialog(TR::LocalizeInterface("SAFE_TITLE"), "Your storage is locked.", Ok(), {}, Cancel(), {});
    dialog->SetPlaceholder(TR::LocalizeInterface("PASSWORD"));
}

void BuildChangePassword(Ref<Object> page)
{
    OpenAlone<PopupDialogChangePassword>(page)->ShowDialog(TR::LocalizeInterface("SAFE_TITLE"),
                                                           "Choose a new password.", Ok(), {}, Cancel(), {});
}

void BuildDeclareWar(Ref<Object> page)
{
    const Ref<PopupDialogGuildDeclareWar> dialog = OpenAlone<PopupDialogGuildDeclareWar>(page);
    dialog->ShowDialog(TR::LocalizeInterface("GUILD_WAR_DECLARE"), {}, Ok(), {}, Cancel(), {}, /*selectedType=*/2);
}

void BuildGrades(Ref<Object> page)
{
    const Ref<PopupDialogSelectGrade> dialog = OpenAlone<PopupDialogSelectGrade>(page);
    dialog->ShowDialog(TR::LocalizeInterface("GUILD_GRADE_RANK"), {}, {}, {}, Cancel(), {});
    for (int32_t grade = 2; grade <= 15; ++grade) // grade 1 is the leader's and has no button
        dialog->GetGradeButton(grade - 2)->Host()->Find("Text")->Get<Label>()->SetText(fmt::format("Watch {}", grade));
    dialog->GetGradeButton(14)->Host()->SetActive(false); // the layout has one button too many
}
