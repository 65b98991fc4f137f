#include "screens/events/PopupMailBox.h"
#include "core/TextExtensions.h"
#include "core/TextureManager.h"
#include "locale/TR.h"
#include "model/GameData.h"
#include "model/GameMail.h"
#include "model/GamePlayer.h"
#include "model/events/PopupEvents.h"
#include "runtime/Clock.h"
#include "runtime/Find.h"
#include "screens/items/ItemSlots.h"
#include "session/GameRequests.h"
#include "text/Encoding.h"
#include "text/TextLayout.h"
#include "webapi/ListCommands.h"

namespace GameMain
{
void ListViewMailBoxItemComponent::SetData(const MailBoxRow& item)
{
    _unread->SetActive(!item->IsRead());
    _read->SetActive(item->IsRead());
    TextTitle->SetStyle(item->IsRead() ? "text" : "strong");
    TextTitle->SetText(item->Title());
    TextExpiryTime->SetText(
        TimeHelper::SecondToDHM(int32_t(std::max<int64_t>(item->ExpiryTime() - Clock::UnixSeconds(), 0))));
    ButtonRead->Interactable = !item->IsTaken();
    SetClickActions(*ButtonRead, *this, {[item] { item->OnClick(*item); }});
    const std::vector<GameItemData>& rewards = item->Rewards();
    for (size_t i = 0; i < _rewards.size(); ++i)
    {
        const bool isUsed = i < rewards.size();
        _rewards[i]->Host()->SetActive(isUsed);
        if (!isUsed) continue;
        _rewards[i]->SetAnimation(true);
        _rewards[i]->SetItem(int32_t(rewards[i].Vnum), ShownCount(rewards[i].Count), /*hasAttribute=*/false);
    }
}

void PopupMailBox::Created()
{
    _list->SetDataSource(_mails);
    _goLoading->SetActive(true);
    const auto server = GameData::Instance().GetGameServer();
    if (!server || !GameData::Instance().GetGameRegion()) return;
    const auto request = std::make_shared<API::MailBoxLocaleService>(server->Id);
    request->Finished.Add(*this, [this](const auto& sender) {
        if (sender.isAllOK()) _locales = sender.Response.Locales;
        // The server's reply to Read() says whether the bag had room for the rewards.
        GameMail::Instance().OnMailsUpdated.Add(*this, [this] { BuildList(); });
        BuildList();
        _goLoading->SetActive(false);
    });
    request->Run();
}

void PopupMailBox::BuildList()
{
    std::vector<Mail> mails = GameMail::Instance().Mails();
    std::ranges::stable_sort(mails, std::greater(), &Mail::SentTime);
    std::vector<MailBoxRow> rows;
    for (const Mail& mail : mails)
    {
        const MailBoxRow row = rows.emplace_back(std::make_shared<ListViewMailBoxItemDescription>());
        row->Icon = TextureManager::Instance().GetOrCreateSprite(mail.IsRead ? "ui/Intro/ico_server_2.png"
                                                                             : "ui/Intro/ico_server_3.png");
        row->Title = TextOf(mail.Title);
        row->Message = TextOf(mail.Message);
        row->IsRead = mail.IsRead;
        row->IsTaken = mail.IsTaken;
        std::vector<GameItemData> rewards;
        for (const MailReward& reward : mail.Rewards)
            rewards.push_back({.Vnum = reward.Vnum, .Count = reward.Count, .Attr = {}});
        row->Rewards = std::move(rewards);
        row->SentTime = mail.SentTime;
        row->ExpiryTime = mail.ExpirtTime;
        row->MailId = mail.MailId;
        row->OnClick = [this](const ListViewMailBoxItemDescription& clickedMail) { Read(clickedMail); };
    }
    _mails->Assign(std::move(rows));
    _textCount->SetText(TR::LocalizeGame("MAILBOX_MAIL_COUNT", mails.size()));
    _goEmpty->SetActive(mails.empty());
}

std::string PopupMailBox::TextOf(const std::string& key) const
{
    const std::string* text = FindIn(_locales, key);
    if (!text) return Escape(key);
    const GamePlayer& player = GamePlayer::Instance();
    const std::string withName = ReplaceAll(*text, "{CharacterName}", Escape(player.GetName()));
    return ReplaceAll(withName, "{GuildName}", Escape(player.GetGuildName()));
}

void PopupMailBox::Read(const ListViewMailBoxItemDescription& mail)
{
    for (const char* action : {"r", "p"}) // mark it as read, then take its rewards
        GameRequests::SendCommand(fmt::format("/system_mails {} {}", action, mail.MailId()));
    if (!IsBlank(mail.Message())) PopupEvents::Instance().OnShowDialog(mail.Message(), nullptr, nullptr);
    // Until the server replies.
    GameMail::Instance().UpdateMailStatus(mail.MailId(), /*isRead=*/true, /*isTaken=*/true);
}
}
