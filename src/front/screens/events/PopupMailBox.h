#pragma once
#include "net/packets/GCCommunity.h"
#include "ui/Button.h"
#include "ui/Label.h"
#include "ui/ListView.h"
#include "ui/popup/PopupSub.h"
#include "ui/slots/UISlot.h"

namespace GameMain
{
struct ListViewMailBoxItemDescription
{
    std::string Title;
    bool IsRead = false, IsTaken = false;
    std::vector<MailReward> Rewards;
    uint32_t SentTime = 0, ExpiryTime = 0; // Unix seconds
    uint32_t MailId = 0;
    std::function<void(uint32_t)> OnClick;
};

class ListViewMailBoxItemComponent final : public ListRow<ListViewMailBoxItemDescription>
{
public:
    void SetData(const ListViewMailBoxItemDescription& item) override;
    void Widgets(auto&& bind)
    {
        bind("Unread", _unread);
        bind("Read", _read);
        bind("Title", TextTitle);
        bind("Expiry", TextExpiryTime);
        bind("ButtonRead", ButtonRead);
        static constexpr const char* rewards[] = {"Rewards/0", "Rewards/1", "Rewards/2", "Rewards/3", "Rewards/4"};
        for (size_t i = 0; i < _rewards.size(); ++i) bind(rewards[i], _rewards[i]);
    }

private:
    Ref<Object> _unread, _read;
    Ref<Label> TextTitle, TextExpiryTime;
    Ref<Button> ButtonRead;
    std::array<Ref<UISlot>, 5> _rewards;
};
class ListViewMailBox final : public ListView<ListViewMailBoxItemDescription>
{
};

// Mails of the game server. Reading one takes what it brings.
class PopupMailBox final : public PopupSub
{
public:
    static constexpr auto Template = "UserInterface/GUI/PopupMailBox/PopupMailBox";

    void Created() override;
    void Widgets(auto&& bind)
    {
        bind("List", _list);
        bind("Count", _textCount);
        bind("Empty", _goEmpty);
        bind("Loading", _goLoading);
    }

private:
    void BuildList();
    void Read(uint32_t mailId);
    std::string TextOf(const std::string& key) const;

    std::optional<std::map<std::string, std::string>> _locales;
    Ref<ListViewMailBox> _list;
    ListViewMailBox::Source _mails = std::make_shared<ObservableList<ListViewMailBoxItemDescription>>();
    Ref<Label> _textCount;
    Ref<Object> _goEmpty, _goLoading;
};
}
