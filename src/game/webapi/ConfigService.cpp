#include "webapi/ConfigService.h"
#include "core/Log.h"
#include "webapi/RemoteConfig.h"

namespace GameMain::API
{
void ConfigServiceResponse::Fields(ConfigServiceResponse& self, const JsonRecord& json)
{
    try
    {
        RemoteConfig::Instance().LoadCacheValues(json.Object()); // applies them: not only cached ones, despite its name
    }
    catch (const std::exception& failure)
    {
        return Log::Error("ConfigService - {}", failure.what());
    }
    self.IsApplied = true;
    std::string encryptedSettings;
    json.IfGiven("data_raw", encryptedSettings); // see GameApiServerResponse
    if (encryptedSettings.empty()) Log::Error("ConfigService - The settings came unencrypted and aren't kept");
    RemoteConfig::SaveCache(encryptedSettings); // an empty text clears the cache
}
}
