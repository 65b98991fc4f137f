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

// Sets one of the two switches that the game server controls. Ignores other keys.
void ParseSet(RemoteGameConfig& config, std::string_view key, const std::string& value)
{
    bool* target = nullptr;
    if (key == "Collection.IsEnabled") target = &config.IsCollectionEnabled;
    if (key == "Attendance.IsEnabled") target = &config.IsAttendanceEnabled;
    if (!target) return;
    const std::string word = Lower(Trim(value));
    if (word != "true" && word != "false")
        throw std::runtime_error(fmt::format("{}: \"{:.40}\" is neither true nor false", key, value));
    *target = word == "true";
}

int32_t ParseServerId(const std::string& name)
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
    RemoteGameConfig& created = _serverConfigs[serverId];
    static_cast<RemoteSettings&>(created) = Global; // without the fields of RemoteGameConfig itself
    return created;
}

RemoteGameConfig& RemoteConfig::GetCurrentServer()
{
    const auto server = GameData::Instantiated() ? GameData::Instance().GetGameServer() : nullptr;
    return server ? GetServerConfig(server->InternalId, /*isCreate=*/false) : Global;
}

void RemoteConfig::LoadCacheValues(const Json& content)
{
    for (const Json& entry : JsonRecord(content).List("settings"))
    {
        std::string key, value;
        const JsonRecord setting(entry);
        setting("key", key);
        setting("value", value);
        // Reads all server IDs before applying anything, so that an entry with an invalid one changes nothing.
        std::vector<std::pair<int32_t, std::string>> overrides;
        if (const auto* members = JsonTreeUtil::GetProperty<Json::Object>(entry, "serverOverrides"))
            for (const auto& [server, serverValue] : *members)
                overrides.emplace_back(ParseServerId(server), TextOfValue(serverValue));
        ParseSet(Global, key, value);
        for (const auto& [serverId, serverValue] : overrides)
            ParseSet(GetServerConfig(serverId, /*isCreate=*/true), key, serverValue);
    }
}

void RemoteConfig::SaveCache(const std::string& encryptedSettings) { Preferences::Set(CacheKey, encryptedSettings); }

std::string RemoteConfig::LoadCache()
{
    const std::string cached = Preferences::Get(CacheKey, "");
    if (cached.empty()) return {};
    try
    {
        std::string error;
        const std::string text = ApiDecryption::Decrypt(cached);
        const auto content = Json::Parse(text, &error);
        if (!content) throw std::runtime_error(error);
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
