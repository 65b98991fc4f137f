#include "screens/items/TooltipSidePanels.h"
#include "core/GameTypes.h"
#include "model/GameData.h"
#include "runtime/Numbers.h"
#include "ui/Clicks.h"
#include "webapi/ShopService.h"
#include "webapi/WikiService.h"

namespace GameMain
{
namespace
{
// Item IDs. The price of a book depends on the skill in its first socket.
constexpr uint32_t SkillBooks[] = {50300, 70037, 70055};

API::ShopInput MakeSearch(const GameItemData& item)
{
    constexpr int32_t Any = -1;
    API::ShopInput input;
    input.Type = input.SubType = input.Job = Any;
    input.LevelStart = input.LevelEnd = Any;
    input.RefineStart = input.RefineEnd = Any;
    input.QuantityStart = input.QuantityEnd = Any;
    input.ItemId = int32_t(item.Vnum);
    input.ItemIds = {input.ItemId};
    constexpr uint8_t SkillAttribute = 0; // stands for the skill of a book
    if (std::ranges::count(SkillBooks, item.Vnum)) input.Attributes = {{SkillAttribute, int16_t(item.Sockets[0])}};
    return input;
}

std::string PriceLine(std::string_view colour, std::string_view key, uint64_t price)
{
    return fmt::format("<color=#{}>{}</color>\n", colour, TR::LocalizeGame(key, ToMoneyStr(int64_t(price))));
}
}

MarketPrices::MarketPrices(const Json::Array& listings)
{
    double sum = 0;
    for (const Json& listing : listings)
    {
        int64_t price = 0, count = 0; // of the whole stack
        const bool isRead = listing.As<Json::Object>() &&
                            API::JsonTreeUtil::TryGetProperty<int64_t>(listing, "price_yang", price) &&
                            API::JsonTreeUtil::TryGetProperty<int64_t>(listing, "count", count);
        if (!isRead || count < 1 || price < 0) continue;
        const auto unitPrice = uint64_t(price / count);
        Low = Offers ? std::min(Low, unitPrice) : unitPrice;
        High = std::max(High, unitPrice);
        sum += double(price) / double(count);
        ++Offers;
    }
    if (Offers) Average = RoundEven<uint64_t>(sum / double(Offers));
}

void TooltipSidePanels::Clear()
{
    _item = {};
    _buttonSearchItem->Host()->SetActive(false);
    _buttonChestItem->Host()->SetActive(false);
    _animator->Host()->SetActive(false);
    _chest->SetActive(false);
    UpdateLayout();
}

void TooltipSidePanels::UpdateLayout()
{
    constexpr float BottomWithButtons = 84, BottomWithoutButtons = 20; // canvas units below the text
    const bool hasButton = _buttonSearchItem->Host()->Active() || _buttonChestItem->Host()->Active();
    _buttonArea->SetActive(hasButton);
    const float bottom = hasButton ? BottomWithButtons : BottomWithoutButtons;
    _scroller->SetOffsets({_scroller->OffsetMin().x, bottom}, _scroller->OffsetMax());
}

void TooltipSidePanels::ShowButton(Button& button, const GameItemData& item, std::function<void()> onClick)
{
    _item = item;
    button.Host()->SetActive(true);
    SetClickActions(button, *this, {std::move(onClick)});
    UpdateLayout();
}

// ---- prices

void TooltipSidePanels::OfferPriceSearch(const GameItemData& item, std::string title)
{
    _title = std::move(title);
    ShowButton(*_buttonSearchItem, item, [this] { OnSearchItem(); });
}

void TooltipSidePanels::OnSearchItem()
{
    _animator->Host()->SetActive(false);
    const auto server = GameData::Instance().GetGameServer();
    const auto search = std::make_shared<API::ShopService>(server ? server->Id : 0, MakeSearch(_item));
    search->Finished.Add(*this, [this, item = _item](const auto& sender) {
        const bool isOutdated = item.Vnum != _item.Vnum || item.Sockets != _item.Sockets;
        if (isOutdated) return;
        ShowPrices(sender.isAllOK() && sender.Response.content ? sender.Response.content->Find("data") : nullptr);
    });
    search->Run();
}

void TooltipSidePanels::ShowPrices(const Json* page)
{
    const Json* data = page ? page->Find("data") : nullptr;
    const auto* listings = data ? data->As<Json::Array>() : nullptr;
    std::string text = _title.empty() ? "" : _title + "\n";
    if (!listings)
        text = TR::LocalizeInterface("PRIVATESHOP_SEARCH_ERROR");
    else if (const MarketPrices prices(*listings); !prices.Offers)
        text += "\n<color=#FF0000>" + TR::LocalizeGame("PRIVATE_SHOP_SEARCH_VNUM_ITEM_NOT_FOUND") + "</color>";
    else
    {
        int64_t total = 0;
        API::JsonTreeUtil::TryGetProperty<int64_t>(*page, "total", total);
        text += "\n" + TR::LocalizeGame("PRIVATE_SHOP_SEARCH_ITEM_FOUND", total) + "\n\n" +
                PriceLine("00FF00", "PRIVATE_SHOP_SEARCH_ITEM_PRICE_MIN", prices.Low) +
                PriceLine("FFFF00", "PRIVATE_SHOP_SEARCH_ITEM_PRICE_AVG", prices.Average) +
                PriceLine("FF0000", "PRIVATE_SHOP_SEARCH_ITEM_PRICE_MAX", prices.High) + "\n" +
                TR::LocalizeGame("PRIVATE_SHOP_SEARCH_ITEM_COUNT", listings->size());
    }
    _textItemPriceInfo->SetText(text);
    _animator->Host()->SetActive(true);
    _animator->Host()->MoveLast();
    _animator->Play("Show");
}

// ---- chests

void TooltipSidePanels::OfferChestContents(const GameItemData& item)
{
    ShowButton(*_buttonChestItem, item, [this] { OnChestLoot(); });
    SetClickActions(*_buttonChestItemClose, *this, {[this] { _chest->SetActive(false); }});
}

void TooltipSidePanels::OnChestLoot()
{
    _chest->SetActive(false);
    const auto request = std::make_shared<API::WikiChestLootService>(_item.Vnum);
    request->Finished.Add(*this, [this, chest = _item.Vnum](const auto& sender) {
        if (chest == _item.Vnum && sender.isAllOK()) ShowChest(sender.Response);
    });
    request->Run();
}

void TooltipSidePanels::ShowChest(const API::ChestLootResult& content)
{
    std::string info;
    if (content.Type == "normal") info = TR::LocalizeInterface("CHEST_LOOT_TYPE_NORMAL");
    if (content.Type == "pct") info = TR::LocalizeInterface("CHEST_LOOT_TYPE_PCT");
    _textChestLootInfo->SetText(info);
    _chest->SetActive(true);
    _chest->MoveLast();
    std::vector<ListViewItemRewardDescription> rows;
    for (const API::ChestLootItem& item : content.Items)
        rows.push_back({uint32_t(item.ItemId), uint32_t(item.Quantity)});
    _listViewItemReward->SetDataSource(
        std::make_shared<ObservableList<ListViewItemRewardDescription>>(std::move(rows)));
}
}
