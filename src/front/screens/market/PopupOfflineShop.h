#pragma once
#include "net/packets/OfflineShop.h"
#include "screens/market/OfferDialog.h"
#include "screens/trade/ShopWindow.h"

namespace GameMain
{
// Base of the offline shop windows, which show the shop's stand, its offers and the player's bag. In these windows,
// items are selected and never dragged.
class OfflineShopWindow : public ShopWindow
{
public:
    void Created() override;
    void Destroyed() override;

protected:
    virtual void ClearSelection();
    virtual void SelectOffer(int32_t cell); // `cell` of the shop's grid must have an offer
    void ShowOffers(const std::vector<OfflineshopItemInfo>& offers);
    void ShowOfferTooltip(const GameItemData& item, int64_t price);
};

// Another player's shop.
class PopupOfflineShop final : public OfflineShopWindow
{
public:
    void Created() override;
    void Started() override { RefreshShop(); }
    void Widgets(auto&& bind)
    {
        ShopWindow::Widgets(bind);
        bind("Buttons/ButtonBuy", _buttonBuy);
        bind("Dialogs/BuyDialog", _buyDialog);
    }

private:
    void RefreshShop();
    void ClearSelection() override;
    void SelectOffer(int32_t cell) override;
    void Buy();

    Ref<Button> _buttonBuy;
    Ref<OfferDialog> _buyDialog;
};
}
