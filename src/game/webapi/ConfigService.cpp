#include "webapi/ConfigService.h"
#include "core/Log.h"
#include "webapi/RemoteConfig.h"

namespace GameMain::API
{
void ConfigServiceResponse::Fields(ConfigServiceResponse& self, const JsonRecord& json)
{
    try
    {
        RemoteConfig::Instance().LoadCacheValues(json.Object());
    }
    catch (const std::exception& failure)
    {
        return Log::Error("ConfigService - {}", failure.what());
    }
    self.IsApplied = true;
    std::string raw;
    json.IfGiven("data_raw", raw);
    if (raw.empty()) Log::Error("ConfigService - The settings came unencrypted and aren't kept");
    RemoteConfig::SaveCache(raw);
}
}
