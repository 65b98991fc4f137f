#pragma once
#include "net/packets/GCCommunity.h"
#include "ui/Button.h"
#include "ui/Label.h"
#include "ui/ListView.h"
#include "ui/popup/PopupSub.h"
#include "ui/slots/UISlot.h"

namespace GameMain
{
struct ListViewMailBoxItemDescription final : ObservableItem
{
    Observed<Asset<Picture>> Icon{*this, "Icon"}; // not shown: rows draw an envelope
    Observed<std::string> Title{*this, "Title"}, Message{*this, "Message"};
    Observed<bool> IsRead{*this, "IsRead"}, IsTaken{*this, "IsTaken"};
    Observed<std::vector<GameItemData>> Rewards{*this, "Rewards"};
    Observed<uint32_t> SentTime{*this, "SentTime"}, ExpiryTime{*this, "ExpiryTime"}; // Unix seconds
    Observed<uint32_t> MailId{*this, "MailId"};
    std::function<void(const ListViewMailBoxItemDescription&)> OnClick;
    uint32_t Key() const { return MailId(); }
};
using MailBoxRow = std::shared_ptr<ListViewMailBoxItemDescription>;

class ListViewMailBoxItemComponent final : public ListRow<MailBoxRow>
{
public:
    void SetData(const MailBoxRow& item) override;
    void Widgets(auto&& bind)
    {
        bind("Unread", _unread);
        bind("Read", _read);
        bind("Title", TextTitle);
        bind("Expiry", TextExpiryTime);
        bind("ButtonRead", ButtonRead);
        static constexpr const char* rewards[] = {"Rewards/0", "Rewards/1", "Rewards/2", "Rewards/3", "Rewards/4"};
        for (size_t i = 0; i < _rewards.size(); ++i)
            bind(rewards[i], _rewards[i]);
    }

private:
    Ref<Object> _unread, _read;
    Ref<Label> TextTitle, TextExpiryTime;
    Ref<Button> ButtonRead;
    std::array<Ref<UISlot>, 5> _rewards;
};
class ListViewMailBox final : public ListView<MailBoxRow>
{
};

// Mails of the game server. Reading a mail takes its rewards.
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
    void Read(const ListViewMailBoxItemDescription& mail);
    std::string TextOf(const std::string& key) const; // the key itself if its text is unknown

    std::map<std::string, std::string> _locales; // texts by key
    Ref<ListViewMailBox> _list;
    ListViewMailBox::Source _mails = std::make_shared<ObservableList<MailBoxRow>>();
    Ref<Label> _textCount;
    Ref<Object> _goEmpty, _goLoading;
};
}
