#include "screens/events/PopupNotification.h"
#include "core/TextureManager.h"
#include "locale/TR.h"
#include "ui/Clicks.h"

namespace GameMain
{
void NotificationRow::SetData(const Notification& item)
{
    const char* picture = item.Type == EnumNotificationType::Shop         ? "ui/Main/btn_menu_shop.png"
                          : item.Type == EnumNotificationType::Mall       ? "ui/Main/btn_menu_itemmall.png"
                          : item.Type == EnumNotificationType::Attendance ? "ui/Main/ico_calendar.png"
                                                                          : "ui/Main/icon_notification.png";
    _icon->SetPicture(TextureManager::Instance().GetOrCreateSprite(picture));
    _text->SetText(item.Message);
    const auto age = std::chrono::floor<std::chrono::seconds>(std::max(Clock::UtcNow() - item.Time, Tick()));
    _age->SetText(TimeHelper::SecondToDHM(int32_t(age.count())));
}

void PopupNotification::Created()
{
    SetClickActions(*_buttonClose, *this, {[this] { Host()->SetActive(false); }});
    _list->SetDataSource(_rows);
}

void PopupNotification::Activated()
{
    NotificationManager& manager = NotificationManager::Instance();
    manager.ReadNotifications();
    std::vector<Notification> rows(manager.Notifications.begin(), manager.Notifications.end());
    std::ranges::stable_sort(rows, std::greater(), &Notification::Time);
    _empty->SetActive(rows.empty());
    _rows->Assign(std::move(rows));
}
}
