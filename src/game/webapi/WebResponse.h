#pragma once
#include "core/Namespaces.h"
#include "runtime/ComponentType.h"
#include "runtime/Enumeration.h"
#include "webapi/JsonRecord.h"

namespace GameMain::API
{
// Codes in replies of the game's services: reasons for a refusal, or what has succeeded.
ENUMERATION(ErrorCode, int32_t, INVALID_MONTH_OR_YEAR = 1001, INVALID_LOGIN_DAY, FUTURE_REWARDS_NOT_ALLOWED,
            NO_PROGRESS_RECORD = 2001, DAY_NOT_MARKED, NOT_READY_FOR_DAY, DAY_MARKED_SUCCESS,
            REWARD_ALREADY_CLAIMED = 3001, REWARD_ALREADY_CLAIMED_WITH_ITEM, NO_REWARD_DEFINITION, NO_VALID_REWARDS,
            REWARD_CLAIMED_SUCCESS, NO_SELECTION_MADE = 4001, INVALID_SELECTION, DATABASE_ERROR = 5001,
            UNEXPECTED_ERROR, SAS_INVALID_SIGNATURE = 6001, SAS_INVALID_TIMESTAMP, SAS_SUCCESS,
            RATE_LIMIT_EXCEEDED = 7001, IP_MARK_RATE_LIMIT_EXCEEDED, EVENT_NOT_FOUND = 8001, EVENT_NOT_ACTIVE,
            PREMIUM_ACCESS_REQUIRED, REWARD_NOT_FOUND, REWARD_NOT_AVAILABLE, REWARD_NOT_YET_AVAILABLE,
            REWARD_CLAIM_EXPIRED, MAILBOX_MESSAGE_NOT_FOUND = 9001, MAILBOX_MESSAGE_EXPIRED, MAILBOX_ALREADY_CLAIMED,
            MAILBOX_NO_ATTACHMENT)
std::string TextKey(ErrorCode code); // key of the message for the player in the game's texts

// The reply of a service: whether it did what was requested, the message for the player, and the JSON itself.
class WebResponse
{
public:
    virtual ~WebResponse() = default;
    virtual void Handle(std::string_view sResponse) = 0; // reads the reply; if it throws, what was read before stays
    std::string Trace() const;

    bool isOK = false;                       // whether the server did what was requested
    std::optional<std::string> errorMessage; // ends with a line break if it comes from the server
    std::optional<Json> content;             // none before the reply, or if it has no data

protected:
    virtual void HandleBody() = 0; // reads the data of this kind of reply from `content`
    virtual const std::string& Name() const = 0;
    // Parses the reply into `content`, sets isOK, and returns the errors, each with a line break.
    std::string ReadEnvelope(std::string_view sResponse);
};

// A reply of the list, report, market or wiki server. `content` is the whole reply.
class AuthServerResponse : public WebResponse
{
public:
    void Handle(std::string_view sResponse) override;
};

// A reply of the game's services. `content` is only its member "data", decrypted if necessary. Then its member
// "data_raw" is the encrypted text.
class GameApiServerResponse : public WebResponse
{
public:
    void Handle(std::string_view sResponse) override;

    // The reward had been claimed before. That isn't a failure: the reply to the earlier claim may have been lost.
    bool IsClaimedAlready = false;

private:
    void ReadPayload();
};

// A reply together with its data (`Record`, see JsonRecord.h), which stays empty unless the server did what was
// requested.
template<class Envelope, class Record> class ResponseWith final : public Envelope, public Record
{
    const std::string& Name() const override { return TypeName<Record>(); }
    void HandleBody() override
    {
        if (this->content) Record::Fields(static_cast<Record&>(*this), JsonRecord(*this->content));
    }
};
struct NoRecord // for replies without data
{
    static void Fields(auto&, auto&&) {}
};
}
