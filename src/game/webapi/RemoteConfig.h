#pragma once
#include "core/Singleton.h"
#include "text/Json.h"
#include "web/CloudConfig.h"
#include <map>

namespace GameMain::API
{
// Switches, links and limits that the operators set. EffectFix, EffectFixGuid, PatchV14, EnableTutorial and the values
// for iOS have no effect here; those for Android apply to all devices. The initial values hold until the first
// ApplyRemoteConfig(), which has other defaults for some keys: see RemoteConfigKeys.cpp.
struct RemoteSettings
{
    bool EffectFix = true, AutoHunt = true;
    // Events change the look of fallen stars.
    bool EventValentine = false, EventHalloween = false, EventRamadan = false, EventEaster = false;
    // HighlightEffect: outlines around characters.
    bool HighlightEffect = true, CloudShadowEffect = true, PatchV14 = true;
    bool IsMallEnabled = false, IsCollectionEnabled = false, IsAttendanceEnabled = false,
         IsViewEquipmentEnabled = false;
    std::string LinkAccountDelete, LinkPrivacy, LinkRegister, LinkRules, LinkTerms, LinkDiscord, LinkTelegram, LinkWeb,
        LinkHelp;
    float AttackRange = 0.2f; // base range of normal attacks, map units
    // AutoTargetAttack: selecting the nearest enemy also attacks it. AutoHuntPick: auto-hunt picks items up.
    // EnableGrabPet: pets do.
    bool AutoTargetAttack = false, AutoHuntPick = false, EnableTutorial = false, EnableGrabPet = true;
    // SensivityAndroidFix doubles the sensitivity of touches. The numbers below are factors for the camera's speed and,
    // with "Accel", for the time that it takes to reach this speed.
    bool EffectFixGuid = true, SensivityIOSFix = false, SensivityAndroidFix = false;
    float SensivityIOSCameraXFix = 1, SensivityAndroidCameraXFix = 1, SensivityIOSCameraAccelXFix = 1,
          SensivityAndroidCameraAccelXFix = 1;
    float SensivityIOSCameraYFix = 1, SensivityAndroidCameraYFix = 1, SensivityIOSCameraAccelYFix = 1,
          SensivityAndroidCameraAccelYFix = 1;
};
struct RemoteGameConfig : RemoteSettings
{
    // A server that gets its own configuration copies the settings above from the global one, but not these: it has the
    // defaults below, whatever the operators have set.
    std::vector<std::string> ChatRegex;    // a chat line that matches one of these is shown to its sender only
    int32_t ChatTextLimit = 96;            // characters
    int32_t ChatTime = 3, ShoutTime = 300; // seconds between two lines
    int32_t ShoutLevelLimit = 30;          // lowest level that may shout
    int32_t ReviveTime = 120;              // seconds
};

// The remote configuration: one for all servers, and one for each server that differs. Read it with GetCurrentServer().
class RemoteConfig : public Singleton<RemoteConfig>
{
public:
    RemoteGameConfig Global; // for all servers without their own

    RemoteGameConfig& GetCurrentServer(); // of the selected server, see below
    // Returns the server's configuration. If it has none, creates it (`isCreate`) or returns the global one. Server IDs
    // in this class are GameServer::InternalId.
    RemoteGameConfig& GetServerConfig(int32_t serverId, bool isCreate);
    void SetServerConfig(int32_t serverId, RemoteGameConfig config) { _serverConfigs[serverId] = std::move(config); }

    // Reads the values for all servers from the cloud configuration, then requests the game server's settings.
    void ApplyRemoteConfig(ConfigOrigin origin);

    // Applies the game server's settings: {"settings": [{"key", "value", "serverOverrides"}, ...]}. An override such as
    // {"3": true} is the value for server 3. Throws at an entry that can't be read; the entries before it stay applied.
    void LoadCacheValues(const Json& content);

    // The cache keeps the game server's last settings, for when it can't be reached. They stay encrypted.
    static void SaveCache(const std::string& encryptedSettings);
    static void ClearCache() { SaveCache({}); }
    // Applies the cached settings and returns their JSON; clears an unusable cache and returns "".
    std::string LoadCache();

private:
    std::map<int32_t, RemoteGameConfig> _serverConfigs;

public:
    Lifetime Life; // ends the event handlers of this object with it
};
}
