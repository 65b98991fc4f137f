#pragma once
#include "core/Delegate.h"
#include "core/Singleton.h"
#include "net/packets/GCCommunity.h"
#include "runtime/Find.h"

namespace GameMain
{
// The mailbox that the game server keeps. The web services have another one, see webapi/MailBox.h.
class GameMail : public Singleton<GameMail>
{
public:
    Delegate<> OnMailsUpdated;

    const std::vector<Mail>& Mails() const { return _mails; }
    Mail GetMail(uint32_t mailId) const; // an empty mail if there is none
    int32_t GetUnreadCount() const { return int32_t(std::ranges::count(_mails, false, &Mail::IsRead)); }
    int32_t GetUntakenRewardsCount() const
    {
        return int32_t(
            std::ranges::count_if(_mails, [](const Mail& mail) { return !mail.IsTaken && !mail.Rewards.empty(); }));
    }

    void HandleMailPacket(const PacketGCMail& packet);
    void UpdateMailStatus(uint32_t mailId, bool isRead, bool isTaken);
    void RemoveMail(uint32_t mailId);
    void ClearMails();

private:
    // 0 is not a valid ID.
    Mail* Find(uint32_t mailId) { return mailId ? FindBy(_mails, mailId, &Mail::MailId) : nullptr; }

    std::vector<Mail> _mails;
};
}
