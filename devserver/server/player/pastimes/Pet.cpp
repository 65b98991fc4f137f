#include "server/player/pastimes/Pet.h"
#include "net/packets/GCWorld.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
namespace
{
constexpr float SideDistance = 1.5f; // units beside the player's path
}

void Pet::Start()
{
    // The only command lets the pet pick up an item: Arg1 is the item's VID.
    On<PacketCGPetCommand>([this](const PacketCGPetCommand& request) {
        if (_vid && request.VID == _vid) _player.loot.PickUp({request.Arg1});
    });
    Restore();
}

// A socket of the egg stores whether the pet is out, so that it comes along to other maps.
void Pet::CallOrSendBack(ItemPos egg)
{
    const bool wasCalled = _player.inventory.ItemAt(egg)->Sockets[PetIsOutSocket];
    SendBack();
    if (wasCalled) return;
    _player.inventory.ItemAt(egg)->Sockets[PetIsOutSocket] = 1;
    _player.quests.Achieve(QuestObjective::PET);
    _player.inventory.SendItem(egg);
    Show(_player.inventory.ItemAt(egg)->Vnum);
}

void Pet::SendBack()
{
    for (auto& [cell, item] : _character->items.Items)
        if (IsPetEgg(item) && std::exchange(item.Sockets[PetIsOutSocket], 0)) _player.inventory.SendItem(ItemPos(cell));
    if (!_vid) return;
    Send(PacketGCPetInfo{_vid}); // without a kind: the pet is gone
    _world.Remove(std::exchange(_vid, 0));
    _world.RefreshViews();
}

void Pet::Show(uint32_t eggItemId)
{
    constexpr uint32_t YoungRaven = 34001;                     // race of the only kind of pet
    constexpr uint32_t CanFollow = 1 << 0, CanPickUp = 1 << 4; // the client's flags
    constexpr const char* Unnamed = "noname"; // the client shows the kind of pet instead, in the player's language
    _vid = _world.NewVid();
    _world.Add(TYPE_NPC, YoungRaven, _body->PositionAt(Now()) + glm::vec2(1, 1), _vid).name = Unnamed;
    _world.RefreshViews();
    Send(PacketGCPetInfo{_vid, eggItemId, Unnamed, CanFollow | CanPickUp});
}

void Pet::Restore()
{
    for (const auto& [cell, item] : _character->items.Items)
        if (IsPetEgg(item) && item.Sockets[PetIsOutSocket]) return Show(item.Vnum);
}

// Moves the pet. It flies ahead of the player, who wouldn't see it behind, and speeds up if it has fallen back. While
// the player stands still, the pet only stays near.
void Pet::Update(Milliseconds now)
{
    constexpr float AheadOfStanding = 2, NearStanding = 3, MaxDistance = 20; // units
    constexpr float LookAhead = 0.4f;                                        // seconds
    constexpr float CatchUpFactor = 2;                                       // of the player's speed
    constexpr Milliseconds MoveInterval = 500; // until its next request, the client may walk on beyond the destination
    WorldEntity* pet = _vid ? _world.FindEntity(_vid) : nullptr;
    if (!pet) return;
    const bool isPlayerMoving = now < _body->Arrival() + MoveInterval;
    const float playerSpeed = _world.SpeedOf(*_body, true), step = LookAhead * playerSpeed;
    const glm::vec2 player = _body->PositionAt(now), position = pet->PositionAt(now);
    const glm::vec2 destination = PositionAhead(player, isPlayerMoving ? 2 * step : AheadOfStanding);

    const bool isCloseEnough = isPlayerMoving ? glm::distance(pet->Destination(), destination) < step / 2
                                              : glm::distance(pet->Destination(), player) < NearStanding;
    if (isCloseEnough) return;
    if (glm::distance(position, player) > MaxDistance) // it can't catch up any more
    {
        pet->SetPosition(player);
        return pet->Reappear();
    }
    const bool hasFallenBack = glm::distance(position, destination) > step + SideDistance;
    _world.SetRunningSpeed(*pet, hasFallenBack ? CatchUpFactor * playerSpeed : playerSpeed);
    pet->TurnTowards(destination);
    pet->moveFunction = FUNC_WAIT; // it walks, and stops at the destination
    pet->WalkTo(destination, _world.SpeedOf(*pet, true), now);
    _world.SendToViewers(*pet, pet->MovePacket(FUNC_WAIT, 0, now));
}

// Returns the position this far ahead of the player and a bit aside, on the side that has no wall.
glm::vec2 Pet::PositionAhead(glm::vec2 player, float distance) const
{
    constexpr float DegreesPerStep = 5; // of WorldEntity::direction
    const float angle = glm::radians(DegreesPerStep * float(_body->direction));
    const glm::vec2 forward(std::sin(angle), std::cos(angle)), aside(forward.y, -forward.x);
    const glm::vec2 ahead = _world.atlas.StopBeforeObstacle(player, player + forward * distance);
    const glm::vec2 position = _world.atlas.StopBeforeObstacle(ahead, ahead + aside * SideDistance);
    if (glm::distance(ahead, position) >= SideDistance / 2) return position;
    return _world.atlas.StopBeforeObstacle(ahead, ahead - aside * SideDistance);
}

bool Pet::Feed(ItemPos food)
{
    constexpr uint8_t RedSparks = 1;
    const WorldEntity* pet = _vid ? _world.FindEntity(_vid) : nullptr;
    if (!pet) return false;
    _world.SendToViewers(*pet, PacketGCSpecialEffect{RedSparks, _vid});
    _player.inventory.Take(food, 1);
    return true;
}

void Pet::Leave() { _world.Remove(_vid); }
}
