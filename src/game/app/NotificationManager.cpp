#include "app/NotificationManager.h"
#include "ui/GameEventUIToUI.h"

namespace GameMain
{
void NotificationManager::AddNotification(EnumNotificationType type, const std::string& message, bool notify)
{
    if (notify) GameEventUIToUI::Instance().OnNotify(message);
    _isRead = false;
    Notifications.Add({type, message, Clock::LocalNow()});
}

void NotificationManager::ClearNotifications()
{
    _isRead = true;
    Notifications.Clear();
}
}
