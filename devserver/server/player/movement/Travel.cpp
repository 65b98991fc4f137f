#include "server/player/movement/Travel.h"
#include "core/Constants.h"
#include "core/GameTypes.h"
#include "net/packets/GCChat.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"

namespace DevServer
{
// Sends the player to any map. The client opens a new connection and enters the world there.
void Travel::Warp(glm::vec2 place)
{
    constexpr uint32_t ThisMachine = 0x0100007F; // 127.0.0.1
    _body->SetPosition(place);
    _isLeaving = true;
    _world.duels.EndFor(_world, _body->Vid()); // while the client can still receive it
    Send(PacketGCWarp{int32_t(place.x) * 100, int32_t(place.y) * 100, ThisMachine, _player.Port()});
}

// Sends the player through a gate within reach. Auto-hunt only uses the gate that is its goal.
void Travel::EnterNearbyGate(Milliseconds now, float arm)
{
    if (_isLeaving || Fights::IsDead(*_body)) return;
    const glm::vec2 place = _body->PositionAt(now);
    if (!_world.wars.MayBeAt(_world, Id(), place)) return GoHome(); // the war ended while the player was loading
    for (const Gate& gate : _world.gates)
    {
        const auto from = _world.atlas.Find(gate.Place), to = _world.atlas.Find(gate.To);
        if (from && _player.guide.IsAutoHunting() && !_player.guide.LeadsTo(from->position)) continue;
        if (!from || !to || glm::distance(from->position, place) > std::max(from->radius, arm)) continue;
        _character->passesGate = true;
        return Warp(to->position);
    }
}

// Turns a player who has just arrived away from a gate that is near or straight ahead, to prevent running right into
// it.
void Travel::FaceAwayFromGates()
{
    constexpr float Near = 20, Ahead = 50, Beside = 6;
    const glm::vec2 place = _body->Destination();
    for (const Gate& gate : _world.gates)
        if (const auto next = _world.atlas.Find(gate.Place))
        {
            const glm::vec2 way = next->position - place; // players arrive facing +y
            if (glm::length(way) < Near || (way.y > 0 && way.y < Ahead && std::abs(way.x) < Beside))
                _body->TurnTowards(place - way);
        }
}

void Travel::GoHome()
{
    const glm::vec2 home = _world.atlas.StartPositionOf(_account->empire);
    if (_world.atlas.MapAt(home) != _world.atlas.MapAt(_body->Destination())) return Warp(home);
    _body->SetPosition(home);
    _player.view.AnnounceAgain();
}
}
