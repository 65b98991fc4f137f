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
constexpr std::string_view JsonType = "application/json", HtmlType = "text/html";

// Replaces the path's numbers, and appends them to `numbers`: "mailbox/3/77/claim/5" becomes "mailbox/#/#/claim/#".
std::string RouteOf(std::string_view path, std::vector<int32_t>& numbers)
{
    std::string route;
    while (!path.empty())
    {
        const std::string_view part = path.substr(0, path.find('/'));
        path.remove_prefix(std::min(path.size(), part.size() + 1));
        int32_t number = 0;
        const bool isNumber = ReadNumber(part, number);
        if (isNumber) numbers.push_back(number);
        if (!route.empty()) route += '/';
        route += isNumber ? "#" : part;
    }
    return route;
}

// Returns none if there is no such picture. A name with a slash could lead out of the folder.
std::optional<std::string> ReadPicture(const std::string& name)
{
    if (name.find('/') != name.npos) return {};
    return Files::Read(ProjectFile("devserver/pictures/" + name));
}
}

WebServices::WebServices(World& world, uint16_t port, uint16_t accountPort, uint16_t gamePort)
    : _world(world), _accountPort(accountPort), _gamePort(gamePort)
{
    constexpr size_t MaxRequests = 100;
    const auto addRequest = [this](std::shared_ptr<HttpConnection> connection, WebRequest request) {
        if (Requests.size() == MaxRequests) Requests.erase(Requests.begin());
        Requests.push_back(request);
        _pending.push_back({Clock::RealTime(), std::move(connection), std::move(request)});
    };
    const auto onRequest = [addRequest, id = Life.Id()](std::shared_ptr<HttpConnection> connection,
                                                        WebRequest request) {
        MainQueue::Post([=] {
            if (IsAlive(id)) addRequest(connection, request);
        });
    };
    _listener = TcpListener::Listen({.port = port}, [onRequest](std::shared_ptr<TcpSocket> socket) {
        std::make_shared<HttpConnection>(std::move(socket))->Receive(onRequest);
    });
}

void WebServices::Update()
{
    if (Fault == WebFault::Silent) return;
    for (PendingRequest& pending : std::exchange(_pending, {}))
        if (Clock::RealTime() < pending.receivedAt + Delay)
            _pending.push_back(std::move(pending));
        else
            Respond(pending.request, *pending.connection);
}

void WebServices::Respond(const WebRequest& request, HttpConnection& connection)
{
    constexpr std::string_view Pages = "pages/", Pictures = "pictures/";
    if (Fault == WebFault::Wrong) return connection.Respond(502, HtmlType, "<html>Bad gateway</html>");
    if (Fault == WebFault::Huge) return connection.Respond(200, JsonType, std::string(20'000'000, '['));

    if (request.path.starts_with(Pages)) return SendPage(request, request.path.substr(Pages.size()), connection);
    if (request.path.starts_with(Pictures))
    {
        const auto picture = ReadPicture(request.path.substr(Pictures.size()));
        return picture ? connection.Respond(200, "image/jpeg", *picture)
                       : connection.Respond(404, HtmlType, "There is no such picture.");
    }
    // Clients expect these settings alone, not wrapped like the data of other services.
    if (request.path == "api/operators") return connection.Respond(200, JsonType, GetOperators({request}).Write());
    connection.Respond(200, JsonType, CallHandler(request));
}

void WebServices::SendPage(const WebRequest& request, const std::string& name, HttpConnection& connection)
{
    constexpr std::string_view Head =
        "<!doctype html><meta name=viewport content='width=device-width'>"
        "<style>body{max-width:40em;margin:3em auto;padding:0 1em;font:1.1em/1.5 sans-serif}</style>";
    const Json* page = Data("pages").Find(name);
    if (!page) return connection.Respond(404, HtmlType, "There is no such page.");
    const std::string content = Translate(*page->As<std::string>(), request.Header("Accept-Language"));
    connection.Respond(200, "text/html; charset=utf-8", std::string(Head) + content);
}

std::string WebServices::CallHandler(const WebRequest& request)
{
    Call call{request, {}, Json::Parse(request.body).value_or(Json())};
    const std::string language = request.Header("Accept-Language");
    const std::string route = request.method + " " + RouteOf(request.path, call.numbers);
    if (const auto found = GameHandlers.find(route); found != GameHandlers.end())
        return Translate(CallGame(call, found->second), language).Write();
    if (const auto found = PlainHandlers.find(route); found != PlainHandlers.end())
        return Translate(CallPlain(call, found->second), language).Write();
    VuriZaz::Log::Error("WebServices.CallHandler({}) - There is no handler", route);
    return R"({"status":false,"errors":["Unknown address"],"encrypted":false,"data":null})";
}

Json WebServices::CallPlain(const Call& call, Handler handler)
{
    try
    {
        return Json::Object{{"status", true}, {"errors", Json::Array{}}, {"data", (this->*handler)(call)}};
    }
    catch (const Refusal& refusal)
    {
        return Json::Object{{"status", false}, {"errors", Json::Array{refusal.text}}, {"data", {}}};
    }
}

Json WebServices::CallGame(Call& call, Handler handler)
{
    const auto withCode = [](bool status, int32_t code) {
        return Json::Object{{"status", status}, {"errorCode", code}, {"encrypted", false}, {"data", {}}};
    };
    if (!IdentifyPlayer(call)) return withCode(false, SAS_INVALID_SIGNATURE);
    try
    {
        // Must be translated before the encryption. CallHandler() translates the rest of the response.
        const Json data = Translate((this->*handler)(call), call.request.Header("Accept-Language"));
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

// The signature is in the query, "GET mailbox/1/77?sas=abc&epochTime=5", or in the same members of the body. Requests
// that name no player need none.
bool WebServices::IdentifyPlayer(Call& call)
{
    if (call.numbers.size() < 2) return true;
    const auto parameter = [&](std::string_view name) {
        const Json* member = call.body.Find(name);
        if (!member) return WebAddress::QueryValue("?" + call.request.query, name).value_or("");
        return member->As<std::string>() ? *member->As<std::string>() : member->Write();
    };
    // The first number is that of the server.
    const auto pid = uint32_t(call.numbers[1]);
    if (parameter("sas") != _world.SignLink(pid, parameter("epochTime"))) return false;
    call.character = _world.FindCharacter([pid](const Character& one) { return one.info.Id == pid; });
    call.player = _world.FindByPid(pid).player;
    return call.character;
}

std::string WebServices::Call::AddressOf(const std::string& path) const
{
    return fmt::format("http://{}{}", request.Header("Host"), path);
}

// Returns a random initialisation vector and the encrypted text.
std::string WebServices::Encrypt(const Json& data)
{
    const auto* passPhrase = Data("passPhrase").As<std::string>();
    const auto key = Sha256(BytesOf(passPhrase ? *passPhrase : ""));
    auto bytes = Random::SecureBytes(sizeof(Key128));
    Key128 initialisationVector;
    std::ranges::copy(bytes, initialisationVector.begin());
    const auto encrypted = EncryptAes256Cbc(key, initialisationVector, BytesOf(data.Write()));
    bytes.insert(bytes.end(), encrypted.begin(), encrypted.end());
    return ToBase64(bytes);
}

Json& FindById(Json& list, int32_t id, WebCode refusal)
{
    const auto found = std::ranges::find(Entries(list), id, [](const Json& entry) { return Number(entry, "id"); });
    // Needs no translation: clients show the text of the code instead.
    if (found == Entries(list).end()) throw WebServices::Refusal{.code = refusal, .text = "There is none"};
    return *found;
}
}
