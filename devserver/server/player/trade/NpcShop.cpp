/*
 * Sells an NPC's goods and buys items from the player. OpenWindow() remembers the NPC and the
 * first tab shown, and later requests are read against that pair, so HandleRequest() ignores them
 * while no NPC is stored. Buy() returns its outcome for HandleRequest() to send, whereas Sell()
 * sends its own replies. The window and Buy() both ask PriceOf(), which keeps the price shown
 * equal to the price charged.
 */
#include "server/player/trade/NpcShop.h"
#include "net/packets/CGTradeAndCommunity.h"
#include "net/packets/GCItems.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
void NpcShop::Start() { On(&NpcShop::HandleRequest); }

void NpcShop::OpenWindow(const Npc& npc, uint32_t vid, size_t firstTab)
{
    _npc = &npc;
    _firstTab = firstTab;
    // The packet gets copies of the tabs, so filling in prices below leaves the NPC's own shop as
    // it is. `firstTab` must not exceed the number of tabs.
    PacketGCShopStartEx start{vid, {npc.Shop.begin() + firstTab, npc.Shop.end()}};
    for (PacketShopTab& tab : start.Tabs)
        for (uint8_t i = 0; i < tab.Items.size(); ++i)
        {
            GameShopItemData& item = tab.Items[i];
            item.DisplayPos = i;
            if (!item.Vnum) continue;
            item.Price = PriceOf(item);
            item.Count = std::max<uint8_t>(item.Count, 1);
            // The window shows the sockets that the bought item will have.
            std::ranges::copy(MakeItem(item.Vnum, 1).Sockets, item.Sockets.begin());
        }
    Send(PacketGCShop{.Subheader = SHOP_SUBHEADER_GC_START_EX, .ShopStartEx = std::move(start)});
}

void NpcShop::HandleRequest(const PacketCGShop& request)
{
    if (!_npc) return;
    if (request._type == SHOP_SUBHEADER_CG_BUY) return Send(PacketGCShop{Buy(request._pos)});
    if (request._type == SHOP_SUBHEADER_CG_SELL2) return Sell(request._pos, request._count);
    if (request._type != SHOP_SUBHEADER_CG_END) return;
    _npc = nullptr;
    Send(PacketGCShop{SHOP_SUBHEADER_GC_END});
}

EnumPacketShopSubHeader NpcShop::Buy(size_t windowCell)
{
    // The hidden tabs are added back: with _firstTab = 1, cell ShopSlotCount + 3 means slot 3 of
    // tab 2.
    const size_t tabIndex = _firstTab + windowCell / ShopSlotCount;
    if (tabIndex >= _npc->Shop.size()) return SHOP_SUBHEADER_GC_INVALID_POS;
    const PacketShopTab& tab = _npc->Shop[tabIndex];
    const GameShopItemData& item = tab.Items[windowCell % ShopSlotCount];
    if (!item.Vnum) return SHOP_SUBHEADER_GC_INVALID_POS;
    const uint32_t price = PriceOf(item);
    const bool isGold = tab.CoinType == SHOP_COIN_TYPE_GOLD; // else court tokens
    const int64_t owned = isGold ? Point(POINT_GOLD) : _player.inventory.ContainerOf(INVENTORY)->Count(CourtToken);
    if (price > owned) return isGold ? SHOP_SUBHEADER_GC_NOT_ENOUGH_MONEY : SHOP_SUBHEADER_GC_NOT_ENOUGH_MONEY_EX;
    // Put() comes before the payment, so a full inventory costs nothing.
    if (!_player.inventory.Put(item.Vnum, std::max<uint8_t>(item.Count, 1))) return SHOP_SUBHEADER_GC_INVENTORY_FULL;
    if (isGold)
        _player.inventory.Pay(price);
    else
        _player.inventory.Take(CourtToken, price);
    return SHOP_SUBHEADER_GC_OK;
}

void NpcShop::Sell(uint16_t cell, uint8_t count)
{
    const GameItemData* item = cell < ItemSlot_Count ? _player.inventory.ItemAt(ItemPos(cell)) : nullptr;
    const ItemData* kind = item ? FindItemKind(item->Vnum) : nullptr;
    if (!kind) return Send(PacketGCShop{SHOP_SUBHEADER_GC_INVALID_POS});
    if (kind->IsAntiFlag(ANTI_SELL)) return Inform("SAY_NOBODY_BUYS");
    // A count of 0, or one above the stack, sells the whole stack: 0 or 9 from a stack of 5 sells
    // 5.
    if (!count || count > item->Count) count = item->Count;
    // If the gold is refused, the item has not been taken yet.
    if (!_player.inventory.Earn(kind->GetSellPriceOf(count))) return Inform("SAY_TOO_MUCH_GOLD");
    _player.inventory.Take(ItemPos(cell), count);
    Send(PacketGCShop{SHOP_SUBHEADER_GC_OK});
}

uint32_t NpcShop::PriceOf(const GameShopItemData& item)
{
    const ItemData* kind = FindItemKind(item.Vnum);
    if (item.Price || !kind) return item.Price;
    // A price set in the shop covers the whole offer. Without one, a kind that costs 100 gives 500
    // for a count of 5, and 100 for a count of 0.
    return uint32_t(kind->BuyItemPrice) * std::max<uint8_t>(item.Count, 1);
}
}
