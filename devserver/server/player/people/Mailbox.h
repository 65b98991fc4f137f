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
    void DropOldMails(); // also in the client
    void SendMail(Mail mail);

private:
    void Answer(const CommandWords& words);
};
}
