#include "screens/events/PopupDailyEvent.h"
#include "core/GameTypes.h"
#include "locale/TR.h"
#include "model/events/PopupEvents.h"
#include "runtime/Find.h"
#include "text/Format.h"
#include "ui/Clicks.h"
#include <numeric>

namespace GameMain::UI::PopupDailyEvent
{
namespace
{
constexpr float RewardWidth = 140, FinalRewardGap = 50; // units, as in the layout

// Converts a time of the services, which is UTC.
LocalTime ToLocal(LocalTime utc) { return Clock::ToLocal(UtcTime(utc.time_since_epoch())); }

std::string CurrencyName(const std::string& type, const std::string& unknownName)
{
    if (type == "gold") return TR::LocalizeInterface("DAILY_REWARD_PRODUCT_TYPE_GOLD");
    if (type == "dragoncoin") return TR::LocalizeInterface("DAILY_REWARD_PRODUCT_TYPE_DRAGONCOIN_SHORT");
    if (type == "dragonmark") return TR::LocalizeInterface("DAILY_REWARD_PRODUCT_TYPE_DRAGONMARK_SHORT");
    return unknownName;
}

std::string ConditionName(const std::string& type)
{
    static const std::map<std::string_view, const char*> TextKeys{
        {"Level", "CONDITION_PLAYER_LEVEL"},       {"TotalRecharge", "CONDITION_TOTAL_RECHARGE"},
        {"AccountAge", "CONDITION_ACCOUNT_AGE"},   {"Gender", "CONDITION_GENDER"},
        {"GuildId", "CONDITION_GUILD_MEMBERSHIP"}, {"Job", "CONDITION_JOB"}};
    const auto* key = FindIn(TextKeys, type);
    return key ? TR::LocalizeInterface(*key) : type;
}

std::string RequirementText(const API::ConditionDisplayDto& condition)
{
    static const std::map<std::string_view, const char*> Signs{
        {"GreaterThan", "> "}, {"GreaterThanOrEqual", "≥ "}, {"LessThan", "< "}, {"LessThanOrEqual", "≤ "}};
    if (condition.Operator == "Between") return condition.RequiredValue + " - " + condition.RequiredValueMax;
    const auto* sign = FindIn(Signs, condition.Operator);
    return (sign ? *sign : "") + condition.RequiredValue;
}
}

// ---- the window

void PopupDailyEvent::InitializeUI()
{
    _tab->SetActive(false);
    const auto request = std::make_shared<API::DailyEventCategoriesService>();
    request->Finished.Add(*this, [this](const auto& sender) {
        if (sender.isAllOK())
            OnDailyEventCategoriesLoaded(sender.Response);
        else
            PopupEvents::Instance().OnShowDialog(TR::LocalizeGame("ATTENDANCE_UNEXPECTED_ERROR"), nullptr, nullptr);
    });
    request->Run();
}

void PopupDailyEvent::OnDailyEventCategoriesLoaded(const API::GetCategoriesResponse& response)
{
    Ref<Toggle> firstTab;
    for (const API::EventCategoryDto& category : response.Categories)
    {
        auto& events = _events[category.Id];
        events.clear();
        for (const API::EventSummaryDto& summary : category.Events)
        {
            const auto event = std::make_shared<EventWithRequests>(summary);
            event->Changed = [list = _listViewDailyEvent] { list->RedrawRows(); };
            events.push_back({event});
        }
        const Ref<Object> tab = Instantiate(_tab, _trTabParent);
        tab->SetActive(true);
        tab->Find("Text")->Get<Label>()->SetText(category.DisplayName);
        const Ref<Toggle> toggle = tab->Get<Toggle>();
        toggle->Changed.Add(*this, [this, id = category.Id](bool isOn) {
            if (isOn) LoadCategoryEvents(id);
        });
        if (!firstTab) firstTab = toggle;
    }
    if (firstTab) firstTab->Set(true);
}

void PopupDailyEvent::LoadCategoryEvents(int32_t category) const
{
    using Cards = ObservableList<ListViewDailyEventItemDescription>;
    const auto* events = FindIn(_events, category);
    _listViewDailyEvent->SetDataSource(events ? std::make_shared<Cards>(*events) : std::make_shared<Cards>());
}

// ---- an event's card

void ListViewDailyEventItemComponent::SetData(const ListViewDailyEventItemDescription& item)
{
    const bool isSameEvent = _event == item.event; // as after a claim
    const glm::vec2 scrollPosition = ListViewRewards->Position();
    _event = item.event;
    Stop(_download);
    if (!_event) return;
    TextTitle->SetText(_event->DisplayName);
    ShowDates(*_event);
    ShowRewards();
    if (isSameEvent) ListViewRewards->SetPosition(scrollPosition);
    ShowPicture();
    ShowJoinButton();
}

void ListViewDailyEventItemComponent::ShowDates(const API::EventSummaryDto& event) const
{
    constexpr const char* DateFormat = "{0:dd/MM/yyyy}";
    constexpr const char* TimeFormat = "{0:HH:mm}";
    constexpr const char* FullFormat = "{0:dd/MM/yyyy HH:mm}";
    const LocalTime end = ToLocal(event.EndDate);
    TextEventDate->SetText(TR::LocalizeInterface("DAILY_REWARD_ACTIVE_CALENDAR",
                                                 Format(DateFormat, ToLocal(event.StartDate)), Format(DateFormat, end),
                                                 Format(TimeFormat, end)));
    const auto textOf = [](const std::optional<LocalTime>& time) {
        return time ? Format(FullFormat, ToLocal(*time)) : "";
    };
    const std::string from = textOf(event.RewardClaimStartDate);
    const std::string until = textOf(event.RewardClaimDeadline);
    std::string text; // empty if a date is missing
    if (event.RewardClaimType == "immediate" && !until.empty())
        text = TR::LocalizeInterface("DAILY_REWARD_IMMEDIATE_CLAIM", until);
    if (event.RewardClaimType == "oneventend" && !until.empty())
        text = TR::LocalizeInterface("DAILY_REWARD_END_OF_EVENT_CLAIM", Format(FullFormat, end), until);
    if (event.RewardClaimType == "scheduled" && !until.empty() && !from.empty())
        text = TR::LocalizeInterface("DAILY_REWARD_SCHEDULED_CLAIM", from, until);
    TextClaimDate->SetText(text);
}

// Also called by Activated(): rows are filled before they are shown, and hidden ones can't run a routine.
void ListViewDailyEventItemComponent::ShowPicture()
{
    ImageEvent->SetPicture({});
    if (!_event || _event->Image.empty() || !Host()->ActiveInTree()) return;
    Restart(_download, *this,
            PictureCache::Fetch(SpriteCache, _event->Image, fmt::format("daily_event_{}.png", _event->Id),
                                [image = ImageEvent](const auto& picture) {
                                    if (image) image->SetPicture(picture);
                                }));
}

// Shows the reward with the highest number of days separately, at the end of the row.
void ListViewDailyEventItemComponent::ShowRewards()
{
    std::vector<size_t> order(_event->Rewards.size());
    std::iota(order.begin(), order.end(), 0);
    const auto daysOf = [this](size_t reward) { return _event->Rewards[reward].DayThreshold; };
    std::ranges::stable_sort(order, {}, daysOf);
    ComponentFinalReward->Host()->SetActive(!order.empty());
    if (!order.empty())
    {
        const auto finalReward = std::ranges::find(order, daysOf(order.back()), daysOf); // the first with as many days
        ComponentFinalReward->SetData(_event, *finalReward);
        order.erase(finalReward);
    }
    ShowScrollableRewards(order);
}

// Shows the rewards but the final one, and how many days the player has marked.
void ListViewDailyEventItemComponent::ShowScrollableRewards(const std::vector<size_t>& rewards)
{
    CreateRewardSlots(rewards.size());
    size_t reachedRewards = 0;
    // Scrolls to the reward for exactly the marked days, which can be claimed now, or else to the end of the list.
    size_t lastVisible = rewards.size();
    for (size_t i = 0; i < _rewards.size(); ++i)
    {
        _rewards[i]->Host()->SetActive(i < rewards.size());
        if (i >= rewards.size()) continue;
        _rewards[i]->SetData(_event, rewards[i]);
        const int32_t days = _event->Rewards[rewards[i]].DayThreshold;
        if (days <= _event->MarkedDays) reachedRewards = i + 1;
        if (days == _event->MarkedDays) lastVisible = std::min(lastVisible, i + 1);
    }
    ScrollRewards(rewards.size(), lastVisible);

    const bool isFinalReached =
        !_event->Rewards.empty() &&
        _event->MarkedDays >= std::ranges::max(_event->Rewards, {}, &API::EventRewardDto::DayThreshold).DayThreshold;
    const float lineLength = ListViewRewards->Content()->Size().x - RewardWidth / 2; // from the first reward's centre
    const float reachedLength = RewardWidth * (std::max(float(reachedRewards), 1.0f) - 1);
    _progress->Set(isFinalReached ? 1 : reachedLength / lineLength);
}

void ListViewDailyEventItemComponent::CreateRewardSlots(size_t count)
{
    while (_rewards.size() < count)
    {
        const Ref<Object> slot = Instantiate(_reward, _reward->Parent());
        slot->Name = fmt::to_string(_rewards.size());
        Rectangle& rectangle = Rectangle::GetOrAdd(*slot);
        rectangle.SetPosition(rectangle.Position() + glm::vec2(RewardWidth * float(_rewards.size()), 0));
        _rewards.push_back(slot->Get<ListViewDailyEventRewardItemComponent>());
    }
}

// Fits the content to the number of rewards. Scrolls just so far that the reward number `lastVisible` can be seen, or
// not at all if the player may not join the event.
void ListViewDailyEventItemComponent::ScrollRewards(size_t rewardCount, size_t lastVisible)
{
    const float viewWidth = ListViewRewards->GetRectangle().Size().x;
    const float contentWidth = std::max(viewWidth, RewardWidth * float(rewardCount) + FinalRewardGap);
    Rectangle& content = *ListViewRewards->Content();
    content.SetSize({contentWidth, content.Size().y});
    const float visibleEnd = RewardWidth * float(lastVisible) + FinalRewardGap;
    const float offset = _event->MeetsConditions ? std::max(visibleEnd - viewWidth, 0.0f) : 0;
    content.SetPosition({content.Pivot().x * contentWidth - offset, content.Position().y});
}

void ListViewDailyEventItemComponent::ShowJoinButton()
{
    const bool hasJoined = _event->HasAccess.value_or(false);
    ButtonJoined->SetActive(hasJoined && _event->MeetsConditions);
    ButtonPurchase->Host()->SetActive(!hasJoined && _event->MeetsConditions);
    ButtonPurchase->Interactable = !_event->IsBuying;
    SetClickActions(*ButtonPurchase, *this, {[this] { OnClickPurchase(); }});
    const auto& product = _event->RequiredProduct;
    const std::string price = product ? ToMoneyStr(product->Price) : "N/A";
    const std::string currency = product ? CurrencyName(product->ProductType, "") : "N/A";
    _textPurchase->SetText(TR::LocalizeInterface("DAILY_REWARD_BUTTON_PURCHASE_ACCESS", price, currency));
    GoCondition->SetActive(false);
    // Lists what the player lacks.
    if (!_event->MeetsConditions) Setup(_event->RequiredConditions.value_or(std::vector<API::ConditionDisplayDto>()));
}

void ListViewDailyEventItemComponent::Setup(const std::vector<API::ConditionDisplayDto>& conditions) const
{
    std::string lines;
    for (const API::ConditionDisplayDto& condition : conditions)
    {
        if (condition.IsMet) continue;
        if (!lines.empty()) lines += "\n";
        lines += ConditionName(condition.ConditionType) + ": " + RequirementText(condition);
    }
    GoCondition->SetActive(!conditions.empty());
    TextCondition->SetText(lines);
}

void ListViewDailyEventItemComponent::OnClickPurchase() const
{
    const auto& product = _event->RequiredProduct;
    if (!product) return;
    const std::string price = TR::LocalizeInterface("DAILY_REWARD_PURCHASE_MESSAGE", ToMoneyStr(product->Price),
                                                    CurrencyName(product->ProductType, product->ProductType));
    PopupEvents::Instance().OnShowDialog(
        _event->DisplayName + "\n\n" + price,
        [card = Ref(*this), event = _event] {
            if (card) card->PurchaseEvent(event);
        },
        [] {});
}

// Disables the button until the answer. The answer is stored in the event, because this card may show another one by
// then.
void ListViewDailyEventItemComponent::PurchaseEvent(const Event& event) const
{
    if (std::exchange(event->IsBuying, true)) return;
    event->Changed();
    const auto purchase = std::make_shared<API::DailyEventPurchaseService>(event->Id);
    purchase->Finished.Add(*this, [this, event](const auto& sender) {
        event->IsBuying = false;
        if (sender.isAllOK())
        {
            event->HasAccess = true;
            LoadRewards(event);
        }
        event->Changed();
    });
    purchase->Run();
}

// Reloads the rewards after joining, because days marked before may have opened some.
void ListViewDailyEventItemComponent::LoadRewards(const Event& event) const
{
    const auto request = std::make_shared<API::DailyEventDetailService>(event->Id);
    request->Finished.Add(*this, [event](const auto& sender) {
        if (!sender.isAllOK() || sender.Response.Rewards.empty()) return;
        event->Rewards = sender.Response.Rewards;
        event->Changed();
    });
    request->Run();
}
}
