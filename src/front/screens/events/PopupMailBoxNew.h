#pragma once
#include "screens/crafts/PopupRewardView.h"
#include "screens/events/PictureCache.h"
#include "ui/Toggle.h"
#include "ui/popup/PopupSub.h"
#include "webapi/MailBox.h"
#include <set>

namespace GameMain
{
GameItemData ToItem(const API::MailboxItemDto& item); // the count is at most 255, as everywhere in the game

struct ListViewMailBoxNewItemDescription
{
    std::shared_ptr<API::MailboxMessageDto> MessageData; // shared by all lists that show it
};

class ListViewMailBoxNewItemComponent final : public ListRow<ListViewMailBoxNewItemDescription>
{
public:
    void SetData(const ListViewMailBoxNewItemDescription& item) override;
    void Activated() override { ShowPicture(); }
    void MovedToCache() override { Stop(_downloadCoroutine); }
    void Widgets(auto&& bind)
    {
        bind("Slot", ItemSlot);
        bind("Title", TextTitle);
        bind("Expire", TextExpire);
        bind("Claimed", GoClaim);
        bind("Unclaimed", GoUnclaim);
    }

private:
    void ShowPicture();
    static inline const auto SpriteCache = std::make_shared<PictureCache>();
    Ref<UISlot> ItemSlot;
    Ref<Label> TextTitle, TextExpire;
    // GoClaim marks a message whose reward was claimed, GoUnclaim a new one or one with a reward to claim.
    Ref<Object> GoClaim, GoUnclaim;
    std::shared_ptr<API::MailboxMessageDto> _message;
    RoutineHandle _downloadCoroutine;
};
class ListViewMailBoxNew final : public ListView<ListViewMailBoxNewItemDescription>
{
};

// Messages of the web services in three categories, with their attachments.
class PopupMailBoxNew final : public PopupSub
{
public:
    static constexpr auto Template = "UserInterface/GUI/PopupMailBox/PopupMailBoxNew";

    void Created() override;
    void Widgets(auto&& bind)
    {
        static constexpr const char* tabs[] = {"Tabs/Account", "Tabs/Server", "Tabs/General"};
        for (size_t i = 0; i < _tabs.size(); ++i)
            bind(tabs[i], _tabs[i]);
        bind("List", _listView);
        bind("Detail", GoMailDetail);
        bind("Empty", GoMailEmpty);
        bind("Detail/Title", _textTitle);
        bind("Detail/Date", _textDate);
        bind("Detail/Content/Text", _textContent);
        bind("Detail/Reward", _goRewardArea);
        bind("Detail/Reward/Tiles", _tileViewReward);
        bind("Detail/Reward/ButtonClaim", _buttonClaim);
    }

private:
    using Message = std::shared_ptr<API::MailboxMessageDto>;
    void Refresh();
    void UpdateTabNotices() const;       // marks the tabs with new messages or rewards
    void Select(const Message& message); // shows its details, and marks it as read
    void Read(const Message& message);   // marks it as read, also on the server
    void UpdateClaimButton(const Message& message) const;
    void Claim(const Message& message);
    Message Selected() const; // or null

    std::vector<Message> _data;       // all messages
    bool _isFetched = false;          // false: not loaded yet, so there may be messages
    std::set<int32_t> _pendingClaims; // IDs of messages whose claim isn't answered yet
    std::array<Ref<Toggle>, 3> _tabs; // by category
    Ref<ListViewMailBoxNew> _listView;
    // The messages of the selected tab.
    ListViewMailBoxNew::Source _rows = std::make_shared<ObservableList<ListViewMailBoxNewItemDescription>>();
    Ref<Object> GoMailDetail, GoMailEmpty, _goRewardArea;
    Ref<Label> _textTitle, _textDate, _textContent;
    Ref<TileViewReward> _tileViewReward;
    Ref<Button> _buttonClaim;
};
}
