#include "model/GameMail.h"
#include "testing/Testing.h"

namespace GameMain
{
using namespace Testing;

TEST(Mails, UpdatesReplaceOrAppendMails)
{
    constexpr uint8_t AllMails = 0, NewOrChangedMails = 1, UnknownSubHeader = 7;
    GameMail mailbox;
    const Lifetime screen;
    mailbox.OnMailsUpdated.Add(screen, [&] { // IDs and titles; a star marks an unread mail
        std::string mails;
        for (const Mail& mail : mailbox.Mails())
            mails += fmt::format("{}{}{}", mail.MailId, mail.Title, mail.IsRead ? "" : "*");
        RecordEvent(mails + ";");
    });
    const Mail readMailWithReward{.MailId = 2, .IsRead = true, .Title = "b", .Rewards = {{}}};
    mailbox.HandleMailPacket({AllMails, {{.MailId = 1, .Title = "a"}, readMailWithReward}});
    EXPECT_EQ(TakeEvents(), "1a*2b;");
    mailbox.HandleMailPacket({NewOrChangedMails,
                              {{.MailId = 1, .Title = "c"},
                               {.MailId = 3, .Title = "d"},
                               {.MailId = 3, .Title = "e"},
                               {.Title = "f"}, // mails without an ID are never replaced
                               {.Title = "g"}}});
    EXPECT_EQ(TakeEvents(), "1c*2b3e*0f*0g*;");
    EXPECT_EQ(mailbox.GetUnreadCount(), 4);
    EXPECT_EQ(mailbox.GetUntakenRewardsCount(), 1);

    mailbox.HandleMailPacket({UnknownSubHeader, {{.MailId = 9}}});
    EXPECT_EQ(TakeEvents(), "1c*2b3e*0f*0g*;");
    for (const uint32_t id : {9, 0, 3}) // there is no mail 9, and 0 is no ID
        mailbox.UpdateMailStatus(id, true, true);
    EXPECT_EQ(TakeEvents(), "1c*2b3e0f*0g*;");
    mailbox.RemoveMail(0);
    EXPECT_EQ(TakeEvents(), "1c*2b3e;");
    EXPECT_EQ(mailbox.GetMail(2).Title, "b");
    EXPECT_EQ(mailbox.GetMail(9).Title, "");
    mailbox.HandleMailPacket({AllMails, {}});
    EXPECT_EQ(TakeEvents(), ";");
}
}
