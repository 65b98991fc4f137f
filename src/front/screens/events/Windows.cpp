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
        if (main.Get<PanelEventOkey>().IsSafeMode()) return void(main.Open<PanelEventOkey>());
        main.Get<UI::Dialogs::PopupDialogInfo>().ShowDialog(
            TR::LocalizeInterface("MINI_GAME_RUMI_TITLE"),
            TR::LocalizeGame("MINI_GAME_RUMI_START_QUESTION", ToMoneyStr(CardGamePrice), 1), "OK",
            [] { GameRequests::SendCommand("/cards o 1"); }, "CANCEL", {});
    });
    main.ShowButton("ButtonEventOkey", false);
    main.OnCommandPrefix("cards", [&main](const CommandWords& words) { // the board handles all other commands itself
        if (words[1] == "open")
        {
            main.Get<PanelEventOkey>().Restart(true);
            main.Open<PanelEventOkey>();
        }
        if (words[1] != "end") return;
        main.Get<PanelEventOkey>().Restart(false);
        main.Close<PanelEventOkey>();
    });
    main.OnCommandPrefix("event", [&main](const CommandWords& words) {
        if (words.Count() >= 3 && words[1] == "okey") main.ShowButton("ButtonEventOkey", words[2] == "1");
    });
    main.OnMapLoading([&main] {
        main.Get<PanelEventOkey>().Restart(false);
        main.Close<PanelEventOkey>();
    });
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
    const auto open = [&main](EnumMainMenu menu) {
        return [&main, menu] { main.OpenPopup(menu, EnumSubMenu::Default); };
    };
    main.OnButton("PanelMenuTop/ButtonMail", open(EnumMainMenu::MailBox));
    main.ShowButton("PanelMenuTop/ButtonMail", false); // the side menu has this button
    main.OnButton("PanelMenu/ButtonMailBox", open(EnumMainMenu::MailBox));
    main.OnButton("PanelMenu/ButtonDailyEvent", open(EnumMainMenu::DailyEvent));
    main.OnButton("PanelMenu/ButtonMall", open(EnumMainMenu::ItemMall));
    main.OnButton("PanelMenu/ButtonHelp", open(EnumMainMenu::Help));
}
}
