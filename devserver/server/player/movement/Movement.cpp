#include "server/player/movement/Movement.h"
#include "net/packets/GCPlayer.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"

namespace DevServer
{
namespace
{
glm::vec2 WayOf(uint8_t turn)
{
    const float angle = glm::radians(5 * (float(turn) + 0.5f));
    return {std::sin(angle), std::cos(angle)};
}
}

void Movement::Start() { On(&Movement::Go); }

// A request with FUNC_MOVE names the player's destination, all others the present position. The server forwards it to
// all clients that see the player.
void Movement::Go(const PacketCGMove& request)
{
    constexpr float Leap = 60; // units; a player who reports a longer jump is put back
    const Milliseconds now = Now();
    _player.skillPath.OnMove(request.Func > FUNC_MOVE, now);
    const glm::vec2 to = PlaceOf(request, now);
    if (_player.travel.IsLeaving() || Fights::IsDead(*_body)) return;
    if (glm::distance(to, _body->PositionAt(now)) > Leap || (!_world.atlas.IsEmpty() && !_world.atlas.Contains(to)))
        return _player.view.AnnounceAgain();
    _player.fishing.End(FISHING_SUBHEADER_GC_STOP);
    _body->moveFunction = request.Func;
    _body->direction = request.Rotation;
    _body->WalkTo(to, _world.SpeedOf(*_body, true), now);
    PacketGCMove told = _body->MovePacket(request.Func, request.Arg, now);
    if (request.Func != FUNC_MOVE) _body->SetPosition(to);
    told.Time = request.Time;
    _world.SendToViewers(*_body, told, &_player);
}

// Returns the exact position for a request, which contains truncated whole units. Walking players get the middle of the
// unit. Attackers stay where others see them, as far as the unit allows: otherwise they would seem to turn and run a
// step between two hits.
glm::vec2 Movement::PlaceOf(const PacketCGMove& request, Milliseconds now)
{
    // Units; Carried: how far a hit on foot moves the attacker; Near: farther off, the known position is outdated.
    constexpr float Carried = 0.35f, Near = 1;
    const glm::vec2 unit(request.X, request.Y), middle = unit + 0.5f;
    if (request.Func <= FUNC_MOVE) return middle;
    const bool goesOn =
        _body->moveFunction == FUNC_COMBO && !_body->visibleState.MountVnum && !_player.equipment.HasBow();
    const glm::vec2 seen = _body->PositionAt(now) + (goesOn ? Carried : 0) * WayOf(_body->direction),
                    place = glm::clamp(seen, unit, unit + 1.0f);
    return PlaceBeforeRival(request, now).value_or(glm::distance(place, seen) > Near ? middle : place);
}

// Returns the position at arm's length from the rival, in line with the attack; none if there is no rival nearby.
// Otherwise two players who fight each other would stand so close that they seem to miss.
std::optional<glm::vec2> Movement::PlaceBeforeRival(const PacketCGMove& request, Milliseconds now) const
{
    constexpr float ArmsLength = 1.3f, Near = 3;
    const glm::vec2 unit(request.X, request.Y);
    const WorldEntity* rival = request.Func == FUNC_COMBO ? _world.FindEntity(_player.combat.Target()) : nullptr;
    if (!rival || rival->type != TYPE_PC || !Fights::CanAttack(_world, *_body, *rival)) return {};
    const glm::vec2 there = rival->PositionAt(now);
    if (glm::distance(there, unit + 0.5f) > Near) return {};
    return glm::clamp(there - ArmsLength * WayOf(request.Rotation), unit, unit + 1.0f);
}
}
