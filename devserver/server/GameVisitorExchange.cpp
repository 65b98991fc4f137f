#include "server/GameVisitor.h"

// Exchange with another player, or with a companion, who gives an item for nothing.
namespace DevServer
{
namespace
{
constexpr uint8_t Places = 12;

PacketGCExchange Shown(uint8_t place, const GameItemData& item)
{ return {EXCHANGE_SUBHEADER_GC_ITEM_ADD, false, item.Vnum, ItemPos(place), item.Count, item.Sockets, item.Attr}; }
}

void GameVisitor::TellExchange(PacketGCExchange told)
{
    told.IsMe = true;
    Send(told);
    told.IsMe = false;
    if (_exchange->partner) _exchange->partner->Send(told);
}

void GameVisitor::Exchange(const PacketCGExchange& request)
{
    if (request._subheader == EXCHANGE_SUBHEADER_CG_START) return StartExchange(request._arg1);
    if (!_exchange) return;
    switch (request._subheader)
    {
    case EXCHANGE_SUBHEADER_CG_ITEM_ADD: return OfferItem(request._pos, request._arg2);
    case EXCHANGE_SUBHEADER_CG_ITEM_DEL:
        if (_exchange->items.erase(uint8_t(request._arg1))) TellExchange({EXCHANGE_SUBHEADER_GC_ITEM_DEL, false, request._arg1});
        return;
    case EXCHANGE_SUBHEADER_CG_ELK_ADD:
        if (int64_t(request._arg1) > Point(POINT_GOLD)) return Send(PacketGCExchange{EXCHANGE_SUBHEADER_GC_LESS_ELK});
        _exchange->gold = request._arg1;
        return TellExchange({EXCHANGE_SUBHEADER_GC_ELK_ADD, false, request._arg1});
    case EXCHANGE_SUBHEADER_CG_ACCEPT: return AcceptExchange();
    default: return EndExchange();
    }
}

void GameVisitor::StartExchange(uint32_t vid)
{
    const Person partner = _world.Find(&Person::vid, vid);
    if (!partner.pid || partner.pid == Id()) return;
    if (_exchange || (partner.player && partner.player->_exchange)) return Send(PacketGCExchange{EXCHANGE_SUBHEADER_GC_ALREADY});
    _exchange.emplace(partner.player);
    Send(PacketGCExchange{EXCHANGE_SUBHEADER_GC_START, false, vid});
    if (partner.player)
    {
        partner.player->_exchange.emplace(this);
        return partner.player->Send(PacketGCExchange{EXCHANGE_SUBHEADER_GC_START, false, _character->Vid()});
    }
    const auto companion = std::ranges::find(_world.companions, partner.pid, &Companion::Id);
    _exchange->gift = {.Vnum = companion->Offer, .Count = 1};
    if (_exchange->gift.Vnum) Send(Shown(0, _exchange->gift));
}

void GameVisitor::OfferItem(ItemPos pos, uint8_t place)
{
    const GameItemData* item = ItemAt(pos);
    const ItemData* kind = item ? FindItemKind(item->Vnum) : nullptr;
    const bool isOffered = std::ranges::any_of(_exchange->items, [&](const auto& offered) { return offered.second == pos; });
    if (!kind || isOffered || place >= Places || _exchange->items.contains(place)) return;
    if (kind->IsAntiFlag(ANTI_GIVE)) return Inform("You can't give this away.");
    _exchange->items[place] = pos;
    TellExchange(Shown(place, *item));
}

void GameVisitor::AcceptExchange()
{
    _exchange->isAccepted = true;
    TellExchange({EXCHANGE_SUBHEADER_GC_ACCEPT, false, 1});
    GameVisitor* partner = _exchange->partner;
    if (!partner) Send(PacketGCExchange{EXCHANGE_SUBHEADER_GC_ACCEPT, false, 1});
    else if (!partner->_exchange->isAccepted) return;

    std::vector<GameItemData> given = TakeOffer(), got{_exchange->gift};
    const uint32_t gold = _exchange->gold, gotGold = partner ? partner->_exchange->gold : 0;
    if (partner) got = partner->TakeOffer();
    Pay(gold);
    if (partner) partner->Pay(gotGold), partner->Receive(given, gold);
    Receive(got, gotGold);
    EndExchange();
}

std::vector<GameItemData> GameVisitor::TakeOffer()
{
    std::vector<GameItemData> items;
    for (const auto& [place, pos] : _exchange->items)
        if (ItemAt(pos)) items.push_back(Take(pos)); // unless it has gone elsewhere in the meantime
    return items;
}

// What finds no room lies at the player's feet.
void GameVisitor::Receive(const std::vector<GameItemData>& items, uint32_t gold)
{
    Earn(gold);
    for (const GameItemData& item : items)
        if (item.Vnum && !Give(item)) LayDown(item);
}

void GameVisitor::EndExchange()
{
    if (!_exchange) return;
    TellExchange({EXCHANGE_SUBHEADER_GC_END});
    if (_exchange->partner) _exchange->partner->_exchange.reset();
    _exchange.reset();
}
}
