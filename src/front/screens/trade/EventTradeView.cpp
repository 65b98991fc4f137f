#include "screens/trade/EventTradeView.h"
#include "core/GameTypes.h"
#include "core/Timer.h"
#include "locale/TR.h"
#include "model/ItemManager.h"
#include "model/events/RewardEvents.h"
#include "model/events/UpgradeEvents.h"
#include "session/GameRequests.h"
#include "ui/Clicks.h"

namespace GameMain
{
void EventTradeView::ShowOffers(const std::vector<QuestRewardItem>& offers)
{
    std::vector<EventTradeItem> known;
    for (size_t place = 0; place < offers.size(); ++place)
    {
        const QuestRewardItem& offer = offers[place];
        if (ItemManager::Get(offer.ItemId) && (!offer.RequiredItemId || ItemManager::Get(offer.RequiredItemId)))
            known.push_back({uint8_t(place + 1), offer});
    }
    SetDataSource(std::make_shared<ObservableList<EventTradeItem>>(std::move(known)));
}

void EventTradeComponent::SetData(const EventTradeItem& item)
{
    const QuestRewardItem& offer = item.Offer;
    _itemIcon->SetAnimation(true);
    _itemIcon->SetTouchHandlerEnabled(true);
    _itemIcon->SetTouchHandlerHoldEvent(*this, [offer] { ShowOffer(offer); });
    _itemIcon->SetItem(int32_t(offer.ItemId), offer.Count > 1 ? offer.Count : 0, false);
    _textName->SetText(TR::LocalizeItem(offer.ItemId) +
                       (offer.Time ? "<br>(" + Trim(TimeHelper::SecondToDHM(int32_t(offer.Time))) + ")" : ""));
    ShowPrice(offer);
    SetClicks(*_buttonBuy, *this, {[number = item.Index] {
        GameRequests::Instance().SendScriptEventRewardSelectPacket(number);
        UpgradeEvents::Instance().OnEventTradeItemSelected();
    }});
    ShowLimit(offer);
}

void EventTradeComponent::ShowPrice(const QuestRewardItem& offer)
{
    _itemReqItemIcon->Host()->SetActive(offer.RequiredItemId != 0);
    _textReqItem->Host()->SetActive(offer.RequiredItemId != 0);
    if (offer.RequiredItemId)
    {
        _itemReqItemIcon->SetAnimation(true);
        _itemReqItemIcon->SetItem(int32_t(offer.RequiredItemId), offer.RequiredCount > 1 ? offer.RequiredCount : 0,
                                  false);
        _textReqItem->SetText(TR::LocalizeItem(offer.RequiredItemId));
    }
    _gold->SetActive(offer.RequiredGold >= 1);
    _textGold->SetText(ToMoneyStr(offer.RequiredGold));
}

void EventTradeComponent::ShowLimit(const QuestRewardItem& offer)
{
    _box->SetActive(offer.LimitType == REWARD_LIMIT_TYPE_COUNT);
    const std::string buy = TR::LocalizeGame("EVENT_TRADE_ITEM_BUY");
    const bool isLimited = offer.LimitType == REWARD_LIMIT_TYPE_COUNT;
    if (offer.LimitType == REWARD_LIMIT_TYPE_TIME && offer.Limit) // not available yet: the button shows the time left
        SetLimit("", std::string(Trim(TimeHelper::SecondToDHM(offer.Limit))), false);
    else if (isLimited && !offer.Limit)
    {
        const std::string soldOut = TR::LocalizeGame("EVENT_TRADE_OUT_OF_STOCK");
        SetLimit("<color=red>" + soldOut + "</color>", soldOut, false);
    }
    else
        SetLimit(isLimited ? fmt::to_string(offer.Limit) : "", buy, offer.LimitType <= REWARD_LIMIT_TYPE_TIME);
}

void EventTradeComponent::SetLimit(const std::string& stock, const std::string& buy, bool canBuy)
{
    _textStock->SetText(stock);
    _stock->SetActive(!stock.empty());
    _textBuy->SetText(buy);
    _buttonBuy->Interactable = canBuy;
    _ground->State = canBuy ? "" : "disabled";
}

void ShowOffer(const QuestRewardItem& offer)
{
    GameItemData item{.Vnum = offer.ItemId, .Count = offer.Count, .Sockets = {}, .Attr = {}};
    if (offer.Time) item.Sockets[0] = uint32_t(Timer::Instance().GetTimestamp()) + offer.Time;
    RewardEvents::Instance().ShowItemView(item);
}
}
