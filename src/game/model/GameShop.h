#pragma once
#include "core/Singleton.h"
#include "net/packets/CGTradeAndCommunity.h"
#include "net/packets/GCItems.h"

namespace GameMain
{
// The open shop of an NPC or a player, and the private shop that the player is setting up.
class GameShop : public Singleton<GameShop>
{
public:
    static constexpr int32_t TabMax = 3, TabSize = ShopSlotCount;

    // ---- offers in the open shop. An `index` counts through all tabs: 45 is slot 5 of tab 1.
    void Clear(); // also closes the shop and clears the stock of the private shop
    void SetTabCount(uint8_t count) { _tabCount = count; }
    uint8_t GetTabCount() const { return _tabCount; }
    void SetTabCoinType(int32_t tab, EnumShopCoinType type);
    void SetTabName(int32_t tab, const std::string& name);
    const PacketShopTab& GetTab(size_t tab) const { return _tabs.at(tab); }

    void SetItemData(int32_t tab, int32_t slot, const GameShopItemData& item);
    void SetItemData(int32_t index, const GameShopItemData& item)
    {
        SetItemData(index / TabSize, index % TabSize, item);
    }
    // Null if out of range; an empty slot has item ID 0.
    const GameShopItemData* GetItemData(int32_t tab, int32_t slot) const;
    const GameShopItemData* GetItemData(int32_t index) const { return GetItemData(index / TabSize, index % TabSize); }
    uint32_t GetItemId(int32_t index) const { return Item(index).Vnum; }
    uint8_t GetItemCount(int32_t index) const { return Item(index).Count; }
    int64_t GetItemPrice(int32_t index) const { return Item(index).Price; }
    int32_t GetItemRuvekSocketIndex(int32_t index, size_t socket) const { return Item(index).Sockets.at(socket); }
    PlayerItemAttribute GetItemAttribute(int32_t index, size_t attribute) const
    {
        return Item(index).Attr.at(attribute);
    }

    // ---- window
    // A private shop belongs to a player, the main private shop to the local player.
    void Open(bool isPrivateShop, bool isMainPrivateShop);
    void Close(); // keeps the offers
    bool IsOpen() const { return _isShopping; }
    bool IsPrivateShop() const { return _isPrivateShop; } // owned by a player
    void SetShopNpcVID(uint32_t vid) { _shopNpcVID = vid; }
    uint32_t GetShopNpcVID() const { return _shopNpcVID; } // the shop's owner, also a player; 0 = none

    // ---- stock of the private shop: items of the bag, each with its price and its slot in the window
    void AddPrivateShopItemStock(EnumWindow window, int32_t cell, int32_t displaySlot, uint32_t price);
    // A price of 0 removes the item. Returns false if it isn't offered, or no longer.
    bool UpdatePrivateShopItemStockPrice(EnumWindow window, int32_t cell, uint32_t price);
    void DelPrivateShopItemStock(EnumWindow window, int32_t cell);
    uint32_t GetPrivateShopItemPrice(EnumWindow window, int32_t cell) const; // 0 = not offered
    void ClearPrivateShopStock() { _stock.clear(); }
    void BuildPrivateShop(const std::string& title) const; // asks the server to open it

private:
    PacketShopTab* FindTab(int32_t tab);
    GameShopItemData Item(int32_t index) const;

    std::array<PacketShopTab, TabMax> _tabs;
    std::vector<ShopItemTable> _stock;
    uint32_t _shopNpcVID = 0;
    uint8_t _tabCount = 0;
    bool _isShopping = false, _isPrivateShop = false, _isMainPrivateShop = false;
};
}
