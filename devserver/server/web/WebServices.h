#pragma once
#include "runtime/Enumeration.h"
#include "server/ServerTexts.h"
#include "server/web/HttpConnection.h"
#include "server/web/JsonFields.h"
#include "server/world/World.h"

namespace DevServer
{
// Faults that tests can choose: no answer at all, a page of HTML, or far too much data.
ENUMERATION(WebFault, uint8_t, Normal, Silent, Wrong, Huge)

// All web services of the game. Their data is in the world's file, in the format that clients get, but without default
// values. Two kinds of services wrap their data differently:
// - plain services: the list, report, market and wiki servers, in WebLists.cpp.
// - game services, in the other files: they know the player by a signed link, encrypt their data, and put rewards into
//   the bag.
class WebServices
{
public:
    WebServices(World& world, uint16_t port, uint16_t accountPort, uint16_t gamePort);
    uint16_t Port() const { return _listener ? _listener->Port() : 0; } // 0 if it can't listen, which is logged
    void Update();                                                      // once a frame

    WebFault Fault = WebFault::Normal;
    double Delay = 0;                 // seconds between a request and its response
    std::vector<WebRequest> Requests; // the last hundred, oldest first

    struct Call
    {
        const WebRequest& request;
        std::vector<int32_t> numbers{}; // in the path, in order; game services begin with a server's number and a PID
        Json body{};
        Character* character = nullptr;   // that the request is for; null = none in particular
        GameConnection* player = nullptr; // of this character; null if not in the game

        // Returns a number of a game service's path, without those of the server and the character.
        int32_t Argument(size_t index) const { return numbers[index + 2]; }
        bool HasDone(WebAction action, int32_t id) const { return character->webActions.contains({action, id}); }
        void MarkDone(WebAction action, int32_t id) const { character->webActions.emplace(action, id); }
        std::string AddressOf(const std::string& path) const; // on this server
    };
    // Answers a request. Returns its data, or throws Refusal or Success.
    using Handler = Json (WebServices::*)(const Call&);
    struct Refusal // game services need a code, plain services a text
    {
        int32_t code = 0;
        std::string text = {};
    };
    struct Success // answers with a code instead of data
    {
        int32_t code;
    };

private:
    void Respond(const WebRequest& request, HttpConnection& connection);
    void SendPage(const WebRequest& request, const std::string& name, HttpConnection& connection);
    std::string CallHandler(const WebRequest& request); // returns the response's JSON
    bool IdentifyPlayer(Call& call);                    // false if the link isn't signed for this player
    Json CallPlain(const Call& call, Handler handler);
    Json CallGame(Call& call, Handler handler);
    std::string Encrypt(const Json& data);
    // By method and path: "POST mailbox/#/#/claim/#". # stands for a number.
    static const std::map<std::string, Handler> PlainHandlers, GameHandlers;

    Json GetFarm(const Call&); // name and addresses of the game
    Json GetRegions(const Call&);
    Json GetChannels(const Call& call);
    Json GetAnnouncements(const Call&);
    Json GetNotices(const Call&);
    Json GetLocales(const Call&) { return Data("locales"); }
    Json GetChestContent(const Call& call);
    Json SearchMarket(const Call& call);
    Json AcceptReport(const Call& call);
    void CheckPassword(const Call& call);

    Json GetSettings(const Call&);
    Json GetOperators(const Call& call); // settings for all clients: addresses of pages, and the rules of the chat
    // Gives the items of a claim; refuses it unless there is room for all.
    static void Deliver(const Call& call, const Json& items);

    Json GetMails(const Call& call);
    Json ReadMail(const Call& call);
    Json ClaimMail(const Call& call);
    Json GetMailSummary(const Call& call);
    static Json CompleteMail(const Call& call, const Json& entry);
    Json CurrentMails(const Call& call);

    Json GetEvents(const Call& call);
    Json GetEvent(const Call& call);
    Json ClaimEventReward(const Call& call);
    Json BuyEvent(const Call& call);
    Json CompleteEvent(const Call& call, const Json& entry);
    void CheckConditions(Json& event, const Character& character);
    Json FindEvent(const Call& call);
    int32_t ValueOf(const std::string& condition, const Character& character);

    Json GetMonth(const Call& call);
    Json MarkDay(const Call& call);
    Json ClaimDay(const Call& call);

    Json& Data(std::string_view name) { return _world.web[name]; } // null without data

    struct PendingRequest
    {
        double receivedAt; // seconds, see Clock::RealTime()
        std::shared_ptr<HttpConnection> connection;
        WebRequest request;
    };
    World& _world;
    const uint16_t _accountPort, _gamePort;
    std::vector<PendingRequest> _pending;
    std::unique_ptr<TcpListener> _listener;

public:
    Lifetime Life; // the last member: callbacks end before the other members do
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

// Returns the entry with this ID; without one, throws a refusal with the code.
Json& FindById(Json& list, int32_t id, WebCode refusal);

// All days of the game's own services are UTC. The world's file counts them from the character's first day of play.
std::chrono::sys_days TodayUtc();
std::chrono::sys_days FirstDayOf(const Character& character);
std::string NowUtc(); // "2026-12-21T08:30:00": such texts can be compared like times
// Replaces days that are counted from `firstDay` by dates: -3 becomes "2026-12-21T00:00:00", or the last minute of that
// day for end dates.
void ResolveDates(Json& entry, std::chrono::sys_days firstDay);
Json AttachedItem(const Json& entry); // with all members that clients expect
}
