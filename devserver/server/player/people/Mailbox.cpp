#include "server/player/people/Mailbox.h"
#include "data/CollectionTables.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"
#include <ranges>

namespace DevServer
{
using GameMain::MetaData::Collection;
using GameMain::MetaData::CollectionItem;

void Mailbox::Start()
{
    OnCommand("system_mails", [this](const CommandWords& words) { Answer(words); });
    _account->RemoveExpiredMails();
    Send(PacketGCMail{0, _account->mails});
}

void Mailbox::SendMail(Mail mail) { Send(PacketGCMail{1, {_account->AddMail(std::move(mail))}}); }

void Mailbox::Answer(const CommandWords& words) // "system_mails r 3" reads it, "p" also takes what is in it
{
    Mail* mail = FindBy(_account->mails, NumberAt(words, 2), &Mail::MailId);
    if (!mail) return Inform("SAY_NO_MAIL");
    mail->IsRead = true;
    if (words[1] == "p" && !mail->IsTaken)
    {
        std::vector<GameItemData> gifts;
        for (const MailReward& reward : mail->Rewards)
            gifts.push_back({reward.Vnum, reward.Count, 0, 0, reward.Sockets, reward.Attributes});
        mail->IsTaken = _player.inventory.Give(gifts);
        if (!mail->IsTaken) Inform(NoRoom);
    }
    Send(PacketGCMail{1, {*mail}});
}

void Mailbox::DropOldMails()
{
    if (_account->RemoveExpiredMails()) Send(PacketGCMail{0, _account->mails});
}
}
