#include "screens/events/PopupNotification.h"
#include "core/TextureManager.h"
#include "locale/TR.h"
#include "ui/Clicks.h"

namespace GameMain
{
namespace
{
const char* IconOf(EnumNotificationType type)
{
    switch (type)
    {
    case EnumNotificationType::Shop: return "ui/Main/btn_menu_shop.png";
    case EnumNotificationType::Mall: return "ui/Main/btn_menu_itemmall.png";
    case EnumNotificationType::Attendance: return "ui/Main/ico_calendar.png";
    default: return "ui/Main/icon_notification.png";
    }
}
}

void NotificationRow::SetData(const Notification& item)
{
    _icon->SetPicture(TextureManager::Instance().GetOrCreateSprite(IconOf(item.Type)));
    _text->SetText(item.Message);
    const auto age = std::chrono::floor<std::chrono::seconds>(Clock::UtcNow() - item.Time);
    _age->SetText(TimeHelper::SecondToDHM(std::max(int32_t(age.count()), 0))); // the clock may have been set back
}

void PopupNotification::Created()
{
    SetClickActions(*_buttonClose, *this, {[this] { Host()->SetActive(false); }});
    _list->SetDataSource(_rows);
}

void PopupNotification::Activated()
{
    NotificationManager& manager = NotificationManager::Instance();
    manager.ReadNotifications(); // marks them as read
    std::vector<Notification> rows(manager.Notifications.begin(), manager.Notifications.end());
    std::ranges::stable_sort(rows, std::greater(), &Notification::Time);
    _empty->SetActive(rows.empty());
    _rows->Assign(std::move(rows));
}
}
