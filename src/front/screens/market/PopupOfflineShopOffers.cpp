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
static uint32_t IdOf(const CustomSlot& offer) // 0 while the shop isn't open yet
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
    if (!kind || (model.IsMyShop() ? model.GetMyShop().Items.size() : model.GetTempItems().size()) >= _maxItemCount)
        return;
    if (!kind->CanBeSoldInPlayerShop()) return _errorDialog->Show(TR::LocalizeGame("SHOP_CANNOT_SELL_ITEM"));
    AskForPrice(uint64_t(SuggestPrice(stack.Item)), model.IsMyShop() ? -1 : MostGold,
                [this, stack, kind](uint64_t price) {
                    if (IsPriceFair(*kind, price)) Offer(stack, price);
                });
}

// The price of an equal stack in the shop; 0 without one.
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

bool PopupOfflineShopBuilder::IsPriceFair(const MetaData::ItemData& kind, uint64_t price)
{
    if (int64_t(price) >= kind.GetSellPrice()) return true;
    _errorDialog->Show(TR::LocalizeGame("ITEM_WRONG_PRICE") + "<br>" +
                       TR::LocalizeGame("ITEM_WRONG_PRICE_2", ToMoneyStr(kind.GetSellPrice()), ToMoneyStr(price)));
    return false;
}

void PopupOfflineShopBuilder::Offer(const BagItemSnapshot& stack, uint64_t price)
{
    GameOfflineShop& model = GameOfflineShop::Instance();
    const BagItemSnapshot now = BagItemSnapshot::At(stack.Cell);
    if (!stack.IsStillThere() || now.Item.Count != stack.Item.Count) return;
    const OfflineshopShopItemInfo offer{ItemPos(stack.Cell), {price}};
    if (model.IsMyShop()) return void(GameRequests::Instance().SendOfflineShopAddItem(offer));
    model.AddTempItem(offer);
    RefreshShop();
}

// Remembers the offer by ID: its cell changes if somebody buys another offer while the dialog is open.
void PopupOfflineShopBuilder::AskToRemove()
{
    const CustomSlot* chosen = _shop->Selected();
    if (!chosen) return;
    Confirm(GameOfflineShop::Instance().IsMyShop() ? "SHOP_STORE_ITEM_QUESTION" : "SHOP_REM_ITEM_QUESTION",
            [this, offer = *chosen, id = IdOf(*chosen)] {
                GameOfflineShop& model = GameOfflineShop::Instance();
                if (model.IsMyShop()) return void(GameRequests::Instance().SendOfflineShopRemoveItem(id));
                model.DeleteTempItem(offer);
                ClearSelection();
                RefreshShop();
            });
}

// ---- prices

void PopupOfflineShopBuilder::AskForPrice(uint64_t now, int64_t most, std::function<void(uint64_t)> entered)
{
    _popupDialogMoney->Host()->SetActive(true); // before SetTitle(): the first activation creates the widgets
    _popupDialogMoney->SetTitle(TR::LocalizeInterface("MARKET_PRICE"));
    _popupDialogMoney->Initialize(
        [entered = std::move(entered)](uint64_t price) {
            price ? entered(price) : PopupEvents::Instance().OnErrorMessage(TR::LocalizeGame("ITEM_WRONG_PRICE"));
        },
        {}, now, most);
    _popupDialogMoney->ReplaceAmountOnInput();
}

void PopupOfflineShopBuilder::OpenPriceChange()
{
    const CustomSlot* chosen = _shop->Selected();
    if (!chosen) return;
    const GameItemData& item = chosen->GetItemData();
    const uint64_t before = uint64_t(_shop->PriceAt(_shop->SelectedCell()));
    const OfflineshopItemInfo offer{
        .ItemId = IdOf(*chosen), .PriceInfo = {before}, .Item = {item.Vnum, item.Count, item.Sockets, item.Attr}};
    const auto price = std::make_shared<uint64_t>(before);
    _priceDialog->Show(offer, [this, slot = *chosen, id = offer.ItemId, before, price] {
        return ChangePrice(slot, id, before, *price);
    });
    _priceDialog->ChangeButton().Host()->SetActive(true);
    SetClicks(_priceDialog->ChangeButton(), *this, {[this, price] {
                  AskForPrice(*price, MostGold,
                              [this, price](uint64_t entered) { _priceDialog->SetPrice(*price = entered); });
              }});
}

bool PopupOfflineShopBuilder::ChangePrice(const CustomSlot& offer, uint32_t itemId, uint64_t before, uint64_t price)
{
    const MetaData::ItemData* kind = ItemManager::Get(offer.GetItemData().Vnum);
    if (price == before || !kind) return true;
    if (!IsPriceFair(*kind, price)) return false;
    GameOfflineShop& model = GameOfflineShop::Instance();
    if (model.IsMyShop())
    {
        GameRequests::Instance().SendOfflineShopEditItem(itemId, {price});
        ClearSelection();
        return true;
    }
    const int32_t cell = _shop->SelectedCell();
    model.UpdateTempItem({offer, {price}});
    RefreshShop();
    ClearSelection();
    if (_shop->At(cell)) SelectOffer(cell);
    return true;
}
}
