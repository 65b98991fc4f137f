#pragma once
#include "core/Items.h"
#include "core/UpdateManager.h"
#include "ui/Button.h"
#include "ui/Calendar.h"
#include "ui/Label.h"
#include "ui/ListView.h"
#include "ui/Panel.h"
#include "ui/slots/UISlot.h"
#include "webapi/Attendance.h"

namespace GameMain::PopupAttendance
{
// A day of the calendar: marked or not, inside or outside the period in which days can be marked.
class AttendanceDate final : public CalendarCell
{
public:
    bool IsMarked = false;
    bool IsActiveMonth = false;         // the event runs in the shown month
    int32_t StartDay = -1, EndDay = -1; // of the period; -1 = the day is in another month

    void Redraw() override;
    void Widgets(auto&& bind)
    {
        bind("Ground", _panel);
        bind("Ground/Day", _day);
        bind("Ground/Tick", _goTick);
        bind("Ground/Sub", _note);
    }

private:
    Ref<Panel> _panel;
    Ref<Label> _day, _note;
    Ref<Object> _goTick;
};

class AttendanceDayOfWeek final : public CalendarHeaderCell
{
public:
    void Redraw() override;
};

class Attendance final : public Calendar
{
public:
    std::vector<Ref<AttendanceDate>> GetDays() const;
};

// The rewards for a number of marked days.
struct ListViewAttendanceRewardItem
{
    uint32_t Month = 0, Year = 0;
    std::shared_ptr<API::MonthlyRewardDayDto> Reward;
    bool IsLocked = false;                                          // too few days are marked
    std::function<void(const ListViewAttendanceRewardItem&)> Claim; // called by the row's button
};

class ListViewAttendanceRewardItemComponent final : public ListRow<ListViewAttendanceRewardItem>
{
public:
    void SetData(const ListViewAttendanceRewardItem& item) override;
    void Widgets(auto&& bind)
    {
        bind("Days/Text", Text);
        bind("Lock", _goLock);
        bind("Claimed", _goClaim);
        bind("ButtonClaim", _buttonClaim);
        static constexpr const char* slots[] = {"Slots/0", "Slots/1", "Slots/2", "Slots/3", "Slots/4", "Slots/5"};
        for (size_t i = 0; i < _slots.size(); ++i)
            bind(slots[i], _slots[i]);
    }

private:
    Ref<Label> Text;
    Ref<Object> _goLock, _goClaim;
    Ref<Button> _buttonClaim;
    std::array<Ref<UISlot>, 6> _slots;
};

class ListViewAttendanceReward final : public ListView<ListViewAttendanceRewardItem>
{
};

// An item of a reward from which the player may choose one.
struct ListViewAttendanceRewardSelectionItem final : ObservableItem
{
    Observed<GameItemData> ItemData{*this, "ItemData"};
};
using RewardChoice = std::shared_ptr<ListViewAttendanceRewardSelectionItem>;

class ListViewAttendanceRewardSelectionItemComponent final : public ListRow<RewardChoice>
{
public:
    void SetData(const RewardChoice& choice) override;
    void Widgets(auto&& bind)
    {
        bind("Icon", Icon);
        bind("Name", TextName);
        bind("Description", TextDescription);
    }

private:
    Ref<UISlot> Icon;
    Ref<Label> TextName, TextDescription;
};

class ListViewAttendanceRewardSelection final : public ListView<RewardChoice>
{
};

// The attendance calendar: the player marks the present day and gets rewards for the number of marked days. All dates
// are UTC.
class PopupAttendance final : public UpdateableBehaviour
{
public:
    static constexpr auto Template = "UserInterface/GUI/Events/PopupAttendance";

    void Initialize() override;
    void OnEnabled() override { InitializeUI(); }
    void OnUpdate(float time) override;
    void Widgets(auto&& bind)
    {
        bind("Window/Close", _buttonClose);
        bind("Window/Calendar/Days", _attendance);
        bind("Window/Calendar/ButtonPrev", _buttonPrev);
        bind("Window/Calendar/ButtonNext", _buttonNext);
        bind("Window/Calendar/Month", _textCurrentMonth);
        bind("Window/Calendar/ButtonMark", _buttonMark);
        bind("Window/Calendar/ButtonMark/Text", _textMark);
        bind("Window/Calendar", _goAttendance);
        bind("Window/Rewards", _goReward);
        bind("Window/Rewards/List", _listViewAttendanceReward);
        bind("Window/Tabs/Calendar", _buttonTabAttendance);
        bind("Window/Tabs/Rewards", _buttonTabReward);
        bind("Window/Loading", _panelLoading);
        bind("Selection", _selection);
        bind("Selection/Window/Close", _buttonCloseSelection);
        bind("Selection/Window/List", _selectionList);
    }

private:
    void InitializeUI();
    void ShowTab(bool isReward) const; // false = the calendar
    void SetToday(Date today);
    void ChangeMonth(int offset); // in months
    void LoadMonth();             // requests the month of _currentDate
    void OnAttendanceMonthlyServiceFinished(const API::GetMonthlyDailyRewardsResponse& month);
    void ShowDays(const API::GetMonthlyDailyRewardsResponse& month) const;
    void UpdateMarkButton(const API::GetMonthlyDailyRewardsResponse& month);
    void SetRewards(const API::GetMonthlyDailyRewardsResponse& month);
    void OnClickMark();
    void Claim(const ListViewAttendanceRewardItem& item);
    void Select(const API::MonthlyRewardDayDto& reward) const; // opens the list of items to choose from

    Date _currentDate{}; // the calendar shows its month
    Date _today{};       // as of the last update
    bool _isTodayMarked = false;
    int _latestRequest = 0; // its number; answers to older requests are ignored
    Ref<Attendance> _attendance;
    Ref<Button> _buttonClose, _buttonPrev, _buttonNext, _buttonMark, _buttonTabAttendance, _buttonTabReward,
        _buttonCloseSelection;
    Ref<Label> _textCurrentMonth, _textMark;
    Ref<Object> _goAttendance, _goReward, _panelLoading, _selection;
    Ref<ListViewAttendanceReward> _listViewAttendanceReward;
    Ref<ListViewAttendanceRewardSelection> _selectionList;
};
}
