#include "runtime/Find.h"
#include "server/Fights.h"
#include "server/GameConnection.h"

// Exchange with other players, or with companions, who give an item for free. Also gifts.
namespace DevServer
{
namespace
{
constexpr uint8_t Places = 12;

PacketGCExchange Shown(uint8_t place, const GameItemData& item)
{
    return {EXCHANGE_SUBHEADER_GC_ITEM_ADD, false, item.Vnum, ItemPos(place), item.Count, item.Sockets, item.Attr};
}
}

void GameConnection::TellExchange(PacketGCExchange told)
{
    told.IsMe = true;
    Send(told);
    told.IsMe = false;
    if (_exchange->partner) _exchange->partner->Send(told);
}

void GameConnection::Exchange(const PacketCGExchange& request)
{
    if (request._subheader == EXCHANGE_SUBHEADER_CG_START) return StartExchange(request._arg1);
    if (!_exchange) return;
    switch (request._subheader)
    {
    case EXCHANGE_SUBHEADER_CG_ITEM_ADD: return OfferItem(request._pos, request._arg2);
    case EXCHANGE_SUBHEADER_CG_ITEM_DEL:
        if (_exchange->items.erase(uint8_t(request._arg1)))
            ChangeOffer({EXCHANGE_SUBHEADER_GC_ITEM_DEL, false, request._arg1});
        return;
    case EXCHANGE_SUBHEADER_CG_ELK_ADD:
        if (int64_t(request._arg1) > Point(POINT_GOLD)) return Send(PacketGCExchange{EXCHANGE_SUBHEADER_GC_LESS_ELK});
        _exchange->gold = request._arg1;
        return ChangeOffer({EXCHANGE_SUBHEADER_GC_ELK_ADD, false, request._arg1});
    case EXCHANGE_SUBHEADER_CG_ACCEPT: return AcceptExchange();
    default: return EndExchange("SAY_TRADE_LEFT");
    }
}

void GameConnection::StartExchange(uint32_t vid)
{
    const Person partner = _world.Find(&Person::vid, vid);
    const WorldEntity* body = _world.FindEntity(vid);
    const bool isHere = body ? Sees(*body) : !partner.player; // companions without a body trade everywhere
    if (!partner.pid || partner.pid == Id() || !isHere) return;
    if (Refuses(partner, Refusal::Exchange)) return Inform("SAY_WONT_TRADE", {partner.name});
    if (_exchange) return Send(PacketGCExchange{EXCHANGE_SUBHEADER_GC_ALREADY});
    if (partner.player && partner.player->IsBusy()) return Inform("SAY_BUSY", {partner.name});
    _exchange.emplace(partner.player, partner.name);
    Send(PacketGCExchange{EXCHANGE_SUBHEADER_GC_START, false, vid});
    if (partner.player)
    {
        partner.player->_exchange.emplace(this, Name());
        return partner.player->Send(PacketGCExchange{EXCHANGE_SUBHEADER_GC_START, false, _character->Vid()});
    }
    const Companion* companion = FindBy(_world.companions, partner.pid, &Companion::Id);
    _exchange->gift = companion->Offer ? MakeItem(companion->Offer, 1) : GameItemData();
    if (_exchange->gift.Vnum) Send(Shown(0, _exchange->gift));
}

void GameConnection::ChangeOffer(const PacketGCExchange& told)
{
    TellExchange(told);
    for (GameConnection* side : {this, _exchange->partner})
    {
        if (!side) continue;
        side->_exchange->isAccepted = false;
        side->TellExchange({EXCHANGE_SUBHEADER_GC_ACCEPT, false, 0});
    }
}

void GameConnection::OfferItem(ItemPos pos, uint8_t place)
{
    pos = Plain(pos);
    const GameItemData* item = ItemAt(pos);
    const ItemData* kind = item ? FindItemKind(item->Vnum) : nullptr;
    const bool isOffered =
        std::ranges::any_of(_exchange->items, [&](const auto& offered) { return offered.second.pos == pos; });
    if (!kind || isOffered) return;
    if (place >= Places || _exchange->items.contains(place)) return Inform(DoesntFit);
    if (kind->IsAntiFlag(ANTI_GIVE)) return Inform("SAY_CANT_GIVE");
    _exchange->items[place] = {pos, *item};
    ChangeOffer(Shown(place, *item));
}

void GameConnection::AcceptExchange()
{
    _exchange->isAccepted = true;
    TellExchange({EXCHANGE_SUBHEADER_GC_ACCEPT, false, 1});
    GameConnection* partner = _exchange->partner;
    if (!partner)
        Send(PacketGCExchange{EXCHANGE_SUBHEADER_GC_ACCEPT, false, 1});
    else if (!partner->_exchange->isAccepted)
        return;

    const std::vector<GameItemData> given = OfferedItems(),
                                    got = partner ? partner->OfferedItems() : std::vector{_exchange->gift};
    const uint32_t gold = _exchange->gold, gotGold = partner ? partner->_exchange->gold : 0;
    std::string fault = WhyNotExchange(got, gotGold);
    if (fault.empty() && partner) fault = partner->WhyNotExchange(given, gold);
    if (fault.empty())
    {
        PayOffer();
        if (partner)
        {
            partner->PayOffer();
            partner->Receive(given, gold);
        }
        Receive(got, gotGold);
        Inform("SAY_TRADE_DONE", {_exchange->name});
        return EndExchange("SAY_TRADE_DONE"); // tells the partner
    }
    for (GameConnection* side : {this, partner})
        if (side) side->Send(PacketGCChat{.Type = CHAT_TYPE_INFO, .Message = fault, .Buffer = {}});
    EndExchange();
}

std::vector<GameItemData> GameConnection::OfferedItems() const
{
    std::vector<GameItemData> items;
    for (const auto& [place, item] : _exchange->items)
        items.push_back(item.shown);
    return items;
}

std::string GameConnection::WhyNotExchange(const std::vector<GameItemData>& coming, uint32_t gold)
{
    Bags bags = OwnBags();
    for (const auto& [place, offered] : _exchange->items)
    {
        const GameItemData* item = ItemAt(offered.pos);
        if (!item || !IsSame(*item, offered.shown)) return Token("SAY_OFFER_GONE", {Name()});
        if (const auto bag = bags.find(offered.pos.WindowType); bag != bags.end())
            bag->second.Items.erase(offered.pos.Cell);
    }
    const int64_t left = Point(POINT_GOLD) - int64_t(_exchange->gold);
    if (left < 0) return Token("SAY_GOLD_GONE", {Name()});
    if (left + gold > INT32_MAX) return Token("SAY_CANT_CARRY", {Name()});
    return HasRoom(std::move(bags), coming) ? "" : Token("SAY_NO_ROOM_THERE", {Name()});
}

void GameConnection::PayOffer()
{
    for (const auto& [place, item] : _exchange->items)
        GiveAway(item.pos);
    Pay(_exchange->gold);
}

// True if an exchange can't begin: there is one, or it would close the window of a shop or a storage.
bool GameConnection::IsBusy() const { return _exchange || _shop || _stand.owner || _isSafeboxOpen || _isMallOpen; }

// Ends the exchange when the player dies, or when the partners lose sight of each other.
void GameConnection::WatchExchange()
{
    if (!_exchange) return;
    if (Fights::IsDead(*_body)) return EndExchange("SAY_TRADE_DEATH");
    if (!_exchange->partner || Sees(_exchange->partner->Body())) return;
    Inform("SAY_TRADE_FAR", {_exchange->name});
    EndExchange("SAY_TRADE_FAR");
}

void GameConnection::EndExchange(const char* why)
{
    if (!_exchange) return;
    GameConnection* partner = _exchange->partner;
    if (why && partner) partner->Inform(why, {Name()});
    TellExchange({EXCHANGE_SUBHEADER_GC_END});
    if (partner) partner->_exchange.reset();
    _exchange.reset();
}

void GameConnection::Present(const PacketCGGiveItem& request)
{
    const Person other = _world.Find(&Person::vid, request._vid);
    const GameItemData* item = ItemAt(request._pos);
    const ItemData* kind = item ? FindItemKind(item->Vnum) : nullptr;
    if (!other.pid || !kind) return;
    if (kind->IsAntiFlag(ANTI_GIVE)) return Inform("SAY_CANT_GIVE");
    const GameItemData given = GiveAway(request._pos, request._count);
    if (other.player)
        other.player->Receive({given});
    else
        Inform("SAY_THANKS", {other.name});
}
}
