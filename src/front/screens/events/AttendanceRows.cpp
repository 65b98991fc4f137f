#include "data/ItemData.h"
#include "locale/TR.h"
#include "model/ItemManager.h"
#include "model/events/RewardEvents.h"
#include "runtime/Clock.h"
#include "runtime/Numbers.h"
#include "screens/events/PopupAttendance.h"
#include "screens/items/ItemSlots.h"
#include "ui/Clicks.h"

namespace GameMain::PopupAttendance
{
// ---- the calendar

std::vector<Ref<AttendanceDate>> Attendance::GetDays() const
{
    std::vector<Ref<AttendanceDate>> days;
    for (const Ref<CalendarCell>& cell : Cells())
        days.push_back(cell->Host()->Get<AttendanceDate>());
    return days;
}

void AttendanceDayOfWeek::Redraw()
{
    Host()->FindInChildren<Label>(true)->SetText(TR::LocalizeInterface(fmt::format("DAY_{}", Weekday)));
}

void AttendanceDate::Redraw()
{
    if (!Owner()) return;
    const auto day = int32_t(unsigned(Day().day()));
    const bool isSelected = Day() == Owner()->SelectedDate(); // false for today's cell on the page of another month
    const bool isToday =
        isSelected && IsActiveMonth && Day() == Date(std::chrono::floor<std::chrono::days>(Clock::UtcNow()));
    const bool isInPeriod = IsActiveMonth && day >= StartDay && day <= EndDay; // both days are -1 in another month
    if (isToday)
        _panel->Style = "day.today";
    else if (!isInPeriod)
        _panel->Style = "day.closed";
    else if (IsMarked)
        _panel->Style = "day.marked";
    else
        _panel->Style = Owner()->IsWeekend(Day()) ? "day.weekend" : "day";
    _day->SetText(std::to_string(day));

    const bool isStart = isInPeriod && day == StartDay;
    const bool isEnd = isInPeriod && !isStart && day == EndDay;
    _note->Host()->SetActive(!isToday && (isStart || isEnd));
    _note->SetText(TR::LocalizeGame(isStart ? "ATTENDANCE_START" : "ATTENDANCE_END"));
    const bool isLeft = isStart || IsMarked; // the seal of a marked day is at the right
    _note->SetTextPosition(isLeft ? TextPosition::Left : TextPosition::Right);
    _goTick->SetActive(IsMarked);
}

// ---- a reward

void ListViewAttendanceRewardItemComponent::SetData(const ListViewAttendanceRewardItem& item)
{
    const API::MonthlyRewardDayDto& reward = *item.Reward;
    _goLock->SetActive(item.IsLocked);
    _goClaim->SetActive(reward.IsClaimed); // the mark of a claimed reward
    _buttonClaim->Host()->SetActive(!reward.IsClaimed && !item.IsLocked);
    _buttonClaim->Interactable = !reward.IsClaimed;
    SetClickActions(*_buttonClaim, *this, {[item] { item.Claim(item); }});
    Text->SetText(std::to_string(reward.Day));
    for (size_t i = 0; i < _slots.size(); ++i)
    {
        const Ref<UISlot>& slot = _slots[i];
        slot->Host()->SetActive(i < reward.Rewards.size());
        if (i >= reward.Rewards.size()) continue;
        const API::RewardDisplayDto& prize = reward.Rewards[i];
        slot->SetAnimation(true);
        slot->SetItem(prize.ItemId, ShownCount(prize.Quantity), /*hasAttribute=*/false);
        slot->SetTouchHandlerEnabled(true);
        const GameItemData itemData{
            .Vnum = uint32_t(prize.ItemId), .Count = Saturate<uint8_t>(prize.Quantity), .Attr = {}};
        slot->SetTouchHandlerClickEvent(*this, [itemData] { RewardEvents::Instance().ShowItemView(itemData); });
    }
}

void ListViewAttendanceRewardSelectionItemComponent::SetData(const RewardChoice& choice)
{
    const GameItemData& item = choice->ItemData();
    const MetaData::ItemData* kind = ItemManager::Get(item.Vnum);
    if (!kind) return;
    TextName->SetText(TR::LocalizeItem(kind->GetLocaleName(), false));
    TextDescription->SetText(TR::LocalizeItem(kind->GetLocaleDesc(), false));
    Icon->SetAnimation(true);
    Icon->SetItem(int32_t(item.Vnum), item.Count, /*hasAttribute=*/false);
}
}
