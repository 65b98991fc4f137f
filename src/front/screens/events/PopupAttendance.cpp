#include "screens/events/PopupAttendance.h"
#include "app/NotificationManager.h"
#include "data/ItemData.h"
#include "locale/TR.h"
#include "model/ItemManager.h"
#include "model/events/PopupEvents.h"
#include "runtime/Clock.h"
#include "runtime/Numbers.h"
#include "ui/Clicks.h"
#include <bit>

namespace GameMain::PopupAttendance
{
namespace
{
std::chrono::sys_days TodayUtc() { return std::chrono::floor<std::chrono::days>(Clock::UtcNow()); }
std::chrono::year_month MonthOf(Date date) { return {date.year(), date.month()}; }

std::string TimeToMidnight()
{
    const std::chrono::sys_days midnight = TodayUtc() + std::chrono::days(1);
    const auto timeLeft = std::chrono::floor<std::chrono::seconds>(midnight - Clock::UtcNow());
    return TimeHelper::SecondToDHM(int32_t(timeLeft.count()));
}

void ShowFailure()
{
    PopupEvents::Instance().OnShowDialog(TR::LocalizeGame("ATTENDANCE_UNEXPECTED_ERROR"), nullptr, nullptr);
}
}

void PopupAttendance::Initialize()
{
    SetClickActions(*_buttonClose, *this, {[this] { Host()->SetActive(false); }});
    SetClickActions(*_buttonCloseSelection, *this, {[this] { _selection->SetActive(false); }});
    SetClickActions(*_buttonPrev, *this, {[this] { ChangeMonth(-1); }});
    SetClickActions(*_buttonNext, *this, {[this] { ChangeMonth(1); }});
    SetClickActions(*_buttonMark, *this, {[this] { OnClickMark(); }});
    SetClickActions(*_buttonTabAttendance, *this, {[this] { ShowTab(false); }});
    SetClickActions(*_buttonTabReward, *this, {[this] { ShowTab(true); }});
}

void PopupAttendance::InitializeUI()
{
    SetToday(Date(TodayUtc()));
    ChangeMonth(0); // nothing can be marked until the month has arrived
    ShowTab(false);
    _selection->SetActive(false);
}

void PopupAttendance::ShowTab(bool isReward) const
{
    _goReward->SetActive(isReward);
    _goAttendance->SetActive(!isReward);
    _buttonTabReward->Interactable = !isReward;
    _buttonTabAttendance->Interactable = isReward;
}

void PopupAttendance::SetToday(Date today)
{
    // A calendar at the current month follows into the next one. At first, both dates are unset.
    if (MonthOf(_currentDate) == MonthOf(_today)) _currentDate = today;
    _today = today;
}

void PopupAttendance::ChangeMonth(int offset)
{
    const std::chrono::year_month month = MonthOf(_currentDate) + std::chrono::months(offset);
    const Date lastDay = month / std::chrono::last;
    _currentDate = month / std::min(_currentDate.day(), lastDay.day()); // for months with fewer days
    _isTodayMarked = false;
    _textMark->SetText(TR::LocalizeGame("MARK_NOT_AVAILABLE"));
    _buttonMark->Interactable = false;
    LoadMonth();
}

void PopupAttendance::LoadMonth()
{
    _panelLoading->SetActive(true);
    // The player can go from the current month to the one before, and back.
    _buttonNext->Interactable = MonthOf(_currentDate) != MonthOf(_today);
    _buttonPrev->Interactable = MonthOf(_currentDate) >= MonthOf(_today);
    const auto request = std::make_shared<API::AttendanceMonthlyService>(unsigned(_currentDate.month()),
                                                                         uint32_t(int(_currentDate.year())));
    request->Finished.Add(*this, [this, number = ++_latestRequest](const auto& sender) {
        if (number != _latestRequest || !IsActive()) return; // outdated, or the window was closed
        _panelLoading->SetActive(false);
        if (sender.isAllOK()) return OnAttendanceMonthlyServiceFinished(sender.Response);
        ShowFailure();
        Host()->SetActive(false);
    });
    request->Run();
}

void PopupAttendance::OnAttendanceMonthlyServiceFinished(const API::GetMonthlyDailyRewardsResponse& month)
{
    _textCurrentMonth->SetText(TR::LocalizeInterface(fmt::format("MONTH_{}", unsigned(_currentDate.month()))) +
                               fmt::format(" {}", int(_currentDate.year())));
    ShowDays(month);
    UpdateMarkButton(month);
    SetRewards(month);
}

void PopupAttendance::ShowDays(const API::GetMonthlyDailyRewardsResponse& month) const
{
    const std::chrono::year_month shownMonth(std::chrono::year(month.Year), std::chrono::month(uint32_t(month.Month)));
    const bool isCurrentMonth = shownMonth == MonthOf(_today);
    const Date selectedDay = shownMonth / (isCurrentMonth ? _today.day() : _currentDate.day());
    _attendance->SetLimits(selectedDay, selectedDay); // the player can't select another day: today keeps its frame
    _attendance->SetDate(selectedDay);
    for (const Ref<AttendanceDate>& cell : _attendance->GetDays())
    {
        const bool isInMonth = MonthOf(cell->Day()) == shownMonth;
        cell->IsActiveMonth = month.IsActive;
        cell->IsMarked = isInMonth && month.IsDayMarked(int32_t(unsigned(cell->Day().day())));
        cell->StartDay = isInMonth ? month.StartDay : -1;
        cell->EndDay = isInMonth ? month.EndDay : -1;
        cell->Redraw();
    }
}

void PopupAttendance::UpdateMarkButton(const API::GetMonthlyDailyRewardsResponse& month)
{
    const auto day = int32_t(unsigned(_today.day()));
    const bool isCurrentMonth = int(_today.year()) == month.Year && unsigned(_today.month()) == unsigned(month.Month);
    _isTodayMarked = isCurrentMonth && month.IsDayMarked(day);
    const bool canMark = isCurrentMonth && !_isTodayMarked && day >= month.StartDay && day <= month.EndDay;
    _textMark->SetText(_isTodayMarked ? TimeToMidnight()
                                      : TR::LocalizeGame(canMark ? "MARK_TODAY" : "MARK_NOT_AVAILABLE"));
    _buttonMark->Interactable = canMark;
}

// Reloads the month on a new day, as yesterday's mark says nothing about today.
void PopupAttendance::OnUpdate(float)
{
    if (const Date today(TodayUtc()); today != _today)
    {
        SetToday(today);
        _isTodayMarked = false;
        LoadMonth();
    }
    else if (_isTodayMarked)
        _textMark->SetText(TimeToMidnight());
}

void PopupAttendance::OnClickMark()
{
    _panelLoading->SetActive(true);
    const auto mark = std::make_shared<API::AttendanceMark>();
    mark->Finished.Add(*this, [this](const auto&) { LoadMonth(); }); // after a failure, too
    mark->Run();
}

// ---- rewards

void PopupAttendance::SetRewards(const API::GetMonthlyDailyRewardsResponse& month)
{
    const int markedDays = std::popcount(uint32_t(month.MarkedDaysBitmap));
    std::vector<ListViewAttendanceRewardItem> rows;
    for (const API::MonthlyRewardDayDto& reward : month.MonthlyRewards)
        if (!reward.Rewards.empty())
            rows.push_back({.Month = uint32_t(month.Month),
                            .Year = uint32_t(month.Year),
                            .Reward = std::make_shared<API::MonthlyRewardDayDto>(reward),
                            .IsLocked = reward.Day > markedDays, // Day: the number of marked days that it takes
                            .Claim = [this](const ListViewAttendanceRewardItem& item) { Claim(item); }});
    const auto unlocked = int(std::ranges::count(rows, false, &ListViewAttendanceRewardItem::IsLocked));
    const bool isEmpty = rows.empty();
    _listViewAttendanceReward->SetDataSource(
        std::make_shared<ObservableList<ListViewAttendanceRewardItem>>(std::move(rows)));
    if (!isEmpty && _goReward->ActiveInTree()) _listViewAttendanceReward->ScrollTo(std::max(unlocked - 1, 0), true);
}

// The reply is matched by date and number of days, because the list may have been reloaded by then.
void PopupAttendance::Claim(const ListViewAttendanceRewardItem& item)
{
    if (item.Reward->IsSelectableReward) return Select(*item.Reward);
    _panelLoading->SetActive(true);
    const auto claim =
        std::make_shared<API::AttendanceClaimDailySingleService>(item.Month, item.Year, uint32_t(item.Reward->Day));
    claim->Finished.Add(*this, [this, item](const auto& sender) {
        _panelLoading->SetActive(false);
        if (!sender.isAllOK() && !sender.Response.IsClaimedAlready) return ShowFailure();
        for (const ListViewAttendanceRewardItem& row : _listViewAttendanceReward->DataSource()->Items())
            if (row.Month == item.Month && row.Year == item.Year && row.Reward->Day == item.Reward->Day)
                row.Reward->IsClaimed = true;
        _listViewAttendanceReward->RedrawRows();
        NotificationManager::Instance().AddNotification(EnumNotificationType::Attendance,
                                                        TR::LocalizeGame("ATTENDANCE_REWARD_CLAIMED_MESSAGE"),
                                                        /*notify=*/true);
    });
    claim->Run();
}

// Only shows the items to choose from: the services have no request that claims one of them.
void PopupAttendance::Select(const API::MonthlyRewardDayDto& reward) const
{
    const auto choices = std::make_shared<ObservableList<RewardChoice>>();
    for (const API::RewardDisplayDto& item : reward.Rewards)
    {
        if (!item.IsSelectable) continue;
        const auto choice = std::make_shared<ListViewAttendanceRewardSelectionItem>();
        choice->ItemData =
            GameItemData{.Vnum = uint32_t(item.ItemId), .Count = Saturate<uint8_t>(item.Quantity), .Attr = {}};
        choices->Add(choice);
    }
    _selectionList->SetDataSource(choices);
    if (choices->Count()) _selectionList->Select(0);
    _selection->SetActive(true);
}
}
