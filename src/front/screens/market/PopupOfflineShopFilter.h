#pragma once
#include "screens/market/ListViewOfflineShopSearchResult.h"
#include "screens/market/MarketFilter.h"
#include "screens/market/OfferDialog.h"
#include "screens/trade/MessageDialog.h"
#include "ui/popup/PopupSub.h"

namespace GameMain
{
struct MarketPage;

// The market window: searches all offline shops, and buys from the results.
class PopupOfflineShopFilter final : public PopupSub
{
public:
    void Created() override;
    void Started() override { RefreshResult(); }
    void Destroyed() override;
    void Widgets(auto&& bind)
    {
        bind("ImageBackground", _filter);
        bind("ImageBackground/Result", _result);
        bind("ImageBackground/Result/Seen/Offers", _listResult);
        bind("ImageBackground/Result/Seen/Offers/List", _listViewResult);
        bind("ImageBackground/Result/Seen/Sign", _emptySign);
        bind("ImageBackground/Result/Seen/Offers/Empty", _textEmpty);
        bind("ImageBackground/Result/Seen/Offers/Pages/TextPage", _textSearchResult);
        bind("ImageBackground/Result/Seen/Offers/Pages/ButtonPrev", _buttonPrev);
        bind("ImageBackground/Result/Seen/Offers/Pages/ButtonNext", _buttonNext);
        bind(UITooltip::PathBelow("ImageBackground/TooltipScroller"), _tooltip);
        bind("ImageBackground/Dialogs/BuyDialog", _buyDialog);
        bind("ImageBackground/Dialogs/ErrorDialog", _errorDialog);
        bind("ImageBackgroundLoading", _loading);
        bind("Gold/Amount", _textGold);
    }

private:
    void Search();
    void SendRequest(std::string url);                    // requests the page at `url`; empty = first page
    bool ReadPage(const Json& content, MarketPage& page); // returns false if the content is invalid
    void UpdatePageButtons(const MarketPage& page);
    void ShowResult(std::vector<OfflineshopItemInfo> offers);
    void RefreshResult();
    void ShowSearchForm(); // without the extended search, and without a tooltip in its place
    void ShowOffer(const OfflineshopItemInfo& offer);
    void AskToBuy(const OfflineshopItemInfo& offer);
    void Buy(const OfflineshopItemInfo& offer);
    void RefreshGold();

    API::ShopInput _shopInput; // of the last search
    std::string _currentUrl;   // URL of the latest requested page; empty = first page

    Ref<MarketFilter> _filter;
    Ref<Object> _result, _listResult, _loading, _emptySign, _textEmpty;
    Ref<ListViewOfflineShopSearchResult> _listViewResult;
    Ref<Label> _textSearchResult, _textGold;
    Ref<Button> _buttonPrev, _buttonNext;
    Ref<UITooltip> _tooltip;
    Ref<OfferDialog> _buyDialog;
    Ref<MessageDialog> _errorDialog;
};
}
