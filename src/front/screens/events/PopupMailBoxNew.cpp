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
constexpr int32_t LetterItem = 50513; // the item whose icon stands for messages without a picture

bool NeedsAttention(const API::MailboxMessageDto& message)
{
    return !message.IsRead || (message.HasAttachment && !message.IsClaimed);
}

// Converts a time of the services, which is UTC.
UtcTime ToUtc(LocalTime time) { return UtcTime(time.time_since_epoch()); }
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
        const auto timeLeft = std::chrono::floor<std::chrono::seconds>(ToUtc(*message.ExpireDate) - Clock::UtcNow());
        const int32_t secondsLeft = Saturate<int32_t>(std::max<int64_t>(timeLeft.count(), 0));
        TextExpire->SetText(TR::LocalizeInterface("MAILBOX_EXPIRE_TIME", TimeHelper::SecondToDHM(secondsLeft)));
    }
    else
        TextExpire->SetText(TR::LocalizeInterface("MAILBOX_NO_EXPIRE"));
    // Marks, not buttons.
    GoClaim->SetActive(message.IsClaimed);
    GoUnclaim->SetActive(NeedsAttention(message));
}

// Also called by Activated(): rows are filled before they are shown, and hidden ones can't run a routine.
void ListViewMailBoxNewItemComponent::ShowPicture()
{
    if (!_message) return;
    const API::MailboxMessageDto& message = *_message;
    int32_t itemId = LetterItem;
    const bool isItem = ReadField(message.Image, itemId); // otherwise the address of a picture, or empty
    ItemSlot->SetAnimation(isItem);
    if (isItem || message.Image.empty()) return ItemSlot->SetItem(itemId, /*itemCount=*/0, /*hasAttribute=*/false);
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
    _listView->SetDataSource(_rows);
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
    const auto request = std::make_shared<API::MailBoxGetMessagesService>();
    request->Finished.Add(*this, [this](const auto& sender) {
        if (!sender.isAllOK())
            return PopupEvents::Instance().OnShowDialog(TR::LocalizeGame("ATTENDANCE_UNEXPECTED_ERROR"), nullptr,
                                                        nullptr);
        _isFetched = true;
        _data.clear();
        for (const API::MailboxMessageDto& message : sender.Response.Messages)
            _data.push_back(std::make_shared<API::MailboxMessageDto>(message));
        Refresh();
        UpdateTabNotices();
    });
    request->Run();
    Refresh();
}

PopupMailBoxNew::Message PopupMailBoxNew::Selected() const
{
    const int index = _listView->SelectedIndex();
    return index < 0 || size_t(index) >= _rows->Count() ? nullptr : _rows->Items()[size_t(index)].MessageData;
}

// Shows the messages of the selected tab.
void PopupMailBoxNew::Refresh()
{
    const auto selectedTab = std::ranges::find_if(_tabs, [](const Ref<Toggle>& tab) { return tab->On(); });
    const auto category = API::EnumMailboxCategory(selectedTab - _tabs.begin());
    std::vector<ListViewMailBoxNewItemDescription> rows;
    for (const Message& message : _data)
        if (message->Category == category) rows.push_back({message});
    const bool isEmpty = rows.empty();
    _rows->Assign(std::move(rows));
    GoMailDetail->SetActive(!isEmpty);
    GoMailEmpty->SetActive(isEmpty && _isFetched);
    if (!isEmpty) _listView->Select(0);
}

void PopupMailBoxNew::UpdateTabNotices() const
{
    for (size_t category = 0; category < _tabs.size(); ++category)
    {
        const bool hasNotice = std::ranges::any_of(_data, [category](const Message& message) {
            return size_t(message->Category) == category && NeedsAttention(*message);
        });
        _tabs[category]->Host()->Find("ImageNotice")->SetActive(hasNotice);
    }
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
    UpdateClaimButton(message);
    if (!message->IsRead) Read(message);
}

void PopupMailBoxNew::Read(const Message& message)
{
    std::make_shared<API::MailBoxReadMessageService>(message->Id)->Run();
    message->IsRead = true;
    _listView->RedrawRows();
    UpdateTabNotices();
}

void PopupMailBoxNew::UpdateClaimButton(const Message& message) const
{
    _buttonClaim->Interactable =
        !message->IsClaimed && !message->Items.empty() && !_pendingClaims.contains(message->Id);
}

// Claims the attachments. The answer counts for this message, even if another one is shown by then.
void PopupMailBoxNew::Claim(const Message& message)
{
    if (!_pendingClaims.insert(message->Id).second) return;
    UpdateClaimButton(message);
    const auto claim = std::make_shared<API::MailBoxClaimRewardService>(message->Id);
    claim->Finished.Add(*this, [this, message](const auto& sender) {
        _pendingClaims.erase(message->Id);
        message->IsClaimed = sender.isAllOK() || sender.Response.IsClaimedAlready;
        if (const Message selected = Selected()) UpdateClaimButton(selected);
        if (!message->IsClaimed) return; // without a message: the player can press the button again
        _listView->RedrawRows();
        UpdateTabNotices();
        if (!sender.isAllOK()) return;
        std::vector<GameItemData> items;
        for (const API::MailboxItemDto& item : sender.Response.Items)
            items.push_back(ToItem(item));
        RewardEvents::Instance().ShowRewardView(TR::LocalizeInterface("INFO"), items, /*hasEffect=*/true,
                                                TR::LocalizeInterface("MAILBOX_CLAIM_REWARD_SUCCESS"));
    });
    claim->Run();
}
}
