#include "locale/TR.h"
#include "model/ItemManager.h"
#include "model/events/PopupEvents.h"
#include "model/events/RewardEvents.h"
#include "screens/events/PopupDailyEvent.h"
#include "screens/events/PopupMailBoxNew.h"
#include "screens/items/ItemSlots.h"
#include "text/Encoding.h"
#include "text/Format.h"

namespace GameMain::UI::PopupDailyEvent
{
namespace
{
// In UTC despite its type, like the times of the events.
LocalTime NowUtc() { return LocalTime(Clock::UtcNow().time_since_epoch()); }

std::vector<GameItemData> ItemsOf(const std::vector<API::RewardItemDisplayDto>& dtos)
{
    std::vector<GameItemData> items;
    for (const API::RewardItemDisplayDto& item : dtos)
        items.push_back(ToItem(item));
    return items;
}

// Rewards without a name of their own are called after their only item.
std::string TitleOf(const API::EventRewardDto& reward)
{
    if (!Trim(reward.DisplayName).empty() || reward.Items.size() != 1) return reward.DisplayName;
    const MetaData::ItemData* kind = ItemManager::Get(uint32_t(reward.Items[0].ItemId));
    return kind ? TR::LocalizeItem(kind->GetLocaleName(), false) : reward.DisplayName;
}
}

void ListViewDailyEventRewardItemComponent::SetData(const Event& event, size_t reward)
{
    _event = event;
    _reward = reward;
    const API::EventRewardDto& data = Reward();
    SlotReward->SetAnimation(true);
    if (data.DisplayItemId)
        SlotReward->SetItem(*data.DisplayItemId, /*itemCount=*/0, /*hasAttribute=*/false);
    else if (data.Items.empty())
        SlotReward->Clear();
    else
        SlotReward->SetItem(data.Items[0].ItemId, ShownCount(data.Items[0].ItemCount), /*hasAttribute=*/false);
    SlotReward->DeactivateEffect();
    TextDay->SetText(TR::LocalizeInterface("DAILY_REWARD_DAY", data.DayThreshold));
    SlotReward->SetTouchHandlerEnabled(true);
    SlotReward->SetTouchHandlerClickEvent(*this, [this] { OnViewReward(); }); // until it can be claimed
    SlotReward->SetTouchHandlerHoldEvent(*this, [this] { OnViewReward(); });
    ShowState();
}

void ListViewDailyEventRewardItemComponent::MarkClaimable(bool canClick)
{
    SlotReward->ActivateEffect();
    if (canClick) SlotReward->SetTouchHandlerClickEvent(*this, [this] { OnClaimReward(); });
}

// Applies the event's rule first, then the state that the server reports for this reward. Either can make it claimable,
// as the server checks each claim. With a claim period, nothing shows while too few days are marked, even if
// the server reports the reward as available. A reward that only the rule makes claimable still shows the waiting text,
// because the server doesn't report it as available yet.
void ListViewDailyEventRewardItemComponent::ShowState()
{
    const API::EventRewardDto& data = Reward();
    const std::string& rule = _event->RewardClaimType;
    const LocalTime nowUtc = NowUtc();
    for (const Ref<Object>& part : {ImageClaimed, ImageClaim, ImageWait, TextWait->Host(), _claimedOverlay})
        part->SetActive(false);
    if (!data.IsClaimed && rule != "immediate")
    {
        const bool hasPeriod = rule == "oneventend" || rule == "scheduled";
        if (hasPeriod && _event->MarkedDays < data.DayThreshold) return; // not enough days are marked
        const bool isEarly =
            rule == "scheduled" && _event->RewardClaimStartDate && nowUtc < *_event->RewardClaimStartDate;
        if (isEarly)
            MarkClaimable(/*canClick=*/false); // already earned, so it glows
        else if (IsClaimPeriod(nowUtc))
            MarkClaimable(/*canClick=*/true);
    }
    ImageClaimed->SetActive(data.IsClaimed);
    _claimedOverlay->SetActive(data.IsClaimed);
    if (data.IsClaimed) return;
    ImageClaim->SetActive(data.IsAvailable);
    if (data.IsAvailable) return MarkClaimable(/*canClick=*/true);
    if (rule == "immediate") return;
    ImageWait->SetActive(true);
    TextWait->Host()->SetActive(true);
    TextWait->SetText(WaitText(nowUtc));
}

bool ListViewDailyEventRewardItemComponent::IsClaimPeriod(LocalTime nowUtc) const
{
    const bool isLate = _event->RewardClaimDeadline && nowUtc > *_event->RewardClaimDeadline;
    if (_event->RewardClaimType == "oneventend") return nowUtc >= _event->EndDate && !isLate;
    return _event->RewardClaimType == "scheduled" && !isLate;
}

std::string ListViewDailyEventRewardItemComponent::WaitText(LocalTime nowUtc) const
{
    const auto textOf = [](LocalTime utc) {
        return Format("{0:dd/MM/yyyy HH:mm}", Clock::ToLocal(UtcTime(utc.time_since_epoch())));
    };
    const std::optional<LocalTime>& start = _event->RewardClaimStartDate;
    const std::optional<LocalTime>& deadline = _event->RewardClaimDeadline;
    if (start && nowUtc < *start) return TR::LocalizeInterface("DAILY_REWARD_AVAILABLE_FROM", textOf(*start));
    if (deadline && nowUtc > *deadline) return TR::LocalizeInterface("DAILY_REWARD_CLAIM_EXPIRED", textOf(*deadline));
    return TR::LocalizeInterface("DAILY_REWARD_NOT_YET_AVAILABLE");
}

void ListViewDailyEventRewardItemComponent::OnViewReward() const
{
    const std::vector<GameItemData> items = ItemsOf(Reward().Items);
    if (items.size() == 1) RewardEvents::Instance().ShowItemView(items[0]);
    if (items.size() > 1)
        RewardEvents::Instance().ShowRewardView(TitleOf(Reward()), items, /*hasEffect=*/false,
                                                /*message=*/std::string());
}

// Claims the reward. The answer is stored in the event, because this row may show another reward by then.
void ListViewDailyEventRewardItemComponent::OnClaimReward()
{
    const int32_t id = Reward().Id;
    if (!_event->PendingClaims.insert(id).second) return;
    const auto claim = std::make_shared<API::DailyEventClaimService>(_event->Id, id);
    claim->Finished.Add(*this, [event = _event, id](const auto& sender) {
        event->PendingClaims.erase(id);
        if (!sender.isOK()) return; // no reply
        const bool isGiven = sender.isAllOK();
        if (!isGiven)
            PopupEvents::Instance().OnShowDialog(Trim(sender.Response.errorMessage.value_or("")), nullptr, nullptr);
        const bool isClaimed = isGiven || sender.Response.IsClaimedAlready;
        const auto reward = std::ranges::find(event->Rewards, id, &API::EventRewardDto::Id);
        if (!isClaimed || reward == event->Rewards.end()) return;
        reward->IsClaimed = true;
        event->Changed();
        if (isGiven)
            RewardEvents::Instance().ShowRewardView(TitleOf(*reward), ItemsOf(sender.Response.Items),
                                                    /*hasEffect=*/true,
                                                    TR::LocalizeInterface("DAILY_REWARD_CLAIM_SUCCESS_MESSAGE"));
    });
    claim->Run();
}
}
