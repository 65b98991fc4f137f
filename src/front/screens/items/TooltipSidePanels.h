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

// Information from the web about a tooltip's item, behind a button each: its price in the players' shops, and what a
// chest may hold. An answer that arrives after another item is shown is dropped.
class TooltipSidePanels final : public Component
{
public:
    void Clear();
    // The title stands above the prices, unless it is empty.
    void OfferPriceSearch(const GameItemData& item, std::string title);
    void OfferChestContents(const GameItemData& item);

    void Widgets(auto&& bind)
    {
        bind("TooltipScroller", _scroller);
        bind("Offers", _offers);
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
    void Offer(Button& button, const GameItemData& item, std::function<void()> ask);
    void MakeRoom(); // leaves room for the buttons below the text
    void OnSearchItem();
    void ShowPrices(const Json* page); // null: the search has failed
    void OnChestLoot();
    void ShowChest(const API::ChestLootResult& content);

    GameItemData _item; // the tooltip's item; empty without a button
    std::string _title;
    Ref<Rectangle> _scroller;
    Ref<Object> _offers, _chest;
    Ref<Button> _buttonSearchItem, _buttonChestItem, _buttonChestItemClose;
    Ref<Animator> _animator; // of the prices
    Ref<Label> _textItemPriceInfo, _textChestLootInfo;
    Ref<ListViewItemReward> _listViewItemReward;
};

// The price of a single piece in the players' shops. Offers without a valid count and price are ignored.
struct MarketPrices
{
    uint64_t Low = 0, Average = 0, High = 0;
    size_t Offers = 0;
    explicit MarketPrices(const Json::Array& listings);
};
}
