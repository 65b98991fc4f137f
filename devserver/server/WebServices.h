#pragma once
#include "runtime/Enumeration.h"
#include "server/WebLine.h"
#include "server/World.h"

namespace DevServer
{
// What goes wrong on purpose: no answer at all, a page of HTML, or more than anybody wants to read.
ENUMERATION(WebManner, uint8_t, Normal, Silent, Wrong, Huge)

// All web services of the game, the same for every player. Their data stand in the world's file, in the words of the
// services; what is usual is left out there. WebLists.cpp answers for the list, report, market and wiki servers,
// WebGame.cpp for the game's own services.
class WebServices
{
public:
    WebServices(World& world, uint16_t port, uint16_t accountPort, uint16_t gamePort);
    uint16_t Port() const { return _listener ? _listener->Port() : 0; } // 0: it can't listen there, which is logged
    void Update();                                                      // once a frame

    WebManner Manner = WebManner::Normal;
    double Delay = 0;                 // seconds until an answer
    std::vector<WebRequest> Requests; // what was asked, oldest first

    struct Call
    {
        const WebRequest& request;
        std::vector<int32_t> numbers; // of the path, in order
        Json body;
    };
    using Answer = Json (WebServices::*)(const Call&);
    struct Refusal // by a code of the game's services or a text
    {
        int32_t code = 0;
        std::string text = {};
    };
    struct Success // nothing to tell but a code
    {
        int32_t code;
    };

private:
    void AnswerTo(const WebRequest& request, WebCaller& caller);
    std::string Reply(const WebRequest& request);
    Json PlainReply(const Call& call, Answer answer);
    Json GameReply(const Call& call, Answer answer);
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
    Json Mails(const Call&);
    Json ReadMail(const Call& call);
    Json ClaimMail(const Call& call);
    Json MailSummary(const Call&);
    Json Events(const Call&);
    Json Event(const Call& call);
    Json ClaimEvent(const Call& call);
    Json BuyEvent(const Call& call);
    Json Month(const Call& call);
    Json MarkDay(const Call&);
    Json ClaimDay(const Call& call);

    Json& Data(std::string_view name) { return _world.web[name]; } // null without data
    Json& EventOf(const Call& call);

    struct Waiting
    {
        double since;
        std::shared_ptr<WebCaller> caller;
        WebRequest request;
    };
    World& _world;
    const uint16_t _accountPort, _gamePort;
    std::vector<Waiting> _waiting;
    int32_t _markedDays = 0, _claimedDays = 0; // of attendance this month, bit 0 is day 1
    std::unique_ptr<TcpListener> _listener;

public:
    Lifetime Life;
};

Json::Array& Entries(Json& list); // empty for what is no list
Json& FindId(Json& list, int32_t id, int32_t refusal);
int32_t Number(const Json& entry, std::string_view name);    // 0 without one
bool Is(const Json& entry, std::string_view name);           // is it there and true?
Json Complete(std::string_view defaults, const Json& entry); // the entry with what it leaves out
Json CompleteList(Json& list, Json (*complete)(const Json& entry));
}
