#include "model/GameEventToUI.h"
#include "scenes/MainWindows.h"

namespace GameMain
{
void AddMarketWindows(MainWindows& main)
{
    main.On(&GameEventToUI::EventShowOfflineShop, [&main](bool isOwner, bool isNoShop) {
        if (isOwner || isNoShop)
            main.OpenPopup(EnumMainMenu::OfflineShopBuilder, EnumSubMenu::OfflineShopBuilder);
        else
            main.OpenPopup(EnumMainMenu::OfflineShop, EnumSubMenu::OfflineShop);
    });
    ShopEvents::Instance().EventCloseOfflineShop.Add(main, [&main] {
        const EnumMainMenu shown = main.CurrentPopup();
        if (shown == EnumMainMenu::OfflineShop || shown == EnumMainMenu::OfflineShopBuilder ||
            shown == EnumMainMenu::OfflineShopRemote)
            main.ClosePopup();
    });
}
}
