#include "ItemWindows.h"
#include "webapi/RemoteConfig.h"

using namespace GameMain;

Ref<MainWindows> OpenItemWindows(const Ref<Object>& page, std::initializer_list<MainWindows::WindowAdder> groups)
{
    static API::RemoteConfig config;
    API::RemoteConfig::Create(config).Global.IsMallEnabled = true;
    return MainWindows::OpenOnly(page, groups);
}
