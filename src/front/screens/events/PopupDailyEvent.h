#pragma once
#include "screens/events/PictureCache.h"
#include "ui/Button.h"
#include "ui/Image.h"
#include "ui/Label.h"
#include "ui/ListView.h"
#include "ui/ProgressBar.h"
#include "ui/ScrollArea.h"
#include "ui/Toggle.h"
#include "ui/popup/PopupSub.h"
#include "ui/slots/UISlot.h"
#include "webapi/DailyEvents.h"
#include <set>

namespace GameMain::UI::PopupDailyEvent
{
// An event and its pending requests.
struct EventWithRequests : API::EventSummaryDto
{
    bool IsBuying = false;
    std::set<int32_t> PendingClaims; // IDs of rewards
    std::function<void()> Changed{}; // redraws everything that shows the event
};
using Event = std::shared_ptr<EventWithRequests>; // shared by everything that shows the event

// A reward of an event, for a number of marked days.
class ListViewDailyEventRewardItemComponent final : public Component
{
public:
    void SetData(const Event& event, size_t reward);
    void OnViewReward() const;
    void OnClaimReward();
    void Widgets(auto&& bind)
    {
        bind("Slot", SlotReward);
        bind("Day", TextDay);
        bind("Claimed", ImageClaimed);
        bind("Claim", ImageClaim);
        bind("Wait", ImageWait);
        bind("Past", _claimedOverlay);
        bind("TextWait", TextWait);
    }

private:
    API::EventRewardDto& Reward() const { return _event->Rewards[_reward]; }
    void ShowState();
    // `nowUtc` is in UTC, despite its type.
    bool IsClaimPeriod(LocalTime nowUtc) const;   // ignores the start of a scheduled period, which ShowState() checks
    void MarkClaimable(bool canClick);            // without `canClick` it only glows
    std::string WaitText(LocalTime nowUtc) const; // why the reward can't be claimed

    Event _event;
    size_t _reward = 0; // index in the event's rewards
    Ref<UISlot> SlotReward;
    Ref<Label> TextDay, TextWait;
    Ref<Object> ImageClaimed, ImageClaim, ImageWait, _claimedOverlay;
};

struct ListViewDailyEventItemDescription
{
    Event event;
};

// The card of an event: its picture, its dates, its rewards, and the button to join.
class ListViewDailyEventItemComponent final : public ListRow<ListViewDailyEventItemDescription>
{
public:
    void SetData(const ListViewDailyEventItemDescription& item) override;
    void Activated() override { ShowPicture(); }
    void MovedToCache() override { Stop(_download); }
    void Widgets(auto&& bind)
    {
        bind("Title", TextTitle);
        bind("EventDate", TextEventDate);
        bind("ClaimDate", TextClaimDate);
        bind("Joined", ButtonJoined);
        bind("ButtonPurchase", ButtonPurchase);
        bind("ButtonPurchase/Text", _textPurchase);
        bind("Picture", ImageEvent);
        bind("Condition", GoCondition);
        bind("Condition/Text", TextCondition);
        bind("Rewards", ListViewRewards);
        bind("Rewards/Content/Way", _progress);
        bind("Rewards/Content/Reward", _reward);
        bind("Final", ComponentFinalReward);
    }

private:
    void ShowDates(const API::EventSummaryDto& event) const;
    void ShowPicture();
    void ShowRewards();
    void ShowScrollableRewards(const std::vector<size_t>& rewards);
    void CreateRewardSlots(size_t count);
    void ScrollRewards(size_t rewardCount, size_t lastVisible);
    void ShowJoinButton();
    void Setup(const std::vector<API::ConditionDisplayDto>& conditions) const; // lists those that aren't met
    void OnClickPurchase() const;
    void PurchaseEvent(const Event& event) const;
    void LoadRewards(const Event& event) const;

    static inline const auto SpriteCache = std::make_shared<PictureCache>();
    Event _event;
    Ref<Label> TextTitle, TextEventDate, TextClaimDate, TextCondition, _textPurchase;
    Ref<Object> ButtonJoined, GoCondition;
    Ref<Button> ButtonPurchase;
    Ref<Image> ImageEvent;
    Ref<ProgressBar> _progress;
    Ref<ListViewDailyEventRewardItemComponent> ComponentFinalReward;
    Ref<ScrollArea> ListViewRewards;                                  // all rewards but the final one
    Ref<Object> _reward;                                              // the template of its rewards
    std::vector<Ref<ListViewDailyEventRewardItemComponent>> _rewards; // reused; never shrinks
    RoutineHandle _download;
};
class ListViewDailyEvent final : public ListView<ListViewDailyEventItemDescription>
{
};

// The events of the web services, by category.
class PopupDailyEvent final : public PopupSub
{
public:
    static constexpr auto Template = "UserInterface/GUI/PopupDailyEvent/DailyEvent";

    void Created() override { InitializeUI(); }
    void LoadCategoryEvents(int32_t category) const; // shows them; they were loaded with the categories
    void Widgets(auto&& bind)
    {
        bind("Tabs", _trTabParent);
        bind("Tabs/Tab", _tab);
        bind("List", _listViewDailyEvent);
    }

private:
    void InitializeUI();
    void OnDailyEventCategoriesLoaded(const API::GetCategoriesResponse& response);

    std::map<int32_t, std::vector<ListViewDailyEventItemDescription>> _events; // by category
    Ref<Object> _trTabParent, _tab;
    Ref<ListViewDailyEvent> _listViewDailyEvent;
};
}
