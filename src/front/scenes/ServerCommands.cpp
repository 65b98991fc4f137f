#include "app/NotificationManager.h"
#include "core/GameTypes.h"
#include "core/RefineCommands.h"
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

// Asks the player for the password of a storage. command: sends the password.
void ShowPasswordDialog(MainWindows& main, EnumMainMenu menu, const char* title, const char* command)
{
    if (main.CurrentPopup() == menu) return;
    PopupDialogPassword& dialog = main.Open<PopupDialogPassword>();
    dialog.SetMinLength(0); // some storages have no password
    // The title of the mall's dialog already mentions the password.
    const std::string text = menu == EnumMainMenu::SafeBox ? TR::LocalizeInterface("PASSWORD") : "";
    dialog.ShowDialog(
        TR::LocalizeInterface(title), text, "OK",
        [&dialog, command] { GameRequests::SendCommand(command + dialog.GetInputPassword()->Value()); }, "CANCEL",
        [] {});
}

void ClosePopupIfShown(MainWindows& main, std::initializer_list<EnumMainMenu> menus)
{
    if (std::ranges::find(menus, main.CurrentPopup()) != menus.end()) main.ClosePopup();
}

void AddStorages(MainWindows& main)
{
    main.Add<PopupDialogPassword>(MainCanvas::Canvas3);
    main.OnCommand("ShowMeSafeboxPassword", [&main](const CommandWords&) {
        ShowPasswordDialog(main, EnumMainMenu::SafeBox, "SAFE_TITLE", "/safebox_password ");
    });
    main.OnCommand("ShowMeMallPassword", [&main](const CommandWords&) {
        ShowPasswordDialog(main, EnumMainMenu::Mall, "MALL_PASSWORD_TITLE", "/mall_password ");
    });
    main.On(&GameEventToUI::EventSafeBoxOpen, [&main] {
        main.Close<PopupDialogPassword>();
        main.OpenPopup(EnumMainMenu::SafeBox, EnumSubMenu::SafeBox);
    });
    main.On(&GameEventToUI::EventMallOpen, [&main] {
        main.Close<PopupDialogPassword>();
        main.OpenPopup(EnumMainMenu::Mall, EnumSubMenu::Mall);
    });
    main.On(&GameEventToUI::EventSafeBoxError, [&main] { main.ShowInfo(TR::LocalizeGame("SAFEBOX_ERROR")); });

    main.OnCommand("item_mall",
                   [&main](const CommandWords&) { main.OpenPopup(EnumMainMenu::Mall, EnumSubMenu::Mall); });
    main.OnCommand("ShowOfflineShop", [&main](const CommandWords&) {
        main.OpenPopup(EnumMainMenu::OfflineShopRemote, EnumSubMenu::OfflineShopSafebox);
    });
    // The server also sends these after the client has closed a storage, when the large window may show something else.
    main.OnCommand("CloseSafebox", [&main](const CommandWords&) { ClosePopupIfShown(main, {EnumMainMenu::SafeBox}); });
    main.OnCommand("CloseMall", [&main](const CommandWords&) { ClosePopupIfShown(main, {EnumMainMenu::Mall}); });
    main.OnWorldEntered([&main] { // the next server doesn't know that these are open
        using enum EnumMainMenu;
        ClosePopupIfShown(main, {Shop, SafeBox, Mall, OfflineShop, OfflineShopBuilder, OfflineShopRemote});
    });
    // Closes the large window whatever it shows. The request then ends the visit to the offline shop on the server.
    main.OnCommand("closeofflineshop", [&main](const CommandWords&) {
        main.ClosePopup();
        GameRequests::SendCommand("/closeofflineshop");
    });
}

// ---- the world

// Hides the player's own windows during a watched fight, and shows the exit button.
void SetObserverMode(const MainWindows& main, bool isOn)
{
    using enum MainCanvas;
    const Ref<IGameEntity> character = GamePlayer::Instance().GetMainActor();
    if (!isOn && character && (character->IsDead() || character->IsSoul()))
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
        if (int32_t mode = 0; words.Read(1, mode)) SetObserverMode(main, mode == 1);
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
        uint32_t titleKind = 0;
        const std::string &title = words[2], &address = words[3];
        if (words.Count() >= 4 && words.Read(1, titleKind) && WebAddress::Parse(address))
            main.Open<PopupWebBrowser>().Load(titleKind, title, address);
    });
}

// ---- upgrades, item mall, sales

std::optional<std::string> FindItemName(uint32_t itemId) // none for an unknown item
{
    const MetaData::ItemData* item = ItemManager::Get(itemId);
    return item ? std::optional(TR::LocalizeItem(item->GetLocaleName(), /*emptyIfNotFound=*/false)) : std::nullopt;
}

void NotifySale(const std::string& message)
{
    constexpr bool ShowAtOnce = true; // also outside the list of notifications
    NotificationManager::Instance().AddNotification(EnumNotificationType::Shop, message, ShowAtOnce);
}

void AddTradeCommands(MainWindows& main)
{
    main.OnCommand(RefineSucceededCommand,
                   [&main](const CommandWords&) { main.ShowInfo(TR::LocalizeGame("REFINE_SUCCESS")); });
    main.OnCommand(RefineFailedCommand,
                   [&main](const CommandWords&) { main.ShowInfo(TR::LocalizeGame("REFINE_FAILURE")); });
    main.OnCommandPrefix("mall", [](const CommandWords& words) { // never logged, as the link is signed
        const auto link = words.Count() < 2 ? std::nullopt : MallUrlParameters::Parse(std::string(words[1]));
        if (link && link->IsValid()) GamePlayer::Instance().SetMallUrlParameters(*link);
    });
    // Must come before the other prefix, which also matches this command.
    main.OnCommandPrefix("OfflineShop_NotifySoldItemAnon", [](const CommandWords& words) {
        uint32_t itemId = 0;
        if (!words.Read(1, itemId)) return;
        if (const auto item = FindItemName(itemId))
            NotifySale(TR::LocalizeGame("OFFLINESHOP_NOTIFY_BUY_ITEM_ANON", *item));
    });
    main.OnCommandPrefix("OfflineShop_NotifySoldItem", [](const CommandWords& words) {
        const std::string buyer = Escape(words[1]);
        uint32_t itemId = 0;
        if (!words.Read(2, itemId)) return;
        if (const auto item = FindItemName(itemId))
            NotifySale(TR::LocalizeGame("OFFLINESHOP_NOTIFY_BUY_ITEM", *item, buyer));
    });
}
}

void AddServerCommandWindows(MainWindows& main)
{
    AddStorages(main);
    AddSeasonWindows(main);
    AddWorldCommands(main);
    AddTimerAndWebPage(main);
    AddTradeCommands(main);
}
}
