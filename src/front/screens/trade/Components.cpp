#include "screens/Screens.h"
#include "screens/trade/PopupShop.h"

namespace GameMain
{
void RegisterTradeScreens()
{
    RegisterComponent<ShopGrid>("ShopGrid");
    RegisterComponent<MessageDialog>("MessageDialog");
    RegisterComponent<PopupShop>("PopupShop");
}
}
