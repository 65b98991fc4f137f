#include "app/NotificationManager.h"
#include "model/events/ProgramEvents.h"

namespace GameMain
{
void NotificationManager::AddNotification(EnumNotificationType type, const std::string& message, bool notify)
{
    if (notify) ProgramEvents::Instance().OnNotify(message);
    _isRead = false;
    Notifications.Add({type, message, Clock::UtcNow()});
}

void NotificationManager::ClearNotifications()
{
    _isRead = true;
    Notifications.Clear();
}
}
