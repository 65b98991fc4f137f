#include "text/Crypto.h"
#include "text/Encoding.h"
#include "webapi/ConfigService.h"
#include "webapi/RemoteConfig.h"

namespace GameMain::API
{
namespace
{
// For the log, by ConfigOrigin.
constexpr std::string_view OriginTexts[] = {
    "No settings loaded this session and no local cache file exists; using default values.",
    "No settings loaded this session; using cached values from a previous session.",
    "New settings loaded this session; update values accordingly."};

// Patterns are sent as Base64, so that they need no escaping. Those that can't be decoded are left out.
std::vector<std::string> ReadPatterns(const std::string& json)
{
    const auto list = Json::Parse(json);
    const auto* entries = list ? list->As<Json::Array>() : nullptr;
    if (!entries) return {};
    std::vector<std::string> patterns;
    for (const Json& entry : *entries)
    {
        const auto* base64 = entry.As<std::string>();
        const auto bytes = base64 ? FromBase64(*base64) : std::nullopt;
        if (bytes) patterns.push_back(RepairUtf8(std::string(bytes->begin(), bytes->end())));
    }
    return patterns;
}

// The second arguments are the defaults for keys that the operators haven't set. Some differ from the initial values in
// RemoteConfig.h, which hold until this has run. A server with its own configuration keeps some of them.
void ReadKeys(RemoteGameConfig& config)
{
    const auto get = [](std::string_view key, auto defaultValue) { return CloudConfig::Get(key, defaultValue); };
    config.EffectFix = get("effectFix", true);
    config.EventValentine = get("eventValentine", false);
    config.EventHalloween = get("eventHalloween", false);
    config.EventRamadan = get("eventRamadan", false);
    config.EventEaster = get("eventEaster", false);
    config.HighlightEffect = get("highlightEffect", false);
    config.CloudShadowEffect = get("cloudShadowEffect", false);
    config.PatchV14 = get("patchV14", true);
    config.IsMallEnabled = get("mallEnabled", true);
    config.IsCollectionEnabled = get("collectionEnabled", false);
    config.IsAttendanceEnabled = get("attendanceEnabled", false);
    config.IsViewEquipmentEnabled = get("viewEquipmentEnabled", false);
    config.LinkPrivacy = get("linkPrivacy", "");
    config.LinkRegister = get("linkRegister", "");
    config.LinkRules = get("linkRules", "");
    config.LinkTerms = get("linkTerms", "");
    config.LinkAccountDelete = get("linkAccountDelete", "");
    config.LinkDiscord = get("linkDiscord", "");
    config.LinkTelegram = get("linkTelegram", "");
    config.LinkWeb = get("linkWeb", "");
    config.LinkHelp = get("linkHelp", "");
    config.AttackRange = get("attackRange", 0.2f);
    config.AutoTargetAttack = get("autoTargetAttack", false);
    config.AutoHunt = get("autoHunt", true);
    config.AutoHuntPick = get("autoHuntPick", false);
    config.SensivityIOSFix = get("sensivityIOSFix", false);
    config.SensivityAndroidFix = get("sensivityAndroidFix", false);
    config.SensivityIOSCameraYFix = get("sensivityIOSCameraYFix", 1.0f);
    config.SensivityAndroidCameraYFix = get("sensivityAndroidCameraYFix", 1.0f);
    config.SensivityIOSCameraAccelYFix = get("sensivityIOSCameraAccelYFix", 1.0f);
    config.SensivityAndroidCameraAccelYFix = get("sensivityAndroidCameraAccelYFix", 1.0f);
    config.SensivityIOSCameraXFix = get("sensivityIOSCameraXFix", 1.0f);
    config.SensivityAndroidCameraXFix = get("sensivityAndroidCameraXFix", 1.0f);
    config.SensivityIOSCameraAccelXFix = get("sensivityIOSCameraAccelXFix", 1.0f);
    config.SensivityAndroidCameraAccelXFix = get("sensivityAndroidCameraAccelXFix", 1.0f);
    config.EnableTutorial = get("enableTutorial", true);
    config.EffectFixGuid = get("effectFixGuid", true);
    config.EnableGrabPet = get("enableGrabPet", false);
    config.ChatRegex = ReadPatterns(CloudConfig::GetJson("chatRegex", "[]"));
    config.ChatTextLimit = get("chatTextLimit", 32);
    config.ChatTime = get("chatTime", 3);
    config.ShoutTime = get("shoutTime", 300);
    config.ShoutLevelLimit = get("shoutLevelLimit", 30);
    config.ReviveTime = get("reviveTime", 120);
}
}

void RemoteConfig::ApplyRemoteConfig(ConfigOrigin origin)
{
    Platform::Log::Write(LogLevel::Info, OriginTexts[size_t(origin)], "RemoteConfig");
    ReadKeys(Global);
    const auto settings = std::make_shared<ConfigService>();
    settings->Finished.Add(*this, [this](const auto& sender) {
        if (!sender.Response.IsApplied) LoadCache();
    });
    settings->Run();
}
}
