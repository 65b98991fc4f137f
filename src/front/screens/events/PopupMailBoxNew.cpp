#include "screens/events/PopupMailBoxNew.h"
#include "locale/TR.h"
#include "model/events/PopupEvents.h"
#include "model/events/RewardEvents.h"
#include "runtime/Clock.h"
#include "runtime/Numbers.h"
#include "text/Format.h"
#include "ui/Clicks.h"

namespace GameMain
{
namespace
{
constexpr int32_t PlainLetter = 50513; // icon of messages without a picture

bool IsOpen(const API::MailboxMessageDto& message)
{
    return !message.IsRead || (message.HasAttachment && !message.IsClaimed);
}

// Converts a time of the services, which is UTC.
UtcTime ToUtc(LocalTime told) { return UtcTime(told.time_since_epoch()); }
}

GameItemData ToItem(const API::MailboxItemDto& dto)
{
    GameItemData item{.Vnum = uint32_t(dto.ItemId), .Count = Saturate<uint8_t>(dto.ItemCount), .Attr = {}};
    for (size_t i = 0; i < dto.Sockets.size(); ++i)
        item.Sockets[i] = uint32_t(dto.Sockets[i]);
    for (size_t i = 0; i < dto.AttrTypes.size(); ++i)
        item.Attr[i] = {EnumApplyTypes(dto.AttrTypes[i]), Saturate<int16_t>(dto.AttrValues[i])};
    return item;
}

// ---- a row

void ListViewMailBoxNewItemComponent::SetData(const ListViewMailBoxNewItemDescription& item)
{
    Stop(_downloadCoroutine);
    _message = item.MessageData;
    if (!_message) return;
    const API::MailboxMessageDto& message = *_message;
    ShowPicture();
    TextTitle->SetStyle(message.IsRead ? "text" : "strong");
    TextTitle->SetText(message.Title);
    if (message.ExpireDate)
    {
        const auto left = std::chrono::floor<std::chrono::seconds>(ToUtc(*message.ExpireDate) - Clock::UtcNow());
        TextExpire->SetText(TR::LocalizeInterface(
            "MAILBOX_EXPIRE_TIME", TimeHelper::SecondToDHM(Saturate<int32_t>(std::max<int64_t>(left.count(), 0)))));
    }
    else
        TextExpire->SetText(TR::LocalizeInterface("MAILBOX_NO_EXPIRE"));
    GoClaim->SetActive(message.IsClaimed);
    GoUnclaim->SetActive(IsOpen(message));
}

// Also called by Activated(): rows are filled before they are shown, and hidden ones can't run a routine.
void ListViewMailBoxNewItemComponent::ShowPicture()
{
    if (!_message) return;
    const API::MailboxMessageDto& message = *_message;
    int32_t item = 0;
    const bool isItem = ReadField(message.Image, item);
    ItemSlot->SetAnimation(isItem);
    if (isItem || message.Image.empty()) return ItemSlot->SetItem(isItem ? item : PlainLetter, 0, false);
    ItemSlot->Clear();
    if (!Host()->ActiveInTree()) return;
    Restart(_downloadCoroutine, *this,
            PictureCache::Fetch(SpriteCache, message.Image, fmt::format("mailbox_{}.png", message.Id),
                                [slot = ItemSlot](const auto& picture) {
                                    if (slot) slot->SetImage(picture);
                                }));
}

// ---- the window

void PopupMailBoxNew::Created()
{
    _listView->SetDataSource(_shown);
    for (const Ref<Toggle>& tab : _tabs)
        tab->Changed.Add(*this, [this](bool isOn) {
            if (isOn) Refresh();
        });
    _listView->ItemSelected.Add(*this, [this](int) {
        if (const Message message = Selected()) Select(message);
    });
    SetClickActions(*_buttonClaim, *this, {[this] {
        if (const Message message = Selected()) Claim(message);
    }});
    const auto ask = std::make_shared<API::MailBoxGetMessagesService>();
    ask->Finished.Add(*this, [this](const auto& sender) {
        if (!sender.isAllOK())
            return PopupEvents::Instance().OnShowDialog(TR::LocalizeGame("ATTENDANCE_UNEXPECTED_ERROR"), nullptr,
                                                        nullptr);
        _isFetched = true;
        _data.clear();
        for (const API::MailboxMessageDto& message : sender.Response.Messages)
            _data.push_back(std::make_shared<API::MailboxMessageDto>(message));
        Refresh();
        ShowNotices();
    });
    ask->Run();
    Refresh();
}

PopupMailBoxNew::Message PopupMailBoxNew::Selected() const
{
    const int index = _listView->SelectedIndex();
    return index < 0 || size_t(index) >= _shown->Count() ? nullptr : _shown->Items()[size_t(index)].MessageData;
}

// Shows the messages of the selected tab.
void PopupMailBoxNew::Refresh()
{
    const auto on = std::ranges::find_if(_tabs, [](const Ref<Toggle>& tab) { return tab->On(); });
    const auto category = API::EnumMailboxCategory(on - _tabs.begin());
    std::vector<ListViewMailBoxNewItemDescription> shown;
    for (const Message& message : _data)
        if (message->Category == category) shown.push_back({message});
    const bool isEmpty = shown.empty();
    _shown->Assign(std::move(shown));
    GoMailDetail->SetActive(!isEmpty);
    GoMailEmpty->SetActive(isEmpty && _isFetched);
    if (!isEmpty) _listView->Select(0);
}

void PopupMailBoxNew::ShowNotices() const
{
    for (size_t i = 0; i < _tabs.size(); ++i)
        _tabs[i]->Host()->Find("ImageNotice")->SetActive(std::ranges::any_of(_data, [&](const Message& message) {
            return size_t(message->Category) == i && IsOpen(*message);
        }));
}

void PopupMailBoxNew::Select(const Message& message)
{
    _textTitle->SetText(message->Title);
    _textDate->SetText(TR::LocalizeInterface("MAILBOX_DATE",
                                             Format("{0:dd-MM-yyyy HH:mm}", Clock::ToLocal(ToUtc(message->SendDate)))));
    _textContent->SetText(message->Content);
    std::vector<TileViewRewardItem> items;
    for (const API::MailboxItemDto& item : message->Items)
        items.push_back({ToItem(item)});
    _tileViewReward->SetDataSource(std::make_shared<ObservableList<TileViewRewardItem>>(std::move(items)));
    _goRewardArea->SetActive(message->HasAttachment);
    ShowClaim(message);
    if (!message->IsRead) Read(message);
}

void PopupMailBoxNew::Read(const Message& message)
{
    std::make_shared<API::MailBoxReadMessageService>(message->Id)->Run();
    message->IsRead = true;
    _listView->RedrawRows();
    ShowNotices();
}

void PopupMailBoxNew::ShowClaim(const Message& message) const
{
    _buttonClaim->Interactable = !message->IsClaimed && !message->Items.empty() && !_claiming.contains(message->Id);
}

// Claims the attachments. The answer counts for this message, even if another one is shown by then.
void PopupMailBoxNew::Claim(const Message& message)
{
    if (!_claiming.insert(message->Id).second) return;
    ShowClaim(message);
    const auto claim = std::make_shared<API::MailBoxClaimRewardService>(message->Id);
    claim->Finished.Add(*this, [this, message](const auto& sender) {
        _claiming.erase(message->Id);
        message->IsClaimed = sender.isAllOK() || sender.Response.IsClaimedAlready;
        if (const Message shown = Selected()) ShowClaim(shown);
        if (!message->IsClaimed) return;
        _listView->RedrawRows();
        ShowNotices();
        if (!sender.isAllOK()) return;
        std::vector<GameItemData> items;
        for (const API::MailboxItemDto& item : sender.Response.Items)
            items.push_back(ToItem(item));
        RewardEvents::Instance().ShowRewardView(TR::LocalizeInterface("INFO"), items, true,
                                                TR::LocalizeInterface("MAILBOX_CLAIM_REWARD_SUCCESS"));
    });
    claim->Run();
}
}
