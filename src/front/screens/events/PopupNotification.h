#pragma once
#include "app/NotificationManager.h"
#include "ui/Button.h"
#include "ui/Image.h"
#include "ui/Label.h"
#include "ui/ListView.h"

namespace GameMain
{
class NotificationRow final : public ListRow<Notification>
{
public:
    void SetData(const Notification& item) override;
    void Widgets(auto&& bind)
    {
        bind("Ground/Icon", _icon);
        bind("Text", _text);
        bind("Age", _age);
    }

private:
    Ref<Image> _icon;
    Ref<Label> _text, _age;
};
class NotificationList final : public ListView<Notification>
{
};

// The notifications, newest first. Opening the list marks them as read.
class PopupNotification final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Events/PopupNotification";

    void Created() override;
    void Activated() override;
    void Widgets(auto&& bind)
    {
        bind("Window/Close", _buttonClose);
        bind("Window/List", _list);
        bind("Window/Empty", _empty);
    }

private:
    Ref<Button> _buttonClose;
    Ref<NotificationList> _list;
    Ref<Object> _empty;
    NotificationList::Source _rows = std::make_shared<ObservableList<Notification>>();
};
}
