#include "runtime/Clock.h"
#include "server/web/MarketSearch.h"
#include "server/web/WebServices.h"
#include "text/Crypto.h"
#include "text/Encoding.h"
#include "text/Format.h"
#include <algorithm>
#include <charconv>

// The plain services: lists of servers, channels and notices, the content of chests, the market, and reports.
namespace DevServer
{
const std::map<std::string, WebServices::Handler> WebServices::PlainHandlers{
    {"POST api/farm", &WebServices::GetFarm},
    {"GET api/region/#", &WebServices::GetRegions},
    {"GET api/server/#/channels", &WebServices::GetChannels},
    {"GET api/farm/#/announcement", &WebServices::GetAnnouncements},
    {"GET api/server/#/notices", &WebServices::GetNotices},
    {"GET api/server/#/locales", &WebServices::GetLocales},
    {"POST #/#/chest-loot/#", &WebServices::GetChestContent},
    {"POST api/shop/#", &WebServices::SearchMarket},
    {"POST #/whisper", &WebServices::AcceptReport},
    {"POST #/general", &WebServices::AcceptReport},
};

Json WebServices::GetFarm(const Call&)
{
    return Complete(R"({"farm_id":1,"name":"Corvane","server_url":"","download_url":""})", Data("farm"));
}

Json WebServices::GetOperators(const Call& call)
{
    // Clients block chat lines that match one of these regular expressions.
    const std::string advertising = ToBase64(BytesOf(R"((cheap|buy|sell)\W+gold|www\.)"));
    Json settings =
        Json::Object{{"chatTextLimit", 96},  {"viewEquipmentEnabled", true}, {"enableGrabPet", true},
                     {"autoHuntPick", true}, {"highlightEffect", true},      {"chatRegex", Json::Array{advertising}}};
    if (const auto* pages = Data("pages").As<Json::Object>())
        for (const auto& [name, page] : *pages)
            settings["link" + name] = call.AddressOf("/pages/" + name);
    return settings;
}

Json WebServices::GetRegions(const Call&)
{
    Json regions = Data("regions");
    for (Json& region : Entries(regions))
        for (Json& group : Entries(region["groups"]))
        {
            group = Complete(R"({"is_recommended_server":false,"recommended_server_condition_type":""})", group);
            for (Json& server : Entries(group["servers"]))
            {
                server = Complete(
                    R"({"is_new":false,"is_recommended":false,"current_user_count":0,"in_maintanance":false,"auth_ip":"127.0.0.1"})",
                    server);
                server["internal_id"] = Number(server, "id");
                server["auth_port"] = int32_t(_accountPort);
                server["channels"] = {}; // requested separately
            }
        }
    return regions;
}

// Returns the channels of a server. All of them lead to the same game server.
Json WebServices::GetChannels(const Call& call)
{
    const int32_t serverId = call.numbers[0];
    const auto complete = [this, number = 0](const Json& channel) mutable {
        Json completed =
            Complete(R"({"name":"","ip_address":"127.0.0.1","port":0,"status":"EMPTY","is_premium":false})", channel);
        completed["name"] = std::to_string(++number);
        completed["port"] = int32_t(_gamePort);
        return completed;
    };
    for (Json& region : Entries(Data("regions")))
        for (Json& group : Entries(region["groups"]))
            for (Json& server : Entries(group["servers"]))
                if (Number(server, "id") == serverId) return CompleteList(server["channels"], complete);
    throw Refusal{.text = Token("WEB_NO_SERVER")};
}

Json WebServices::GetAnnouncements(const Call&)
{
    return CompleteList(Data("announcements"), [](const Json& one) {
        return Complete(R"({"title":"","content":"","is_pre_notice":false})", one);
    });
}

Json WebServices::GetNotices(const Call&)
{
    return CompleteList(Data("notices"), [](const Json& notice) {
        return Complete(
            R"({"id":1,"content":"","type":0,"display_date":"2026-01-01 00:00:00","display_interval":600,"repetition_count":-1})",
            notice);
    });
}

Json WebServices::GetChestContent(const Call& call)
{
    const int32_t chestVnum = call.numbers[2];
    const Json* items = Data("chests").Find(std::to_string(chestVnum));
    return Json::Object{{"data", Json::Object{{"type", "all"}, {"items", items ? *items : Json()}}}};
}

// Refuses the call unless its hash proves that the sender knows the account's password.
void WebServices::CheckPassword(const Call& call)
{
    const Account* account = _world.FindAccount(Text(call.body, "u"));
    const std::string proof = account ? account->name + account->password + Text(_world.web, "digestSuffix") : "";
    if (!account || Text(call.body, "hash") != Upper(Hex(Md5(BytesOf(proof)))))
        throw Refusal{.text = Token("WEB_WRONG_ACCOUNT")};
}

Json WebServices::SearchMarket(const Call& call)
{
    constexpr int32_t PageSize = 10;
    constexpr std::string_view PageField = "page=";
    CheckPassword(call);
    const auto offers = MarketSearch(call.body).Find(_world.offlineShops);
    const int32_t total = int32_t(offers.size()), lastPage = std::max(1, (total + PageSize - 1) / PageSize);

    const std::string& query = call.request.query;
    int32_t page = 1;
    if (query.starts_with(PageField))
        std::from_chars(query.data() + PageField.size(), query.data() + query.size(), page);
    page = std::clamp(page, 1, lastPage);

    const auto addressOfPage = [&](int32_t number) {
        if (number < 1 || number > lastPage) return Json();
        return Json(call.AddressOf(fmt::format("/{}?page={}", call.request.path, number)));
    };
    Json::Array offersOfPage;
    for (int32_t i = (page - 1) * PageSize; i < std::min(total, page * PageSize); ++i)
    {
        const OfflineshopItemInfo& offer = *offers[size_t(i)];
        offersOfPage.push_back(OfferToJson(offer, _world.offlineShops.at(offer.OwnerId)));
    }
    return Json::Object{{"data", std::move(offersOfPage)},
                        {"next_page_url", addressOfPage(page + 1)},
                        {"prev_page_url", addressOfPage(page - 1)},
                        {"total", total},
                        {"current_page", page},
                        {"last_page", lastPage}};
}

// Reports of players are accepted, but nobody reads them.
Json WebServices::AcceptReport(const Call& call)
{
    CheckPassword(call);
    return {};
}
}
