#include "screens/market/OfferDialog.h"
#include "runtime/Numbers.h"

namespace GameMain
{
void OfferDialog::Show(const OfflineshopItemInfo& offer, std::function<bool()> onConfirm)
{
    Host()->SetActive(true); // must come first: activation creates the widgets
    const GameItemData item = offer.Item.ToGameItemData();
    const auto price = int64_t(offer.PriceInfo.Gold);
    _count->SetText(fmt::to_string(offer.Item.Count));
    SetPrice(offer.PriceInfo.Gold);
    _slot->SetItem(int32_t(item.Vnum), Saturate<int32_t>(offer.Item.Count), item.Attr[0].Type != APPLY_NONE);
    _tooltip->SetPanelActive(true);
    _tooltip->SetCustomInventoryItem(item.Vnum, item, price, offer.OwnerName, offer.OwnerShopName);
    _tooltip->ScrollToTop();
    SetClickActions(*_cancel, *this, {[this] { Host()->SetActive(false); }});
    SetClickActions(*_ok, *this, {[this, onConfirm = std::move(onConfirm)] {
        if (onConfirm()) Host()->SetActive(false);
    }});
}
}
