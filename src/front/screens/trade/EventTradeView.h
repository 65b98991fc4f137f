#pragma once
#include "net/packets/GCQuest.h"
#include "ui/Button.h"
#include "ui/Label.h"
#include "ui/ListView.h"
#include "ui/Panel.h"
#include "ui/slots/UISlot.h"

namespace GameMain
{
// An offer in the trade of an event.
struct EventTradeItem
{
    uint8_t Index = 0; // number of the offer for the server, from 1; offers of unknown items are counted, too
    QuestRewardItem Offer;
};

class EventTradeComponent final : public ListRow<EventTradeItem>
{
public:
    void SetData(const EventTradeItem& item) override;
    void Widgets(auto&& bind)
    {
        bind(".", _background);
        bind("ItemIcon", _itemIcon);
        bind("Name", _textName);
        bind("Price/ItemReqItemIcon", _itemReqItemIcon);
        bind("Price/Texts/ReqItem", _textReqItem);
        bind("Price/Texts/Gold", _gold);
        bind("Price/Texts/Gold/Amount", _textGold);
        bind("Stock", _stock);
        bind("Stock/Box", _boxIcon);
        bind("Stock/Text", _textStock);
        bind("ButtonBuy", _buttonBuy);
        bind("ButtonBuy/Text", _textBuy);
    }

private:
    void ShowPrice(const QuestRewardItem& offer);
    void ShowLimit(const QuestRewardItem& offer);
    void SetLimit(const std::string& stock, const std::string& buttonText, bool canBuy); // an empty `stock` is hidden

    Ref<Panel> _background;
    Ref<UISlot> _itemIcon, _itemReqItemIcon;
    Ref<Label> _textName, _textReqItem, _textGold, _textStock, _textBuy;
    Ref<Object> _gold, _stock, _boxIcon;
    Ref<Button> _buttonBuy;
};

class EventTradeView final : public ListView<EventTradeItem>
{
public:
    void ShowOffers(const std::vector<QuestRewardItem>& offers); // leaves out offers of unknown items
};

void OpenItemView(const QuestRewardItem& offer); // shows the item in a window of its own, as the player would get it
}
