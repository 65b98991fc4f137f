#pragma once
#include "net/packets/CGOfflineShop.h"
#include "net/packets/CGTradeAndCommunity.h"
#include "server/player/Feature.h"

namespace DevServer
{
// Players' offline shops, which stay open while their owners are away.
class OfflineShops final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    bool IsViewing() const { return _viewed.owner; }
    void Refresh(const OfflineShop& shop); // if the player has its window open
    void Announce(const OfflineShop& shop);

private:
    void HandleRequest(const PacketCGNewOfflineshop& request);
    OfflineShop& OwnShop(); // created at the first use; closed while it has no items
    void Create(const PacketCGNewOfflineshop& request);
    void AddItem(const PacketCGNewOfflineshop& request);
    void ChangePrice(const PacketCGNewOfflineshop& request);
    void RemoveItem(uint32_t itemId);
    void CloseOwn();
    void TakeGold(uint64_t amount);
    void TakeReturnedItem(uint32_t id);
    void ShowOther(uint32_t shopVid);
    void ShowOwn(EnumOfflineShopSubHeader reply); // in a new window, or in the open one
    void OnWindowClosed();                        // the client has closed one of its windows
    // Opens the own shop if necessary, and adds the items.
    void FillOwn(const OfflineshopShopInfo& info, const std::vector<OfflineshopShopItemInfo>& items);
    void OpenPrivateShop(const PacketCGMyShop& request);
    void SendOwnChange(); // to all who look at the own shop
    void SendEarnings();
    bool OfferItem(ItemPos pos, OfflineshopPriceInfo price); // false if it can't be sold, or has no price
    void Buy(const PacketCGNewOfflineshop& request);
    void Search(const OfflineshopFilterInfo& filter);

    struct // the shop that the player looks at
    {
        uint32_t owner = 0;   // PID; 0 = none
        uint32_t windows = 0; // that the client has open for it
    } _viewed;
};
}
