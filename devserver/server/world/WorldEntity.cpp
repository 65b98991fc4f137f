#include "server/world/WorldEntity.h"
#include "runtime/Clock.h"
#include "runtime/Numbers.h"
#include "server/connections/GameConnection.h"
#include <glm/trigonometric.hpp>

namespace DevServer
{
constexpr float DegreesPerStep = 5; // of WorldEntity::direction
constexpr int StepsPerTurn = 72;

Milliseconds Now() { return Clock::Ticks() / std::chrono::milliseconds(1); }

void WorldEntity::WalkTo(glm::vec2 destination, float speed, Milliseconds now)
{
    constexpr float MinDistance = 0.01f; // units
    const glm::vec2 start = PositionAt(now);
    const float distance = glm::distance(start, destination);
    if (distance <= MinDistance || speed <= 0) return SetPosition(destination);
    _from = start;
    _to = destination;
    _departure = now;
    _arrival = now + std::max<Milliseconds>(1, Truncate<Milliseconds>(distance / speed * 1000));
}

void WorldEntity::TurnTowards(glm::vec2 position)
{
    const glm::vec2 offset = position - PositionAt(Now());
    if (offset == glm::vec2(0)) return;
    const float angle = glm::degrees(std::atan2(offset.x, offset.y)); // -180 to 180
    direction = uint8_t(Truncate<int>(angle / DegreesPerStep + StepsPerTurn) % StepsPerTurn);
}

glm::vec2 WorldEntity::DirectionVector() const
{
    const float angle = glm::radians(DegreesPerStep * float(direction));
    return {std::sin(angle), std::cos(angle)};
}

glm::vec2 WorldEntity::PositionAt(Milliseconds now) const
{
    if (now >= _arrival) return _to;
    return glm::mix(_from, _to, float(now - _departure) / float(_arrival - _departure));
}

void WorldEntity::SetFlag(uint32_t flag, bool isOn)
{
    const uint32_t bit = 1u << flag % 32;
    uint32_t& bits = visibleState.AffectFlag[flag / 32];
    bits = isOn ? bits | bit : bits & ~bit;
}

PacketGCMove WorldEntity::MovePacket(uint8_t function, uint8_t argument, Milliseconds now) const
{
    const auto duration = uint32_t(std::max<Milliseconds>(0, _arrival - now));
    return {function, argument, direction, Vid(), _to.x, _to.y, uint32_t(now), duration};
}

void WorldEntity::Announce(GameConnection& viewer, Milliseconds now) const
{
    const glm::vec2 position = PositionAt(now);
    // The packet takes the client's angles, see mirroredAngle(). `fixedAngle` is one already.
    const float angle = fixedAngle >= 0 ? float(fixedAngle) : 180.0f - DegreesPerStep * float(direction);
    // The height is always 0: clients put characters on the ground themselves.
    viewer.Send(PacketGCCharacterAdd{Vid(), angle, position.x, position.y, 0, type, VisibleRace(),
                                     visibleState.MovingSpeed, visibleState.AttackSpeed, visibleState.StateFlag,
                                     visibleState.AffectFlag});
    if (type == TYPE_PC || type == TYPE_NPC) // only these wait for the second packet
        viewer.Send(PacketGCCharacterAdditionalInfo{Vid(), name, visibleState.Part, empire, visibleState.GuildId, level,
                                                    visibleState.Alignment, visibleState.PkMode,
                                                    visibleState.MountVnum});
    if (isInWalkMode) viewer.Send(PacketGCWalkMode{Vid(), 1});
    const bool isOwnClient = &viewer == player; // which knows where its character walks
    if (player && !isOwnClient) player->fishing.ShowTo(viewer);
    if (IsWalking(now) && !isOwnClient)
        viewer.Send(MovePacket(moveFunction == FUNC_MOVE ? FUNC_MOVE : FUNC_WAIT, 0, now));
}
}
