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

    void AddNotification(EnumNotificationType type, const std::string& message, bool notify); // notify = also show a short text at once
    void ClearNotifications();
    void ReadNotifications() { _isRead = true; }
    bool IsRead() const { return _isRead; }

private:
    bool _isRead = true;
};
}
