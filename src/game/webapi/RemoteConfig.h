#pragma once
#include "core/Singleton.h"
#include "text/Json.h"
#include "web/CloudConfig.h"
#include <map>

namespace GameMain::API
{
// Switches, links and limits that the operators set.
struct RemoteSettings
{
    bool EffectFix = true, AutoHunt = true;
    bool EventValentine = false, EventHalloween = false, EventRamadan = false, EventEaster = false;
    bool HighlightEffect = true, CloudShadowEffect = true, PatchV14 = true;
    bool IsMallEnabled = false, IsCollectionEnabled = false, IsAttendanceEnabled = false,
         IsViewEquipmentEnabled = false;
    std::string LinkAccountDelete, LinkPrivacy, LinkRegister, LinkRules, LinkTerms, LinkDiscord, LinkTelegram, LinkWeb,
        LinkHelp;
    float AttackRange = 0.2f;
    bool AutoTargetAttack = false, AutoHuntPick = false, EnableTutorial = false, EnableGrabPet = true;
    bool EffectFixGuid = true, SensivityIOSFix = false, SensivityAndroidFix = false;
    float SensivityIOSCameraXFix = 1, SensivityAndroidCameraXFix = 1, SensivityIOSCameraAccelXFix = 1,
          SensivityAndroidCameraAccelXFix = 1;
    float SensivityIOSCameraYFix = 1, SensivityAndroidCameraYFix = 1, SensivityIOSCameraAccelYFix = 1,
          SensivityAndroidCameraAccelYFix = 1;
};
struct RemoteGameConfig : RemoteSettings
{
    // The configuration of a single server doesn't copy these from the global one.
    std::vector<std::string> ChatRegex;
    int32_t ChatTextLimit = 96;
    int32_t ChatTime = 3, ShoutTime = 300; // seconds
    int32_t ShoutLevelLimit = 30;
    int32_t ReviveTime = 120; // seconds
};

// The remote configuration: one for all servers, and one for each server that differs. Use `GetCurrentServer` to read
// it.
class RemoteConfig : public Singleton<RemoteConfig>
{
public:
    RemoteGameConfig Global;

    RemoteGameConfig& GetCurrentServer(); // of the selected server
    // The global one if there is none; a new one begins as its copy.
    RemoteGameConfig& GetServerConfig(int32_t serverId, bool isCreate);
    void SetServerConfig(int32_t serverId, RemoteGameConfig config) { _serverConfigs[serverId] = std::move(config); }

    // Reads the values for all servers from the cloud configuration, then requests the game server's settings.
    void ApplyRemoteConfig(ConfigOrigin origin);

    // Applies {"settings": [{"key", "value", "serverOverrides": {"3": true} or null}]}. Throws at an entry that can't
    // be read; the entries before it stay applied.
    void LoadCacheValues(const Json& content);

    // The cache has the server's last settings, still encrypted, for a start without the server.
    static void SaveCache(const std::string& config);
    static void ClearCache() { SaveCache({}); }
    // Applies the cached settings and returns their JSON; clears an unusable cache and returns "".
    std::string LoadCache();

private:
    std::map<int32_t, RemoteGameConfig> _serverConfigs;

public:
    Lifetime Life;
};
}
