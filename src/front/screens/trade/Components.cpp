#include "screens/Screens.h"
#include "screens/trade/PopupEventTrade.h"
#include "screens/trade/PopupExchange.h"
#include "screens/trade/PopupPrivateShopBuilder.h"
#include "screens/trade/PopupShop.h"

namespace GameMain
{
void RegisterTradeScreens()
{
    RegisterComponent<ShopGrid>("ShopGrid");
    RegisterComponent<MessageDialog>("MessageDialog");
    RegisterComponent<PopupShop>("PopupShop");
    RegisterComponent<PopupPrivateShopBuilder>("PopupPrivateShopBuilder");
    RegisterComponent<ExchangeOffer>("ExchangeOffer");
    RegisterComponent<PopupExchange>("PopupExchange");
    RegisterComponent<EventTradeComponent>("EventTradeComponent");
    RegisterComponent<EventTradeView>("EventTradeView");
    RegisterComponent<PopupEventTrade>("PopupEventTrade");
}
}
