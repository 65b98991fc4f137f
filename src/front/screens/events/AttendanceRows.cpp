#include "data/ItemData.h"
#include "locale/TR.h"
#include "model/ItemManager.h"
#include "model/events/RewardEvents.h"
#include "runtime/Clock.h"
#include "runtime/Numbers.h"
#include "screens/events/PopupAttendance.h"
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
    const bool isToday = Day() == Owner()->SelectedDate() && IsActiveMonth &&
                         Day() == Date(std::chrono::floor<std::chrono::days>(Clock::UtcNow()));
    const bool isOpen = IsActiveMonth && day >= StartDay && day <= EndDay; // for other months both are -1
    _ground->Style = isToday                     ? "day.today"
                     : !isOpen                   ? "day.closed"
                     : IsMarked                  ? "day.marked"
                     : Owner()->IsWeekend(Day()) ? "day.weekend"
                                                 : "day";
    _number->SetText(std::to_string(day));
    const bool isStart = isOpen && day == StartDay, isEnd = isOpen && !isStart && day == EndDay;
    _textSub->Host()->SetActive(!isToday && (isStart || isEnd));
    _textSub->SetText(TR::LocalizeGame(isStart ? "ATTENDANCE_START" : "ATTENDANCE_END"));
    _textSub->SetTextPosition(isStart || IsMarked ? TextPosition::Left
                                                  : TextPosition::Right); // the seal is at the right
    _goTick->SetActive(IsMarked);
}

// ---- a reward

void ListViewAttendanceRewardItemComponent::SetData(const ListViewAttendanceRewardItem& item)
{
    const API::MonthlyRewardDayDto& reward = *item.Reward;
    _goLock->SetActive(item.IsLocked);
    _goClaim->SetActive(reward.IsClaimed);
    _buttonClaim->Host()->SetActive(!reward.IsClaimed && !item.IsLocked);
    _buttonClaim->Interactable = !reward.IsClaimed;
    SetClickActions(*_buttonClaim, *this, {[item] { item.Claim(item); }});
    Text->SetText(std::to_string(reward.Day));
    for (size_t i = 0; i < _slots.size(); ++i)
    {
        const Ref<UISlot>& slot = _slots[i];
        slot->Host()->SetActive(i < reward.Rewards.size());
        if (i >= reward.Rewards.size()) continue;
        slot->SetAnimation(true);
        slot->SetItem(reward.Rewards[i].ItemId, reward.Rewards[i].Quantity > 1 ? reward.Rewards[i].Quantity : 0, false);
        slot->SetTouchHandlerEnabled(true);
        slot->SetTouchHandlerClickEvent(*this, [one = reward.Rewards[i]] {
            RewardEvents::Instance().ShowItemView(
                GameItemData{.Vnum = uint32_t(one.ItemId), .Count = Saturate<uint8_t>(one.Quantity), .Attr = {}});
        });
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
    Icon->SetItem(int32_t(item.Vnum), item.Count, false);
}
}
