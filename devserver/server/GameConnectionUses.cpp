#include "core/GameTypes.h"
#include "runtime/Find.h"
#include "server/Fights.h"
#include "server/GameConnection.h"

// Uses of scrolls, masks, campfires and lots.
namespace DevServer
{
namespace
{
// Sockets of a scroll that stores a position, in hundredths of a unit.
constexpr uint32_t PlaceSocketX = 0, PlaceSocketY = 1;
constexpr uint32_t Campfire = 20060; // the race
}

void GameConnection::GoHome()
{
    const glm::vec2 home = _world.atlas.StartOf(_account->empire);
    if (_world.atlas.MapAt(home) != _world.atlas.MapAt(_body->Goal())) return Warp(home);
    _body->Stand(home);
    Reappear();
}

// The first use stores the position, the next one warps there. Returns false if the scroll isn't used up.
bool GameConnection::GoBack(ItemPos scroll)
{
    auto& sockets = ItemAt(scroll)->Sockets;
    const glm::vec2 here = _body->PlaceAt(Now()) * 100.0f, marked(sockets[PlaceSocketX], sockets[PlaceSocketY]);
    for (const glm::vec2 there : {marked / 100.0f, marked}) // older games stored whole units
        if (_world.atlas.Holds(there))
        {
            Warp(there);
            return true;
        }
    sockets[PlaceSocketX] = uint32_t(here.x);
    sockets[PlaceSocketY] = uint32_t(here.y);
    TellItem(scroll);
    Inform("SAY_REMEMBERS");
    return false;
}

bool GameConnection::CutStone()
{
    constexpr uint32_t Splinter = 50604, StoneOfStrength = 28030, Needed = 3;
    if (ContainerOf(INVENTORY)->Count(Splinter) < int32_t(Needed))
    {
        Inform("SAY_NO_MATERIALS");
        return false;
    }
    if (!Give(StoneOfStrength))
    {
        Inform(NoRoom);
        return false;
    }
    TakeFromBag(Splinter, Needed);
    return true;
}
void GameConnection::WearMask(uint32_t race)
{
    constexpr Moment Lasts = 600'000;
    Ride(false);
    Fights::Begin(_world, *_body,
                  {.type = NEW_AFFECT_POLYMORPH,
                   .value = int32_t(race ? race : _beaten),
                   .flag = AFFECT_POLYMORPH,
                   .end = Now() + Lasts * (100 + GainFrom(SkillIndex_Polymorph)) / 100});
}

void GameConnection::LightFire()
{
    constexpr Moment Burns = 180'000;
    WorldEntity& fire =
        _world.Add(TYPE_OBJECT, Campfire,
                   _world.atlas.Reach(_body->PlaceAt(Now()), _body->PlaceAt(Now()) + glm::vec2(0, 3)), _world.NewVid());
    fire.ai = std::make_unique<AiState>();
    fire.gone = Now() + Burns;
    _world.RefreshViews();
}

bool GameConnection::IsByFire() const
{
    constexpr float Warms = 10; // units
    return std::ranges::any_of(_world.entities, [&](const auto& one) {
        return one.second->race == Campfire && glm::distance(one.second->Goal(), _body->Goal()) < Warms;
    });
}

void GameConnection::DrawLot()
{
    constexpr uint32_t Prize = 5000;
    if (_world.monsters.Happens(10))
        Receive({}, Prize);
    else
        Inform("SAY_FOUND_NOTHING");
}
}
