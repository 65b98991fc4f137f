#pragma once
#include "TradeRecords.h"
#include "net/packets/GCItems.h"
#include "runtime/Life.h"

namespace GameMain::Testing
{
bool IsCalculatedByClient(int32_t point); // the server doesn't send this point

// Does by text orders what a player can do in the windows, and reads what the windows show. The numbers in an order,
// such as "give 17 3", may be of any size: they select one of the player's items, or a free cell. Only prices must be
// below 1000.
class TradingPlayer
{
public:
    explicit TradingPlayer(uint32_t otherPlayerVid);
    ExpectedChange Do(const std::string& order);
    WindowContents ReadWindows() const;

private:
    using Order = void (*)(TradingPlayer&, uint32_t first, uint32_t second);
    struct SelectedItem
    {
        int32_t cell = 0, nextCell = 0; // bag cells of this item and of the next one
        GameItemData item;
        uint8_t count = 0; // a part of the stack
        ItemAmounts Loss(uint8_t lostCount) const;
    };
    using ItemOrder = void (*)(TradingPlayer&, const SelectedItem& selected, uint32_t number);
    static const std::map<std::string_view, Order> Orders;
    static const std::map<std::string_view, ItemOrder> ItemOrders;

    // Called by orders that change what the player owns.
    void Expect(ExpectedChange::Partner partner, const ItemAmounts& gains) { _expected = {partner, false, {gains}}; }

    void CloseWindows();
    void PickUpItem();
    void TakeMail();
    void AcceptExchange();
    void BuyFromNpc(uint32_t number);
    void BuyFromOfflineShop(uint32_t number);
    void TakeOfflineEarnings(uint32_t number);
    void SellToNpc(const SelectedItem& selected);
    void UseItem(const SelectedItem& selected);
    void OpenRefineDialog(const SelectedItem& selected);
    void ConfirmRefining();
    const OfflineshopItemInfo* SelectOwnOffer(uint32_t number) const; // null without any

    const uint32_t _otherVid;
    ExpectedChange _expected; // of the current order
    uint32_t _shopVid = 0;    // NPC or player whose shop is open; 0 = none
    bool _isStorageOpen = false;
    enum class OfflineShop { None, New, Own, Others } _offlineShop = OfflineShop::None; // the open window
    PacketGCRefineInformationNew _refining;                                             // what the refine dialog shows
    uint32_t _refineScroll = 0;                                                         // item ID

public:
    Lifetime Life;
};
}
