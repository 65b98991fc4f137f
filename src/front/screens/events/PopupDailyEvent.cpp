#include "screens/events/PopupDailyEvent.h"
#include "core/GameTypes.h"
#include "locale/TR.h"
#include "model/events/PopupEvents.h"
#include "text/Format.h"
#include "ui/Clicks.h"
#include <numeric>

namespace GameMain::UI::PopupDailyEvent
{
namespace
{
// Converts a time of the services, which is UTC.
LocalTime ToLocal(LocalTime utc) { return Clock::ToLocal(UtcTime(utc.time_since_epoch())); }

std::string ProductName(const std::string& type, const std::string& other)
{
    if (type == "gold") return TR::LocalizeInterface("DAILY_REWARD_PRODUCT_TYPE_GOLD");
    if (type == "dragoncoin") return TR::LocalizeInterface("DAILY_REWARD_PRODUCT_TYPE_DRAGONCOIN_SHORT");
    if (type == "dragonmark") return TR::LocalizeInterface("DAILY_REWARD_PRODUCT_TYPE_DRAGONMARK_SHORT");
    return other;
}

std::string NameOfCondition(const std::string& type)
{
    constexpr std::pair<std::string_view, const char*> names[] = {
        {"Level", "CONDITION_PLAYER_LEVEL"},       {"TotalRecharge", "CONDITION_TOTAL_RECHARGE"},
        {"AccountAge", "CONDITION_ACCOUNT_AGE"},   {"Gender", "CONDITION_GENDER"},
        {"GuildId", "CONDITION_GUILD_MEMBERSHIP"}, {"Job", "CONDITION_JOB"}};
    const auto found =
        std::ranges::find(names, std::string_view(type), &std::pair<std::string_view, const char*>::first);
    return found == std::end(names) ? type : TR::LocalizeInterface(found->second);
}

std::string RequirementOf(const API::ConditionDisplayDto& condition)
{
    constexpr std::pair<std::string_view, const char*> signs[] = {
        {"GreaterThan", "> "}, {"GreaterThanOrEqual", "≥ "}, {"LessThan", "< "}, {"LessThanOrEqual", "≤ "}};
    if (condition.Operator == "Between") return condition.RequiredValue + " - " + condition.RequiredValueMax;
    const auto found = std::ranges::find(signs, std::string_view(condition.Operator),
                                         &std::pair<std::string_view, const char*>::first);
    return (found == std::end(signs) ? "" : found->second) + condition.RequiredValue;
}
}

// ---- the window

void PopupDailyEvent::InitializeUI()
{
    _tab->SetActive(false);
    const auto ask = std::make_shared<API::DailyEventCategoriesService>();
    ask->Finished.Add(*this, [this](const auto& sender) {
        if (sender.isAllOK())
            OnDailyEventCategoriesLoaded(sender.Response);
        else
            PopupEvents::Instance().OnShowDialog(TR::LocalizeGame("ATTENDANCE_UNEXPECTED_ERROR"), nullptr, nullptr);
    });
    ask->Run();
}

void PopupDailyEvent::OnDailyEventCategoriesLoaded(const API::GetCategoriesResponse& response)
{
    Ref<Toggle> first;
    for (const API::EventCategoryDto& category : response.Categories)
    {
        auto& events = _events[category.Id];
        events.clear();
        for (const API::EventSummaryDto& event : category.Events)
            events.push_back({std::make_shared<EventWithRequests>(
                event, false, std::set<int32_t>(), [list = _listViewDailyEvent] { list->RedrawRows(); })});
        const Ref<Object> tab = Instantiate(_tab, _trTabParent);
        tab->SetActive(true);
        tab->Find("Text")->Get<Label>()->SetText(category.DisplayName);
        const Ref<Toggle> toggle = tab->Get<Toggle>();
        toggle->Changed.Add(*this, [this, id = category.Id](bool isOn) {
            if (isOn) LoadCategoryEvents(id);
        });
        if (!first) first = toggle;
    }
    if (first) first->Set(true);
}

void PopupDailyEvent::LoadCategoryEvents(int32_t category) const
{
    const auto found = _events.find(category);
    _listViewDailyEvent->SetDataSource(std::make_shared<ObservableList<ListViewDailyEventItemDescription>>(
        found == _events.end() ? std::vector<ListViewDailyEventItemDescription>() : found->second));
}

// ---- an event's card

void ListViewDailyEventItemComponent::SetData(const ListViewDailyEventItemDescription& item)
{
    _event = item.event;
    Stop(_download);
    if (!_event) return;
    TextTitle->SetText(_event->DisplayName);
    ShowDates(*_event);
    ShowRewards();
    ShowPicture();
    ShowAccess();
}

void ListViewDailyEventItemComponent::ShowDates(const API::EventSummaryDto& event) const
{
    constexpr const char* Day = "{0:dd/MM/yyyy}";
    constexpr const char* Moment = "{0:dd/MM/yyyy HH:mm}";
    const LocalTime end = ToLocal(event.EndDate);
    TextEventDate->SetText(TR::LocalizeInterface("DAILY_REWARD_ACTIVE_CALENDAR", Format(Day, ToLocal(event.StartDate)),
                                                 Format(Day, end), Format("{0:HH:mm}", end)));
    const auto at = [](const std::optional<LocalTime>& time) { return time ? Format(Moment, ToLocal(*time)) : ""; };
    const std::string until = at(event.RewardClaimDeadline), from = at(event.RewardClaimStartDate);
    std::string text; // empty if a date is missing
    if (event.RewardClaimType == "immediate" && !until.empty())
        text = TR::LocalizeInterface("DAILY_REWARD_IMMEDIATE_CLAIM", until);
    if (event.RewardClaimType == "oneventend" && !until.empty())
        text = TR::LocalizeInterface("DAILY_REWARD_END_OF_EVENT_CLAIM", Format(Moment, end), until);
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

// Shows the reward with the most days separately, at the end of the row.
void ListViewDailyEventItemComponent::ShowRewards()
{
    std::vector<size_t> order(_event->Rewards.size());
    std::iota(order.begin(), order.end(), 0);
    const auto days = [this](size_t reward) { return _event->Rewards[reward].DayThreshold; };
    std::ranges::stable_sort(order, {}, days);
    ComponentFinalReward->Host()->SetActive(!order.empty());
    if (!order.empty())
    {
        const auto last = std::ranges::find(order, days(order.back()), days); // the first of those with the most days
        ComponentFinalReward->SetData(_event, *last);
        order.erase(last);
    }
    ShowOnTheWay(order);
}

// Shows the other rewards, which can be scrolled if there isn't room for all. Scrolls to the day that has been reached,
// or to the last one.
void ListViewDailyEventItemComponent::ShowOnTheWay(const std::vector<size_t>& rewards)
{
    constexpr float Step = 140, ToFinal = 50; // units, as in the layout
    const auto days = [this](size_t reward) { return _event->Rewards[reward].DayThreshold; };
    while (_rewards.size() < rewards.size())
    {
        const Ref<Object> made = Instantiate(_reward, _reward->Parent());
        made->Name = fmt::to_string(_rewards.size());
        Rectangle& place = Rectangle::GetOrAdd(*made);
        place.SetPosition(place.Position() + glm::vec2(Step * float(_rewards.size()), 0));
        _rewards.push_back(made->Get<ListViewDailyEventRewardItemComponent>());
    }
    size_t passed = 0, reached = rewards.size();
    for (size_t i = 0; i < _rewards.size(); ++i)
    {
        _rewards[i]->Host()->SetActive(i < rewards.size());
        if (i >= rewards.size()) continue;
        _rewards[i]->SetData(_event, rewards[i]);
        if (days(rewards[i]) <= _event->MarkedDays) passed = i + 1;
        if (days(rewards[i]) == _event->MarkedDays) reached = std::min(reached, i + 1);
    }
    const float room = ListViewRewards->GetRectangle().Size().x,
                width = std::max(room, Step * float(rewards.size()) + ToFinal);
    Rectangle& content = *ListViewRewards->Content();
    content.SetSize({width, content.Size().y});
    const float before = _event->MeetsConditions ? std::max(Step * float(reached) + ToFinal - room, 0.0f) : 0;
    content.SetPosition({content.Pivot().x * width - before, content.Position().y});

    const bool isAtEnd =
        !_event->Rewards.empty() &&
        _event->MarkedDays >= std::ranges::max(_event->Rewards, {}, &API::EventRewardDto::DayThreshold).DayThreshold;
    _way->Set(isAtEnd ? 1 : Step * (std::max(float(passed), 1.0f) - 1) / (width - Step / 2));
}

void ListViewDailyEventItemComponent::ShowAccess()
{
    const bool hasJoined = _event->HasAccess.value_or(false);
    ButtonJoined->SetActive(hasJoined && _event->MeetsConditions);
    ButtonPurchase->Host()->SetActive(!hasJoined && _event->MeetsConditions);
    ButtonPurchase->Interactable = !_event->IsBuying;
    SetClickActions(*ButtonPurchase, *this, {[this] { OnClickPurchase(); }});
    const auto& product = _event->RequiredProduct;
    _textPurchase->SetText(product ? TR::LocalizeInterface("DAILY_REWARD_BUTTON_PURCHASE_ACCESS",
                                                           ToMoneyStr(product->Price),
                                                           ProductName(product->ProductType, ""))
                                   : TR::LocalizeInterface("DAILY_REWARD_BUTTON_PURCHASE_ACCESS", "N/A", "N/A"));
    GoCondition->SetActive(false);
    if (!_event->MeetsConditions) Setup(_event->RequiredConditions.value_or(std::vector<API::ConditionDisplayDto>()));
}

void ListViewDailyEventItemComponent::Setup(const std::vector<API::ConditionDisplayDto>& conditions) const
{
    std::string lines;
    for (const API::ConditionDisplayDto& condition : conditions)
        if (!condition.IsMet)
            lines += (lines.empty() ? "" : "\n") + NameOfCondition(condition.ConditionType) + ": " +
                     RequirementOf(condition);
    GoCondition->SetActive(!conditions.empty());
    TextCondition->SetText(lines);
}

void ListViewDailyEventItemComponent::OnClickPurchase() const
{
    const auto& product = _event->RequiredProduct;
    if (!product) return;
    const std::string price = TR::LocalizeInterface("DAILY_REWARD_PURCHASE_MESSAGE", ToMoneyStr(product->Price),
                                                    ProductName(product->ProductType, product->ProductType));
    PopupEvents::Instance().OnShowDialog(
        _event->DisplayName + "\n\n" + price,
        [me = Ref(*this), event = _event] {
            if (me) me->PurchaseEvent(event);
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
    const auto ask = std::make_shared<API::DailyEventDetailService>(event->Id);
    ask->Finished.Add(*this, [event](const auto& sender) {
        if (!sender.isAllOK() || sender.Response.Rewards.empty()) return;
        event->Rewards = sender.Response.Rewards;
        event->Changed();
    });
    ask->Run();
}
}
