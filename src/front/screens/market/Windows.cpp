#include "model/GameEventToUI.h"
#include "scenes/MainWindows.h"

namespace GameMain
{
void MarketWindows(MainWindows& main)
{
    main.On(&GameEventToUI::EventShowOfflineShop, [&main](bool isOwner, bool isNoShop) {
        if (isOwner || isNoShop) main.OpenPopup(EnumMainMenu::OfflineShopBuilder, EnumSubMenu::OfflineShopBuilder);
        else main.OpenPopup(EnumMainMenu::OfflineShop, EnumSubMenu::OfflineShop);
    });
}
}
