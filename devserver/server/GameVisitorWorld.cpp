#include "net/packets/GCPlayer.h"
#include "server/Fights.h"
#include "server/GameVisitor.h"

// What a character does where it stands: it walks, fishes and has a pet.
namespace DevServer
{
void GameVisitor::OpenWorld()
{
    On(&GameVisitor::Go);
    On(&GameVisitor::Fish);
    On<PacketCGPetCommand>([this](const PacketCGPetCommand& request) {
        if (_pet && request.VID == _pet) PickUp({request.Arg1});
    });
}

// A report names where the player is going to, not where he is; it travels on to all who see him.
void GameVisitor::Go(const PacketCGMove& request)
{
    constexpr float Leap = 60; // nobody gets ahead of what we know by so much
    const Moment now = Now();
    const glm::vec2 to(request.X, request.Y);
    if (_isLeaving || Fights::IsDead(*_body)) return;
    if (glm::distance(to, _body->PlaceAt(now)) > Leap || (!_world.atlas.IsEmpty() && !_world.atlas.Holds(to))) return Reappear();
    EndFishing(FISHING_SUBHEADER_GC_STOP);
    _body->func = request.Func;
    _body->turn = request.Rotation;
    _body->Walk(to, _world.PaceOf(*_body, true), now);
    _character->info.X = request.X, _character->info.Y = request.Y;
    PacketGCMove told = _body->Move(request.Func, request.Arg, now);
    if (request.Func != FUNC_MOVE) _body->Stand(to); // all others name the place itself
    told.Time = request.Time;
    _world.TellWho(*_body, told, this);
}

// The first request throws the line, the next one pulls it in: too early, or while a fish bites.
void GameVisitor::Fish(const PacketCGFishing& request)
{
    constexpr uint32_t RiverPerch = 27803;
    const GameItemData* rod = ItemAt(ItemPos(Equipment_Weapon));
    const ItemData* kind = rod ? FindItemKind(rod->Vnum) : nullptr;
    if (!kind || kind->Type != ITEM_TYPE_ROD) return Inform("You need a fishing rod.");
    if (!_fishBites)
    {
        _fishBites = Now() + 5000 + _world.monsters.Roll(5000), _hasBitten = false;
        _body->turn = request._rotation;
        return _world.TellWho(*_body, PacketGCFishing{FISHING_SUBHEADER_GC_START, _body->Vid(), request._rotation});
    }
    if (!_hasBitten) return EndFishing(FISHING_SUBHEADER_GC_STOP);
    EndFishing(FISHING_SUBHEADER_GC_SUCCESS);
    Send(PacketGCFishing{FISHING_SUBHEADER_GC_FISH, RiverPerch});
    Receive({{.Vnum = RiverPerch, .Count = 1}}, 0);
}

void GameVisitor::EndFishing(EnumFishingSubheader how)
{
    if (std::exchange(_fishBites, 0)) _world.TellWho(*_body, PacketGCFishing{how, _body->Vid()});
}

void GameVisitor::WaitForFish(Moment now)
{
    constexpr Moment Patience = 6000;
    if (!_fishBites || now < _fishBites) return;
    if (!std::exchange(_hasBitten, true)) _world.TellWho(*_body, PacketGCFishing{FISHING_SUBHEADER_GC_REACT, _body->Vid()});
    else if (now > _fishBites + Patience) EndFishing(FISHING_SUBHEADER_GC_FAIL);
}

// Another egg sends it away.
void GameVisitor::CallPet(uint32_t vnum)
{
    constexpr uint32_t FollowsAndPicks = 1 | 16;
    if (_pet) Send(PacketGCPetInfo{std::exchange(_pet, 0)});
    else Send(PacketGCPetInfo{_pet = 400'000 + Id(), vnum, Name() + "'s pet", FollowsAndPicks});
}
}
