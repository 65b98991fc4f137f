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
constexpr uint32_t SkillBooks[] = {50300, 70037, 70055}; // their price depends on the skill in their first socket

API::ShopInput SearchFor(const GameItemData& item)
{
    constexpr int32_t Any = -1;
    API::ShopInput input;
    for (int32_t* any : {&input.Type, &input.SubType, &input.Job, &input.LevelStart, &input.LevelEnd,
                         &input.RefineStart, &input.RefineEnd, &input.QuantityStart, &input.QuantityEnd})
        *any = Any;
    input.ItemId = int32_t(item.Vnum);
    input.ItemIds = {input.ItemId};
    if (std::ranges::count(SkillBooks, item.Vnum)) input.Attributes = {{0, int16_t(item.Sockets[0])}};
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
        int64_t price = 0, count = 0;
        const bool isRead = listing.As<Json::Object>() &&
                            API::JsonTreeUtil::TryGetProperty<int64_t>(listing, "price_yang", price) &&
                            API::JsonTreeUtil::TryGetProperty<int64_t>(listing, "count", count);
        if (!isRead || count < 1 || price < 0) continue;
        const auto each = uint64_t(price / count);
        Low = Offers ? std::min(Low, each) : each;
        High = std::max(High, each);
        sum += double(price) / double(count);
        ++Offers;
    }
    if (Offers) Average = RoundEven<uint64_t>(sum / double(Offers));
}

void TooltipSidePanels::Clear()
{
    _item = {};
    for (const auto& hidden : {_buttonSearchItem->Host(), _buttonChestItem->Host(), _animator->Host(), _chest})
        hidden->SetActive(false);
    MakeRoom();
}

void TooltipSidePanels::MakeRoom()
{
    const bool isNeeded = _buttonSearchItem->Host()->Active() || _buttonChestItem->Host()->Active();
    _offers->SetActive(isNeeded);
    _scroller->SetOffsets({_scroller->OffsetMin().x, isNeeded ? 84 : 20}, _scroller->OffsetMax());
}

void TooltipSidePanels::Offer(Button& button, const GameItemData& item, std::function<void()> ask)
{
    _item = item;
    button.Host()->SetActive(true);
    SetClicks(button, *this, {std::move(ask)});
    MakeRoom();
}

// ---- prices

void TooltipSidePanels::OfferPriceSearch(const GameItemData& item, std::string title)
{
    _title = std::move(title);
    Offer(*_buttonSearchItem, item, [this] { OnSearchItem(); });
}

void TooltipSidePanels::OnSearchItem()
{
    _animator->Host()->SetActive(false);
    const auto server = GameData::Instance().GetGameServer();
    const auto search = std::make_shared<API::ShopService>(server ? server->Id : 0, SearchFor(_item));
    search->Finished.Add(*this, [this, item = _item](const auto& sender) {
        if (item.Vnum != _item.Vnum || item.Sockets != _item.Sockets) return;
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
    Offer(*_buttonChestItem, item, [this] { OnChestLoot(); });
    SetClicks(*_buttonChestItemClose, *this, {[this] { _chest->SetActive(false); }});
}

void TooltipSidePanels::OnChestLoot()
{
    _chest->SetActive(false);
    const auto question = std::make_shared<API::WikiChestLootService>(_item.Vnum);
    question->Finished.Add(*this, [this, chest = _item.Vnum](const auto& sender) {
        if (chest == _item.Vnum && sender.isAllOK()) ShowChest(sender.Response);
    });
    question->Run();
}

void TooltipSidePanels::ShowChest(const API::ChestLootResult& content)
{
    const char* key = content.Type == "normal" ? "CHEST_LOOT_TYPE_NORMAL"
                      : content.Type == "pct"  ? "CHEST_LOOT_TYPE_PCT"
                                               : nullptr;
    _textChestLootInfo->SetText(key ? TR::LocalizeInterface(key) : "");
    _chest->SetActive(true);
    _chest->MoveLast();
    std::vector<ListViewItemRewardDescription> rows;
    for (const API::ChestLootItem& item : content.Items)
        rows.push_back({uint32_t(item.ItemId), uint32_t(item.Quantity)});
    _listViewItemReward->SetDataSource(
        std::make_shared<ObservableList<ListViewItemRewardDescription>>(std::move(rows)));
}
}
