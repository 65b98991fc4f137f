#pragma once
#include "webapi/WebCommand.h"

namespace GameMain::API
{
// Reading the reply changes RemoteConfig.
struct ConfigServiceResponse
{
    bool IsApplied = false; // false if the settings can't be read; then RemoteConfig keeps its last ones
    static void Fields(ConfigServiceResponse& self, const JsonRecord& json);
};
// Requests the operators' settings.
struct ConfigService final : GameApiServerCommand<ConfigServiceResponse>
{
    ConfigService() : GameApiServerCommand(Method::Get, "config/settings/") {}
};
}
