#include "screens/trade/EventTradeView.h"
#include "core/GameTypes.h"
#include "core/Timer.h"
#include "locale/TR.h"
#include "model/ItemManager.h"
#include "model/events/RewardEvents.h"
#include "model/events/UpgradeEvents.h"
#include "screens/items/ItemSlots.h"
#include "session/GameRequests.h"
#include "ui/Clicks.h"

namespace GameMain
{
void EventTradeView::ShowOffers(const std::vector<QuestRewardItem>& offers)
{
    std::vector<EventTradeItem> knownOffers;
    for (size_t i = 0; i < offers.size(); ++i)
    {
        const QuestRewardItem& offer = offers[i];
        const bool isKnown = ItemManager::Get(offer.ItemId);
        const bool isPriceKnown = !offer.RequiredItemId || ItemManager::Get(offer.RequiredItemId);
        if (isKnown && isPriceKnown) knownOffers.push_back({.Index = uint8_t(i + 1), .Offer = offer});
    }
    SetDataSource(std::make_shared<ObservableList<EventTradeItem>>(std::move(knownOffers)));
}

void EventTradeComponent::SetData(const EventTradeItem& item)
{
    const QuestRewardItem& offer = item.Offer;
    _itemIcon->SetAnimation(true);
    _itemIcon->SetTouchHandlerEnabled(true);
    _itemIcon->SetTouchHandlerHoldEvent(*this, [offer] { OpenItemView(offer); });
    _itemIcon->SetItem(int32_t(offer.ItemId), ShownCount(offer.Count), false);
    std::string name = TR::LocalizeItem(offer.ItemId);
    if (offer.Time) name += "<br>(" + Trim(TimeHelper::SecondToDHM(int32_t(offer.Time))) + ")";
    _textName->SetText(name);
    ShowPrice(offer);
    SetClickActions(*_buttonBuy, *this, {[index = item.Index] {
        GameRequests::Instance().SendScriptEventRewardSelectPacket(index);
        UpgradeEvents::Instance().OnEventTradeItemSelected();
    }});
    ShowLimit(offer);
}

void EventTradeComponent::ShowPrice(const QuestRewardItem& offer)
{
    const bool costsItems = offer.RequiredItemId != 0;
    _itemReqItemIcon->Host()->SetActive(costsItems);
    _textReqItem->Host()->SetActive(costsItems);
    if (costsItems)
    {
        _itemReqItemIcon->SetAnimation(true);
        _itemReqItemIcon->SetItem(int32_t(offer.RequiredItemId), ShownCount(offer.RequiredCount), false);
        _textReqItem->SetText(TR::LocalizeItem(offer.RequiredItemId));
    }
    _gold->SetActive(offer.RequiredGold >= 1);
    _textGold->SetText(ToMoneyStr(offer.RequiredGold));
}

void EventTradeComponent::ShowLimit(const QuestRewardItem& offer)
{
    const bool isCountLimited = offer.LimitType == REWARD_LIMIT_TYPE_COUNT;
    const bool isNotAvailableYet = offer.LimitType == REWARD_LIMIT_TYPE_TIME && offer.Limit;
    _boxIcon->SetActive(isCountLimited);
    if (isNotAvailableYet)
    {
        const std::string timeLeft = Trim(TimeHelper::SecondToDHM(offer.Limit));
        SetLimit("", timeLeft, false);
    }
    else if (isCountLimited && !offer.Limit)
    {
        const std::string soldOut = TR::LocalizeGame("EVENT_TRADE_OUT_OF_STOCK");
        SetLimit("<color=red>" + soldOut + "</color>", soldOut, false);
    }
    else
    {
        const bool isLimitKnown = offer.LimitType <= REWARD_LIMIT_TYPE_TIME;
        SetLimit(isCountLimited ? fmt::to_string(offer.Limit) : "", TR::LocalizeGame("EVENT_TRADE_ITEM_BUY"),
                 isLimitKnown);
    }
}

void EventTradeComponent::SetLimit(const std::string& stock, const std::string& buttonText, bool canBuy)
{
    _textStock->SetText(stock);
    _stock->SetActive(!stock.empty());
    _textBuy->SetText(buttonText);
    _buttonBuy->Interactable = canBuy;
    _background->State = canBuy ? "" : "disabled";
}

void OpenItemView(const QuestRewardItem& offer)
{
    GameItemData item{.Vnum = offer.ItemId, .Count = offer.Count, .Sockets = {}, .Attr = {}};
    const bool hasTimeLimit = offer.Time;
    if (hasTimeLimit) item.Sockets[0] = uint32_t(Timer::Instance().GetTimestamp()) + offer.Time; // the end time
    RewardEvents::Instance().ShowItemView(item);
}
}
