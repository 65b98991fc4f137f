#include "locale/TR.h"
#include "model/GameOfflineShop.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "model/events/PopupEvents.h"
#include "screens/market/OfflineShops.h"
#include "screens/market/PopupOfflineShopBuilder.h"
#include "session/GameRequests.h"

// Items and prices of the player's own shop.
namespace GameMain
{
static uint32_t GetOfferId(const CustomSlot& offer) // 0 while the shop isn't open yet
{
    const GameOfflineShop& model = GameOfflineShop::Instance();
    const std::vector<OfflineshopItemInfo>& offers = model.GetMyShop().Items;
    return model.IsMyShop() && offer.Cell < offers.size() ? offers[offer.Cell].ItemId : 0;
}

void PopupOfflineShopBuilder::AddItem()
{
    const GameOfflineShop& model = GameOfflineShop::Instance();
    const BagItemSnapshot stack = BagItemSnapshot::At(_selectedBagItem.Cell);
    const MetaData::ItemData* kind = stack.Cell < 0 ? nullptr : ItemManager::Get(stack.Item.Vnum);
    const size_t count = model.IsMyShop() ? model.GetMyShop().Items.size() : model.GetTempItems().size();
    if (!kind || count >= _maxItemCount) return;
    if (!kind->CanBeSoldInPlayerShop()) return _errorDialog->Show(TR::LocalizeGame("SHOP_CANNOT_SELL_ITEM"));
    // The server checks the prices of an open shop.
    constexpr int64_t Unlimited = -1;
    AskForPrice(uint64_t(SuggestPrice(stack.Item)), model.IsMyShop() ? Unlimited : MaxPrice,
                [this, stack, kind](uint64_t price) {
                    if (CheckPrice(*kind, price)) OfferItem(stack, price);
                });
}

// Returns the price of an equal stack in the shop; 0 without one. The offers of an open shop have no flags to compare.
int64_t PopupOfflineShopBuilder::SuggestPrice(const GameItemData& item) const
{
    const GameOfflineShop& model = GameOfflineShop::Instance();
    if (model.IsMyShop())
    {
        for (const OfflineshopItemInfo& offer : model.GetMyShop().Items)
            if (offer.Item.Vnum == item.Vnum && offer.Item.Count == item.Count) return int64_t(offer.PriceInfo.Gold);
        return 0;
    }
    for (const OfflineshopShopItemInfo& entry : model.GetTempItems())
    {
        const GameItemData* other = GamePlayer::Instance().GetItemData(entry.Pos);
        if (other && other->Vnum == item.Vnum && other->Count == item.Count && other->Flags == item.Flags &&
            other->AntiFlags == item.AntiFlags)
            return int64_t(entry.PriceInfo.Gold);
    }
    return 0;
}

bool PopupOfflineShopBuilder::CheckPrice(const MetaData::ItemData& kind, uint64_t price)
{
    if (int64_t(price) >= kind.GetSellPrice()) return true;
    _errorDialog->Show(TR::LocalizeGame("ITEM_WRONG_PRICE") + "<br>" +
                       TR::LocalizeGame("ITEM_WRONG_PRICE_2", ToMoneyStr(kind.GetSellPrice()), ToMoneyStr(price)));
    return false;
}

// Adds the item to the shop unless it has changed while the player entered the price.
void PopupOfflineShopBuilder::OfferItem(const BagItemSnapshot& stack, uint64_t price)
{
    GameOfflineShop& model = GameOfflineShop::Instance();
    const BagItemSnapshot current = BagItemSnapshot::At(stack.Cell);
    if (!stack.IsStillThere() || current.Item.Count != stack.Item.Count) return;
    const OfflineshopShopItemInfo offer{ItemPos(stack.Cell), {price}};
    if (model.IsMyShop()) return void(GameRequests::Instance().SendOfflineShopAddItem(offer));
    model.AddTempItem(offer);
    RefreshShop();
}

// The dialog remembers the offer by ID: its cell changes if another offer is sold while the dialog is open.
void PopupOfflineShopBuilder::AskToRemove()
{
    const CustomSlot* chosen = _shop->Selected();
    if (!chosen) return;
    Confirm(GameOfflineShop::Instance().IsMyShop() ? "SHOP_STORE_ITEM_QUESTION" : "SHOP_REM_ITEM_QUESTION",
            [this, offer = *chosen, id = GetOfferId(*chosen)] {
                GameOfflineShop& model = GameOfflineShop::Instance();
                if (model.IsMyShop()) return void(GameRequests::Instance().SendOfflineShopRemoveItem(id));
                model.DeleteTempItem(offer);
                ClearSelection();
                RefreshShop();
            });
}

// ---- prices

void PopupOfflineShopBuilder::AskForPrice(uint64_t initialPrice, int64_t maxPrice,
                                          std::function<void(uint64_t)> onEntered)
{
    _popupDialogMoney->Host()->SetActive(true); // before SetTitle(): the first activation creates the widgets
    _popupDialogMoney->SetTitle(TR::LocalizeInterface("MARKET_PRICE"));
    const auto confirm = [onEntered = std::move(onEntered)](uint64_t price) {
        if (price)
            onEntered(price);
        else
            PopupEvents::Instance().OnErrorMessage(TR::LocalizeGame("ITEM_WRONG_PRICE"));
    };
    _popupDialogMoney->Initialize(confirm, /*actionCancel=*/{}, initialPrice, maxPrice);
    _popupDialogMoney->ReplaceAmountOnInput();
}

void PopupOfflineShopBuilder::OpenPriceDialog()
{
    const CustomSlot* chosen = _shop->Selected();
    if (!chosen) return;
    const GameItemData& item = chosen->GetItemData();
    const uint64_t oldPrice = uint64_t(_shop->PriceAt(_shop->SelectedCell()));
    const OfflineshopItemInfo offer{
        .ItemId = GetOfferId(*chosen),
        .PriceInfo = {oldPrice},
        .Item = {.Vnum = item.Vnum, .Count = item.Count, .Sockets = item.Sockets, .Attributes = item.Attr}};
    const auto newPrice = std::make_shared<uint64_t>(oldPrice); // shared by the callbacks below
    _priceDialog->Show(offer, [this, slot = *chosen, id = offer.ItemId, oldPrice, newPrice] {
        return ChangePrice(slot, id, oldPrice, *newPrice);
    });
    _priceDialog->ChangeButton().Host()->SetActive(true);
    const auto setNewPrice = [this, newPrice](uint64_t entered) {
        *newPrice = entered;
        _priceDialog->SetPrice(entered);
    };
    // A new price has the same limit, whether the shop is open or not.
    SetClickActions(_priceDialog->ChangeButton(), *this,
                    {[this, newPrice, setNewPrice] { AskForPrice(*newPrice, MaxPrice, setNewPrice); }});
}

// Returns false if the dialog should stay open, so that the player can correct the price.
bool PopupOfflineShopBuilder::ChangePrice(const CustomSlot& offer, uint32_t itemId, uint64_t oldPrice,
                                          uint64_t newPrice)
{
    const MetaData::ItemData* kind = ItemManager::Get(offer.GetItemData().Vnum);
    if (newPrice == oldPrice || !kind) return true;
    if (!CheckPrice(*kind, newPrice)) return false;
    GameOfflineShop& model = GameOfflineShop::Instance();
    if (model.IsMyShop())
    {
        GameRequests::Instance().SendOfflineShopEditItem(itemId, {newPrice});
        ClearSelection();
        return true;
    }
    const int32_t cell = _shop->SelectedCell();
    model.UpdateTempItem({offer, {newPrice}});
    RefreshShop();
    ClearSelection();
    if (_shop->At(cell)) SelectOffer(cell);
    return true;
}
}
