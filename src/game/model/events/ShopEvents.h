#pragma once
#include "core/BusEvent.h"

namespace GameMain
{
// Shops of NPCs and players.
struct ShopEvents : Singleton<ShopEvents>
{
    BUS_EVENT(EventShopStart, OnShopStart, uint32_t /*vid*/)
    BUS_EVENT(EventShopEnd, OnShopEnd)
    BUS_EVENT(EventShopRefresh, OnShopRefresh)
    BUS_EVENT(EventShopError, OnShopError, std::string /*errorKey*/)
    BUS_EVENT(EventPrivateShopOpen, PrivateShopOpen)
    BUS_EVENT(EventShowOfflineShop, ShowOfflineShop, bool /*isOwner*/, bool /*isNoShop*/)
    BUS_EVENT(EventOfflineShopRefresh, OfflineShopRefresh, bool /*isMyShop*/)
    BUS_EVENT(EventCloseOfflineShop, CloseOfflineShop)
    BUS_EVENT(EventRefreshSafeboxOfflineShop, RefreshSafeboxOfflineShop)
    BUS_EVENT(EventRefreshFilterResultOfflineShop, RefreshFilterResultOfflineShop)
};
}
