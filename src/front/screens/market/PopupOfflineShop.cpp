#include "screens/market/PopupOfflineShop.h"
#include "locale/TR.h"
#include "model/GameOfflineShop.h"
#include "model/GamePlayer.h"
#include "model/events/ItemEvents.h"
#include "model/events/ShopEvents.h"
#include "screens/market/OfflineShops.h"
#include "session/GameRequests.h"
#include "text/TextLayout.h"

namespace GameMain
{
// ---- shared by all offline shop windows

void OfflineShopWindow::Created()
{
    constexpr uint32_t StandRace = 30007; // the body of an offline shop in the world
    constexpr float ViewAngle = 25;       // degrees; turned a little, the stand also shows its side
    ShopWindow::Created();
    _keeper->Show({.Type = TYPE_SHOP, .VID = INT32_MAX, .Race = StandRace}); // no real shop has this VID
    if (IGameEntity* stand = _keeper->Entity()) stand->BlendRotation(ViewAngle, 0);
    _shop->OfferTapped.Add(*this, [this](int32_t cell) {
        ClearSelection();
        SelectOffer(cell);
    });
    ItemEvents::Instance().EventRefreshInventory.Add(*this, [this] { _inventory->RefreshBagSlotWindow(); });
}

void OfflineShopWindow::Destroyed() { GameRequests::SendCommand("/closeofflineshop"); }

void OfflineShopWindow::ClearSelection()
{
    _shop->Select(-1);
    _tooltip->HidePanel();
}

void OfflineShopWindow::SelectOffer(int32_t cell)
{
    _shop->Select(cell);
    if (const CustomSlot* offer = _shop->Selected()) ShowOfferTooltip(offer->GetItemData(), _shop->PriceAt(cell));
}

void OfflineShopWindow::ShowOfferTooltip(const GameItemData& item, int64_t price)
{
    ShowTooltip([&](UITooltip& tooltip) { tooltip.SetCustomInventoryItem(item.Vnum, item, price); });
}

void OfflineShopWindow::ShowOffers(const std::vector<OfflineshopItemInfo>& offers)
{
    _shop->Clear();
    for (size_t i = 0; i < offers.size(); ++i)
        _shop->Add(i, offers[i].Item.ToGameItemData(), int64_t(offers[i].PriceInfo.Gold));
    _shop->Show();
}

// ---- another player's shop

void PopupOfflineShop::Created()
{
    OfflineShopWindow::Created();
    SetClickActions(*_buttonBuy, *this, {[this] { Buy(); }});
    ShopEvents::Instance().EventOfflineShopRefresh.Add(*this, [this](bool) {
        RefreshShop();
        ClearSelection();
    });
    ClearSelection();
}

void PopupOfflineShop::RefreshShop()
{
    const GameShopInfo& shop = GameOfflineShop::Instance().GetShop();
    _shop->SetTitle(Escape(ShopTitle(shop.Shop.Name)));
    ShowOffers(shop.Items);
}

void PopupOfflineShop::ClearSelection()
{
    OfflineShopWindow::ClearSelection();
    _buttonBuy->Interactable = false;
}

void PopupOfflineShop::SelectOffer(int32_t cell)
{
    OfflineShopWindow::SelectOffer(cell);
    _buttonBuy->Interactable = true;
}

void PopupOfflineShop::Buy()
{
    const CustomSlot* chosen = _shop->Selected();
    const std::vector<OfflineshopItemInfo>& offers = GameOfflineShop::Instance().GetShop().Items;
    if (!chosen || chosen->Cell >= offers.size()) return;
    const OfflineshopItemInfo offer = offers[chosen->Cell];
    if (uint64_t(GamePlayer::Instance().GetGoldAmount()) < offer.PriceInfo.Gold)
        return _errorDialog->Show(TR::LocalizeGame("SHOP_NOT_ENOUGH_MONEY_EX"));
    _buyDialog->Show(offer, [offer] {
        GameRequests::Instance().SendOfflineShopBuyItem(offer.OwnerId, offer.ItemId, offer.PriceInfo.Gold,
                                                        offer.Item.Vnum, /*isSearch=*/false);
        return true; // closes the dialog
    });
}
}
