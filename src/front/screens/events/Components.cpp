#include "screens/Screens.h"
#include "screens/events/PanelEventOkey.h"
#include "screens/events/PopupAttendance.h"
#include "screens/events/PopupDailyEvent.h"
#include "screens/events/PopupMailBox.h"
#include "screens/events/PopupMailBoxNew.h"
#include "screens/events/PopupNotification.h"
#include "screens/events/WebWindows.h"

namespace GameMain
{
void RegisterEventScreens()
{
    RegisterComponent<UI::PanelEventOkey>("PanelEventOkey");
    RegisterComponent<PopupHelp>("PopupHelp");
    RegisterComponent<PopupItemMall>("PopupItemMall");
    RegisterComponent<NotificationList>("NotificationList");
    RegisterComponent<NotificationRow>("NotificationRow");
    RegisterComponent<PopupNotification>("PopupNotification");

    RegisterComponent<ListViewMailBox>("ListViewMailBox");
    RegisterComponent<ListViewMailBoxItemComponent>("ListViewMailBoxItemComponent");
    RegisterComponent<PopupMailBox>("PopupMailBox");
    RegisterComponent<ListViewMailBoxNew>("ListViewMailBoxNew");
    RegisterComponent<ListViewMailBoxNewItemComponent>("ListViewMailBoxNewItemComponent");
    RegisterComponent<PopupMailBoxNew>("PopupMailBoxNew");

    RegisterComponent<PopupAttendance::Attendance>("Attendance");
    RegisterComponent<PopupAttendance::AttendanceDate>("AttendanceDate");
    RegisterComponent<PopupAttendance::AttendanceDayOfWeek>("AttendanceDayOfWeek");
    RegisterComponent<PopupAttendance::ListViewAttendanceReward>("ListViewAttendanceReward");
    RegisterComponent<PopupAttendance::ListViewAttendanceRewardItemComponent>("ListViewAttendanceRewardItemComponent");
    RegisterComponent<PopupAttendance::ListViewAttendanceRewardSelection>("ListViewAttendanceRewardSelection");
    RegisterComponent<PopupAttendance::ListViewAttendanceRewardSelectionItemComponent>(
        "ListViewAttendanceRewardSelectionItemComponent");
    RegisterComponent<PopupAttendance::PopupAttendance>("PopupAttendance");

    RegisterComponent<UI::PopupDailyEvent::ListViewDailyEvent>("ListViewDailyEvent");
    RegisterComponent<UI::PopupDailyEvent::ListViewDailyEventItemComponent>("ListViewDailyEventItemComponent");
    RegisterComponent<UI::PopupDailyEvent::ListViewDailyEventRewardItemComponent>(
        "ListViewDailyEventRewardItemComponent");
    RegisterComponent<UI::PopupDailyEvent::PopupDailyEvent>("PopupDailyEvent");
}
}
