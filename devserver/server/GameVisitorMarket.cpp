#include "server/GameVisitor.h"

// Shops that players keep where they stand, and gifts.
namespace DevServer
{
void GameVisitor::KeepShop(const PacketCGMyShop& request)
{
    if (request._items.empty()) return CloseOwnShop();
    std::vector<Offer> offers;
    for (const ShopItemTable& one : request._items)
    {
        const ItemPos pos = Plain(one.Pos);
        const GameItemData* item = ItemAt(pos);
        const ItemData* kind = item ? FindItemKind(item->Vnum) : nullptr;
        const bool isTwice = std::ranges::count(offers, pos, &Offer::pos) || std::ranges::count(offers, one.DisplayPos, &Offer::place);
        if (!kind || !one.Price || one.DisplayPos >= ShopSlotCount || !kind->FitsPlayersShop() || isTwice) return Inform("SAY_NOT_FOR_SHOPS");
        offers.push_back({pos, *item, one.Price, one.DisplayPos});
    }
    SendGuestsAway(); // they have seen other prices
    _offers = std::move(offers);
    Achieve(Feat::SHOP);
    _world.TellAll(PacketGCShopSign{_character->Vid(), request._name});
    Inform("SAY_SHOP_OPEN"); // the client shows no sign
}

void GameVisitor::SendGuestsAway()
{
    for (GameVisitor* guest : _world.players)
        if (guest->_seller == _character->Vid()) guest->LeaveShop();
}

void GameVisitor::CloseOwnShop()
{
    if (_offers.empty()) return;
    _offers.clear();
    _world.TellAll(PacketGCShopSign{_character->Vid()});
    if (std::ranges::count(_world.players, this)) Inform("SAY_SHOP_CLOSED"); // else he is leaving
    SendGuestsAway();
}

// What is offered is sold as it was shown, or not at all.
void GameVisitor::CheckOffer(ItemPos pos)
{
    const auto offer = std::ranges::find(_offers, Plain(pos), &Offer::pos);
    if (offer == _offers.end() || (ItemAt(pos) && IsSame(*ItemAt(pos), offer->item))) return;
    const uint8_t place = offer->place;
    _offers.erase(offer);
    for (GameVisitor* guest : _world.players)
        if (guest->_seller == _character->Vid()) guest->Send(PacketGCShop{.Subheader = SHOP_SUBHEADER_GC_UPDATE_ITEM, .ShopUpdateItem = {{place, {}}}});
    if (!_offers.empty()) return;
    _world.TellAll(PacketGCShopSign{_character->Vid()});
    Inform("SAY_SHOP_CLOSED");
}

void GameVisitor::VisitShop(GameVisitor& seller)
{
    if (seller._offers.empty()) return;
    _seller = seller._character->Vid();
    PacketGCShopStart start{_seller};
    for (const Offer& offer : seller._offers)
    {
        GameShopItemData& shown = start.Items[offer.place] = {offer.item.Vnum, offer.price, offer.item.Count, offer.place, {}, offer.item.Attr};
        std::ranges::copy(offer.item.Sockets, shown.Sockets.begin());
    }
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
    const auto found = std::ranges::find(seller._offers, place, &Offer::place);
    if (found == seller._offers.end()) return SHOP_SUBHEADER_GC_SOLDOUT;
    const Offer offer = *found;
    if (int64_t(offer.price) > Point(POINT_GOLD)) return SHOP_SUBHEADER_GC_NOT_ENOUGH_MONEY;
    if (int64_t(offer.price) + seller.Point(POINT_GOLD) > INT32_MAX) return SHOP_SUBHEADER_GC_SOLDOUT; // he can't carry it
    if (!Give({offer.item})) return SHOP_SUBHEADER_GC_INVENTORY_FULL;
    Pay(offer.price);
    seller.Earn(offer.price);
    seller.GiveAway(offer.pos); // and the offer is gone, for all guests
    return SHOP_SUBHEADER_GC_OK;
}

void GameVisitor::Present(const PacketCGGiveItem& request)
{
    const Person other = _world.Find(&Person::vid, request._vid);
    const GameItemData* item = ItemAt(request._pos);
    const ItemData* kind = item ? FindItemKind(item->Vnum) : nullptr;
    if (!other.pid || !kind) return;
    if (kind->IsAntiFlag(ANTI_GIVE)) return Inform("SAY_CANT_GIVE");
    const GameItemData given = GiveAway(request._pos, request._count);
    if (other.player) other.player->Receive({given});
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
