#pragma once
#include "core/Singleton.h"
#include "net/packets/GCOfflineShop.h"

namespace GameMain
{
struct GameShopInfo
{
    OfflineshopShopInfo Shop;
    std::vector<OfflineshopItemInfo> Items;
};

// Earnings and unsold items of the player's shops, until the player fetches them.
struct GameShopSafebox
{
    uint64_t Gold = 0;
    std::vector<OfflineshopSafeboxItem> Items;
};

// Shops that stay open while their owner is away: the viewed shop or the results of a search, the player's own
// shop, and a new one that is being set up.
class GameOfflineShop : public Singleton<GameOfflineShop>
{
public:
    // `isOwner` = it is the player's own shop. `isShown` opens the window for shops of others; the session itself opens
    // that for the own shop.
    void OpenShop(const OfflineshopShopInfo& shop, const std::vector<OfflineshopItemInfo>& items, bool isShown,
                  bool isOwner);
    const GameShopInfo& GetShop() const { return _shop; } // the viewed shop, or the results of a search
    const GameShopInfo& GetMyShop() const { return _myShop; }
    void ClearMyShop() { _myShop = {}; }
    void Clear(); // called when the player leaves the game

    void SetFilterResult(std::vector<OfflineshopItemInfo> results) { _shop = {{}, std::move(results)}; }
    void RemoveItemFromResult(uint32_t ownerId, uint32_t itemId); // `itemId` = ID of the offer

    void SetSafebox(GameShopSafebox safebox) { _safebox = std::move(safebox); }
    const GameShopSafebox& GetSafebox() const { return _safebox; }

    bool IsBuilding() const { return _isBuilding; } // the player is setting up a new shop
    void SetBuilding(bool isBuilding) { _isBuilding = isBuilding; }
    bool IsMyShop() const { return _isMyShop; } // whether the open shop is the player's own
    void SetMyShop(bool isMyShop) { _isMyShop = isMyShop; }
    static bool IsTempShop() { return false; } // a shop that closes with the game; the server keeps all shops

    // Items that the new shop will offer, at most one for each bag cell.
    void AddTempItem(const OfflineshopShopItemInfo& item);
    void UpdateTempItem(const OfflineshopShopItemInfo& item);
    void DeleteTempItem(ItemPos pos);
    // Removes items whose bag cell has changed since they were added: the new content would be sold at the old price.
    // Items that were only moved within the bag stay.
    void DropChangedTempItems();
    void ClearTempItems() { _tempItems.clear(); }
    std::vector<OfflineshopShopItemInfo> GetTempItems() const { return {_tempItems.begin(), _tempItems.end()}; }

private:
    GameShopInfo _shop, _myShop;
    GameShopSafebox _safebox;
    struct TempItem : OfflineshopShopItemInfo
    {
        GameItemData Item; // content of the bag cell when it was added
    };
    std::vector<TempItem> _tempItems;
    bool _isBuilding = false, _isMyShop = false;
};
}
