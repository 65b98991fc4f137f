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

struct GameShopSafebox // what shops have earned and given back
{
    uint64_t Gold = 0;
    std::vector<OfflineshopSafeboxItem> Items;
};

// Shops that stay open while their owner is away: the one that is viewed or what a search has found, the player's own, and a
// new one that is being put together.
class GameOfflineShop : public Singleton<GameOfflineShop>
{
public:
    void OpenShop(const OfflineshopShopInfo& shop, const std::vector<OfflineshopItemInfo>& items, bool isShown, bool isOwner);
    const GameShopInfo& GetShop() const { return _shop; }
    const GameShopInfo& GetMyShop() const { return _myShop; }
    void ClearMyShop() { _myShop = {}; }
    void Clear(); // the next player has none of it

    void SetFilterResult(std::vector<OfflineshopItemInfo> results) { _shop = {{}, std::move(results)}; }
    void RemoveItemFromResult(uint32_t ownerId, uint32_t itemId);

    void SetSafebox(GameShopSafebox safebox) { _safebox = std::move(safebox); }
    const GameShopSafebox& GetSafebox() const { return _safebox; }

    bool IsBuilding() const { return _isBuilding; }
    void SetBuilding(bool isBuilding) { _isBuilding = isBuilding; }
    bool IsMyShop() const { return _isMyShop; } // the open one
    void SetMyShop(bool isMyShop) { _isMyShop = isMyShop; }
    static bool IsTempShop() { return false; } // all are the server's

    // What the new shop will offer, at most once for each place in the bag.
    void AddTempItem(const OfflineshopShopItemInfo& item);
    void UpdateTempItem(const OfflineshopShopItemInfo& item);
    void DeleteTempItem(ItemPos pos);
    void DropChangedTempItems(); // whose places hold something else than when they were added: it would be sold at their prices
    void ClearTempItems() { _tempItems.clear(); }
    std::vector<OfflineshopShopItemInfo> GetTempItems() const { return {_tempItems.begin(), _tempItems.end()}; }

private:
    GameShopInfo _shop, _myShop;
    GameShopSafebox _safebox;
    struct TempItem : OfflineshopShopItemInfo
    {
        GameItemData Item; // as it lay in the bag
    };
    std::vector<TempItem> _tempItems;
    bool _isBuilding = false, _isMyShop = false;
};
}
