#include "server/GameVisitor.h"

// Shops that players keep where they stand, and gifts.
namespace DevServer
{
namespace
{
GameShopItemData Shown(const ShopItemTable& offer, const GameItemData& item)
{
    GameShopItemData shown{item.Vnum, offer.Price, item.Count, offer.DisplayPos, {}, item.Attr};
    std::ranges::copy(item.Sockets, shown.Sockets.begin());
    return shown;
}
}

void GameVisitor::KeepShop(const PacketCGMyShop& request)
{
    if (request._items.empty()) return CloseOwnShop();
    std::vector<ShopItemTable> offers = request._items;
    for (ShopItemTable& offer : offers)
    {
        const GameItemData* item = ItemAt(offer.Pos);
        const ItemData* kind = item ? FindItemKind(item->Vnum) : nullptr;
        if (!kind || !offer.Price || offer.DisplayPos >= ShopSlotCount || kind->IsAntiFlag(ANTI_MYSHOP)) return Inform("SAY_NOT_FOR_SHOPS");
        offer.ItemId = item->Vnum;
    }
    _offers = std::move(offers);
    Achieve(Feat::SHOP);
    _world.TellAll(PacketGCShopSign{_character->Vid(), request._name});
    Inform("SAY_SHOP_OPEN"); // the client shows no sign
}

void GameVisitor::CloseOwnShop()
{
    if (_offers.empty()) return;
    _offers.clear();
    _world.TellAll(PacketGCShopSign{_character->Vid()});
    if (std::ranges::count(_world.players, this)) Inform("SAY_SHOP_CLOSED"); // else he is leaving
    for (GameVisitor* guest : _world.players)
        if (guest->_seller == _character->Vid()) guest->LeaveShop();
}

void GameVisitor::VisitShop(GameVisitor& seller)
{
    if (seller._offers.empty()) return;
    _seller = seller._character->Vid();
    PacketGCShopStart start{_seller};
    for (const ShopItemTable& offer : seller._offers)
        if (const GameItemData* item = seller.ItemAt(offer.Pos)) start.Items[offer.DisplayPos] = Shown(offer, *item);
    Send(PacketGCShop{.Subheader = SHOP_SUBHEADER_GC_START, .ShopStart = start});
}

void GameVisitor::LeaveShop()
{
    _shop = nullptr;
    _seller = 0;
    Send(PacketGCShop{SHOP_SUBHEADER_GC_END});
}

void GameVisitor::BuyFromPlayer(size_t place)
{
    GameVisitor* seller = _world.Find(&Person::vid, _seller).player;
    if (seller) Send(PacketGCShop{BuyFrom(*seller, place)});
    else LeaveShop(); // as he has done
}

EnumPacketShopSubHeader GameVisitor::BuyFrom(GameVisitor& seller, size_t place)
{
    const auto offer = std::ranges::find(seller._offers, place, &ShopItemTable::DisplayPos);
    const GameItemData* item = offer == seller._offers.end() ? nullptr : seller.ItemAt(offer->Pos);
    if (!item || item->Vnum != offer->ItemId) return SHOP_SUBHEADER_GC_SOLDOUT; // it has gone elsewhere
    if (int64_t(offer->Price) > Point(POINT_GOLD)) return SHOP_SUBHEADER_GC_NOT_ENOUGH_MONEY;
    if (int64_t(offer->Price) + seller.Point(POINT_GOLD) > INT32_MAX) return SHOP_SUBHEADER_GC_SOLDOUT; // he can't carry it
    if (!Give(*item)) return SHOP_SUBHEADER_GC_INVENTORY_FULL;
    Pay(offer->Price);
    seller.Earn(offer->Price);
    seller.Take(offer->Pos);
    seller._offers.erase(offer);
    Send(PacketGCShop{.Subheader = SHOP_SUBHEADER_GC_UPDATE_ITEM, .ShopUpdateItem = {{uint8_t(place), {}}}});
    if (seller._offers.empty())
    {
        _world.TellAll(PacketGCShopSign{_seller});
        seller.Inform("SAY_SHOP_CLOSED");
    }
    return SHOP_SUBHEADER_GC_OK;
}

void GameVisitor::Present(const PacketCGGiveItem& request)
{
    const Person other = _world.Find(&Person::vid, request._vid);
    const GameItemData* item = ItemAt(request._pos);
    const ItemData* kind = item ? FindItemKind(item->Vnum) : nullptr;
    if (!other.pid || !kind) return;
    if (kind->IsAntiFlag(ANTI_GIVE)) return Inform("SAY_CANT_GIVE");
    const GameItemData given = Take(request._pos, request._count);
    if (other.player) other.player->Receive({given}, 0);
    else Inform("SAY_THANKS", {other.name});
}

void GameVisitor::ShowEquipment(uint32_t vid)
{
    const Person other = _world.Find(&Person::vid, vid);
    PacketGCViewEquip shown{vid};
    const auto show = [&shown](int32_t cell, const GameItemData& item) {
        auto& place = shown.Equips.at(size_t(cell - Equipment_Start));
        place = {item.Vnum, item.Count, {}, item.Attr};
        std::ranges::copy(item.Sockets, place.Sockets.begin());
    };
    if (const auto companion = std::ranges::find(_world.companions, vid, &Companion::Id); companion != _world.companions.end())
        for (const uint32_t vnum : companion->Worn) show(WearCell(*FindItemKind(vnum)), {.Vnum = vnum, .Count = 1});
    else if (!other.player) return;
    else
        for (int32_t cell = Equipment_Start; cell < Equipment_Start + int32_t(shown.Equips.size()); ++cell)
            if (const GameItemData* item = other.player->ItemAt(ItemPos(cell))) show(cell, *item);
    Send(shown);
}
}
