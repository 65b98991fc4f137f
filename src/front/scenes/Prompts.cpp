#include "locale/TR.h"
#include "model/GameEventToUI.h"
#include "model/GameEventUIToUI.h"
#include "scenes/MainWindows.h"
#include "screens/trade/PopupExchange.h"
#include "ui/PopupDialogs.h"

namespace GameMain
{
using namespace UI::Dialogs;

// There is one dialog for all messages and one for all amounts. A new question replaces the previous one.
void AddPromptWindows(MainWindows& main)
{
    main.On(&GameEventToUI::EventServerCommand, [&main](const std::string& line) { main.DispatchCommand(line); });
    main.On(&GameEventUIToUI::EventPopupOpen,
            [&main](EnumMainMenu menu, EnumSubMenu tab) { main.OpenPopup(menu, tab); });
    main.On(&GameEventUIToUI::EventPopupClose, [] {}); // nothing to restore: the game goes on behind the large window
    PopupEvents::Instance().EventCloseAllPopup.Add(main, [&main] {
        main.CloseAll();
        main.Close<PopupDialogMoney, PopupDialogPassword>(); // otherwise they would keep the keyboard
    });

    main.Add<PopupDialogInfo>(MainCanvas::Canvas3);
    main.Add<PopupDialogMoney>(MainCanvas::Canvas3);
    main.On(&GameEventUIToUI::EventShowDialog,
            [&main](const std::string& message, const ClickAction& ok, const ClickAction& cancel) {
                main.ShowInfo(message, ok, cancel);
            });
    main.On(&GameEventToUI::EventDialogMoneyOpen,
            [&main](const std::function<void(uint64_t)>& ok, const ClickAction& cancel, uint64_t amount, int64_t max) {
                PopupDialogMoney& dialog = main.Get<PopupDialogMoney>();
                dialog.Host()->SetActive(true); // must come first: activation creates the widgets
                // The texts are "Gold" and "Split".
                dialog.SetTitle(TR::LocalizeInterface(main.IsOpen<PopupExchange>() ? "GUILD_MONEY" : "ITEM_SPLIT"));
                dialog.Initialize(ok, cancel, amount, max);
            });
    main.On(&GameEventToUI::EventDialogMoneyClose, [&main] { main.Close<PopupDialogMoney>(); });
}

void MainWindows::ShowInfo(const std::string& message, const ClickAction& ok, const ClickAction& cancel)
{
    Get<PopupDialogInfo>().ShowDialog(TR::LocalizeInterface("INFO"), message, "OK", ok, cancel ? "CANCEL" : "", cancel);
}
}
