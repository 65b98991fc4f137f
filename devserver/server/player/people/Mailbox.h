#pragma once
#include "server/player/Feature.h"

namespace DevServer
{
// Mails with gifts.
class Mailbox final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    void DropOldMails(); // those of the last week stay
    void SendMail(Mail mail);

private:
    void SendAll();
    void HandleCommand(const CommandWords& words); // "system_mails r 3" reads mail 3, "p" also takes its gifts
};
}
