#pragma once
#include "model/QuestManager.h"
#include "model/events/CharacterEvents.h"
#include "model/events/ConnectionEvents.h"
#include "model/events/UpgradeEvents.h"
#include "screens/trade/EventTradeView.h"
#include "session/GameRequests.h"
#include "ui/Clicks.h"

namespace GameMain
{
// The trade offers of an event. The server gets exactly one reply: the number of the selected offer, or 0.
class PopupEventTrade final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Trade/PopupEventTrade";

    void Open()
    {
        if (Host()->Active())
            Activated(); // shows the new offers
        else
            Host()->SetActive(true);
    }
    void Close() { GameRequests::Instance().SendScriptEventRewardSelectPacket(0); } // only replies; the caller hides it

    void Created() override
    {
        SetClickActions(*_buttonClose, *this, {[this] { ReplyAndHide(); }});
        UpgradeEvents::Instance().EventEventTradeItemSelected.Add(*this, [this] { Host()->SetActive(false); });
        CharacterEvents::Instance().EventGameOver.Add(*this, [this](const auto&...) { ReplyAndHide(); });
        ConnectionEvents::Instance().EventPhaseChanged.Add(*this, [this](const auto&...) { ReplyAndHide(); });
    }
    void Activated() override
    {
        if (QuestManager::Instantiated()) _list->ShowOffers(QuestManager::Instance().GetQuestRewardItems());
    }
    void Widgets(auto&& bind)
    {
        bind("Window/List", _list);
        bind("Window/Close", _buttonClose);
    }

private:
    void ReplyAndHide()
    {
        if (!Host()->Active()) return;
        Close();
        Host()->SetActive(false);
    }

    Ref<EventTradeView> _list;
    Ref<Button> _buttonClose;
};
}
