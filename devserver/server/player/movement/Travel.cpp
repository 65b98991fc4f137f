#include "server/player/movement/Travel.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"

namespace DevServer
{
// Sends the player to any map. The client opens a new connection and enters the world there.
void Travel::Warp(glm::vec2 position)
{
    constexpr uint32_t ThisMachine = 0x0100007F; // 127.0.0.1
    _body->SetPosition(position);
    _isLeaving = true;
    _world.duels.EndFor(_world, _body->Vid()); // while the client can still receive it
    Send(PacketGCWarp{int32_t(position.x) * HundredthsPerUnit, int32_t(position.y) * HundredthsPerUnit, ThisMachine,
                      _player.Port()});
}

// Sends the player through a gate within reach. Auto-hunt only uses the gate that is its goal.
void Travel::EnterNearbyGate(Milliseconds now, float minReach)
{
    if (_isLeaving || Fights::IsDead(*_body)) return;
    const glm::vec2 position = _body->PositionAt(now);
    if (!_world.wars.MayBeAt(_world, Id(), position)) return GoHome(); // the war ended while the player was loading
    for (const Gate& gate : _world.gates)
    {
        const auto from = _world.atlas.Find(gate.Place), to = _world.atlas.Find(gate.To);
        if (!from || !to || glm::distance(from->position, position) > std::max(from->radius, minReach)) continue;
        if (_player.guide.IsAutoHunting() && !_player.guide.LeadsTo(from->position)) continue;
        _character->passesGate = true;
        return Warp(to->position);
    }
}

// Turns a player who has just arrived away from a gate that is near or straight ahead, to prevent running right into
// it.
void Travel::FaceAwayFromGates()
{
    constexpr float TooNear = 20, MaxAhead = 50, MaxAside = 6; // units
    const glm::vec2 position = _body->Destination();
    for (const Gate& gate : _world.gates)
    {
        const auto area = _world.atlas.Find(gate.Place);
        if (!area) continue;
        const glm::vec2 toGate = area->position - position;
        // Players arrive facing +y.
        const bool isAhead = toGate.y > 0 && toGate.y < MaxAhead && std::abs(toGate.x) < MaxAside;
        if (isAhead || glm::length(toGate) < TooNear) _body->TurnTowards(position - toGate);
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
