#include "net/packets/CGOfflineShop.h"
#include "session/GameRequests.h"

namespace GameMain
{
using Shop = PacketCGNewOfflineshop;

bool GameRequests::SendOfflineShopClick(uint32_t vid)
{
    return CanActMainInstance() && SendOrLog(Shop::SendOpenShop(vid), "SendOfflineShopClick Error");
}
bool GameRequests::SendOfflineShopClickOwner()
{
    return CanActMainInstance() && SendOrLog(Shop::SendOpenShopOwner(), "SendOfflineShopClickOwner Error");
}

bool GameRequests::SendOfflineShopBuyItem(uint32_t ownerId, uint32_t itemId, uint64_t price, uint32_t refItemId,
                                          bool isSearch)
{
    return CanActMainInstance() &&
           SendOrLog(Shop::SendBuyItem(ownerId, itemId, {price}, refItemId, isSearch), "SendOfflineShopBuyItem Error");
}

bool GameRequests::SendOfflineShopEditItem(uint32_t itemId, const OfflineshopPriceInfo& priceInfo)
{
    return CanActMainInstance() && SendOrLog(Shop::SendEditItem(itemId, priceInfo), "SendOfflineShopEditItem Error");
}

bool GameRequests::SendOfflineShopRemoveItem(uint32_t itemId)
{
    return CanActMainInstance() && SendOrLog(Shop::SendRemoveItem(itemId), "SendOfflineShopRemoveItem Error");
}

bool GameRequests::SendOfflineShopAddItem(const OfflineshopShopItemInfo& itemInfo)
{
    return CanActMainInstance() && SendOrLog(Shop::SendAddItem(itemInfo), "SendOfflineShopAddItem Error");
}

bool GameRequests::SendOfflineShopCreate(const OfflineshopShopInfo& shopInfo,
                                         const std::vector<OfflineshopShopItemInfo>& items)
{
    return CanActMainInstance() &&
           SendNamed(shopInfo.Name, Shop::SendShopCreate(shopInfo, items), "SendOfflineShopCreate Error");
}

bool GameRequests::SendOfflineShopClose()
{
    return CanActMainInstance() && SendOrLog(Shop::SendForceCloseShop(), "SendOfflineShopClose Error");
}
bool GameRequests::SendOfflineShopSafeboxOpen()
{
    return CanActMainInstance() && SendOrLog(Shop::SendSafeboxOpen(), "SendOfflineShopSafeboxOpen Error");
}
bool GameRequests::SendOfflineShopSafeboxClose()
{
    return CanActMainInstance() && SendOrLog(Shop::SendSafeboxClose(), "SendOfflineShopSafeboxClose Error");
}

bool GameRequests::SendOfflineShopTakeMoney(uint64_t goldAmount)
{
    return CanActMainInstance() &&
           SendOrLog(Shop::SendSafeboxGetValues({goldAmount}), "SendOfflineShopTakeMoney Error");
}

bool GameRequests::SendOfflineShopTakeItem(uint32_t itemId)
{
    return CanActMainInstance() && SendOrLog(Shop::SendSafeboxGetItem(itemId), "SendOfflineShopTakeItem Error");
}

bool GameRequests::SendOfflineFilterRequest(const OfflineshopFilterInfo& info)
{
    return CanActMainInstance() && SendOrLog(Shop::SendFilterRequest(info), "SendOfflineFilterRequest Error");
}
}
