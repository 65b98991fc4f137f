#include "app/NotificationManager.h"
#include "core/GameTypes.h"
#include "entities/IGameEntity.h"
#include "locale/TR.h"
#include "model/GameEventToUI.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "scenes/MainWindows.h"
#include "scenes/PopupWebBrowser.h"
#include "session/GameRequests.h"
#include "text/Encoding.h"
#include "ui/PopupDialogs.h"
#include "ui/controls/StatusBoards.h"
#include "ui/popup/PopupMain.h"
#include "web/WebAddress.h"
#include "world/MapConfig.h"
#include "world/MapManager.h"

// Text commands of the server for the HUD: storages, day and weather, countdown, web page, sales.
namespace GameMain
{
namespace
{
using UI::Dialogs::PopupDialogPassword;

// ---- storages

void AskPassword(MainWindows& main, EnumMainMenu menu, const char* title, const char* command)
{
    if (main.ShownPopup() == menu) return;
    PopupDialogPassword& dialog = main.Open<PopupDialogPassword>();
    // The mall's title already says it.
    const std::string what = menu == EnumMainMenu::SafeBox ? TR::LocalizeInterface("PASSWORD") : "";
    dialog.ShowDialog(
        TR::LocalizeInterface(title), what, "OK",
        [&dialog, command] { GameRequests::SendCommand(command + dialog.GetInputPassword()->Value()); }, "CANCEL",
        [] {});
}

void AddStorages(MainWindows& main)
{
    main.Add<PopupDialogPassword>(MainCanvas::Canvas3);
    main.OnCommand("ShowMeSafeboxPassword", [&main](const CommandWords&) {
        AskPassword(main, EnumMainMenu::SafeBox, "SAFE_TITLE", "/safebox_password ");
    });
    main.OnCommand("ShowMeMallPassword", [&main](const CommandWords&) {
        AskPassword(main, EnumMainMenu::Mall, "MALL_PASSWORD_TITLE", "/mall_password ");
    });
    const auto open = [&main](EnumMainMenu menu, EnumSubMenu tab) {
        return [&main, menu, tab](uint8_t) {
            main.Close<PopupDialogPassword>();
            main.OpenPopup(menu, tab);
        };
    };
    main.On(&GameEventToUI::EventSafeBoxOpen, open(EnumMainMenu::SafeBox, EnumSubMenu::SafeBox));
    main.On(&GameEventToUI::EventMallOpen, open(EnumMainMenu::Mall, EnumSubMenu::Mall));
    main.On(&GameEventToUI::EventSafeBoxError, [&main] { main.ShowInfo(TR::LocalizeGame("SAFEBOX_ERROR")); });

    main.OnCommand("item_mall",
                   [&main](const CommandWords&) { main.OpenPopup(EnumMainMenu::Mall, EnumSubMenu::Mall); });
    main.OnCommand("ShowOfflineShop", [&main](const CommandWords&) {
        main.OpenPopup(EnumMainMenu::OfflineShopRemote, EnumSubMenu::OfflineShopSafebox);
    });
    // The server also sends this after the client has closed a storage, when the large window may show something else.
    const auto close = [&main](EnumMainMenu menu) {
        return [&main, menu](const CommandWords&) {
            if (main.ShownPopup() == menu) main.ClosePopup();
        };
    };
    main.OnCommand("CloseSafebox", close(EnumMainMenu::SafeBox));
    main.OnCommand("CloseMall", close(EnumMainMenu::Mall));
    main.OnWorldEntered([&main] { // the next server doesn't know that they are open
        using enum EnumMainMenu;
        for (const EnumMainMenu menu : {Shop, SafeBox, Mall, OfflineShop, OfflineShopBuilder, OfflineShopRemote})
            if (main.ShownPopup() == menu) main.ClosePopup();
    });
    main.OnCommand("closeofflineshop", [&main](const CommandWords&) {
        main.ClosePopup();
        GameRequests::SendCommand("/closeofflineshop");
    });
}

// ---- the world

// Hides the player's own windows during a watched fight, and shows the exit button.
void Observe(const MainWindows& main, bool isOn)
{
    using enum MainCanvas;
    const Ref<IGameEntity> hero = GamePlayer::Instance().GetMainActor();
    if (!isOn && hero && (hero->IsDead() || hero->IsSoul()))
        return main.ShowCanvases({CanvasObserver}, false); // revival shows the rest
    main.EnableCanvases({MainCanvas::Canvas, Canvas1, Canvas3, CanvasLayoutCustomizer}, !isOn);
    main.EnableInput({MainCanvas::Canvas, Canvas1, Canvas3}, !isOn);
    main.ShowCanvases({CanvasObserver}, isOn);
}

void AddWorldCommands(MainWindows& main)
{
    main.OnCommandPrefix("DayMode", [](const CommandWords& words) {
        if (words.Count() < 2) return;
        const std::string time = Trim(words[1]);
        const bool isNight = time == "night" || time == "dark";
        MapManager::Instance().SetNight(isNight);
        if (const Ref<MapConfig> map = MapManager::Instance().GetMapConfig()) map->ToggleDayMode(isNight);
    });
    main.OnCommandPrefix("xmas_snow", [](const CommandWords& words) {
        int32_t amount = 0;
        if (!words.Read(1, amount)) return;
        MapManager::Instance().SetSnow(amount == 1);
        if (const Ref<MapConfig> map = MapManager::Instance().GetMapConfig()) map->ToggleSnowMode(amount == 1);
    });
    main.OnCommandPrefix("ObserverMode", [&main](const CommandWords& words) {
        if (int32_t mode = 0; words.Read(1, mode)) Observe(main, mode == 1);
    });
    main.OnButton("CanvasObserver/Button", [] { GameRequests::SendCommand("/observer_exit"); });
}

// ---- countdown, web page

void AddTimerAndWebPage(MainWindows& main)
{
    main.AddPanel<PanelTimer>(MainCanvas::Canvas);
    main.OnCommandPrefix("timer_start", [&main](const CommandWords& words) {
        int32_t seconds = 0;
        if (!words.Read(1, seconds)) return;
        main.Get<PanelTimer>().SetTimer(float(seconds));
        main.Open<PanelTimer>();
    });
    main.OnCommandPrefix("timer_end", [&main](const CommandWords&) { main.Close<PanelTimer>(); });
    main.OnMapLoading([&main] { main.Close<PanelTimer>(); });

    main.Add<PopupWebBrowser>(MainCanvas::Canvas3);
    main.OnCommandPrefix("web", [&main](const CommandWords& words) {
        uint32_t kind = 0;
        const std::string& address = words[3];
        if (words.Count() >= 4 && words.Read(1, kind) && WebAddress::Parse(address))
            main.Open<PopupWebBrowser>().Load(kind, words[2], address);
    });
}

// ---- item mall, sales

void AddSaleMessages(MainWindows& main)
{
    main.OnCommand("RefineSuceeded",
                   [&main](const CommandWords&) { main.ShowInfo(TR::LocalizeGame("REFINE_SUCCESS")); });
    main.OnCommand("RefineFailed", [&main](const CommandWords&) { main.ShowInfo(TR::LocalizeGame("REFINE_FAILURE")); });
    main.OnCommandPrefix("mall", [](const CommandWords& words) { // never logged, as the link is signed
        const auto link = words.Count() < 2 ? std::nullopt : MallUrlParameters::Parse(std::string(words[1]));
        if (link && link->IsValid()) GamePlayer::Instance().SetMallUrlParameters(*link);
    });
    const auto tell = [](uint32_t vnum, auto text) {
        const MetaData::ItemData* item = ItemManager::Get(vnum);
        if (item)
            NotificationManager::Instance().AddNotification(EnumNotificationType::Shop,
                                                            text(TR::LocalizeItem(item->GetLocaleName(), false)), true);
    };
    main.OnCommandPrefix("OfflineShop_NotifySoldItemAnon", [tell](const CommandWords& words) {
        if (uint32_t vnum = 0; words.Read(1, vnum))
            tell(vnum, [](const auto& item) { return TR::LocalizeGame("OFFLINESHOP_NOTIFY_BUY_ITEM_ANON", item); });
    });
    main.OnCommandPrefix("OfflineShop_NotifySoldItem", [tell](const CommandWords& words) {
        const std::string buyer = Escape(words[1]);
        if (uint32_t vnum = 0; words.Read(2, vnum))
            tell(vnum, [&](const auto& item) { return TR::LocalizeGame("OFFLINESHOP_NOTIFY_BUY_ITEM", item, buyer); });
    });
}
}

void AddServerCommandWindows(MainWindows& main)
{
    AddStorages(main);
    AddSeasonWindows(main);
    AddWorldCommands(main);
    AddTimerAndWebPage(main);
    AddSaleMessages(main);
}
}
