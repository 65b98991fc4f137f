#include "server/player/items/Loot.h"
#include "core/GameTypes.h"
#include "net/packets/GCItems.h"
#include "net/packets/GCPlayer.h"
#include "net/packets/GCWorld.h"
#include "server/connections/GameConnection.h"
#include "server/web/WebServices.h"
#include "server/world/Fights.h"
#include "server/world/ItemUpgrades.h"

namespace DevServer
{
void Loot::Start()
{
    On(&Loot::Drop);
    On(&Loot::PickUp);
}

void Loot::Drop(const PacketCGItemDrop& request)
{
    GameItemData dropped;
    if (request._gold)
    {
        if (!_player.inventory.Pay(request._gold)) return;
        dropped = {.Vnum = VNUM_MONEY, .Sockets = {request._gold}};
    }
    else
    {
        const GameItemData* item = _player.inventory.ItemAt(request._pos);
        const ItemData* kind = item ? FindItemKind(item->Vnum) : nullptr;
        if (!kind) return;
        if (kind->IsAntiFlag(ANTI_DROP)) return Inform("SAY_CANT_DROP");
        dropped = _player.inventory.GiveAway(request._pos, request._count);
    }
    DropOnGround(dropped);
}

void Loot::DropOnGround(const GameItemData& dropped)
{
    _world.DropOnGround(dropped, _body->PositionAt(Now()), *_body);
    _world.RefreshViews();
}

void Loot::PickUp(const PacketCGItemPickUp& request)
{
    constexpr float Reach = 10; // units; the client's position may be ahead of the one known here
    const auto found = _world.ground.find(request._vid);
    if (found == _world.ground.end() || glm::distance(found->second.position, _body->PositionAt(Now())) > Reach) return;
    if (!MayTake(found->second)) return Inform("SAY_NOT_YOURS");
    const GameItemData& item = found->second.item;
    const bool isGold = item.Vnum == VNUM_MONEY;
    if (!(isGold ? _player.inventory.Earn(item.Sockets[0]) : _player.inventory.Give({item})))
        return Inform(isGold ? "SAY_TOO_MUCH_GOLD" : NoRoom);
    _world.ground.erase(found);
    _world.RefreshViews();
}

// Allows items that belong to nobody, to the player, or to a party member who could give them away.
bool Loot::MayTake(const GroundItem& lying)
{
    if (!lying.ownerVid || lying.ownerVid == _body->Vid()) return true;
    const Party* party = _world.parties.Of(Id());
    const ItemData* kind = FindItemKind(lying.item.Vnum);
    return party && party->members.contains(_world.FindByVid(lying.ownerVid).pid) && kind &&
           !kind->IsAntiFlag(ANTI_GIVE) && !kind->IsAntiFlag(ANTI_DROP);
}
}
