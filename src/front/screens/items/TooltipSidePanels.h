#pragma once
#include "core/Items.h"
#include "screens/items/ListViewItemReward.h"
#include "text/Json.h"
#include "ui/Animator.h"

namespace GameMain
{
namespace API
{
struct ChestLootResult;
}

// Information from the web about the item of a tooltip, each opened by a button: the item's price in the players'
// shops, and the possible contents of a chest. A reply that arrives after the tooltip shows another item is dropped.
class TooltipSidePanels final : public Component
{
public:
    void Clear();
    // Shows the button for the price. `title` stands above the prices, unless it is empty.
    void OfferPriceSearch(const GameItemData& item, std::string title);
    void OfferChestContents(const GameItemData& item); // shows the button for the contents

    void Widgets(auto&& bind)
    {
        bind("TooltipScroller", _scroller);
        bind("Offers", _buttonArea);
        bind("Offers/ButtonSearch", _buttonSearchItem);
        bind("Offers/ButtonChest", _buttonChestItem);
        bind("Prices", _animator);
        bind("Prices/Text", _textItemPriceInfo);
        bind("Chest", _chest);
        bind("Chest/Text", _textChestLootInfo);
        bind("Chest/List", _listViewItemReward);
        bind("Chest/Close", _buttonChestItemClose);
    }

private:
    void ShowButton(Button& button, const GameItemData& item, std::function<void()> onClick);
    void UpdateLayout(); // leaves space for the buttons below the text
    void OnSearchItem();
    void ShowPrices(const Json* page); // null = the search has failed
    void OnChestLoot();
    void ShowChest(const API::ChestLootResult& content);

    GameItemData _item; // the tooltip's item; empty while no button is shown
    std::string _title;
    Ref<Rectangle> _scroller;
    Ref<Object> _buttonArea, _chest;
    Ref<Button> _buttonSearchItem, _buttonChestItem, _buttonChestItemClose;
    Ref<Animator> _animator; // of the prices
    Ref<Label> _textItemPriceInfo, _textChestLootInfo;
    Ref<ListViewItemReward> _listViewItemReward;
};

// The price of a single item in the players' shops. Offers without a valid count and price are ignored.
struct MarketPrices
{
    uint64_t Low = 0, Average = 0, High = 0;
    size_t Offers = 0; // number of valid offers
    explicit MarketPrices(const Json::Array& listings);
};
}
