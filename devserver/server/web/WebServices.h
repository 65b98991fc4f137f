#pragma once
#include "runtime/Enumeration.h"
#include "server/ServerTexts.h"
#include "server/web/HttpConnection.h"
#include "server/world/World.h"

namespace DevServer
{
// Faults that tests can choose: no answer at all, a page of HTML, or far too much data.
ENUMERATION(WebFault, uint8_t, Normal, Silent, Wrong, Huge)

// All web services of the game. Their data is in the world's file, as the services send it, but without default values.
// WebLists.cpp answers for the list, report, market and wiki servers, WebGame.cpp for the game's own services: those
// know the player by a signed link, and put rewards into the bag. Mails, events and attendance have a file each.
class WebServices
{
public:
    WebServices(World& world, uint16_t port, uint16_t accountPort, uint16_t gamePort);
    uint16_t Port() const { return _listener ? _listener->Port() : 0; } // 0 if it can't listen, which is logged
    void Update();                                                      // once a frame

    WebFault Fault = WebFault::Normal;
    double Delay = 0;                 // seconds until an answer
    std::vector<WebRequest> Requests; // the last hundred, oldest first

    struct Call
    {
        const WebRequest& request;
        std::vector<int32_t> numbers{}; // of the path, in order
        Json body{};
        Character* character = nullptr;   // whom the request is for; null = everybody
        GameConnection* player = nullptr; // the same player; null if not in the game

        bool Has(WebAction action, int32_t with) const { return character->webActions.contains({action, with}); }
        void Note(WebAction action, int32_t with) const { character->webActions.emplace(action, with); }
        std::string Address(const std::string& path) const; // on this server
    };
    using Answer = Json (WebServices::*)(const Call&);
    struct Refusal // with a code of the game's services, or a text
    {
        int32_t code = 0;
        std::string text = {};
    };
    struct Success // an answer that is only a code
    {
        int32_t code;
    };

private:
    void AnswerTo(const WebRequest& request, HttpConnection& caller);
    std::string Reply(const WebRequest& request);
    bool FindAsker(Call& call); // false if the link isn't signed for this player
    Json PlainReply(const Call& call, Answer answer);
    Json GameReply(Call& call, Answer answer);
    std::string Encrypt(const Json& data);
    static const std::map<std::string, Answer> PlainAnswers, GameAnswers; // by "POST mailbox/#/#/claim/#"

    Json Farm(const Call&);
    Json Regions(const Call&);
    Json Channels(const Call& call);
    Json Announcements(const Call&);
    Json Notices(const Call&);
    Json Locales(const Call&) { return Data("locales"); }
    Json Chest(const Call& call);
    Json Market(const Call& call);
    Json Report(const Call& call);
    void CheckAccount(const Call& call);

    Json Settings(const Call&);
    Json Operators(const Call& call); // settings for all clients: addresses of pages, and the rules of the chat
    // Gives the items of a claim; refuses it unless there is room for all.
    static void Deliver(const Call& call, const Json& items);

    Json Mails(const Call& call);
    Json ReadMail(const Call& call);
    Json ClaimMail(const Call& call);
    Json MailSummary(const Call& call);
    static Json MailFor(const Call& call, const Json& entry);
    Json MailsFor(const Call& call);

    Json Events(const Call& call);
    Json Event(const Call& call);
    Json ClaimEvent(const Call& call);
    Json BuyEvent(const Call& call);
    Json EventFor(const Call& call, const Json& entry);
    Json FindEvent(const Call& call);
    int32_t ValueOf(const std::string& condition, const Character& character);

    Json Month(const Call& call);
    Json MarkDay(const Call& call);
    Json ClaimDay(const Call& call);

    Json& Data(std::string_view name) { return _world.web[name]; } // null without data

    struct Waiting
    {
        double since;
        std::shared_ptr<HttpConnection> caller;
        WebRequest request;
    };
    World& _world;
    const uint16_t _accountPort, _gamePort;
    std::vector<Waiting> _waiting;
    std::unique_ptr<TcpListener> _listener;

public:
    Lifetime Life;
};

// Reasons of refusals, and two codes for success.
enum WebCode : int32_t {
    INVALID_MONTH_OR_YEAR = 1001,
    NOT_READY_FOR_DAY = 2003,
    DAY_MARKED_SUCCESS = 2004,
    REWARD_ALREADY_CLAIMED = 3001,
    NO_REWARD_DEFINITION = 3003,
    REWARD_CLAIMED_SUCCESS = 3005,
    NO_SELECTION_MADE = 4001,
    SAS_INVALID_SIGNATURE = 6001,
    RATE_LIMIT_EXCEEDED = 7001,
    EVENT_NOT_FOUND = 8001,
    EVENT_NOT_ACTIVE = 8002,
    PREMIUM_ACCESS_REQUIRED = 8003,
    REWARD_NOT_FOUND = 8004,
    REWARD_NOT_AVAILABLE = 8005,
    REWARD_NOT_YET_AVAILABLE = 8006,
    REWARD_CLAIM_EXPIRED = 8007,
    MAILBOX_MESSAGE_NOT_FOUND = 9001,
    MAILBOX_MESSAGE_EXPIRED = 9002,
    MAILBOX_ALREADY_CLAIMED = 9003,
    MAILBOX_NO_ATTACHMENT = 9004
};

Json::Array& Entries(Json& list); // changes anything but a list into an empty one
Json& FindId(Json& list, int32_t id, int32_t refusal);
int32_t Number(const Json& entry, std::string_view name);    // 0 if it is missing
std::string Text(const Json& entry, std::string_view name);  // empty if it is missing
bool Is(const Json& entry, std::string_view name);           // whether it is there and true
Json Complete(std::string_view defaults, const Json& entry); // the entry, with the defaults that it leaves out
Json CompleteList(Json& list, const std::function<Json(const Json& entry)>& complete);

// All days of the game's own services are UTC. In the world's file they are counted from the character's first day of
// play.
std::chrono::sys_days TodayUtc();
std::chrono::sys_days FirstDayOf(const Character& character);
std::string NowUtc();
// Turns -3 into "2026-12-21T00:00:00", for end dates into the last minute of that day.
void TellDays(Json& entry, std::chrono::sys_days first);
Json AttachedItem(const Json& entry); // with all its members
}
