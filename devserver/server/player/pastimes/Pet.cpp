#include "server/player/pastimes/Pet.h"
#include "core/GameTypes.h"
#include "net/packets/GCPlayer.h"
#include "net/packets/GCWorld.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"

namespace DevServer
{
void Pet::Start()
{
    On<PacketCGPetCommand>([this](const PacketCGPetCommand& request) {
        if (_vid && request.VID == _vid) _player.loot.PickUp({request.Arg1});
    });
    Restore();
}

// A socket of the egg stores whether the pet is out, so that it comes along to other lands.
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
    Send(PacketGCPetInfo{_vid});
    _world.Remove(std::exchange(_vid, 0));
    _world.RefreshViews();
}

void Pet::Show(uint32_t egg)
{
    constexpr uint32_t YoungRaven = 34001, FollowsAndPicks = 1 | 16;
    constexpr const char* Unnamed = "noname"; // the client shows the kind of pet instead, in the player's language
    _vid = _world.NewVid();
    _world.Add(TYPE_NPC, YoungRaven, _body->PositionAt(Now()) + glm::vec2(1, 1), _vid).name = Unnamed;
    _world.RefreshViews();
    Send(PacketGCPetInfo{_vid, egg, Unnamed, FollowsAndPicks});
}

void Pet::Restore()
{
    for (const auto& [cell, item] : _character->items.Items)
        if (IsPetEgg(item) && item.Sockets[PetIsOutSocket]) return Show(item.Vnum);
}

// Moves the pet. It flies ahead of its master, as the player wouldn't see it behind, and speeds up if it has fallen
// back. While the master stands still, the pet only stays near. If it is more than `Lost` units away, it jumps to the
// master.
void Pet::Update(Milliseconds now)
{
    // Units; Soon: seconds; Hurry: factor of the master's speed.
    constexpr float Beside = 1.5f, Ahead = 2, Near = 3, Lost = 20, Soon = 0.4f, Hurry = 2;
    constexpr Milliseconds NextReport = 500; // ms; until then the master may walk on beyond the reported goal
    WorldEntity* pet = _vid ? _world.FindEntity(_vid) : nullptr;
    if (!pet) return;
    const bool isUnderWay = now < _body->Arrival() + NextReport;
    const float turn = glm::radians(5 * float(_body->direction)), pace = _world.SpeedOf(*_body, true),
                step = Soon * pace;
    const glm::vec2 master = _body->PositionAt(now), own = pet->PositionAt(now), ahead(std::sin(turn), std::cos(turn)),
                    aside(ahead.y, -ahead.x);
    const glm::vec2 before = _world.atlas.StopBeforeObstacle(master, master + ahead * (isUnderWay ? 2 * step : Ahead));
    glm::vec2 goal = _world.atlas.StopBeforeObstacle(before, before + aside * Beside);
    if (glm::distance(before, goal) < Beside / 2)
        goal = _world.atlas.StopBeforeObstacle(before, before - aside * Beside); // a wall on that side
    if (isUnderWay ? glm::distance(pet->Destination(), goal) < step / 2
                   : glm::distance(pet->Destination(), master) < Near)
        return;
    if (glm::distance(own, master) > Lost)
    {
        pet->SetPosition(master);
        return pet->Reappear();
    }
    _world.SetRunningSpeed(*pet, glm::distance(own, goal) > step + Beside ? Hurry * pace : pace);
    pet->TurnTowards(goal);
    pet->moveFunction = FUNC_WAIT;
    pet->WalkTo(goal, _world.SpeedOf(*pet, true), now);
    _world.SendToViewers(*pet, pet->MovePacket(FUNC_WAIT, 0, now));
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
