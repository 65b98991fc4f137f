#pragma once
#include "net/packets/GCQuest.h"
#include "ui/Button.h"
#include "ui/Label.h"
#include "ui/ListView.h"
#include "ui/Panel.h"
#include "ui/slots/UISlot.h"

namespace GameMain
{
// An offer of an event's trade.
struct EventTradeItem
{
    uint8_t Index = 0; // its number for the server, from 1; those that nobody knows have one, too
    QuestRewardItem Offer;
};

class EventTradeComponent final : public ListRow<EventTradeItem>
{
public:
    void SetData(const EventTradeItem& item) override;
    void Widgets(auto&& bind)
    {
        bind(".", _ground);
        bind("ItemIcon", _itemIcon);
        bind("Name", _textName);
        bind("Price/ItemReqItemIcon", _itemReqItemIcon);
        bind("Price/Texts/ReqItem", _textReqItem);
        bind("Price/Texts/Gold", _gold);
        bind("Price/Texts/Gold/Amount", _textGold);
        bind("Stock", _stock);
        bind("Stock/Box", _box);
        bind("Stock/Text", _textStock);
        bind("ButtonBuy", _buttonBuy);
        bind("ButtonBuy/Text", _textBuy);
    }

private:
    void ShowPrice(const QuestRewardItem& offer);
    void ShowLimit(const QuestRewardItem& offer);
    void SetLimit(const std::string& stock, const std::string& buy, bool canBuy);

    Ref<Panel> _ground;
    Ref<UISlot> _itemIcon, _itemReqItemIcon;
    Ref<Label> _textName, _textReqItem, _textGold, _textStock, _textBuy;
    Ref<Object> _gold, _stock, _box;
    Ref<Button> _buttonBuy;
};

class EventTradeView final : public ListView<EventTradeItem>
{
public:
    void ShowOffers(const std::vector<QuestRewardItem>& offers); // those that somebody knows
};

void ShowOffer(const QuestRewardItem& offer); // large, with the time that it will have
}
