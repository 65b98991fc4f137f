#pragma once
#include "model/CustomInventory.h"
#include "screens/items/CharacterPreview.h"
#include "screens/items/ReservedCells.h"
#include "screens/items/UIInventory.h"
#include "screens/items/UITooltip.h"
#include "screens/trade/ExchangeOffer.h"

namespace GameMain
{
// A trade with another player. The window requests each change from the server, and shows what the server confirms.
class PopupExchange final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Trade/PopupExchange";

    void Open(); // shows a trade that has just begun
    void Init(); // shows both sides of the trade; Open() calls it

    void Created() override;
    void Activated() override;
    void Deactivated() override;
    void Widgets(auto&& bind)
    {
        bind("Window/Partner", _preview);
        bind("Window/OfferTarget", _target);
        bind("Window/OfferSelf", _self);
        bind("Window/OfferSelf/Gold", _buttonGold);
        bind("Window/Bag", _inventory);
        bind("Window/ButtonAccept", _buttonAccept);
        bind(UITooltip::PathBelow("Window/TooltipPanel"), _tooltip);
        bind("Window/Close", _buttonClose);
    }

private:
    ExchangeOffer& Side(bool isMe) const { return isMe ? *_self : *_target; }
    void SubscribeToModel();
    // `describe` is the function that describes an item of the grid in the tooltip.
    void AddOfferHandlers(UIGridSlotList& grid, void (UITooltip::*describe)(int32_t cell));
    void ShowTooltip(const std::function<void()>& describe, UIGridSlotList& grid, int32_t cell);
    void ClearSelection();
    void OfferFromBag(int32_t bagCell);
    void DropOnOffer(int32_t cell);
    void RequestOffer(ItemPos item, uint8_t height, int32_t preferredCell = -1); // -1 = any cell
    void OfferGold();
    void Accept();
    void ShowChange(bool isMe);
    void OnItemAdded(int32_t cell, bool isMe);
    void OnItemRemoved(int32_t cell, bool isMe);
    void DisableOfferedItems();

    CustomInventory _customInventorySelf{1, 4, 3}; // the player's own offer: a page of 4 columns and 3 rows
    // For each cell of that offer: where its item is in the bag.
    std::array<ItemPos, GameExchange::EXCHANGE_ITEM_MAX_NUM> _offeredFrom;
    ReservedCells _reservedCells;
    Ref<CharacterPreview> _preview;
    Ref<ExchangeOffer> _target, _self;
    Ref<UIInventory> _inventory;
    Ref<UITooltip> _tooltip;
    Ref<Button> _buttonGold, _buttonAccept, _buttonClose;
};
}
