#pragma once
#include "core/Singleton.h"
#include "runtime/Clock.h"
#include "ui/ObservableList.h"

namespace GameMain
{
ENUMERATION(EnumNotificationType, int32_t, Main, Shop, Mall, Attendance)

struct Notification
{
    EnumNotificationType Type = EnumNotificationType::Main;
    std::string Message;
    UtcTime Time{};
};

// Collects messages for the window of notifications.
class NotificationManager : public Singleton<NotificationManager>
{
public:
    ObservableList<Notification> Notifications;

    // With `notify`, a short text also appears at once.
    void AddNotification(EnumNotificationType type, const std::string& message, bool notify);
    void ClearNotifications();
    void ReadNotifications() { _isRead = true; } // marks them as seen
    bool IsRead() const { return _isRead; }

private:
    bool _isRead = true;
};
}
