#include "screens/market/PopupOfflineShopFilter.h"
#include "locale/TR.h"
#include "model/GameData.h"
#include "model/GameOfflineShop.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "model/events/CharacterEvents.h"
#include "model/events/PopupEvents.h"
#include "model/events/ShopEvents.h"
#include "screens/market/MarketPage.h"
#include "screens/market/OfflineShops.h"
#include "session/GameRequests.h"

namespace GameMain
{
void PopupOfflineShopFilter::Created()
{
    SetClickActions(_filter->SearchButton(), *this, {[this] { Search(); }});
    _buttonPrev->Interactable = _buttonNext->Interactable = false;
    _tooltip->OnClose = [this] {
        _tooltip->SetPanelActive(false);
        _filter->ShowSearch(true);
        _listViewResult->DeselectAll();
    };
    _loading->SetActive(false);
    _listResult->SetActive(false);
    ShowSearchForm();
    GameOfflineShop::Instance().SetFilterResult({});
    ShopEvents::Instance().EventRefreshFilterResultOfflineShop.Add(*this, [this] {
        RefreshResult();
        ShowSearchForm();
    });
    PopupEvents::Instance().EventErrorMessage.Add(*this, [this](const std::string& message) {
        if (Host()->ActiveInTree()) _errorDialog->Show(message);
    });
    CharacterEvents::Instance().EventOnPointChange.Add(*this, [this](uint32_t, EnumPointTypes type, int32_t, int32_t) {
        if (type == POINT_GOLD) RefreshGold();
    });
    RefreshGold();
}

// As all windows of offline shops do. The server ignores it if the player views no shop.
void PopupOfflineShopFilter::Destroyed() { GameRequests::SendCommand("/closeofflineshop"); }
void PopupOfflineShopFilter::RefreshGold() { _textGold->SetText(ToMoneyStr(GamePlayer::Instance().GetGoldAmount())); }

// ---- requests and replies

void PopupOfflineShopFilter::Search()
{
    _shopInput = _filter->MakeInput();
    SendRequest({});
}

void PopupOfflineShopFilter::SendRequest(std::string url)
{
    _buttonPrev->Interactable = _buttonNext->Interactable = _filter->SearchButton().Interactable = false;
    _listResult->SetActive(false);
    _loading->SetActive(true);
    _result->SetActive(false);
    ShowSearchForm();
    const auto server = GameData::Instance().GetGameServer();
    const auto search = std::make_shared<API::ShopService>(server ? server->Id : 0, _shopInput);
    if (!url.empty()) search->SetUrl(url);
    _currentUrl = std::move(url);
    search->Finished.Add(*this, [this](const auto& sender) {
        MarketPage page;
        if (!sender.isAllOK() || !sender.Response.content || !ReadPage(*sender.Response.content, page))
            _errorDialog->Show(TR::LocalizeInterface("PRIVATESHOP_SEARCH_ERROR"));
        ShowResult(std::move(page.Offers));
    });
    search->Run();
}

bool PopupOfflineShopFilter::ReadPage(const Json& content, MarketPage& page)
{
    bool isValid = false;
    Guard("PopupOfflineShopFilter", [&] { // logs an exception
        page.Read(content);
        isValid = true;
    });
    const bool hasPageNumbers = page.Last >= 0;
    if (hasPageNumbers) UpdatePageButtons(page);
    return isValid;
}

void PopupOfflineShopFilter::UpdatePageButtons(const MarketPage& page)
{
    _textSearchResult->SetText(fmt::format("{}/{}", page.Current, page.Last));
    const auto linkButton = [this](Button& button, const std::string& url) {
        button.Interactable = !url.empty();
        SetClickActions(button, *this, {[this, url] { SendRequest(url); }});
    };
    linkButton(*_buttonPrev, page.PreviousUrl);
    linkButton(*_buttonNext, page.NextUrl);
}

void PopupOfflineShopFilter::ShowResult(std::vector<OfflineshopItemInfo> offers)
{
    GameOfflineShop::Instance().SetFilterResult(std::move(offers));
    RefreshResult();
    _listResult->SetActive(true);
    _filter->SearchButton().Interactable = true;
    _loading->SetActive(false);
    _result->SetActive(true);
}

// ---- results

void PopupOfflineShopFilter::RefreshResult()
{
    std::vector<ListViewOfflineShopSearchResultItemDescription> rows;
    const std::vector<OfflineshopItemInfo>& offers = GameOfflineShop::Instance().GetShop().Items;
    for (size_t i = 0; i < offers.size(); ++i)
    {
        const OfflineshopItemInfo& offer = offers[i];
        const MetaData::ItemData* kind = ItemManager::Get(offer.Item.Vnum);
        if (!kind) continue;
        rows.push_back({.ItemName = TR::LocalizeItem(kind->GetLocaleName(), false),
                        .ItemCount = offer.Item.Count,
                        .ItemPrice = ToMoneyStr(offer.PriceInfo.Gold),
                        .ItemId = uint32_t(i), // the offer's index, despite its name
                        .HasAttribute = offer.Item.Attributes[0].Type != APPLY_NONE,
                        .OnClickBuy =
                            [this, offer] {
                                _listViewResult->DeselectAll();
                                AskToBuy(offer);
                            },
                        .OnSelected = [this](const OfflineshopItemInfo& chosen) { ShowOffer(chosen); },
                        .ItemInfo = offer});
    }
    _emptySign->SetActive(rows.empty());
    _textEmpty->SetActive(rows.empty());
    _listViewResult->SetDataSource(
        std::make_shared<ObservableList<ListViewOfflineShopSearchResultItemDescription>>(std::move(rows)));
    _listViewResult->DeselectAll();
}

void PopupOfflineShopFilter::ShowSearchForm()
{
    _filter->ShowExtendedSearch(false);
    _tooltip->HideTooltip(); // its OnClose also shows the search form again
}

void PopupOfflineShopFilter::ShowOffer(const OfflineshopItemInfo& offer)
{
    _filter->ShowSearch(false);
    _tooltip->SetPanelActive(true);
    _tooltip->SetCustomInventoryItem(offer.Item.Vnum, offer.Item.ToGameItemData(), int64_t(offer.PriceInfo.Gold),
                                     offer.OwnerName, offer.OwnerShopName);
    _tooltip->ScrollToTop();
}

void PopupOfflineShopFilter::AskToBuy(const OfflineshopItemInfo& offer)
{
    if (uint64_t(GamePlayer::Instance().GetGoldAmount()) < offer.PriceInfo.Gold)
        return _errorDialog->Show(TR::LocalizeInterface("PRIVATESHOP_NOT_ENOUGH_GOLD"));
    _buyDialog->Show(offer, [this, offer] {
        Buy(offer);
        return true;
    });
}

void PopupOfflineShopFilter::Buy(const OfflineshopItemInfo& offer)
{
    GameRequests::Instance().SendOfflineShopBuyItem(offer.OwnerId, offer.ItemId, offer.PriceInfo.Gold, offer.Item.Vnum,
                                                    /*isSearch=*/true);
    SendRequest(_currentUrl); // reloads the page, without the sold offer
}
}
