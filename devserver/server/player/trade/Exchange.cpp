#include "server/player/trade/Exchange.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"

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

void Exchange::Start()
{
    On(&Exchange::Answer);
    On(&Exchange::Present);
}

void Exchange::Answer(const PacketCGExchange& request)
{
    if (request._subheader == EXCHANGE_SUBHEADER_CG_START) return StartWith(request._arg1);
    if (!_offer) return;
    switch (request._subheader)
    {
    case EXCHANGE_SUBHEADER_CG_ITEM_ADD: return OfferItem(request._pos, request._arg2);
    case EXCHANGE_SUBHEADER_CG_ITEM_DEL:
        if (_offer->items.erase(uint8_t(request._arg1)))
            ChangeOffer({EXCHANGE_SUBHEADER_GC_ITEM_DEL, false, request._arg1});
        return;
    case EXCHANGE_SUBHEADER_CG_ELK_ADD:
        if (int64_t(request._arg1) > Point(POINT_GOLD)) return Send(PacketGCExchange{EXCHANGE_SUBHEADER_GC_LESS_ELK});
        _offer->gold = request._arg1;
        return ChangeOffer({EXCHANGE_SUBHEADER_GC_ELK_ADD, false, request._arg1});
    case EXCHANGE_SUBHEADER_CG_ACCEPT: return Accept();
    default: return End("SAY_TRADE_LEFT");
    }
}

void Exchange::StartWith(uint32_t vid)
{
    const OnlineCharacter partner = _world.FindByVid(vid);
    const WorldEntity* body = _world.FindEntity(vid);
    const bool isHere = body ? _player.view.Sees(*body) : !partner.player; // companions without a body trade everywhere
    if (!partner.pid || partner.pid == Id() || !isHere) return;
    if (Invitations::Refuses(partner, Invitations::Refusal::Exchange)) return Inform("SAY_WONT_TRADE", {partner.name});
    if (_offer) return Send(PacketGCExchange{EXCHANGE_SUBHEADER_GC_ALREADY});
    if (partner.player && partner.player->exchange.IsBusy()) return Inform("SAY_BUSY", {partner.name});
    _offer.emplace(partner.player ? &partner.player->exchange : nullptr, partner.name);
    Send(PacketGCExchange{EXCHANGE_SUBHEADER_GC_START, false, vid});
    if (partner.player)
    {
        partner.player->exchange._offer.emplace(this, Name());
        return partner.player->Send(PacketGCExchange{EXCHANGE_SUBHEADER_GC_START, false, _character->Vid()});
    }
    const Companion* companion = FindBy(_world.companions, partner.pid, &Companion::Id);
    _offer->gift = companion->Offer ? MakeItem(companion->Offer, 1) : GameItemData();
    if (_offer->gift.Vnum) Send(Shown(0, _offer->gift));
}

void Exchange::OfferItem(ItemPos pos, uint8_t place)
{
    pos = ToBagPosition(pos);
    const GameItemData* item = _player.inventory.ItemAt(pos);
    const ItemData* kind = item ? FindItemKind(item->Vnum) : nullptr;
    const bool isOffered =
        std::ranges::any_of(_offer->items, [&](const auto& offered) { return offered.second.pos == pos; });
    if (!kind || isOffered) return;
    if (place >= Places || _offer->items.contains(place)) return Inform(DoesntFit);
    if (kind->IsAntiFlag(ANTI_GIVE)) return Inform("SAY_CANT_GIVE");
    _offer->items[place] = {pos, *item};
    ChangeOffer(Shown(place, *item));
}

void Exchange::ChangeOffer(const PacketGCExchange& told)
{
    SendToBoth(told);
    for (Exchange* side : {this, _offer->partner})
    {
        if (!side) continue;
        side->_offer->isAccepted = false;
        side->SendToBoth({EXCHANGE_SUBHEADER_GC_ACCEPT, false, 0});
    }
}

