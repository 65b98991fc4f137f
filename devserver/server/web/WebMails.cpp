#include "server/web/WebServices.h"

// The mailbox of the web services.
namespace DevServer
{
Json WebServices::MailFor(const Call& call, const Json& entry)
{
    Json mail = Complete(
        R"({"id":0,"messageType":0,"category":0,"title":"","content":"","image":null,"hasAttachment":false,"sendDate":-1,"expireDate":null,
        "priority":0,"isRead":false,"isClaimed":false,"canClaim":false,"items":[]})",
        entry);
    TellDays(mail, FirstDayOf(*call.character));
    if (const std::string image = Text(mail, "image"); image.starts_with('/')) mail["image"] = call.Address(image);
    mail["items"] = CompleteList(mail["items"], &AttachedItem);
    mail["hasAttachment"] = !Entries(mail["items"]).empty();
    mail["isRead"] = call.Has(WebAction::ReadMail, Number(mail, "id"));
    mail["isClaimed"] = call.Has(WebAction::ClaimedMail, Number(mail, "id"));
    mail["canClaim"] = Is(mail, "hasAttachment") && !Is(mail, "isClaimed");
    return mail;
}

static bool IsOver(const Json& mail)
{
    const std::string end = Text(mail, "expireDate");
    return !end.empty() && end < NowUtc();
}

// Returns the character's mails without expired ones.
Json WebServices::MailsFor(const Call& call)
{
    Json all = CompleteList(Data("mails"), [&](const Json& entry) { return MailFor(call, entry); });
    std::erase_if(Entries(all), IsOver);
    return all;
}

Json WebServices::Mails(const Call& call)
{
    Json all = MailSummary(call);
    all["messages"] = MailsFor(call);
    return all;
}

Json WebServices::MailSummary(const Call& call)
{
    int32_t unread = 0, unclaimed = 0;
    Json mails = MailsFor(call);
    for (const Json& mail : Entries(mails))
    {
        unread += !Is(mail, "isRead");
        unclaimed += Is(mail, "canClaim");
    }
    const int32_t total = int32_t(Entries(mails).size());
    return Json::Object{
        {"summary", Json::Object{{"totalMessages", total}, {"unreadCount", unread}, {"unclaimedCount", unclaimed}}}};
}

Json WebServices::ReadMail(const Call& call)
{
    FindId(Data("mails"), call.numbers[2], MAILBOX_MESSAGE_NOT_FOUND);
    call.Note(WebAction::ReadMail, call.numbers[2]);
    return Json::Object{{"success", true}};
}

Json WebServices::ClaimMail(const Call& call)
{
    const Json mail = MailFor(call, FindId(Data("mails"), call.numbers[2], MAILBOX_MESSAGE_NOT_FOUND));
    if (Is(mail, "isClaimed")) throw Refusal{MAILBOX_ALREADY_CLAIMED};
    if (!Is(mail, "hasAttachment")) throw Refusal{MAILBOX_NO_ATTACHMENT};
    if (IsOver(mail)) throw Refusal{MAILBOX_MESSAGE_EXPIRED};
    Deliver(call, *mail.Find("items"));
    call.Note(WebAction::ClaimedMail, call.numbers[2]);
    return Json::Object{{"items", *mail.Find("items")}};
}
}
