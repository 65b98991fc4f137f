#include "server/player/trade/Exchange.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"

namespace DevServer
{
namespace
{
constexpr uint8_t WindowCellCount = 12;

PacketGCExchange ItemPacket(uint8_t windowCell, const GameItemData& item)
{
    return {.Subheader = EXCHANGE_SUBHEADER_GC_ITEM_ADD,
            .Arg1 = item.Vnum,
            .Arg2 = ItemPos(windowCell),
            .Arg3 = item.Count,
            .Values = item.Sockets,
            .Attributes = item.Attr};
}
}

void Exchange::Start()
{
    On(&Exchange::HandleRequest);
    On(&Exchange::GiveItem);
}

void Exchange::HandleRequest(const PacketCGExchange& request)
{
    if (request._subheader == EXCHANGE_SUBHEADER_CG_START) return StartWith(request._arg1);
    if (!_offer) return;
    switch (request._subheader)
    {
    case EXCHANGE_SUBHEADER_CG_ITEM_ADD: return OfferItem(request._pos, request._arg2);
    case EXCHANGE_SUBHEADER_CG_ITEM_DEL:
        if (_offer->items.erase(uint8_t(request._arg1)))
            SendOfferChange({.Subheader = EXCHANGE_SUBHEADER_GC_ITEM_DEL, .Arg1 = request._arg1});
        return;
    case EXCHANGE_SUBHEADER_CG_ELK_ADD: return OfferGold(request._arg1);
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
    Send(PacketGCExchange{.Subheader = EXCHANGE_SUBHEADER_GC_START, .Arg1 = vid});
    if (partner.player)
    {
        partner.player->exchange._offer.emplace(this, Name());
        return partner.player->Send(
            PacketGCExchange{.Subheader = EXCHANGE_SUBHEADER_GC_START, .Arg1 = _character->Vid()});
    }
    const Companion* companion = FindBy(_world.companions, partner.pid, &Companion::Id);
    if (!companion->Offer) return;
    _offer->companionsGift = MakeItem(companion->Offer, 1);
    Send(ItemPacket(0, _offer->companionsGift));
}

void Exchange::OfferItem(ItemPos pos, uint8_t windowCell)
{
    pos = ToBagPosition(pos);
    const GameItemData* item = _player.inventory.ItemAt(pos);
    const ItemData* kind = item ? FindItemKind(item->Vnum) : nullptr;
    if (!kind || IsOffered(pos)) return;
    if (windowCell >= WindowCellCount || _offer->items.contains(windowCell)) return Inform(DoesntFit);
    if (kind->IsAntiFlag(ANTI_GIVE)) return Inform("SAY_CANT_GIVE");
    _offer->items[windowCell] = {pos, *item};
    SendOfferChange(ItemPacket(windowCell, *item));
}

void Exchange::OfferGold(uint32_t gold)
{
    if (int64_t(gold) > Point(POINT_GOLD)) return Send(PacketGCExchange{EXCHANGE_SUBHEADER_GC_LESS_ELK});
    _offer->gold = gold;
    SendOfferChange({.Subheader = EXCHANGE_SUBHEADER_GC_ELK_ADD, .Arg1 = gold});
}

void Exchange::SendOfferChange(const PacketGCExchange& change)
{
    SendToBoth(change);
    for (Exchange* side : {this, _offer->partner})
        if (side) side->SetAccepted(false);
}

void Exchange::SetAccepted(bool isAccepted)
{
    _offer->isAccepted = isAccepted;
    SendToBoth({.Subheader = EXCHANGE_SUBHEADER_GC_ACCEPT, .Arg1 = isAccepted});
}

void Exchange::Accept()
{
    SetAccepted(true);
    if (!_offer->partner) // companions accept at once
        Send(PacketGCExchange{.Subheader = EXCHANGE_SUBHEADER_GC_ACCEPT, .Arg1 = true});
    if (!_offer->partner || _offer->partner->_offer->isAccepted) Complete();
}

void Exchange::Complete()
{
    Exchange* partner = _offer->partner;
    const std::vector<GameItemData> ownItems = OfferedItems();
    const std::vector<GameItemData> partnerItems =
        partner ? partner->OfferedItems() : std::vector{_offer->companionsGift};
    const uint32_t ownGold = _offer->gold, partnerGold = partner ? partner->_offer->gold : 0;

    std::string obstacle = FindObstacle(partnerItems, partnerGold);
    if (obstacle.empty() && partner) obstacle = partner->FindObstacle(ownItems, ownGold);
    if (!obstacle.empty())
    {
        for (Exchange* side : {this, partner})
            if (side) side->Send(PacketGCChat{.Type = CHAT_TYPE_INFO, .Message = obstacle, .Buffer = {}});
        return End();
    }

    TakeOffered();
    if (partner)
    {
        partner->TakeOffered();
        partner->Receive(ownItems, ownGold);
    }
    Receive(partnerItems, partnerGold);
    Inform("SAY_TRADE_DONE", {_offer->partnerName});
    End("SAY_TRADE_DONE");
}

void Exchange::End(std::string_view reasonKey)
{
    if (_offer && _offer->partner) _offer->partner->Inform(reasonKey, {Name()});
    End();
}

void Exchange::End()
{
    if (!_offer) return;
    SendToBoth({EXCHANGE_SUBHEADER_GC_END});
    if (_offer->partner) _offer->partner->_offer.reset();
    _offer.reset();
}

void Exchange::Update()
{
    if (!_offer) return;
    if (Fights::IsDead(*_body)) return End("SAY_TRADE_DEATH");
    if (!_offer->partner || _player.view.Sees(*_offer->partner->_body)) return;
    Inform("SAY_TRADE_FAR", {_offer->partnerName});
    End("SAY_TRADE_FAR");
}

void Exchange::SendToBoth(PacketGCExchange packet)
{
    packet.IsMe = true;
    Send(packet);
    packet.IsMe = false;
    if (_offer->partner) _offer->partner->Send(packet);
}

std::vector<GameItemData> Exchange::OfferedItems() const
{
    std::vector<GameItemData> items;
    for (const auto& [windowCell, item] : _offer->items)
        items.push_back(item.offered);
    return items;
}

std::string Exchange::FindObstacle(const std::vector<GameItemData>& receivedItems, uint32_t receivedGold)
{
    Inventory::Bags bags = _player.inventory.OwnBags(); // as they will be without the offered items
    for (const auto& [windowCell, offer] : _offer->items)
    {
        const GameItemData* item = _player.inventory.ItemAt(offer.pos);
        if (!item || !IsSameStack(*item, offer.offered)) return Token("SAY_OFFER_GONE", {Name()});
        if (const auto bag = bags.find(offer.pos.WindowType); bag != bags.end())
            bag->second.Items.erase(offer.pos.Cell);
    }
    const int64_t goldLeft = Point(POINT_GOLD) - int64_t(_offer->gold);
    if (goldLeft < 0) return Token("SAY_GOLD_GONE", {Name()});
    if (goldLeft + receivedGold > INT32_MAX) return Token("SAY_CANT_CARRY", {Name()});
    const bool hasRoom = _player.inventory.HasRoom(std::move(bags), receivedItems);
    return hasRoom ? "" : Token("SAY_NO_ROOM_THERE", {Name()});
}

void Exchange::TakeOffered()
{
    for (const auto& [windowCell, item] : _offer->items)
        _player.inventory.Take(item.pos);
    _player.inventory.Pay(_offer->gold);
}

void Exchange::Receive(const std::vector<GameItemData>& items, uint32_t gold)
{
    _player.inventory.EarnOrDrop(gold);
    _player.inventory.Put(items, {.dropsRest = true});
}

// A new exchange would close the window of a shop or a storage, so it can't begin meanwhile.
bool Exchange::IsBusy() const
{
    return _offer || _player.npcShop.IsOpen() || _player.offlineShops.IsViewing() || _player.storage.IsOpen(SAFEBOX) ||
           _player.storage.IsOpen(MALL);
}

void Exchange::GiveItem(const PacketCGGiveItem& request)
{
    const OnlineCharacter other = _world.FindByVid(request._vid);
    const GameItemData* item = _player.inventory.ItemAt(request._pos);
    const ItemData* kind = item ? FindItemKind(item->Vnum) : nullptr;
    if (!other.pid || !kind) return;
    if (kind->IsAntiFlag(ANTI_GIVE)) return Inform("SAY_CANT_GIVE");
    const GameItemData given = _player.inventory.Take(request._pos, request._count);
    if (other.player)
        other.player->inventory.Put({given}, {.dropsRest = true});
    else
        Inform("SAY_THANKS", {other.name});
}

bool Exchange::IsOffered(ItemPos pos) const
{
    return _offer && std::ranges::any_of(_offer->items, [&](const auto& entry) { return entry.second.pos == pos; });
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
