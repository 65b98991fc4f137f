/*
 * Lets players sell items from shops that belong to the world instead of to a connection. Items
 * leave the owner's inventory when they are offered, and gold from sales gathers in the shop until
 * the owner takes it. HandleRequest() directs the client's packets to the handlers, which change
 * the shop first and then have its viewers refreshed. Each player's _viewed tells which shop is on
 * the screen and in how many windows, and Refresh() uses it to skip players who look elsewhere. A
 * shop is open as long as it has items.
 */
#include "server/player/trade/OfflineShops.h"
#include "data/TextTables.h"
#include "server/connections/GameConnection.h"
#include "server/web/MarketSearch.h"
#include "text/Encoding.h"

namespace DevServer
{
namespace
{
// Returns the item's name in the language of a game that runs in the same process, else in English.
std::string_view NameOf(const ItemData& kind)
{
    const std::string_view text = GameMain::MetaData::LocaleItem::GetLocalized(kind.GetLocaleName());
    return text.empty() ? kind.name : text;
}

// Players can't have more gold than INT32_MAX, and the market's search can't read higher prices.
bool CanBePaid(OfflineshopPriceInfo price) { return price.Gold && price.Gold <= uint64_t(INT32_MAX); }

// Filter fields that are 0 allow everything.
bool Matches(const OfflineshopFilterInfo& filter, const ItemData& kind)
{
    if (filter.Type && filter.Type != kind.Type) return false;
    if (filter.SubType && filter.SubType != kind.SubType) return false;
    // One wear flag in common is enough.
    if (filter.WearableFlag && !(filter.WearableFlag & uint32_t(kind.WearFlags))) return false;
    const auto level = uint32_t(MinLevelFor(kind));
    // With LevelStart = 30 and LevelEnd = 0, everything from level 30 upwards passes.
    if (level < filter.LevelStart || (filter.LevelEnd && level > filter.LevelEnd)) return false;
    // Finds the text anywhere in the name, in upper or lower case. An empty text is part of every
    // name, so it excludes nothing.
    return Lower(NameOf(kind)).find(Lower(filter.Name)) != std::string::npos;
}

bool Matches(const OfflineshopFilterInfo& filter, const OfflineshopItemInfo& item)
{
    const uint64_t price = item.PriceInfo.Gold;
    // The upper limit counts only if it is set: from 100 to 0 means 100 or more.
    if (price < filter.PriceStart.Gold || (filter.PriceEnd.Gold && price > filter.PriceEnd.Gold)) return false;
    // An item may have the wanted bonus in any of its slots, with at least the wanted value: 12
    // satisfies a wish for 10, but 8 doesn't. Wishes without a type are fulfilled by every item.
    const auto hasBonus = [&](const PlayerItemAttribute& wanted) {
        return !wanted.Type || std::ranges::any_of(item.Item.Attributes, [&](const auto& own) {
            return own.Type == wanted.Type && own.Value >= wanted.Value;
        });
    };
    // All wishes have to be fulfilled, not just one.
    return std::ranges::all_of(filter.Attributes, hasBonus);
}

PacketGCNewOfflineshop Error(EnumOfflineShopError error)
{
    return {.SubHeader = SUBHEADER_GC_SHOP_ERROR, .ShopError = {{error}}};
}
}

void OfflineShops::Start()
{
    On(&OfflineShops::HandleRequest);
    On(&OfflineShops::OpenPrivateShop);
    OnCommand("closeofflineshop", [this](const CommandWords&) { OnWindowClosed(); });
    OnCommand("showofflineshop", [this](const CommandWords&) { ShowOwn(SUBHEADER_GC_SHOP_OPEN_OWNER); });
    // Uses find() instead of OwnShop(), which would create an empty shop for everyone who enters.
    const auto own = _world.offlineShops.find(Id());
    if (own != _world.offlineShops.end() && own->second.Earned) Inform("SAY_SHOP_SOLD"); // while the player was away
}

void OfflineShops::Announce(const OfflineShop& shop)
{
    Send(PacketGCNewOfflineshop{
        .SubHeader = SUBHEADER_GC_INSERT_SHOP_ENTITY,
        .InsertShopEntity = {{.VID = shop.Vid(), .Name = shop.Info.Name, .X = float(shop.X), .Y = float(shop.Y)}}});
}

void OfflineShops::HandleRequest(const PacketCGNewOfflineshop& request)
{
    // Refresh() compares this owner with _viewed.owner, so it has to be set before a handler can
    // cause a refresh.
    OwnShop().Info.OwnerId = Id(); // a shop that has just been created has no owner yet
    switch (request._subHeader)
    {
    case SUBHEADER_CG_SHOP_OPEN_OWNER: return ShowOwn(SUBHEADER_GC_SHOP_OPEN_OWNER);
    case SUBHEADER_CG_SHOP_CREATE_NEW: return Create(request);
    case SUBHEADER_CG_SHOP_ADD_ITEM: return AddItem(request);
    case SUBHEADER_CG_SHOP_EDIT_ITEM: return ChangePrice(request);
    case SUBHEADER_CG_SHOP_REMOVE_ITEM: return RemoveItem(request.ItemId);
    case SUBHEADER_CG_SHOP_FORCE_CLOSE: return CloseOwn();
    case SUBHEADER_CG_SHOP_SAFEBOX_OPEN: return SendEarnings();
    case SUBHEADER_CG_SHOP_SAFEBOX_GET_VALUTES: return TakeGold(request.Price.Gold);
    case SUBHEADER_CG_SHOP_SAFEBOX_GET_ITEM: return TakeReturnedItem(request.ItemId);

    case SUBHEADER_CG_CLICK_ENTITY: return ShowOther(/*shopVid=*/request.OwnerId);
    case SUBHEADER_CG_SHOP_BUY_ITEM: return Buy(request);
    // The player looks at the results now, not at a shop.
    case SUBHEADER_CG_SHOP_FILTER_REQUEST: _viewed = {}; return Search(request.Filter);
    default: return; // the window of earnings has closed, or this server lacks the service, such as auctions
    }
}

OfflineShop& OfflineShops::OwnShop() { return _world.offlineShops[Id()]; }

void OfflineShops::ShowOther(uint32_t shopVid)
{
    const auto found =
        std::ranges::find(_world.offlineShops, shopVid, [](const auto& entry) { return entry.second.Vid(); });
    // An entry stays in the map after its shop has closed, so finding it isn't enough.
    if (found == _world.offlineShops.end() || !found->second.IsOpen()) return Send(Error(ERROR_CANNOT_OPEN_SHOP));
    const auto& [owner, shop] = *found;
    // Only the owner is replaced. Windows that are still open remain in the count, because the
    // client will report each of them when it closes.
    _viewed.owner = owner;
    ++_viewed.windows;
    Send(
        PacketGCNewOfflineshop{.SubHeader = SUBHEADER_GC_SHOP_OPEN, .ShopOpen = {{shop.InfoForClients(), shop.Items}}});
}

// ---- the own shop

void OfflineShops::Create(const PacketCGNewOfflineshop& request)
{
    if (OwnShop().IsOpen() || request.Items.empty() || request.Shop.Name.empty())
        return Send(Error(ERROR_CANNOT_CREATE_SHOP));
    FillOwn(request.Shop, request.Items);
}

void OfflineShops::AddItem(const PacketCGNewOfflineshop& request)
{
    // The order matters: OfferItem() takes the item out of the inventory, so it must not run for a
    // closed shop.
    if (!OwnShop().IsOpen() || !OfferItem(request.Pos, request.Price)) return Send(Error(ERROR_CANNOT_ADD_ITEM));
    SendOwnChange();
}

void OfflineShops::ChangePrice(const PacketCGNewOfflineshop& request)
{
    OfflineshopItemInfo* item = OwnShop().Find(request.ItemId);
    // Nothing else needs to change with the price: Buy() refuses requests that still name the old
    // one.
    if (!item || !CanBePaid(request.Price)) return Send(Error(ERROR_CANNOT_EDIT_ITEM));
    item->PriceInfo = request.Price;
    SendOwnChange();
}

void OfflineShops::RemoveItem(uint32_t itemId)
{
    OfflineShop& shop = OwnShop();
    if (!shop.Find(itemId)) return Send(Error(ERROR_CANNOT_REMOVE_ITEM));
    // Without its last item the shop would be closed, which is left to CloseOwn().
    if (shop.Items.size() == 1) return Send(Error(ERROR_CANNOT_REMOVE_LAST_ITEM));
    shop.ReturnToOwner(itemId);
    SendOwnChange();
}

void OfflineShops::CloseOwn()
{
    if (!OwnShop().IsOpen()) return Send(Error(ERROR_CANNOT_FORCE_CLOSE));
    OwnShop().ReturnAll();
    // The shop has just closed, which concerns the players around it and not only those who have
    // its window open.
    _world.RefreshViews();
    SendOwnChange();
}

void OfflineShops::TakeGold(uint64_t amount)
{
    OfflineShop& shop = OwnShop();
    // The first check also keeps the subtraction below from wrapping: of 500 earned, 600 is
    // refused, while 200 leaves 300. Earn() runs only after it, and if it refuses, the gold stays
    // in the shop.
    if (amount > shop.Earned || !_player.inventory.Earn(int64_t(amount)))
        return Send(Error(ERROR_CANNOT_SAFEBOX_GET_VALUTES));
    shop.Earned -= amount;
    SendEarnings();
}

void OfflineShops::TakeReturnedItem(uint32_t id)
{
    std::vector<OfflineshopSafeboxItem>& returned = OwnShop().Returned;
    const auto item = std::ranges::find(returned, id, &OfflineshopSafeboxItem::Id);
    // The item is erased only after Put() has succeeded, so with a full inventory it remains here
    // for another try.
    if (item == returned.end() || !_player.inventory.Put({item->Item.ToGameItemData()}))
        return Send(Error(ERROR_CANNOT_SAFEBOX_GET_ITEM));
    returned.erase(item);
    SendEarnings();
}

void OfflineShops::FillOwn(const OfflineshopShopInfo& info, const std::vector<OfflineshopShopItemInfo>& items)
{
    OfflineShop& shop = OwnShop();
    // Name, place and duration are set only when the shop opens. An open one keeps them and just
    // gets more items. The player Hero with a shop named Swords gets "Hero@Swords".
    if (!shop.IsOpen())
    {
        shop.Info = info;
        shop.Info.OwnerId = Id();
        shop.Info.Name = Name() + "@" + info.Name;
        shop.X = _player.CurrentInfo().X;
        shop.Y = _player.CurrentInfo().Y;
    }
    // Items that can't be sold are skipped without a message: of three with one unsuitable, two
    // are offered. Only if none is accepted is the shop still closed below, and the player gets
    // the error.
    for (const OfflineshopShopItemInfo& item : items)
        OfferItem(item.Pos, item.PriceInfo);
    if (!shop.IsOpen()) return Send(Error(ERROR_CANNOT_CREATE_SHOP));
    _player.quests.Achieve(QuestObjective::SHOP);
    _world.RefreshViews();
    _world.RefreshOfflineShop(Id());
    ShowOwn(SUBHEADER_GC_SHOP_OPEN_OWNER);
}

// The client also knows private shops. Such a shop is an ordinary offline shop, so that everybody sees it. Later items
// are added to the open one.
void OfflineShops::OpenPrivateShop(const PacketCGMyShop& request)
{
    constexpr uint32_t Day = 24 * 60; // minutes
    constexpr size_t MaxItems = 20;
    if (request._items.empty()) return ShowOwn(SUBHEADER_GC_SHOP_OPEN_OWNER);
    // The limit applies to old and new items together, and the request is refused as a whole: 15
    // offered and 6 new ones make 21, so none is added.
    if (OwnShop().Items.size() + request._items.size() > MaxItems) return Send(Error(ERROR_SHOP_ITEM_LIMIT));
    std::vector<OfflineshopShopItemInfo> items;
    for (const ShopItemTable& item : request._items)
        items.push_back({item.Pos, {item.Price}});
    FillOwn({.Duration = Day, .Name = request._name}, items);
}

// The client opens a new window for each kind of reply except the refresh, and reports each window that closes.
void OfflineShops::ShowOwn(EnumOfflineShopSubHeader reply)
{
    const OfflineShop& own = OwnShop();
    _viewed.owner = Id();
    // Adds 1 for a new window, else 0. Without an open shop even a refresh is answered with the
    // "no shop" reply, which opens a window and therefore counts.
    _viewed.windows += !own.IsOpen() || reply != SUBHEADER_GC_SHOP_REFRESH_OWNER;
    if (!own.IsOpen()) return Send(PacketGCNewOfflineshop{SUBHEADER_GC_SHOP_OPEN_OWNER_NO_SHOP});
    Send(PacketGCNewOfflineshop{.SubHeader = reply, .ShopOpenOwner = {{own.InfoForClients(), own.Items}}});
}

void OfflineShops::SendOwnChange()
{
    // Must come before the refresh, which passes over players whose _viewed names another shop. A
    // count of 0 becomes 1, and a higher one is kept.
    _viewed = {Id(), std::max(_viewed.windows, 1u)}; // the player has the shop's window open
    _world.RefreshOfflineShop(Id());
}

void OfflineShops::OnWindowClosed()
{
    // The first test keeps the count from wrapping below 0. When the last window closes, the
    // player no longer views a shop.
    if (_viewed.windows && !--_viewed.windows) _viewed.owner = 0;
}

void OfflineShops::Refresh(const OfflineShop& shop)
{
    // There is no check that the shop is still open: other viewers of a shop that has just sold
    // out get an empty list.
    if (_viewed.owner != shop.Info.OwnerId) return;
    if (shop.Info.OwnerId == Id()) return ShowOwn(SUBHEADER_GC_SHOP_REFRESH_OWNER);
    Send(PacketGCNewOfflineshop{.SubHeader = SUBHEADER_GC_SHOP_REFRESH,
                                .ShopOpen = {{shop.InfoForClients(), shop.Items}}});
}

void OfflineShops::SendEarnings()
{
    const OfflineShop& own = OwnShop();
    Send(PacketGCNewOfflineshop{.SubHeader = SUBHEADER_GC_SHOP_SAFEBOX_REFRESH,
                                .SafeboxRefresh = {{{own.Earned}, own.Returned}}});
}

bool OfflineShops::OfferItem(ItemPos pos, OfflineshopPriceInfo price)
{
    const GameItemData* item = _player.inventory.ItemAt(pos);
    const ItemData* kind = item ? FindItemKind(item->Vnum) : nullptr;
    // Everything that can fail is checked before the item is taken, since nothing below would give
    // it back.
    if (!kind || !kind->CanBeSoldInPlayerShop() || !CanBePaid(price)) return false;
    const GameItemData taken = _player.inventory.Take(pos);
    OwnShop().Items.push_back({.OwnerId = Id(),
                               .ItemId = _world.NewId(),
                               .PriceInfo = price,
                               .Item = {taken.Vnum, taken.Count, taken.Sockets, taken.Attr}});
    return true;
}

void OfflineShops::Buy(const PacketCGNewOfflineshop& request)
{
    // Uses find() so that a request with an unknown owner doesn't create a shop.
    const auto found = _world.offlineShops.find(request.OwnerId);
    OfflineshopItemInfo* item = found == _world.offlineShops.end() ? nullptr : found->second.Find(request.ItemId);
    if (!item || request.OwnerId == Id()) return Send(Error(ERROR_CANNOT_BUY_ITEM));
    OfflineShop& shop = found->second;
    const uint64_t price = item->PriceInfo.Gold;
    const uint32_t itemKind = item->Item.Vnum; // the item itself is erased below
    // The buyer must have seen the current price: if the owner has raised it from 100 to 900, a
    // request with 100 is refused.
    if (price != request.Price.Gold) return Send(Error(ERROR_SHOP_ITEM_PRICE_CHANGED));
    // Put() runs only if the gold suffices, and Pay() only if Put() succeeded, so a refused
    // purchase changes neither side.
    if (price > uint64_t(Point(POINT_GOLD)) || !_player.inventory.Put({item->Item.ToGameItemData()}))
        return Send(Error(ERROR_CANNOT_BUY_ITEM));
    _player.inventory.Pay(int64_t(price));
    // The gold goes to the shop, not to the owner's inventory, whether or not the owner is online.
    // TakeGold() hands it over.
    shop.Earned += price;
    std::erase_if(shop.Items, [&](const auto& entry) { return entry.ItemId == request.ItemId; });
    // Only an owner who is online is told now. Others learn of it from Start() when they return.
    if (const OnlineCharacter owner = _world.FindByPid(request.OwnerId); owner.player)
    {
        owner.player->SendCommand(fmt::format("OfflineShop_NotifySoldItem {} {}", Name(), itemKind));
        owner.player->Inform("SAY_SHOP_SOLD"); // says where the gold is
        owner.player->offlineShops.SendEarnings();
    }
    // This was the last item, so the shop has closed.
    if (!shop.IsOpen()) _world.RefreshViews();
    _world.RefreshOfflineShop(request.OwnerId);
    // A search clears _viewed, so the refresh above may pass over this buyer. The reply names the
    // item that has been sold.
    if (request.IsSearch)
        Send(PacketGCNewOfflineshop{.SubHeader = SUBHEADER_GC_SHOP_BUY_ITEM_FROM_SEARCH,
                                    .BuyItemFromSearch = {{request.OwnerId, request.ItemId}}});
}

void OfflineShops::Search(const OfflineshopFilterInfo& filter)
{
    PacketGCNewOfflineshop result{SUBHEADER_GC_SHOP_FILTER_RESULT};
    // Closed shops have no items and so add nothing. The searching player's own items are
    // included.
    for (const auto& [owner, shop] : _world.offlineShops)
        for (const OfflineshopItemInfo& item : shop.Items)
        {
            const ItemData* kind = FindItemKind(item.Item.Vnum);
            if (kind && Matches(filter, *kind) && Matches(filter, item)) result.FilterResult.push_back(item);
        }
    // Also sent when nothing was found, as an empty list.
    Send(result);
}
}
