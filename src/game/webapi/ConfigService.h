#pragma once
#include "webapi/WebCommand.h"

namespace GameMain::API
{
struct ConfigServiceResponse // passes the settings to RemoteConfig, which keeps its last ones if these can't be read
{
    bool IsApplied = false;
    static void Fields(ConfigServiceResponse& self, const JsonRecord& json);
};
struct ConfigService final : GameApiServerCommand<ConfigServiceResponse>
{
    ConfigService() : GameApiServerCommand(Method::Get, "config/settings") { SetCommand(""); }
};
}
