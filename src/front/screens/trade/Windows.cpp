#include "model/GameEventToUI.h"
#include "scenes/MainWindows.h"
#include "screens/trade/PopupEventTrade.h"
#include "screens/trade/PopupExchange.h"
#include "screens/trade/PopupShop.h"

namespace GameMain
{
void AddTradeWindows(MainWindows& main)
{
    main.On(&GameEventToUI::EventShopStart, [&main](uint32_t) {
        const Ref<PopupShop> openShop = main.Host()->FindInChildren<PopupShop>(true);
        if (openShop)
            openShop->ShowCurrentTrader(); // closing it would end the new trade, too
        else
            main.OpenPopup(EnumMainMenu::Shop, EnumSubMenu::Shop);
    });
    main.On(&GameEventToUI::EventPrivateShopOpen,
            [&main] { main.OpenPopup(EnumMainMenu::PrivateShopBuilder, EnumSubMenu::PrivateShopBuilder); });

    main.Add<PopupExchange>(MainCanvas::Canvas1);
    main.On(&GameEventToUI::EventExchangeStart, [&main] {
        main.Get<PopupExchange>().Open();
        main.ClosePopup();
        CloseChat(main);
    });
    main.On(&GameEventToUI::EventExchangeEnd, [&main] {
        if (main.IsOpen<PopupExchange>()) main.Get<PopupExchange>().Host()->SetActive(false);
        GameEventToUI::Instance().OnDialogMoneyClose();
    });
    main.OnWorldEntered([] { GameEventToUI::Instance().OnExchangeEnd(); }); // travelling ends a trade

    main.Add<PopupEventTrade>(MainCanvas::Canvas);
    main.On(&GameEventToUI::EventSelectReward, [&main] { main.Get<PopupEventTrade>().Open(); });
}
}
