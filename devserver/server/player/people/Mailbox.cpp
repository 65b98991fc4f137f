#include "server/player/people/Mailbox.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
static constexpr uint8_t AllMails = 0, ChangedMails = 1; // PacketGCMail::SubHeader

void Mailbox::Start()
{
    OnCommand("system_mails", [this](const CommandWords& words) { HandleCommand(words); });
    _account->RemoveExpiredMails();
    SendAll();
}

// In several packets, as one of them can't say more than about 170 mails.
void Mailbox::SendAll()
{
    constexpr size_t MailsPerPacket = 40;
    PacketGCMail packet{AllMails};
    for (const Mail& mail : _account->mails)
    {
        if (packet.Mails.size() == MailsPerPacket)
        {
            Send(packet);
            packet = {ChangedMails};
        }
        packet.Mails.push_back(mail);
    }
    Send(packet);
}

void Mailbox::SendMail(Mail mail) { Send(PacketGCMail{ChangedMails, {_account->AddMail(std::move(mail))}}); }

void Mailbox::HandleCommand(const CommandWords& words)
{
    Mail* mail = FindBy(_account->mails, NumberAt(words, 2), &Mail::MailId);
    if (!mail) return Inform("SAY_NO_MAIL");
    mail->IsRead = true;
    if (words[1] == "p" && !mail->IsTaken) // "p" takes the rewards, "r" only marks the mail as read
    {
        std::vector<GameItemData> gifts;
        for (const MailReward& reward : mail->Rewards) // without flags, as clients get those of the item table
            gifts.push_back({reward.Vnum, reward.Count, 0, 0, reward.Sockets, reward.Attributes});
        mail->IsTaken = _player.inventory.Put(gifts);
        if (!mail->IsTaken) Inform(NoRoom);
    }
    Send(PacketGCMail{ChangedMails, {*mail}});
}

void Mailbox::DropOldMails()
{
    if (_account->RemoveExpiredMails()) SendAll();
}
}
