#include "server/world/WorldEntity.h"
#include "runtime/Clock.h"
#include "runtime/Numbers.h"
#include "server/connections/GameConnection.h"
#include <glm/trigonometric.hpp>

namespace DevServer
{
Moment Now() { return Clock::Ticks() / std::chrono::milliseconds(1); }

void WorldEntity::Walk(glm::vec2 to, float pace, Moment now)
{
    const glm::vec2 from = PositionAt(now);
    if (const float way = glm::distance(from, to); way > 0.01f && pace > 0)
    {
        _from = from;
        _to = to;
        _departure = now;
        _arrival = now + std::max<Moment>(1, Truncate<Moment>(way / pace * 1000));
    }
    else
        Stand(to);
}

void WorldEntity::LookAt(glm::vec2 place)
{
    const glm::vec2 way = place - PositionAt(Now());
    if (way.x || way.y) turn = uint8_t(Truncate<int>(glm::degrees(std::atan2(way.x, way.y)) / 5 + 72) % 72);
}

glm::vec2 WorldEntity::PositionAt(Moment now) const
{
    if (now >= _arrival) return _to;
    return glm::mix(_from, _to, float(now - _departure) / float(_arrival - _departure));
}

void WorldEntity::SetFlag(uint32_t flag, bool isOn)
{
    const uint32_t bit = 1u << flag % 32;
    uint32_t& word = looks.AffectFlag[flag / 32];
    word = isOn ? word | bit : word & ~bit;
}

PacketGCMove WorldEntity::Move(uint8_t func, uint8_t arg, Moment now) const
{
    return {func, arg, turn, Vid(), _to.x, _to.y, uint32_t(now), uint32_t(std::max<Moment>(0, _arrival - now))};
}

void WorldEntity::Announce(GameConnection& viewer, Moment now) const
{
    const glm::vec2 place = PositionAt(now);
    const float angle = facing >= 0 ? float(facing) : 180.0f - 5.0f * float(turn); // as the packet wants it
    viewer.Send(PacketGCCharacterAdd{Vid(), angle, place.x, place.y, 0, type, mask ? mask : race, looks.MovingSpeed,
                                     looks.AttackSpeed, looks.StateFlag, looks.AffectFlag});
    if (type == TYPE_PC || type == TYPE_NPC) // only these wait for the second packet
        viewer.Send(PacketGCCharacterAdditionalInfo{Vid(), name, looks.Part, empire, looks.GuildId, level,
                                                    looks.Alignment, looks.PkMode, looks.MountVnum});
    if (isStrolling) viewer.Send(PacketGCWalkMode{Vid(), 1});
    if (IsWalking(now) && &viewer != player) viewer.Send(Move(func == FUNC_MOVE ? func : FUNC_WAIT, 0, now));
}
}
