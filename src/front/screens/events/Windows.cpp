#include "core/GameTypes.h"
#include "core/Prices.h"
#include "locale/TR.h"
#include "scenes/MainWindows.h"
#include "screens/events/PanelEventOkey.h"
#include "screens/events/PopupAttendance.h"
#include "screens/events/PopupNotification.h"
#include "session/GameRequests.h"
#include "ui/PopupDialogs.h"
#include "webapi/RemoteConfig.h"

namespace GameMain
{
namespace
{
void AddCardGameWindows(MainWindows& main)
{
    using UI::PanelEventOkey;
    main.Add<PanelEventOkey>(MainCanvas::Canvas);
    main.OnButton("ButtonEventOkey", [&main] {
        if (main.Get<PanelEventOkey>().IsSafeMode()) // a game is open
        {
            main.Open<PanelEventOkey>();
            return;
        }
        constexpr int32_t DecksPerGame = 1;
        main.Get<UI::Dialogs::PopupDialogInfo>().ShowDialog(
            TR::LocalizeInterface("MINI_GAME_RUMI_TITLE"),
            TR::LocalizeGame("MINI_GAME_RUMI_START_QUESTION", ToMoneyStr(CardGamePrice), DecksPerGame), "OK",
            [] { GameRequests::SendCommand("/cards o 1"); }, "CANCEL", {}); // "o" opens a game; the 1 never changes
    });
    main.ShowButton("ButtonEventOkey", false);
    const auto endGame = [&main] {
        main.Get<PanelEventOkey>().Restart(false);
        main.Close<PanelEventOkey>();
    };
    main.OnCommandPrefix("cards", [&main, endGame](const CommandWords& words) { // the board handles all others itself
        if (words[1] == "open")
        {
            main.Get<PanelEventOkey>().Restart(true);
            main.Open<PanelEventOkey>();
        }
        if (words[1] == "end") endGame();
    });
    main.OnCommandPrefix("event", [&main](const CommandWords& words) {
        if (words.Count() >= 3 && words[1] == "okey") main.ShowButton("ButtonEventOkey", words[2] == "1");
    });
    main.OnMapLoading(endGame);
}
}

void AddEventWindows(MainWindows& main)
{
    AddCardGameWindows(main);
    main.Add<PopupAttendance::PopupAttendance>(MainCanvas::Canvas);
    main.OnButton("ButtonAttendance", [&main] { main.Toggle<PopupAttendance::PopupAttendance>(); });
    main.ShowButton("ButtonAttendance", API::RemoteConfig::Instance().GetCurrentServer().IsAttendanceEnabled);
    main.Add<PopupNotification>(MainCanvas::Canvas);
    main.OnButton("ButtonNotification", [&main] { main.Open<PopupNotification>(); });
    const auto openPopup = [&main](EnumMainMenu menu) {
        return [&main, menu] { main.OpenPopup(menu, EnumSubMenu::Default); };
    };
    main.OnButton("PanelMenuTop/ButtonMail", openPopup(EnumMainMenu::MailBox));
    main.ShowButton("PanelMenuTop/ButtonMail", false); // the side menu has this button
    main.OnButton("PanelMenu/ButtonMailBox", openPopup(EnumMainMenu::MailBox));
    main.OnButton("PanelMenu/ButtonDailyEvent", openPopup(EnumMainMenu::DailyEvent));
    main.OnButton("PanelMenu/ButtonMall", openPopup(EnumMainMenu::ItemMall));
    main.OnButton("PanelMenu/ButtonHelp", openPopup(EnumMainMenu::Help));
}
}
