#include "runtime/Clock.h"
#include "server/web/MarketSearch.h"
#include "server/web/WebServices.h"
#include "text/Crypto.h"
#include "text/Encoding.h"
#include "text/Format.h"
#include <algorithm>
#include <charconv>

namespace DevServer
{
const std::map<std::string, WebServices::Answer> WebServices::PlainAnswers{
    {"POST api/farm", &WebServices::Farm},
    {"GET api/region/#", &WebServices::Regions},
    {"GET api/server/#/channels", &WebServices::Channels},
    {"GET api/farm/#/announcement", &WebServices::Announcements},
    {"GET api/server/#/notices", &WebServices::Notices},
    {"GET api/server/#/locales", &WebServices::Locales},
    {"POST #/#/chest-loot/#", &WebServices::Chest},
    {"POST api/shop/#", &WebServices::Market},
    {"POST #/whisper", &WebServices::Report},
    {"POST #/general", &WebServices::Report},
};

Json WebServices::Farm(const Call&)
{
    return Complete(R"({"farm_id":1,"name":"Corvane","server_url":"","download_url":""})", Data("farm"));
}

Json WebServices::Operators(const Call& call)
{
    const std::string advertising = ToBase64(BytesOf(R"((cheap|buy|sell)\W+gold|www\.)"));
    Json settings =
        Json::Object{{"chatTextLimit", 96},  {"viewEquipmentEnabled", true}, {"enableGrabPet", true},
                     {"autoHuntPick", true}, {"highlightEffect", true},      {"chatRegex", Json::Array{advertising}}};
    if (const auto* pages = Data("pages").As<Json::Object>())
        for (const auto& [name, page] : *pages)
            settings["link" + name] = call.Address("/pages/" + name);
    return settings;
}

Json WebServices::Regions(const Call&)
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
Json WebServices::Channels(const Call& call)
{
    for (Json& region : Entries(Data("regions")))
        for (Json& group : Entries(region["groups"]))
            for (Json& server : Entries(group["servers"]))
            {
                if (Number(server, "id") != call.numbers[0]) continue;
                Json::Array channels;
                for (const Json& channel : Entries(server["channels"]))
                {
                    channels.push_back(
                        Complete(R"({"name":"","ip_address":"127.0.0.1","port":0,"status":"EMPTY","is_premium":false})",
                                 channel));
                    channels.back()["name"] = std::to_string(channels.size());
                    channels.back()["port"] = int32_t(_gamePort);
                }
                return channels;
            }
    throw Refusal{.text = Token("WEB_NO_SERVER")};
}

Json WebServices::Announcements(const Call&)
{
    return CompleteList(Data("announcements"), [](const Json& one) {
        return Complete(R"({"title":"","content":"","is_pre_notice":false})", one);
    });
}

Json WebServices::Notices(const Call&)
{
    return CompleteList(Data("notices"), [](const Json& notice) {
        return Complete(
            R"({"id":1,"content":"","type":0,"display_date":"2026-01-01 00:00:00","display_interval":600,"repetition_count":-1})",
            notice);
    });
}

Json WebServices::Chest(const Call& call)
{
    const Json* items = Data("chests").Find(std::to_string(call.numbers[2]));
    return Json::Object{{"data", Json::Object{{"type", "all"}, {"items", items ? *items : Json()}}}};
}

// Throws unless the request proves that the sender knows the account's password.
void WebServices::CheckAccount(const Call& call)
{
    const Account* account = _world.FindAccount(Text(call.body, "u"));
    const std::string proof = account ? account->name + account->password + Text(_world.web, "digestSuffix") : "";
    if (!account || Text(call.body, "hash") != Upper(Hex(Md5(BytesOf(proof)))))
        throw Refusal{.text = Token("WEB_WRONG_ACCOUNT")};
}

Json WebServices::Market(const Call& call)
{
    constexpr int32_t PageSize = 10;
    CheckAccount(call);
    const auto offers = MarketSearch(call.body).Find(_world.offlineShops);
    const std::string& query = call.request.query;
    int32_t page = 1;
    if (query.starts_with("page=")) std::from_chars(&query[5], &query[0] + query.size(), page);
    const int32_t total = int32_t(offers.size()), last = std::max(1, (total + PageSize - 1) / PageSize);
    page = std::clamp(page, 1, last);
    const auto address = [&](int32_t other) {
        const std::string host = call.request.Header("Host");
        return other < 1 || other > last ? Json()
                                         : Json(fmt::format("http://{}/{}?page={}", host, call.request.path, other));
    };
    Json::Array told;
    for (int32_t i = (page - 1) * PageSize; i < std::min(total, page * PageSize); ++i)
        told.push_back(TellOffer(*offers[size_t(i)], _world.offlineShops.at(offers[size_t(i)]->OwnerId)));
    return Json::Object{{"data", std::move(told)},
                        {"next_page_url", address(page + 1)},
                        {"prev_page_url", address(page - 1)},
                        {"total", total},
                        {"current_page", page},
                        {"last_page", last}};
}

Json WebServices::Report(const Call& call)
{
    CheckAccount(call);
    return {};
}
}
