#include "screens/events/PopupMailBox.h"
#include "core/TextExtensions.h"
#include "locale/TR.h"
#include "model/GameData.h"
#include "model/GameMail.h"
#include "model/GamePlayer.h"
#include "model/events/PopupEvents.h"
#include "runtime/Clock.h"
#include "session/GameRequests.h"
#include "text/Encoding.h"
#include "text/TextLayout.h"
#include "webapi/ListCommands.h"

namespace GameMain
{
void ListViewMailBoxItemComponent::SetData(const ListViewMailBoxItemDescription& item)
{
    _unread->SetActive(!item.IsRead);
    _read->SetActive(item.IsRead);
    TextTitle->SetStyle(item.IsRead ? "text" : "strong");
    TextTitle->SetText(item.Title);
    TextExpiryTime->SetText(TimeHelper::SecondToDHM(int32_t(std::max<int64_t>(item.ExpiryTime - Clock::UnixSeconds(), 0))));
    ButtonRead->Interactable = !item.IsTaken;
    SetClicks(*ButtonRead, *this, {[action = item.OnClick, id = item.MailId] { action(id); }});
    for (size_t i = 0; i < _rewards.size(); ++i)
    {
        const bool isShown = i < item.Rewards.size();
        _rewards[i]->Host()->SetActive(isShown);
        if (!isShown) continue;
        _rewards[i]->SetAnimation(true);
        _rewards[i]->SetItem(int32_t(item.Rewards[i].Vnum), item.Rewards[i].Count > 1 ? item.Rewards[i].Count : 0, false);
    }
}

void PopupMailBox::Created()
{
    _list->SetDataSource(_mails);
    _goLoading->SetActive(true);
    const auto server = GameData::Instance().GetGameServer();
    if (!server || !GameData::Instance().GetGameRegion()) return;
    const auto texts = std::make_shared<API::MailBoxLocaleService>(server->Id);
    texts->Finished.Add(*this, [this](const auto& sender) {
        if (!sender.isAllOK()) return;
        _locales = sender.Response.Locales;
        BuildList();
        _goLoading->SetActive(false);
    });
    texts->Run();
}

void PopupMailBox::BuildList()
{
    std::vector<Mail> mails = GameMail::Instance().Mails();
    std::ranges::stable_sort(mails, std::greater(), &Mail::SentTime);
    std::vector<ListViewMailBoxItemDescription> rows;
    for (const Mail& mail : mails)
        rows.push_back(
            {TextOf(mail.Title), mail.IsRead, mail.IsTaken, mail.Rewards, mail.SentTime, mail.ExpirtTime, mail.MailId, [this](uint32_t id) { Read(id); }});
    _mails->Assign(std::move(rows));
    _textCount->SetText(TR::LocalizeGame("MAILBOX_MAIL_COUNT", mails.size()));
    _goEmpty->SetActive(mails.empty());
}

std::string PopupMailBox::TextOf(const std::string& key) const
{
    const auto found = _locales ? _locales->find(key) : std::map<std::string, std::string>::const_iterator();
    if (!_locales || found == _locales->end()) return Escape(key);
    const GamePlayer& player = GamePlayer::Instance();
    return ReplaceAll(ReplaceAll(found->second, "{CharacterName}", Escape(player.GetName())), "{GuildName}", Escape(player.GetGuildName()));
}

void PopupMailBox::Read(uint32_t mailId)
{
    for (const char* what : {"r", "p"}) GameRequests::SayCommand(fmt::format("/system_mails {} {}", what, mailId));
    GameMail::Instance().UpdateMailStatus(mailId, true, true);
    BuildList();
    const std::vector<Mail> mails = GameMail::Instance().Mails();
    const auto mail = std::ranges::find(mails, mailId, &Mail::MailId);
    if (mail != mails.end() && !IsBlank(mail->Message)) PopupEvents::Instance().OnShowDialog(TextOf(mail->Message), nullptr, nullptr);
}
}
