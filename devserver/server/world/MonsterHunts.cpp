#include "server/world/MonsterHunts.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"

namespace DevServer::MonsterHunts
{
namespace
{
// Units. FighterDistance: that fighters keep from each other.
constexpr float ArrowReach = 12, BodyRadius = 0.6f, FighterDistance = 1.2f;

bool IsRaging(const WorldEntity& self)
{
    constexpr uint32_t MaxHealthPercent = 50;
    return self.ai->flags & (AIFLAG_BERSERK | AIFLAG_GODSPEED) && HealthPercent(self) < MaxHealthPercent;
}

// Archers have no reach of their own.
float ReachOf(const World& world, const WorldEntity& self)
{
    return (world.IsArcher(self) ? ArrowReach : world.AttackTimingOf(self).Reach) + BodyRadius;
}

glm::vec2 RandomPositionAround(World& world, glm::vec2 centre, float range)
{
    const float angle = glm::radians(float(world.random.Below(360)));
    const float distance = range * float(world.random.Below(100)) / 100;
    return centre + distance * glm::vec2(std::cos(angle), std::sin(angle));
}

// Returns where others stand, or will stand, around the victim.
std::vector<glm::vec2> OccupiedPositions(const World& world, const WorldEntity& self, const WorldEntity& victim,
                                         float radius)
{
    std::vector<glm::vec2> occupied;
    for (const auto& [vid, other] : world.entities)
        if (other.get() != &self && other.get() != &victim && !Fights::IsDead(*other) &&
            glm::distance(other->Destination(), victim.Destination()) < radius)
            occupied.push_back(other->Destination());
    return occupied;
}

// Returns the nearest free position at this distance from the victim, else one in a second ring behind.
glm::vec2 FreePositionAt(const World& world, const WorldEntity& self, const WorldEntity& victim, float distance,
                         Milliseconds now)
{
    const glm::vec2 centre = victim.PositionAt(now), offset = self.PositionAt(now) - centre;
    const auto occupied = OccupiedPositions(world, self, victim, distance + 3 * FighterDistance);
    const auto isFree = [&](glm::vec2 position) {
        const auto isNear = [&](glm::vec2 other) { return glm::distance(other, position) < FighterDistance; };
        return std::ranges::none_of(occupied, isNear) && world.atlas.StopBeforeObstacle(centre, position) == position;
    };
    const float ownAngle = std::atan2(offset.y, offset.x);
    for (const float radius : {distance, distance + FighterDistance})
    {
        const float angleStep = 0.5f * FighterDistance / radius;
        for (float turn = 0; turn < 3.1f; turn += angleStep) // half a turn in both directions
            for (const float angle : {ownAngle + turn, ownAngle - turn})
                if (const glm::vec2 position = centre + radius * glm::vec2(std::cos(angle), std::sin(angle));
                    isFree(position))
                    return position;
    }
    return centre + offset * (distance / std::max(glm::length(offset), 0.1f)); // straight ahead
}

// Whether another creature stands too close. Monsters make room for players, and for those that came earlier.
bool IsCrowded(const World& world, const WorldEntity& self, const WorldEntity& victim, Milliseconds now)
{
    constexpr float TooClose = 0.75f * FighterDistance;
    const glm::vec2 position = self.PositionAt(now);
    return std::ranges::any_of(world.entities, [&](const auto& entry) {
        const WorldEntity& other = *entry.second;
        const bool hasPriority = other.player || other.Vid() < self.Vid();
        return hasPriority && &other != &victim && !Fights::IsDead(other) &&
               glm::distance(other.Destination(), position) < TooClose;
    });
}

// Whether this monster is too close to the victim or to others. A large monster would hide its victim.
bool MustStepAside(const World& world, const WorldEntity& self, const WorldEntity& victim, Milliseconds now)
{
    if (self.ai->flags & AIFLAG_NOMOVE) return false;
    const float minDistance =
        world.IsArcher(self) ? FighterDistance : std::max(FighterDistance, 0.8f * ReachOf(world, self));
    return glm::distance(self.PositionAt(now), victim.PositionAt(now)) < minDistance ||
           IsCrowded(world, self, victim, now);
}

void Flee(World& world, WorldEntity& self, const WorldEntity& victim, Milliseconds now)
{
    constexpr float Distance = 12; // units
    const glm::vec2 position = self.PositionAt(now), offset = position - victim.PositionAt(now);
    const glm::vec2 away = position + offset / std::max(glm::length(offset), 0.1f) * Distance;
    Go(world, self, world.atlas.StopBeforeObstacle(position, away), true, now); // never around and past the victim
}

// Runs to a free position around the victim.
void Approach(World& world, WorldEntity& self, const WorldEntity& victim, Milliseconds now)
{
    constexpr float ShareOfReach = 0.92f; // so that small steps of the victim don't matter
    const float reach = ReachOf(world, self), distance = glm::distance(self.PositionAt(now), victim.PositionAt(now));
    const bool keepsDistance = world.IsArcher(self) && distance <= reach; // archers stay about where they are
    const float newDistance =
        keepsDistance ? std::clamp(distance, 1.5f * FighterDistance, reach) : ShareOfReach * reach;
    const glm::vec2 destination = FreePositionAt(world, self, victim, newDistance, now);
    // A monster that is near enough doesn't give up: it may have to wait for a free position.
    if (distance < reach + 2 * FighterDistance) self.ai->lastNearVictim = now;
    if (!(self.ai->flags & AIFLAG_NOMOVE)) Go(world, self, destination, true, now);
}

// Begins an attack. FinishAttack() hits.
void Attack(World& world, WorldEntity& self, const WorldEntity& victim, Milliseconds now)
{
    constexpr Milliseconds Pause = 1000, PauseInRage = 200; // between two attacks
    const AttackTiming timing = world.AttackTimingOf(self);
    const glm::vec2 target = victim.PositionAt(now);
    self.SetPosition(self.PositionAt(now));
    self.TurnTowards(target);
    self.moveFunction = FUNC_ATTACK;
    world.SendToViewers(self, self.MovePacket(FUNC_ATTACK, /*argument=*/0, now));
    if (world.IsArcher(self))
        world.SendToViewers(
            self, PacketGCFlyTargeting{self.Vid(), victim.Vid(), int32_t(target.x * 100), int32_t(target.y * 100)});
    AiState& ai = *self.ai;
    ai.lastNearVictim = now;
    ai.attackReach = ReachOf(world, self) + 1; // units more: the victim may step back a little
    ai.attackHitsAt = now + Milliseconds(timing.Time * 1000);
    ai.nextDecision = now + Milliseconds(timing.Length * 1000) + (IsRaging(self) ? PauseInRage : Pause);
}
}

uint32_t HealthPercent(const WorldEntity& entity)
{
    return uint32_t(entity.health * 100 / std::max(entity.maxHealth, 1));
}

void UpdateRage(World& world, WorldEntity& self)
{
    const bool isRaging = IsRaging(self);
    if (self.HasFlag(AFFECT_RED_POSSESSION) == isRaging) return;
    self.SetFlag(AFFECT_RED_POSSESSION, isRaging);
    world.SendToViewers(self, self.visibleState);
}

// ---- movement

glm::vec2 FreePositionAround(World& world, glm::vec2 centre, float range, const WorldEntity* except)
{
    constexpr int MaxRetries = 12;
    glm::vec2 position{0};
    for (int i = 0; i <= MaxRetries; ++i)
    {
        position = world.atlas.StopBeforeObstacle(centre, RandomPositionAround(world, centre, range));
        if (world.IsPositionFree(position, FighterDistance, except)) break;
    }
    return position;
}

void Go(World& world, WorldEntity& self, glm::vec2 destination, bool isRunning, Milliseconds now)
{
    constexpr float MinDistance = 0.3f; // units
    const glm::vec2 position = self.PositionAt(now);
    const glm::vec2 turn = FindFirstTurn(world, position, destination).value_or(destination);
    const glm::vec2 end = world.atlas.StopBeforeObstacle(position, turn);
    if (glm::distance(position, end) < MinDistance) return;
    if (self.isInWalkMode == isRunning)
    {
        self.isInWalkMode = !isRunning;
        world.SendToViewers(self, PacketGCWalkMode{self.Vid(), self.isInWalkMode});
    }
    self.TurnTowards(end);
    self.moveFunction = FUNC_WAIT; // it walks, and stops at the destination
    self.WalkTo(end, world.SpeedOf(self, isRunning), now);
    world.SendToViewers(self, self.MovePacket(FUNC_WAIT, /*argument=*/0, now));
}

// Returns the middles of the cells on the shortest way, from the first step to the goal. Empty if it is too long.
static std::vector<glm::vec2> FindWay(const World& world, glm::vec2 from, glm::vec2 goal)
{
    constexpr int MaxSteps = 60, Side = 2 * MaxSteps + 1; // a step leads to one of the four neighbours, 1 unit away
    constexpr glm::ivec2 Steps[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
    constexpr uint8_t Start = std::size(Steps), Unknown = Start + 1;
    const glm::ivec2 corner = glm::ivec2(glm::floor(from)) - MaxSteps, end = glm::ivec2(glm::floor(goal)) - corner;
    const auto middleOf = [&](glm::ivec2 cell) { return glm::vec2(corner + cell) + 0.5f; };

    std::vector<uint8_t> lastSteps(size_t(Side * Side), Unknown); // that led to each cell
    const auto lastStepTo = [&](glm::ivec2 cell) -> uint8_t& { return lastSteps[size_t(cell.y * Side + cell.x)]; };
    std::vector<glm::ivec2> reached{glm::ivec2(MaxSteps)}, next;
    lastStepTo(reached[0]) = Start;
    for (int i = 0; i < MaxSteps && !reached.empty(); ++i, reached = std::exchange(next, {}))
        for (const glm::ivec2 cell : reached)
            for (uint8_t step = 0; step < std::size(Steps); ++step)
            {
                const glm::ivec2 neighbour = cell + Steps[step];
                if (lastStepTo(neighbour) != Unknown || !world.atlas.IsFree(middleOf(neighbour))) continue;
                lastStepTo(neighbour) = step;
                next.push_back(neighbour);
            }

    std::vector<glm::vec2> way;
    const bool isNear = end.x >= 0 && end.y >= 0 && end.x < Side && end.y < Side;
    if (!isNear || lastStepTo(end) == Unknown) return way;
    for (glm::ivec2 cell = end; lastStepTo(cell) != Start; cell -= Steps[lastStepTo(cell)])
        way.push_back(middleOf(cell));
    std::ranges::reverse(way);
    return way;
}

std::optional<glm::vec2> FindFirstTurn(const World& world, glm::vec2 from, glm::vec2 goal)
{
    const auto isInSight = [&](glm::vec2 position) {
        return world.atlas.StopBeforeObstacle(from, position) == position;
    };
    if (isInSight(goal)) return goal;
    const std::vector<glm::vec2> way = FindWay(world, from, goal);
    const auto turn = std::find_if(way.rbegin(), way.rend(), isInSight);
    return turn == way.rend() ? std::nullopt : std::optional(*turn);
}

void Wander(World& world, WorldEntity& self, Milliseconds now)
{
    const AiState& ai = *self.ai;
    self.ai->nextDecision = now + 4000 + world.random.Below(8000);
    if (!(ai.flags & AIFLAG_NOMOVE) && ai.range > 0)
        Go(world, self, FreePositionAround(world, ai.home, ai.range, &self), false, now);
}

void GoHome(World& world, WorldEntity& self, Milliseconds now)
{
    AiState& ai = *self.ai;
    self.health = self.maxHealth;
    ai.quartersLeft = 4;
    ai.damage.clear();
    world.SendTargetHealth(self);
    UpdateRage(world, self);
    Go(world, self, FreePositionAround(world, ai.home, ai.range, &self), true, now);
    ai.nextDecision = std::max(self.Arrival(), now) + 500;
}

// ---- attacks

void Hunt(World& world, WorldEntity& self, const WorldEntity& victim, Milliseconds now)
{
    constexpr uint32_t FleesBelow = 25; // percent of health
    if (self.ai->flags & AIFLAG_COWARD && HealthPercent(self) <= FleesBelow) return Flee(world, self, victim, now);
    const bool isTooFar = glm::distance(self.PositionAt(now), victim.PositionAt(now)) > ReachOf(world, self);
    if (isTooFar || MustStepAside(world, self, victim, now))
    {
        Approach(world, self, victim, now);
        if (isTooFar || self.IsWalking(now)) return;
    }
    Attack(world, self, victim, now);
}

void FinishAttack(World& world, WorldEntity& self, Milliseconds now)
{
    constexpr uint32_t DeathBlowChance = 10; // percent
    AiState& ai = *self.ai;
    ai.attackHitsAt = 0;
    WorldEntity* victim = world.FindEntity(ai.victim);
    if (!victim || glm::distance(victim->PositionAt(now), self.PositionAt(now)) > ai.attackReach ||
        !Fights::CanAttack(world, self, *victim))
        return;
    int32_t attack = self.attack * world.random.Between(90, 110) / 100;
    if (ai.flags & AIFLAG_DEATHBLOW && world.random.Chance(DeathBlowChance)) attack *= 2;
    Fights::Hit(world, self, *victim, attack);
}
}
