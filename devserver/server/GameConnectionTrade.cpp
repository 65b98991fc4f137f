#include "net/packets/CGTradeAndCommunity.h"
#include "net/packets/GCItems.h"
#include "server/GameConnection.h"

// Shops of NPCs, the storage and the mall's storage.
namespace DevServer
{
namespace
{
constexpr uint32_t CourtToken = 80017;
}

void GameConnection::OpenTrade()
{
    On(&GameConnection::Click);
    On(&GameConnection::Trade);
    On(&GameConnection::Present);
    On<PacketCGSafeboxCheckin>(
        [this](const PacketCGSafeboxCheckin& request) { CheckIn(request._srcPos, request._safeboxPos); });
    On<PacketCGSafeboxCheckOut>([this](const PacketCGSafeboxCheckOut& r) {
        MoveItem({SAFEBOX, r._safeboxPos}, {r._srcPos.WindowType, r._srcPos.Cell}, 0);
    });
    On<PacketCGSafeboxItemMove>([this](const PacketCGSafeboxItemMove& r) {
        MoveItem({SAFEBOX, r._srcPos.Cell}, {SAFEBOX, r._dstPos.Cell}, r._count);
    });
    On<PacketCGMallCheckout>([this](const PacketCGMallCheckout& r) {
        MoveItem({MALL, r._safeboxPos}, {r._dstPos.WindowType, r._dstPos.Cell}, 0);
    });
}

void GameConnection::Click(const PacketCGOnClick& request)
{
    const WorldEntity* entity = _world.FindEntity(request._vid);
    const Npc* npc = entity ? entity->npc : nullptr;
    constexpr uint32_t FirstVein = 20047, LastVein = 20059;
    constexpr float ArmLength = 5;
    if (entity && entity->type == TYPE_WARP) return TouchGates(Now(), ArmLength);
    if (!npc) return;
    if (npc->Race >= FirstVein && npc->Race <= LastVein) return Dig(*entity);
    if (SpeakOfQuest(*npc, request._vid)) return;
    if (npc->Shop.size() > 1 && ContainerOf(INVENTORY)->Count(CourtToken))
        AskWhatIsWanted(*npc, request._vid);
    else if (npc->Recipes.empty())
        Serve(*npc, request._vid);
    else if (npc->Shop.empty() && npc->Pages.empty())
        OpenCube(*npc);
    else
        AskWhatIsWanted(*npc, request._vid);
}

void GameConnection::Serve(const Npc& npc, uint32_t vid)
{
    if (!npc.Shop.empty())
        OpenShop(npc, vid);
    else if (npc.Command.starts_with('/'))
        Obey(npc.Command.substr(1));
    else if (!npc.Command.empty())
        Command(npc.Command);
    else
        OpenDialog(npc.Pages, vid);
}

// ---- shops

// Opens a shop. The client shows the first tab that it gets, so the tabs before `firstTab` are left out.
void GameConnection::OpenShop(const Npc& npc, uint32_t vid, size_t firstTab)
{
    _shop = &npc;
    _firstTab = firstTab;
    PacketGCShopStartEx start{vid, {npc.Shop.begin() + firstTab, npc.Shop.end()}};
    for (PacketShopTab& tab : start.Tabs)
        for (uint8_t i = 0; i < tab.Items.size(); ++i)
        {
            GameShopItemData& item = tab.Items[i];
            item.DisplayPos = i;
            if (!item.Vnum) continue;
            item.Price = PriceOf(item);
            item.Count = std::max<uint8_t>(item.Count, 1);
            // As the bought item will have them.
            std::ranges::copy(MakeItem(item.Vnum, 1).Sockets, item.Sockets.begin());
        }
    Send(PacketGCShop{.Subheader = SHOP_SUBHEADER_GC_START_EX, .ShopStartEx = std::move(start)});
}

uint32_t GameConnection::PriceOf(const GameShopItemData& item)
{
    const ItemData* kind = FindItemKind(item.Vnum);
    return item.Price || !kind ? item.Price : uint32_t(kind->BuyItemPrice) * std::max<uint8_t>(item.Count, 1);
}

void GameConnection::Trade(const PacketCGShop& request)
{
    if (!_shop) return;
    if (request._type == SHOP_SUBHEADER_CG_BUY) return Send(PacketGCShop{Buy(request._pos)});
    if (request._type == SHOP_SUBHEADER_CG_SELL2) return Sell(request._pos, request._count);
    if (request._type != SHOP_SUBHEADER_CG_END) return;
    _shop = nullptr;
    Send(PacketGCShop{SHOP_SUBHEADER_GC_END});
}

EnumPacketShopSubHeader GameConnection::Buy(size_t place)
{
    const size_t number = _firstTab + place / ShopSlotCount;
    if (number >= _shop->Shop.size()) return SHOP_SUBHEADER_GC_INVALID_POS;
    const PacketShopTab& tab = _shop->Shop[number];
    const GameShopItemData& item = tab.Items[place % ShopSlotCount];
    if (!item.Vnum) return SHOP_SUBHEADER_GC_INVALID_POS;
    const uint32_t price = PriceOf(item);
    const bool isGold = tab.CoinType == SHOP_COIN_TYPE_GOLD;
    if (isGold ? int64_t(price) > Point(POINT_GOLD) : int64_t(price) > ContainerOf(INVENTORY)->Count(CourtToken))
        return isGold ? SHOP_SUBHEADER_GC_NOT_ENOUGH_MONEY : SHOP_SUBHEADER_GC_NOT_ENOUGH_MONEY_EX;
    if (!Give(item.Vnum, std::max<uint8_t>(item.Count, 1))) return SHOP_SUBHEADER_GC_INVENTORY_FULL;
    if (isGold)
        Pay(price);
    else
        TakeFromBag(CourtToken, price);
    return SHOP_SUBHEADER_GC_OK;
}

void GameConnection::Sell(uint16_t cell, uint8_t count)
{
    const GameItemData* item = cell < ItemSlot_Count ? ItemAt(ItemPos(cell)) : nullptr;
    const ItemData* kind = item ? FindItemKind(item->Vnum) : nullptr;
    if (!kind) return Send(PacketGCShop{SHOP_SUBHEADER_GC_INVALID_POS});
    if (kind->IsAntiFlag(ANTI_SELL)) return Inform("SAY_NOBODY_BUYS");
    if (!count || count > item->Count) count = item->Count;
    if (!Earn(kind->GetSellPriceOf(count))) return Inform("SAY_TOO_MUCH_GOLD");
    GiveAway(ItemPos(cell), count);
    Send(PacketGCShop{SHOP_SUBHEADER_GC_OK});
}

// ---- storage

void GameConnection::OpenStorage(EnumWindow window, std::string_view password)
{
    if (password != _account->storagePassword) return Send(PacketGCSafeboxWrongPassword{});
    (window == MALL ? _isMallOpen : _isSafeboxOpen) = true;
    ItemContainer& box = *ContainerOf(window);
    if (window == MALL)
        Send(PacketGCMallOpen{uint8_t(box.CellCount())});
    else
    {
        Send(PacketGCSafeboxSize{uint8_t(box.CellCount() / Inventory_Page_Column)});
        Send(PacketGCSafeboxMoneyChange{_account->storedGold});
    }
    for (const auto& [cell, item] : box.Items)
        TellItem({window, cell});
}

void GameConnection::CheckIn(ItemPos from, uint16_t cell)
{
    const GameItemData* item = ItemAt(from);
    const ItemData* kind = item ? FindItemKind(item->Vnum) : nullptr;
    if (kind && kind->IsAntiFlag(ANTI_SAFEBOX)) return Inform("SAY_CANT_STORE");
    MoveItem(from, {SAFEBOX, cell}, 0);
}
}
