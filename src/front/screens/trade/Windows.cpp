#include "model/GameEventToUI.h"
#include "scenes/MainWindows.h"
#include "screens/trade/PopupShop.h"

namespace GameMain
{
void TradeWindows(MainWindows& main)
{
    main.On(&GameEventToUI::EventShopStart, [&main](uint32_t) {
        if (const Ref<PopupShop> open = main.Host()->InChildren<PopupShop>(true)) open->Begin(); // its end would end the new shop, too
        else main.OpenPopup(EnumMainMenu::Shop, EnumSubMenu::Shop);
    });
}
}
