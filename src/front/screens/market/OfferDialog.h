#pragma once
#include "core/GameTypes.h"
#include "net/packets/OfflineShop.h"
#include "screens/items/UITooltip.h"
#include "ui/Clicks.h"

namespace GameMain
{
// Asks the player to confirm an offer: shows the item, its count and its price. The layout is
// PopupOfflineShop/OfferDialog.
class OfferDialog final : public Component
{
public:
    // Calls `onConfirm` when the player presses OK. The dialog stays open if that returns false.
    void Show(const OfflineshopItemInfo& offer, std::function<bool()> onConfirm);
    void SetPrice(uint64_t price) { _price->SetText(ToMoneyStr(price)); }
    Button& ChangeButton() const { return *_change; } // changes the price; hidden when buying

    void Widgets(auto&& bind)
    {
        bind("Background/Item", _slot);
        bind("Background/Count/Amount", _count);
        bind("Background/Price/Row/Amount", _price);
        bind("Background/Price/ButtonChange", _change);
        bind("Background/Buttons/ButtonOk", _ok);
        bind("Background/Buttons/ButtonCancel", _cancel);
        bind(UITooltip::PathBelow("Background/TooltipPanel"), _tooltip);
    }

private:
    Ref<UISlot> _slot;
    Ref<Label> _count, _price;
    Ref<Button> _change, _ok, _cancel;
    Ref<UITooltip> _tooltip;
};
}
