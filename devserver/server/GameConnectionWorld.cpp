#include "net/packets/GCPlayer.h"
#include "server/Fights.h"
#include "server/GameConnection.h"

// Walking, fishing and the pet.
namespace DevServer
{
static glm::vec2 WayOf(uint8_t turn)
{
    const float angle = glm::radians(5 * (float(turn) + 0.5f));
    return {std::sin(angle), std::cos(angle)};
}

void GameConnection::OpenWorld()
{
    On(&GameConnection::Go);
    On(&GameConnection::Fish);
    On<PacketCGPetCommand>([this](const PacketCGPetCommand& request) {
        if (_pet && request.VID == _pet) PickUp({request.Arg1});
    });
    RestorePet();
}

// Returns the exact position for a request, which contains truncated whole units. Walking players get the middle of the
// unit. Attackers stay where others see them, as far as the unit allows: otherwise they would seem to turn and run a
// step between two hits.
glm::vec2 GameConnection::PlaceOf(const PacketCGMove& request, Moment now)
{
    // Units; Carried: how far a hit on foot moves the attacker; Near: farther off, the known position is outdated.
    constexpr float Carried = 0.35f, Near = 1;
    const glm::vec2 unit(request.X, request.Y), middle = unit + 0.5f;
    if (request.Func <= FUNC_MOVE) return middle;
    const bool goesOn = _body->func == FUNC_COMBO && !_body->looks.MountVnum && !HasBow();
    const glm::vec2 seen = _body->PlaceAt(now) + (goesOn ? Carried : 0) * WayOf(_body->turn),
                    place = glm::clamp(seen, unit, unit + 1.0f);
    return PlaceBeforeRival(request, now).value_or(glm::distance(place, seen) > Near ? middle : place);
}

// Returns the position at arm's length from the rival, in line with the attack; none if there is no rival nearby.
// Otherwise two players who fight each other would stand so close that they seem to miss.
std::optional<glm::vec2> GameConnection::PlaceBeforeRival(const PacketCGMove& request, Moment now) const
{
    constexpr float ArmsLength = 1.3f, Near = 3;
    const glm::vec2 unit(request.X, request.Y);
    const WorldEntity* rival = request.Func == FUNC_COMBO ? _world.FindEntity(_target) : nullptr;
    if (!rival || rival->type != TYPE_PC || !Fights::MayHurt(_world, *_body, *rival)) return {};
    const glm::vec2 there = rival->PlaceAt(now);
    if (glm::distance(there, unit + 0.5f) > Near) return {};
    return glm::clamp(there - ArmsLength * WayOf(request.Rotation), unit, unit + 1.0f);
}

// A request with FUNC_MOVE names the player's destination, all others the present position. The server forwards it to
// all clients that see the player.
void GameConnection::Go(const PacketCGMove& request)
{
    constexpr float Leap = 60; // units; a player who reports a longer jump is put back
    constexpr Moment LastSteps = 3000;
    const Moment now = Now();
    if (_pathDue && request.Func <= FUNC_MOVE) OfferPath(); // not during an attack
    if (now > _choosesSince + LastSteps) _choosesSince = 0; // the player walks on and ignores the dialog
    const glm::vec2 to = PlaceOf(request, now);
    if (_isLeaving || Fights::IsDead(*_body)) return;
    if (glm::distance(to, _body->PlaceAt(now)) > Leap || (!_world.atlas.IsEmpty() && !_world.atlas.Holds(to)))
        return Reappear();
    EndFishing(FISHING_SUBHEADER_GC_STOP);
    _body->func = request.Func;
    _body->turn = request.Rotation;
    _body->Walk(to, _world.PaceOf(*_body, true), now);
    PacketGCMove told = _body->Move(request.Func, request.Arg, now);
    if (request.Func != FUNC_MOVE) _body->Stand(to);
    told.Time = request.Time;
    _world.SendToViewers(*_body, told, this);
}

// The first request casts the line, the next one pulls it in. The player catches something only if a fish has bitten.
void GameConnection::Fish(const PacketCGFishing& request)
{
    if (!Holds(ITEM_TYPE_ROD)) return Inform("SAY_ROD");
    if (!_fishBites)
    {
        const uint32_t wait = std::exchange(_isBaited, false) ? 3000 : 5000;
        _fishBites = Now() + wait + _world.monsters.Roll(wait);
        _hasBitten = false;
        _body->turn = request._rotation;
        return _world.SendToViewers(*_body,
                                    PacketGCFishing{FISHING_SUBHEADER_GC_START, _body->Vid(), request._rotation});
    }
    if (!_hasBitten) return EndFishing(FISHING_SUBHEADER_GC_STOP);
    EndFishing(FISHING_SUBHEADER_GC_SUCCESS);
    const auto caught =
        std::ranges::find_if(_world.fishes, [&](const DropItem& one) { return Finds(one, SkillIndex_Fishing); });
    if (caught == _world.fishes.end()) return Inform("SAY_FOUND_NOTHING");
    Send(PacketGCFishing{FISHING_SUBHEADER_GC_FISH, caught->Vnum});
    Receive({MakeItem(caught->Vnum, 1)});
}

void GameConnection::EndFishing(EnumFishingSubheader how)
{
    if (std::exchange(_fishBites, 0)) _world.SendToViewers(*_body, PacketGCFishing{how, _body->Vid()});
}

void GameConnection::WaitForFish(Moment now)
{
    constexpr Moment Patience = 6000;
    if (!_fishBites || now < _fishBites) return;
    if (!std::exchange(_hasBitten, true))
        _world.SendToViewers(*_body, PacketGCFishing{FISHING_SUBHEADER_GC_REACT, _body->Vid()});
    else if (now > _fishBites + Patience)
        EndFishing(FISHING_SUBHEADER_GC_FAIL);
}

// Calls the pet, or sends it back. Only one can be out. A socket of its egg stores that, so the pet comes along to
// other lands.
void GameConnection::CallPet(ItemPos egg)
{
    const bool wasCalled = ItemAt(egg)->Sockets[AwayFromEgg];
    SendPetAway();
    if (wasCalled) return;
    ItemAt(egg)->Sockets[AwayFromEgg] = 1;
    Achieve(QuestObjective::PET);
    TellItem(egg);
    ShowPet(ItemAt(egg)->Vnum);
}

void GameConnection::SendPetAway()
{
    for (auto& [cell, item] : _character->items.Items)
        if (IsPetEgg(item) && std::exchange(item.Sockets[AwayFromEgg], 0)) TellItem(ItemPos(cell));
    if (!_pet) return;
    Send(PacketGCPetInfo{_pet});
    _world.Remove(std::exchange(_pet, 0));
    _world.RefreshViews();
}

void GameConnection::ShowPet(uint32_t egg)
{
    constexpr uint32_t YoungRaven = 34001, FollowsAndPicks = 1 | 16;
    constexpr const char* Unnamed = "noname"; // the client shows the kind of pet instead, in the player's language
    _pet = _world.NewVid();
    _world.Add(TYPE_NPC, YoungRaven, _body->PlaceAt(Now()) + glm::vec2(1, 1), _pet).name = Unnamed;
    _world.RefreshViews();
    Send(PacketGCPetInfo{_pet, egg, Unnamed, FollowsAndPicks});
}

void GameConnection::RestorePet()
{
    for (const auto& [cell, item] : _character->items.Items)
        if (IsPetEgg(item) && item.Sockets[AwayFromEgg]) return ShowPet(item.Vnum);
}

// Moves the pet. It flies ahead of its master, as the player wouldn't see it behind, and speeds up if it has fallen
// back. While the master stands still, the pet only stays near. If it is more than `Lost` units away, it jumps to the
// master.
void GameConnection::LeadPet(Moment now)
{
    // Units; Soon: seconds; Hurry: factor of the master's speed.
    constexpr float Beside = 1.5f, Ahead = 2, Near = 3, Lost = 20, Soon = 0.4f, Hurry = 2;
    constexpr Moment NextReport = 500; // ms; until then the master may walk on beyond the reported goal
    WorldEntity* pet = _pet ? _world.FindEntity(_pet) : nullptr;
    if (!pet) return;
    const bool isUnderWay = now < _body->Arrival() + NextReport;
    const float turn = glm::radians(5 * float(_body->turn)), pace = _world.PaceOf(*_body, true), step = Soon * pace;
    const glm::vec2 master = _body->PlaceAt(now), own = pet->PlaceAt(now), ahead(std::sin(turn), std::cos(turn)),
                    aside(ahead.y, -ahead.x);
    const glm::vec2 before = _world.atlas.Reach(master, master + ahead * (isUnderWay ? 2 * step : Ahead));
    glm::vec2 goal = _world.atlas.Reach(before, before + aside * Beside);
    if (glm::distance(before, goal) < Beside / 2)
        goal = _world.atlas.Reach(before, before - aside * Beside); // a wall on that side
    if (isUnderWay ? glm::distance(pet->Goal(), goal) < step / 2 : glm::distance(pet->Goal(), master) < Near) return;
    if (glm::distance(own, master) > Lost)
    {
        pet->Stand(master);
        return pet->Reappear();
    }
    _world.SetPace(*pet, glm::distance(own, goal) > step + Beside ? Hurry * pace : pace);
    pet->LookAt(goal);
    pet->func = FUNC_WAIT;
    pet->Walk(goal, _world.PaceOf(*pet, true), now);
    _world.SendToViewers(*pet, pet->Move(FUNC_WAIT, 0, now));
}
}
