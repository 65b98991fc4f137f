#include "webapi/RemoteConfig.h"
#include "machine/Preferences.h"
#include "model/GameData.h"
#include "text/Encoding.h"
#include "text/ReadNumber.h"
#include "webapi/ApiDecryption.h"
#include "webapi/JsonRecord.h"

namespace GameMain::API
{
namespace
{
constexpr std::string_view CacheKey = "RemoteConfigCache";

void ParseSet(RemoteGameConfig& config, std::string_view key, const std::string& value)
{
    bool* target = key == "Collection.IsEnabled"   ? &config.IsCollectionEnabled
                   : key == "Attendance.IsEnabled" ? &config.IsAttendanceEnabled
                                                   : nullptr;
    if (!target) return;
    const std::string word = Lower(Trim(value));
    if (word != "true" && word != "false")
        throw std::runtime_error(fmt::format("{}: \"{:.40}\" is neither true nor false", key, value));
    *target = word == "true";
}

int32_t ParseServer(const std::string& name)
{
    int32_t id;
    if (!ReadNumber(name, id)) throw std::runtime_error(fmt::format("\"{:.40}\" is no server", name));
    return id;
}

std::string TextOfValue(const Json& value)
{
    const auto* text = value.As<std::string>();
    return text ? *text : value.Write();
}
}

RemoteGameConfig& RemoteConfig::GetServerConfig(int32_t serverId, bool isCreate)
{
    const auto found = _serverConfigs.find(serverId);
    if (found != _serverConfigs.end()) return found->second;
    if (!isCreate) return Global;
    RemoteGameConfig& made = _serverConfigs[serverId];
    static_cast<RemoteSettings&>(made) = Global;
    return made;
}

RemoteGameConfig& RemoteConfig::GetCurrentServer()
{
    const auto server = GameData::Instantiated() ? GameData::Instance().GetGameServer() : nullptr;
    return server ? GetServerConfig(server->InternalId, false) : Global;
}

void RemoteConfig::LoadCacheValues(const Json& content)
{
    for (const Json& entry : JsonRecord(content).List("settings"))
    {
        std::string key, value;
        const JsonRecord setting(entry);
        setting("key", key);
        setting("value", value);
        const auto* overrides = JsonTreeUtil::GetProperty<Json::Object>(entry, "serverOverrides");
        std::vector<std::pair<int32_t, std::string>> pairs;
        if (overrides)
            for (const auto& [server, own] : *overrides)
                pairs.emplace_back(ParseServer(server), TextOfValue(own));
        ParseSet(Global, key, value);
        for (const auto& [server, own] : pairs)
            ParseSet(GetServerConfig(server, true), key, own);
    }
}

void RemoteConfig::SaveCache(const std::string& config) { Preferences::Set(CacheKey, config); }

std::string RemoteConfig::LoadCache()
{
    const std::string cached = Preferences::Get(CacheKey, "");
    if (cached.empty()) return {};
    try
    {
        std::string fault, text = ApiDecryption::Decrypt(cached);
        const auto content = Json::Parse(text, &fault);
        if (!content) throw std::runtime_error(fault);
        LoadCacheValues(*content);
        return text;
    }
    catch (const std::exception& failure)
    {
        Log::Error("RemoteConfig.LoadCache - {}", failure.what());
        ClearCache();
        return {};
    }
}
}
