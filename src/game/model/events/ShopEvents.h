#pragma once
#include "core/BusEvent.h"

namespace GameMain
{
// Shops of NPCs and players.
struct ShopEvents : Singleton<ShopEvents>
{
    EVENT_RAISED_BY(EventShopStart, OnShopStart, uint32_t /*vid*/)
    EVENT_RAISED_BY(EventShopEnd, OnShopEnd)
    EVENT_RAISED_BY(EventShopRefresh, OnShopRefresh)
    EVENT_RAISED_BY(EventShopError, OnShopError, std::string /*textKey*/)
    EVENT_RAISED_BY(EventPrivateShopOpen, PrivateShopOpen)
    EVENT_RAISED_BY(EventShowOfflineShop, ShowOfflineShop, bool /*isOwner*/, bool /*hasNoShop*/)
    EVENT_RAISED_BY(EventOfflineShopRefresh, OfflineShopRefresh, bool /*isMyShop*/)
    EVENT_RAISED_BY(EventCloseOfflineShop, CloseOfflineShop)
    EVENT_RAISED_BY(EventRefreshSafeboxOfflineShop, RefreshSafeboxOfflineShop)
    EVENT_RAISED_BY(EventRefreshFilterResultOfflineShop, RefreshFilterResultOfflineShop)
};
}
