#pragma once
#include "core/Namespaces.h"
#include "runtime/ComponentType.h"
#include "runtime/Enumeration.h"
#include "webapi/JsonRecord.h"

namespace GameMain::API
{
// The results of the game's services: reasons for a refusal, or success.
ENUMERATION(ErrorCode, int32_t, INVALID_MONTH_OR_YEAR = 1001, INVALID_LOGIN_DAY, FUTURE_REWARDS_NOT_ALLOWED,
            NO_PROGRESS_RECORD = 2001, DAY_NOT_MARKED, NOT_READY_FOR_DAY, DAY_MARKED_SUCCESS,
            REWARD_ALREADY_CLAIMED = 3001, REWARD_ALREADY_CLAIMED_WITH_ITEM, NO_REWARD_DEFINITION, NO_VALID_REWARDS,
            REWARD_CLAIMED_SUCCESS, NO_SELECTION_MADE = 4001, INVALID_SELECTION, DATABASE_ERROR = 5001,
            UNEXPECTED_ERROR, SAS_INVALID_SIGNATURE = 6001, SAS_INVALID_TIMESTAMP, SAS_SUCCESS,
            RATE_LIMIT_EXCEEDED = 7001, IP_MARK_RATE_LIMIT_EXCEEDED, EVENT_NOT_FOUND = 8001, EVENT_NOT_ACTIVE,
            PREMIUM_ACCESS_REQUIRED, REWARD_NOT_FOUND, REWARD_NOT_AVAILABLE, REWARD_NOT_YET_AVAILABLE,
            REWARD_CLAIM_EXPIRED, MAILBOX_MESSAGE_NOT_FOUND = 9001, MAILBOX_MESSAGE_EXPIRED, MAILBOX_ALREADY_CLAIMED,
            MAILBOX_NO_ATTACHMENT)
std::string TextKey(ErrorCode code); // in the game's texts

// The answer of a service: whether it did what was asked, the message for the player, and the JSON itself.
class WebResponse
{
public:
    virtual ~WebResponse() = default;
    virtual void Handle(std::string_view sResponse) = 0; // throws if it can't be read, and keeps what was read
    std::string Trace() const;

    bool isOK = false;
    std::optional<std::string> errorMessage; // ends with a line break if it comes from the server
    std::optional<Json> content;

protected:
    virtual void HandleBody() = 0; // reads the record
    virtual const std::string& Name() const = 0;
    std::string ReadEnvelope(std::string_view sResponse); // returns the joined errors
};

// An answer of the list, report, market or wiki server. The content is the whole reply.
class AuthServerResponse : public WebResponse
{
public:
    void Handle(std::string_view sResponse) override;
};

// An answer of the game's services. The content is the payload. If it was encrypted, `data_raw` has the encrypted text.
class GameApiServerResponse : public WebResponse
{
public:
    void Handle(std::string_view sResponse) override;

    // Refused because it is claimed already: the answer to an earlier claim may have been lost.
    bool IsClaimedAlready = false;
};

// An answer with its record, which stays empty unless the server did what was asked.
template<class Envelope, class Record> class ResponseWith final : public Envelope, public Record
{
    const std::string& Name() const override { return TypeName<Record>(); }
    void HandleBody() override
    {
        if (this->content) Record::Fields(static_cast<Record&>(*this), JsonRecord(*this->content));
    }
};
struct NoRecord
{
    static void Fields(auto&, auto&&) {}
};
}
