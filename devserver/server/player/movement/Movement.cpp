#include "server/player/movement/Movement.h"
#include "net/packets/GCPlayer.h"
#include "races/Motions.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"

namespace DevServer
{
namespace
{
// `rotation`: in steps of 5 degrees, rounded down.
glm::vec2 DirectionOf(uint8_t rotation)
{
    const float angle = glm::radians(5 * (float(rotation) + 0.5f));
    return {std::sin(angle), std::cos(angle)};
}

// Requests contain truncated whole units. Walking players get the middle of their unit.
glm::vec2 MiddleOfUnit(const PacketCGMove& request) { return glm::vec2(request.X, request.Y) + 0.5f; }
}

void Movement::Start() { On(&Movement::Move); }

// A request with FUNC_MOVE names the player's destination, all others the present position. The server forwards it to
// all other clients that see the player, or puts the player back if the position can't be right.
void Movement::Move(const PacketCGMove& request)
{
    constexpr float MaxJump = 60; // units; a player who reports a longer jump is put back
    const Milliseconds now = Now();
    _player.skillPath.OnMove(request.Func, now);
    const bool isWalk = request.Func <= FUNC_MOVE; // or its end
    const glm::vec2 position = isWalk ? MiddleOfUnit(request) : PositionOfAttack(request, now);
    if (_player.travel.IsLeaving() || Fights::IsDead(*_body)) return;
    const bool isOnMap = _world.atlas.IsEmpty() || _world.atlas.Contains(position);
    if (!isOnMap || glm::distance(position, _body->PositionAt(now)) > MaxJump)
    {
        _body->SetPosition(_body->PositionAt(now)); // others would see the player run on
        return _player.view.AnnounceAgain();
    }
    _player.fishing.End(FISHING_SUBHEADER_GC_STOP);
    _body->moveFunction = request.Func;
    _body->direction = request.Rotation;
    _body->WalkTo(position, _world.SpeedOf(*_body, true), now);
    PacketGCMove packet = _body->MovePacket(request.Func, request.Arg, now);
    if (request.Func != FUNC_MOVE) _body->SetPosition(position); // the packet still lets others see the last step there
    packet.Time = request.Time; // by the sender's time, other clients measure the network delay and even it out
    _world.SendToViewers(*_body, packet, &_player);
}

// Returns a position within the attacker's unit that looks right: before the opponent, or else where others see the
// attacker already. Otherwise attackers would seem to turn and run a step between two hits.
glm::vec2 Movement::PositionOfAttack(const PacketCGMove& request, Milliseconds now) const
{
    // Units that an attack on foot moves the player. The next one interrupts it, except at the end of a combo.
    constexpr float StepPerHit = 0.35f, StepOfLastHit = 0.67f;
    constexpr float MaxDeviation = 1; // units; if the known position is farther off, it is outdated
    if (const auto position = PositionBeforeOpponent(request, now)) return *position;
    const bool isNextHit = _body->moveFunction == FUNC_COMBO && !_body->visibleState.MountVnum && !_body->mask &&
                           !_player.equipment.HasBow();
    const bool isNewCombo = request.Func == FUNC_COMBO && request.Arg == NAME_COMBO_ATTACK_1;
    const float step = isNewCombo ? StepOfLastHit : StepPerHit;
    const glm::vec2 seen = _body->PositionAt(now) + (isNextHit ? step : 0) * DirectionOf(_body->direction);
    const glm::vec2 unit(request.X, request.Y), nearestInUnit = glm::clamp(seen, unit, unit + 1.0f);
    return glm::distance(nearestInUnit, seen) > MaxDeviation ? MiddleOfUnit(request) : nearestInUnit;
}

// Returns the position at arm's length from the targeted player, in line with the attack; none if no such opponent is
// near. Otherwise two players who fight each other would stand so close that they seem to miss.
std::optional<glm::vec2> Movement::PositionBeforeOpponent(const PacketCGMove& request, Milliseconds now) const
{
    constexpr float ArmsLength = 1.3f, MaxDistance = 3; // units
    const glm::vec2 unit(request.X, request.Y);
    const WorldEntity* opponent = request.Func == FUNC_COMBO ? _world.FindEntity(_player.combat.Target()) : nullptr;
    if (!opponent || opponent->type != TYPE_PC || !Fights::CanAttack(_world, *_body, *opponent)) return {};
    const glm::vec2 position = opponent->PositionAt(now);
    if (glm::distance(position, MiddleOfUnit(request)) > MaxDistance) return {};
    return glm::clamp(position - ArmsLength * DirectionOf(request.Rotation), unit, unit + 1.0f);
}
}
