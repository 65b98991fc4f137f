#include "ItemWindows.h"
#include "webapi/RemoteConfig.h"

using namespace GameMain;

Ref<MainWindows> OpenItemRooms(const Ref<Object>& page, std::initializer_list<MainWindows::Room> rooms)
{
    static API::RemoteConfig config;
    API::RemoteConfig::Create(config).Global.IsMallEnabled = true;
    return MainWindows::OpenRooms(page, rooms);
}
