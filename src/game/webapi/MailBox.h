#pragma once
#include "core/Dates.h"
#include "webapi/AttachedItem.h"
#include "webapi/WebCommand.h"

// Requests for the mailbox of an account and its characters. How to run a request: WebCommand.h. `Fields` lists what is
// read from the reply: see JsonRecord.h.
namespace GameMain::API
{
ENUMERATION(EnumMailboxMessageType, int8_t, System, Reward, Event, Announcement, Compensation, Welcome, Maintenance,
            Update)
ENUMERATION(EnumMailboxCategory, int8_t, Account, Server, General)

struct MailboxMessageDto
{
    int32_t Id = 0;
    EnumMailboxMessageType MessageType{};
    EnumMailboxCategory Category{};
    std::string Title, Content, Image; // the picture's address, may be empty
    bool HasAttachment = false;
    LocalTime SendDate = NoDate;
    std::optional<LocalTime> ExpireDate;
    int8_t Priority = 0; // nothing uses it yet
    bool IsRead = false, IsClaimed = false, CanClaim = false;
    std::vector<MailboxItemDto> Items;

    static void Fields(auto& self, auto&& json)
    {
        json("id", self.Id);
        json("messageType", self.MessageType);
        json("category", self.Category);
        json("title", self.Title);
        json("content", self.Content);
        json("image", self.Image);
        json("hasAttachment", self.HasAttachment);
        json.OptionalDate("sendDate", self.SendDate);
        json.OptionalDate("expireDate", self.ExpireDate);
        json("priority", self.Priority);
        json("isRead", self.IsRead);
        json("isClaimed", self.IsClaimed);
        json("canClaim", self.CanClaim);
        json("items", self.Items);
    }
};

struct MailboxSummaryDto
{
    int32_t TotalMessages = 0, UnreadCount = 0, UnclaimedCount = 0;

    static void Fields(auto& self, auto&& json)
    {
        json("totalMessages", self.TotalMessages);
        json("unreadCount", self.UnreadCount);
        json("unclaimedCount", self.UnclaimedCount);
    }
};

struct GetMailboxResponse
{
    std::vector<MailboxMessageDto> Messages;
    MailboxSummaryDto Summary;

    static void Fields(auto& self, auto&& json)
    {
        json("messages", self.Messages);
        json.OrNull("summary", self.Summary);
    }
};
struct MailBoxGetMessagesService final : GameApiServerCommand<GetMailboxResponse>
{
    MailBoxGetMessagesService() : GameApiServerCommand(Method::Get, "mailbox/" + PlayerPath(""), Loading::Shown) {}
};

struct ReadMessageResponse
{
    bool Success = false;
    static void Fields(auto& self, auto&& json) { json("success", self.Success); }
};
struct MailBoxReadMessageService final : GameApiServerCommand<ReadMessageResponse>
{
    explicit MailBoxReadMessageService(int32_t messageId)
        : GameApiServerCommand(Method::Post, "mailbox/" + PlayerPath("/read/{}", messageId))
    {
    }
};

struct ClaimMailboxRewardResponse
{
    std::vector<MailboxItemDto> Items; // what the player got
    static void Fields(auto& self, auto&& json) { json("items", self.Items); }
};
struct MailBoxClaimRewardService final : GameApiServerCommand<ClaimMailboxRewardResponse>
{
    explicit MailBoxClaimRewardService(int32_t messageId)
        : GameApiServerCommand(Method::Post, "mailbox/" + PlayerPath("/claim/{}", messageId), Loading::Shown)
    {
    }
};

struct GetMailboxSummaryResponse
{
    MailboxSummaryDto Summary;
    static void Fields(auto& self, auto&& json) { json.OrNull("summary", self.Summary); }
};
struct MailBoxGetSummaryService final : GameApiServerCommand<GetMailboxSummaryResponse>
{
    MailBoxGetSummaryService() : GameApiServerCommand(Method::Get, "mailbox/" + PlayerPath("/summary")) {}
};
}
