#include "server/player/items/Loot.h"
#include "server/connections/GameConnection.h"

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
        dropped = _player.inventory.Take(request._pos, request._count);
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
    constexpr float MaxDistance = 10; // units; the client's position may be ahead of the one known here
    const auto found = _world.ground.find(request._vid);
    if (found == _world.ground.end()) return;
    const GroundItem& groundItem = found->second;
    if (glm::distance(groundItem.position, _body->PositionAt(Now())) > MaxDistance) return;
    if (!MayTake(groundItem)) return Inform("SAY_NOT_YOURS");
    const GameItemData& item = groundItem.item;
    const bool isGold = item.Vnum == VNUM_MONEY;
    if (isGold && !_player.inventory.Earn(item.Sockets[0])) return Inform("SAY_TOO_MUCH_GOLD");
    if (!isGold && !_player.inventory.Put({item})) return Inform(NoRoom);
    _world.ground.erase(found);
    _world.RefreshViews();
}

// Allows items without an owner, the player's own, and those of party members that they could give away.
bool Loot::MayTake(const GroundItem& groundItem)
{
    if (!groundItem.ownerVid || groundItem.ownerVid == _body->Vid()) return true;
    const Party* party = _world.parties.Of(Id());
    if (!party || !party->members.contains(_world.FindByVid(groundItem.ownerVid).pid)) return false;
    const ItemData* kind = FindItemKind(groundItem.item.Vnum);
    return kind && !kind->IsAntiFlag(ANTI_GIVE) && !kind->IsAntiFlag(ANTI_DROP);
}
}