void Exchange::Accept()
{
    _offer->isAccepted = true;
    SendToBoth({EXCHANGE_SUBHEADER_GC_ACCEPT, false, 1});
    Exchange* partner = _offer->partner;
    if (!partner)
        Send(PacketGCExchange{EXCHANGE_SUBHEADER_GC_ACCEPT, false, 1});
    else if (!partner->_offer->isAccepted)
        return;

    const std::vector<GameItemData> given = OfferedItems(),
                                    got = partner ? partner->OfferedItems() : std::vector{_offer->gift};
    const uint32_t gold = _offer->gold, gotGold = partner ? partner->_offer->gold : 0;
    std::string fault = WhyImpossible(got, gotGold);
    if (fault.empty() && partner) fault = partner->WhyImpossible(given, gold);
    if (fault.empty())
    {
        PayOffer();
        if (partner)
        {
            partner->PayOffer();
            partner->_player.inventory.Receive(given, gold);
        }
        _player.inventory.Receive(got, gotGold);
        Inform("SAY_TRADE_DONE", {_offer->name});
        return End("SAY_TRADE_DONE"); // tells the partner
    }
    for (Exchange* side : {this, partner})
        if (side) side->Send(PacketGCChat{.Type = CHAT_TYPE_INFO, .Message = fault, .Buffer = {}});
    End();
}

void Exchange::End(const char* why)
{
    if (!_offer) return;
    Exchange* partner = _offer->partner;
    if (why && partner) partner->Inform(why, {Name()});
    SendToBoth({EXCHANGE_SUBHEADER_GC_END});
    if (partner) partner->_offer.reset();
    _offer.reset();
}

void Exchange::Update()
{
    if (!_offer) return;
    if (Fights::IsDead(*_body)) return End("SAY_TRADE_DEATH");
    if (!_offer->partner || _player.view.Sees(*_offer->partner->_body)) return;
    Inform("SAY_TRADE_FAR", {_offer->name});
    End("SAY_TRADE_FAR");
}

void Exchange::SendToBoth(PacketGCExchange told)
{
    told.IsMe = true;
    Send(told);
    told.IsMe = false;
    if (_offer->partner) _offer->partner->Send(told);
}

std::vector<GameItemData> Exchange::OfferedItems() const
{
    std::vector<GameItemData> items;
    for (const auto& [place, item] : _offer->items)
        items.push_back(item.shown);
    return items;
}

std::string Exchange::WhyImpossible(const std::vector<GameItemData>& coming, uint32_t gold)
{
    Inventory::Bags bags = _player.inventory.OwnBags();
    for (const auto& [place, offered] : _offer->items)
    {
        const GameItemData* item = _player.inventory.ItemAt(offered.pos);
        if (!item || !IsSameStack(*item, offered.shown)) return Token("SAY_OFFER_GONE", {Name()});
        if (const auto bag = bags.find(offered.pos.WindowType); bag != bags.end())
            bag->second.Items.erase(offered.pos.Cell);
    }
    const int64_t left = Point(POINT_GOLD) - int64_t(_offer->gold);
    if (left < 0) return Token("SAY_GOLD_GONE", {Name()});
    if (left + gold > INT32_MAX) return Token("SAY_CANT_CARRY", {Name()});
    return _player.inventory.HasRoom(std::move(bags), coming) ? "" : Token("SAY_NO_ROOM_THERE", {Name()});
}

void Exchange::PayOffer()
{
    for (const auto& [place, item] : _offer->items)
        _player.inventory.GiveAway(item.pos);
    _player.inventory.Pay(_offer->gold);
}

// True if an exchange can't begin: there is one, or it would close the window of a shop or a storage.
bool Exchange::IsBusy() const
{
    return _offer || _player.npcShop.IsOpen() || _player.offlineShops.IsViewing() || _player.storage.IsOpen(SAFEBOX) ||
           _player.storage.IsOpen(MALL);
}

void Exchange::Present(const PacketCGGiveItem& request)
{
    const OnlineCharacter other = _world.FindByVid(request._vid);
    const GameItemData* item = _player.inventory.ItemAt(request._pos);
    const ItemData* kind = item ? FindItemKind(item->Vnum) : nullptr;
    if (!other.pid || !kind) return;
    if (kind->IsAntiFlag(ANTI_GIVE)) return Inform("SAY_CANT_GIVE");
    const GameItemData given = _player.inventory.GiveAway(request._pos, request._count);
    if (other.player)
        other.player->inventory.Receive({given});
    else
        Inform("SAY_THANKS", {other.name});
}

bool Exchange::IsOffered(ItemPos pos) const
{
    return _offer && std::ranges::any_of(_offer->items, [&](const auto& offered) { return offered.second.pos == pos; });
}

void Exchange::Abandon()
{
    Exchange* partner = _offer ? _offer->partner : nullptr;
    if (!partner) return;
    partner->Inform("SAY_TRADE_LEFT", {Name()});
    partner->_offer->partner = nullptr;
    partner->End();
}
}
