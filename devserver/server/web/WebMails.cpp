#include "server/web/WebServices.h"

// The mailbox of the web services.
namespace DevServer
{
// Numbers in the dates of a mail are days, counted from the character's first day in the game.
Json WebServices::CompleteMail(const Call& call, const Json& entry)
{
    Json mail = Complete(
        R"({"id":0,"messageType":0,"category":0,"title":"","content":"","image":null,"hasAttachment":false,"sendDate":-1,"expireDate":null,
        "priority":0,"isRead":false,"isClaimed":false,"canClaim":false,"items":[]})",
        entry);
    ResolveDates(mail, FirstDayOf(*call.character));
    if (const std::string image = Text(mail, "image"); image.starts_with('/')) mail["image"] = call.AddressOf(image);
    mail["items"] = CompleteList(mail["items"], &AttachedItem);
    mail["hasAttachment"] = !Entries(mail["items"]).empty();
    mail["isRead"] = call.HasDone(WebAction::ReadMail, Number(mail, "id"));
    mail["isClaimed"] = call.HasDone(WebAction::ClaimedMail, Number(mail, "id"));
    mail["canClaim"] = IsTrue(mail, "hasAttachment") && !IsTrue(mail, "isClaimed");
    return mail;
}

static bool HasExpired(const Json& mail)
{
    const std::string end = Text(mail, "expireDate");
    return !end.empty() && end < NowUtc();
}

// Returns the character's mails without expired ones.
Json WebServices::CurrentMails(const Call& call)
{
    Json mails = CompleteList(Data("mails"), [&](const Json& entry) { return CompleteMail(call, entry); });
    std::erase_if(Entries(mails), HasExpired);
    return mails;
}

Json WebServices::GetMails(const Call& call)
{
    Json data = GetMailSummary(call);
    data["messages"] = CurrentMails(call);
    return data;
}

Json WebServices::GetMailSummary(const Call& call)
{
    int32_t unread = 0, unclaimed = 0;
    Json mails = CurrentMails(call);
    for (const Json& mail : Entries(mails))
    {
        unread += !IsTrue(mail, "isRead");
        unclaimed += IsTrue(mail, "canClaim");
    }
    const int32_t total = int32_t(Entries(mails).size());
    return Json::Object{
        {"summary", Json::Object{{"totalMessages", total}, {"unreadCount", unread}, {"unclaimedCount", unclaimed}}}};
}

Json WebServices::ReadMail(const Call& call)
{
    const int32_t mailId = call.Argument(0);
    FindById(Data("mails"), mailId, MAILBOX_MESSAGE_NOT_FOUND); // refuses unknown IDs
    call.MarkDone(WebAction::ReadMail, mailId);
    return Json::Object{{"success", true}};
}

Json WebServices::ClaimMail(const Call& call)
{
    const int32_t mailId = call.Argument(0);
    const Json mail = CompleteMail(call, FindById(Data("mails"), mailId, MAILBOX_MESSAGE_NOT_FOUND));
    if (IsTrue(mail, "isClaimed")) throw Refusal{MAILBOX_ALREADY_CLAIMED};
    if (!IsTrue(mail, "hasAttachment")) throw Refusal{MAILBOX_NO_ATTACHMENT};
    if (HasExpired(mail)) throw Refusal{MAILBOX_MESSAGE_EXPIRED};
    Deliver(call, *mail.Find("items"));
    call.MarkDone(WebAction::ClaimedMail, mailId);
    return Json::Object{{"items", *mail.Find("items")}};
}
}
