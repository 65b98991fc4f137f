#include "model/GameMail.h"

namespace GameMain
{
Mail GameMail::GetMail(uint32_t mailId) const
{
    const Mail* mail = FindBy(_mails, mailId, &Mail::MailId);
    return mail ? *mail : Mail{};
}

void GameMail::HandleMailPacket(const PacketGCMail& packet)
{
    constexpr uint8_t AllMails = 0, NewOrChangedMails = 1;
    if (packet.SubHeader == AllMails) _mails = packet.Mails;
    if (packet.SubHeader == NewOrChangedMails)
    {
        for (const Mail& mail : packet.Mails)
            if (Mail* known = Find(mail.MailId))
                *known = mail;
            else
                _mails.push_back(mail);
    }
    OnMailsUpdated();
}

void GameMail::UpdateMailStatus(uint32_t mailId, bool isRead, bool isTaken)
{
    Mail* mail = Find(mailId);
    if (!mail) return;
    mail->IsRead = isRead;
    mail->IsTaken = isTaken;
    OnMailsUpdated();
}

void GameMail::RemoveMail(uint32_t mailId)
{
    std::erase_if(_mails, [mailId](const Mail& mail) { return mail.MailId == mailId; });
    OnMailsUpdated();
}

void GameMail::ClearMails()
{
    _mails.clear();
    OnMailsUpdated();
}
}
