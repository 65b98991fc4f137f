#include "server/web/WebServices.h"
#include "core/Log.h"
#include "machine/Files.h"
#include "machine/Random.h"
#include "runtime/Clock.h"
#include "runtime/MainQueue.h"
#include "server/connections/GameConnection.h"
#include "text/Crypto.h"
#include "text/ReadNumber.h"
#include "web/WebAddress.h"
#include <algorithm>

namespace DevServer
{
namespace
{
// "mailbox/3/77/claim/5" becomes "mailbox/#/#/claim/#" and its numbers.
std::string TakeNumbers(std::string_view path, std::vector<int32_t>& numbers)
{
    std::string route;
    while (!path.empty())
    {
        const std::string_view part = path.substr(0, path.find('/'));
        path.remove_prefix(std::min(path.size(), part.size() + 1));
        int32_t number = 0;
        const bool isNumber = ReadNumber(part, number);
        if (isNumber) numbers.push_back(number);
        route += (route.empty() ? "" : "/") + (isNumber ? "#" : std::string(part));
    }
    return route;
}
}

WebServices::WebServices(World& world, uint16_t port, uint16_t accountPort, uint16_t gamePort)
    : _world(world), _accountPort(accountPort), _gamePort(gamePort)
{
    _listener = TcpListener::Listen({.port = port}, [this, id = Life.Id()](std::shared_ptr<TcpSocket> socket) {
        std::make_shared<HttpConnection>(std::move(socket))
            ->Listen([this, id](std::shared_ptr<HttpConnection> caller, WebRequest request) {
                MainQueue::Post([this, id, caller = std::move(caller), request = std::move(request)]() mutable {
                    if (!IsAlive(id)) return;
                    if (Requests.size() == 100) Requests.erase(Requests.begin());
                    Requests.push_back(request);
                    _waiting.push_back({Clock::RealTime(), std::move(caller), std::move(request)});
                });
            });
    });
}

void WebServices::Update()
{
    if (Fault == WebFault::Silent) return;
    const auto first = std::ranges::stable_partition(_waiting, [&](const Waiting& waiting) {
                           return Clock::RealTime() < waiting.since + Delay;
                       }).begin();
    const std::vector<Waiting> due(std::make_move_iterator(first), std::make_move_iterator(_waiting.end()));
    _waiting.erase(first, _waiting.end());
    for (const Waiting& waiting : due)
        if (Fault == WebFault::Wrong)
            waiting.caller->Answer(502, "text/html", "<html>Bad gateway</html>");
        else if (Fault == WebFault::Huge)
            waiting.caller->Answer(200, "application/json", std::string(20'000'000, '['));
        else
            AnswerTo(waiting.request, *waiting.caller);
}

void WebServices::AnswerTo(const WebRequest& request, HttpConnection& caller)
{
    constexpr std::string_view Pages = "pages/", Pictures = "pictures/";
    if (request.path.starts_with(Pages))
    {
        const Json* page = Data("pages").Find(request.path.substr(Pages.size()));
        if (!page) return caller.Answer(404, "text/html", "There is no such page.");
        return caller.Answer(200, "text/html; charset=utf-8",
                             "<!doctype html><meta name=viewport "
                             "content='width=device-width'><style>body{max-width:40em;margin:3em auto;padding:0 1em;"
                             "font:1.1em/1.5 sans-serif}</style>" +
                                 Translate(*page->As<std::string>(), request.Header("Accept-Language")));
    }
    if (request.path.starts_with(Pictures))
    {
        const std::string name = request.path.substr(Pictures.size());
        const auto picture =
            name.find('/') == name.npos ? Files::Read(ProjectFile("devserver/pictures/" + name)) : std::nullopt;
        return picture ? caller.Answer(200, "image/jpeg", *picture)
                       : caller.Answer(404, "text/html", "There is no such picture.");
    }
    if (request.path == "api/operators") return caller.Answer(200, "application/json", Operators({request}).Write());
    caller.Answer(200, "application/json", Reply(request));
}

std::string WebServices::Reply(const WebRequest& request)
{
    Call call{request, {}, Json::Parse(request.body).value_or(Json())};
    const std::string language = request.Header("Accept-Language");
    const std::string route = request.method + " " + TakeNumbers(request.path, call.numbers);
    if (const auto found = GameAnswers.find(route); found != GameAnswers.end())
        return Translate(GameReply(call, found->second), language).Write();
    if (const auto found = PlainAnswers.find(route); found != PlainAnswers.end())
        return Translate(PlainReply(call, found->second), language).Write();
    VuriZaz::Log::Error("WebServices.Reply({}) - Nobody answers this", route);
    return R"({"status":false,"errors":["Unknown address"],"encrypted":false,"data":null})";
}

Json WebServices::PlainReply(const Call& call, Answer answer)
{
    try
    {
        return Json::Object{{"status", true}, {"errors", Json::Array{}}, {"data", (this->*answer)(call)}};
    }
    catch (const Refusal& refusal)
    {
        return Json::Object{{"status", false}, {"errors", Json::Array{refusal.text}}, {"data", {}}};
    }
}

Json WebServices::GameReply(Call& call, Answer answer)
{
    const auto withCode = [](bool status, int32_t code) {
        return Json::Object{{"status", status}, {"errorCode", code}, {"encrypted", false}, {"data", {}}};
    };
    if (!FindAsker(call)) return withCode(false, SAS_INVALID_SIGNATURE);
    try
    {
        const Json data = Translate((this->*answer)(call), call.request.Header("Accept-Language"));
        return Json::Object{{"status", true}, {"errorCode", 0}, {"encrypted", true}, {"data", Encrypt(data)}};
    }
    catch (const Refusal& refusal)
    {
        Json refused = withCode(false, refusal.code);
        if (!refusal.text.empty()) refused["errors"] = Json::Array{refusal.text};
        return refused;
    }
    catch (const Success& success)
    {
        return withCode(true, success.code);
    }
}

// Finds the player by a signed query such as "GET mailbox/1/77?sas=abc&epochTime=5", or by the same members of a body.
// Returns false if the signature is wrong. Requests that name no player are for everybody.
bool WebServices::FindAsker(Call& call)
{
    if (call.numbers.size() < 2) return true;
    const auto told = [&](std::string_view name) {
        const Json* member = call.body.Find(name);
        if (!member) return WebAddress::QueryValue("?" + call.request.query, name).value_or("");
        return member->As<std::string>() ? *member->As<std::string>() : member->Write();
    };
    const auto pid = uint32_t(call.numbers[1]);
    if (told("sas") != _world.SignLink(pid, told("epochTime"))) return false;
    call.character = _world.FindCharacter([pid](const Character& one) { return one.info.Id == pid; });
    call.player = _world.Find(&Person::pid, pid).player;
    return call.character;
}

std::string WebServices::Call::Address(const std::string& path) const
{
    return fmt::format("http://{}{}", request.Header("Host"), path);
}

std::string WebServices::Encrypt(const Json& data)
{
    const auto* phrase = Data("passPhrase").As<std::string>();
    auto bytes = Random::SecureBytes(sizeof(Key128));
    Key128 start;
    std::ranges::copy(bytes, start.begin());
    const auto secret = EncryptAes256Cbc(Sha256(BytesOf(phrase ? *phrase : "")), start, BytesOf(data.Write()));
    bytes.insert(bytes.end(), secret.begin(), secret.end());
    return ToBase64(bytes);
}

Json::Array& Entries(Json& list)
{
    if (!list.As<Json::Array>()) list = Json::Array{};
    return *list.As<Json::Array>();
}

int32_t Number(const Json& entry, std::string_view name)
{
    const Json* found = entry.Find(name);
    const auto* number = found ? found->As<int32_t>() : nullptr;
    return number ? *number : 0;
}

std::string Text(const Json& entry, std::string_view name)
{
    const Json* found = entry.Find(name);
    const auto* text = found ? found->As<std::string>() : nullptr;
    return text ? *text : "";
}

bool Is(const Json& entry, std::string_view name)
{
    const Json* found = entry.Find(name);
    return found && *found == Json(true);
}

Json& FindId(Json& list, int32_t id, int32_t refusal)
{
    const auto found = std::ranges::find(Entries(list), id, [](const Json& entry) { return Number(entry, "id"); });
    if (found == Entries(list).end()) throw WebServices::Refusal{.code = refusal, .text = "There is none"};
    return *found;
}

Json Complete(std::string_view defaults, const Json& entry)
{
    Json whole = Json::Parse(defaults).value();
    if (const auto* members = entry.As<Json::Object>())
        for (const auto& [name, value] : *members)
            whole[name] = value;
    return whole;
}

Json CompleteList(Json& list, const std::function<Json(const Json& entry)>& complete)
{
    Json::Array whole;
    for (const Json& entry : Entries(list))
        whole.push_back(complete(entry));
    return whole;
}
}
