#include "net/packets/CGOfflineShop.h"
#include "session/GameRequests.h"

namespace GameMain
{
using Shop = PacketCGNewOfflineshop;

bool GameRequests::SendOfflineShopClick(uint32_t vid)
{
    return CanActMainInstance() && Ask(Shop::SendOpenShop(vid), "SendOfflineShopClick Error");
}
bool GameRequests::SendOfflineShopClickOwner()
{
    return CanActMainInstance() && Ask(Shop::SendOpenShopOwner(), "SendOfflineShopClickOwner Error");
}

bool GameRequests::SendOfflineShopBuyItem(uint32_t ownerId, uint32_t itemId, uint64_t price, uint32_t refItemId,
                                          bool isSearch)
{
    return CanActMainInstance() &&
           Ask(Shop::SendBuyItem(ownerId, itemId, {price}, refItemId, isSearch), "SendOfflineShopBuyItem Error");
}

bool GameRequests::SendOfflineShopEditItem(uint32_t itemId, const OfflineshopPriceInfo& priceInfo)
{
    return CanActMainInstance() && Ask(Shop::SendEditItem(itemId, priceInfo), "SendOfflineShopEditItem Error");
}

bool GameRequests::SendOfflineShopRemoveItem(uint32_t itemId)
{
    return CanActMainInstance() && Ask(Shop::SendRemoveItem(itemId), "SendOfflineShopRemoveItem Error");
}

bool GameRequests::SendOfflineShopAddItem(const OfflineshopShopItemInfo& itemInfo)
{
    return CanActMainInstance() && Ask(Shop::SendAddItem(itemInfo), "SendOfflineShopAddItem Error");
}

bool GameRequests::SendOfflineShopCreate(const OfflineshopShopInfo& shopInfo,
                                         const std::vector<OfflineshopShopItemInfo>& items)
{
    return CanActMainInstance() &&
           AskNamed(shopInfo.Name, Shop::SendShopCreate(shopInfo, items), "SendOfflineShopCreate Error");
}

bool GameRequests::SendOfflineShopClose()
{
    return CanActMainInstance() && Ask(Shop::SendForceCloseShop(), "SendOfflineShopClose Error");
}
bool GameRequests::SendOfflineShopSafeboxOpen()
{
    return CanActMainInstance() && Ask(Shop::SendSafeboxOpen(), "SendOfflineShopSafeboxOpen Error");
}
bool GameRequests::SendOfflineShopSafeboxClose()
{
    return CanActMainInstance() && Ask(Shop::SendSafeboxClose(), "SendOfflineShopSafeboxClose Error");
}

bool GameRequests::SendOfflineShopTakeMoney(uint64_t goldAmount)
{
    return CanActMainInstance() && Ask(Shop::SendSafeboxGetValues({goldAmount}), "SendOfflineShopTakeMoney Error");
}

bool GameRequests::SendOfflineShopTakeItem(uint32_t itemId)
{
    return CanActMainInstance() && Ask(Shop::SendSafeboxGetItem(itemId), "SendOfflineShopTakeItem Error");
}

bool GameRequests::SendOfflineFilterRequest(const OfflineshopFilterInfo& info)
{
    return CanActMainInstance() && Ask(Shop::SendFilterRequest(info), "SendOfflineFilterRequest Error");
}
}
