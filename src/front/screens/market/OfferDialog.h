#pragma once
#include "core/GameTypes.h"
#include "net/packets/OfflineShop.h"
#include "screens/items/UITooltip.h"
#include "ui/Clicks.h"

namespace GameMain
{
// An item, how many there are and what they cost, with the question whether that is wanted. Its layout is PopupOfflineShop/OfferDialog.
class OfferDialog final : public Component
{
public:
    void Show(const OfflineshopItemInfo& offer, std::function<bool()> confirmed); // which says whether all is done
    void SetPrice(uint64_t price) { _price->SetText(ToMoneyStr(price)); }
    Button& ChangeButton() const { return *_change; } // beside the price, hidden for what can only be bought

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
