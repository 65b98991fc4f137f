#include "screens/Screens.h"
#include "screens/market/OfflineShopFilterRowCellView.h"
#include "screens/market/PopupOfflineShopBuilder.h"
#include "screens/market/PopupOfflineShopFilter.h"
#include "screens/market/PopupOfflineShopSafebox.h"

namespace GameMain
{
void RegisterMarketScreens()
{
    RegisterComponent<PopupOfflineShopFilter>("PopupOfflineShopFilter");
    RegisterComponent<MarketFilter>("MarketFilter");
    RegisterComponent<AutocompleteFilterAttribute>("AutocompleteFilterAttribute");
    RegisterComponent<ListViewFilterName>("ListViewFilterName");
    RegisterComponent<ListViewFilterNameComponent>("ListViewFilterNameComponent");
    RegisterComponent<ListViewFilterAttribute>("ListViewFilterAttribute");
    RegisterComponent<ListViewFilterAttributeComponent>("ListViewFilterAttributeComponent");
    RegisterComponent<ListViewOfflineShopSearchResult>("ListViewOfflineShopSearchResult");
    RegisterComponent<ListViewOfflineShopSearchResultComponent>("ListViewOfflineShopSearchResultComponent");
    RegisterComponent<OfflineShopFilterRowCellView>("OfflineShopFilterRowCellView");
    RegisterComponent<OfferDialog>("OfferDialog");
    RegisterComponent<PopupOfflineShop>("PopupOfflineShop");
    RegisterComponent<PopupOfflineShopBuilder>("PopupOfflineShopBuilder");
    RegisterComponent<PopupOfflineShopSafebox>("PopupOfflineShopSafebox");
}
}
