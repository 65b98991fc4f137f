#include "server/player/combat/Combat.h"
#include "runtime/Numbers.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"
#include "server/world/StatusEffects.h"

namespace DevServer
{
namespace
{
// Units, with a margin, as positions aren't exact. MaxReach: from the attacker to victims of arrows, skills and pushes.
constexpr float MaxReach = 40, MaxPush = 6;

constexpr Milliseconds MinInterval = 150;  // between two hits on the same target
constexpr Milliseconds MaxHitAge = 10'000; // older hits are forgotten; nobody asks for them

// Clients show a fall when a character is pushed farther than 1.5 units. The rounding of a push mustn't cause that.
glm::vec2 ShortenPush(glm::vec2 from, glm::vec2 to)
{
    constexpr float MaxLength = 1.1f; // units; the victim may still slide from the last push
    return from + (to - from) * std::min(1.0f, MaxLength / glm::distance(from, to));
}
}

void Combat::Start()
{
    On<PacketCGAttack>([this](const PacketCGAttack& request) { Attack(request._type, request._vid); });
    On<PacketCGShoot>([this](const PacketCGShoot& request) { Shoot(request._type); });
    On(&Combat::SetTarget);
    On(&Combat::SetFlyTarget);
    On(&Combat::AddFlyTarget);
    On(&Combat::PushCreatures);
    _world.duels.SendRevengeOf(_world, _body->Vid());
}

void Combat::Attack(uint32_t skill, uint32_t vid)
{
    WorldEntity* victim = _world.FindEntity(vid);
    const Milliseconds now = Now();
    if (!victim || !Fights::CanAttack(_world, *_body, *victim)) return;
    const float range = skill || _player.equipment.HasBow() ? MaxReach : Fights::MeleeRange;
    if (glm::distance(victim->PositionAt(now), _body->PositionAt(now)) > range) return;
    std::erase_if(_lastHits, [now](const auto& hit) { return now - hit.second > MaxHitAge; });
    StatusEffects::EndType(_world, *_body, NEW_AFFECT_INVISIBILITY);
    if (skill)
        AttackWithSkill(skill, *victim);
    else
        AttackNormally(*victim);
}

void Combat::AttackWithSkill(uint32_t skill, WorldEntity& victim)
{
    const Milliseconds now = Now();
    Milliseconds& lastHit = _lastHits[{victim.Vid(), true}];
    if (lastHit && now - lastHit < MinInterval) return;
    SkillUse::Cast* cast = _player.skillUse.FindCast(skill, now);
    if (!cast || !cast->AddVictim(victim.Vid())) return;
    lastHit = now;
    _player.skillUse.Hit(*cast, victim);
}

void Combat::AttackNormally(WorldEntity& victim)
{
    const Milliseconds now = Now();
    Milliseconds& lastHit = _lastHits[{victim.Vid(), false}];
    if (lastHit && now - lastHit < MinInterval) return;
    if (_player.equipment.HasBow() && !_player.equipment.UseArrow()) return;
    lastHit = now;
    const BattleStatusSnapshot status = Status();
    const int32_t attack = _world.random.Between(status[POINT_MIN_ATK], status[POINT_MAX_ATK]) +
                           Point(POINT_ATT_BONUS) + Point(POINT_PARTY_ATT_GRADE);
    Fights::Hit(_world, *_body, victim, attack + attack * Point(POINT_NORMAL_HIT_DAMAGE_BONUS) / 100);
}

// Each shot takes the next fly target. A skill with several victims also hits the other fly targets, then the creatures
// nearest to the first one, until the skill has enough victims.
void Combat::Shoot(uint32_t skill)
{
    constexpr float SplashRadius = 4; // units around the first victim
    if (_flyTargets.empty()) return;
    const uint32_t firstVid = _flyTargets[_shotCount++ % _flyTargets.size()];
    const Milliseconds now = Now();
    const SkillUse::Cast* cast = skill ? _player.skillUse.FindCast(skill, now) : nullptr;
    const WorldEntity* first = _world.FindEntity(firstVid);
    if (!first || !cast || cast->maxVictims <= 1) return Attack(skill, firstVid);

    std::vector<std::pair<float, uint32_t>> others; // distance to the first victim, and VID
    for (const auto& [vid, entity] : _world.entities)
    {
        const bool isFlyTarget = std::ranges::count(_flyTargets, vid);
        const float distance = isFlyTarget ? 0 : glm::distance(entity->PositionAt(now), first->PositionAt(now));
        if (vid != firstVid && distance < SplashRadius) others.emplace_back(distance, vid);
    }
    std::ranges::sort(others);
    Attack(skill, firstVid);
    for (const auto& [distance, vid] : others)
        Attack(skill, vid);
}

// Returns whether a hit of this player may push the victim now. It may also if the player has died since that hit.
bool Combat::CanPush(const WorldEntity& victim, Milliseconds now) const
{
    constexpr Milliseconds MaxDelay = 1000; // from the hit to the news of the push
    const bool canMove = victim.type == TYPE_PC || (victim.type == TYPE_ENEMY && victim.ai);
    if (!canMove || Fights::IsDead(victim)) return false;
    const auto isRecentHit = [&](const auto& hit) {
        return hit.first.first == victim.Vid() && now - hit.second < MaxDelay;
    };
    return Fights::CanAttack(_world, *_body, victim) || std::ranges::any_of(_lastHits, isRecentHit);
}

// Moves creatures that a hit has pushed, and sends that to all other clients, including that of a pushed player.
void Combat::PushCreatures(const PacketCGSyncPosition& request)
{
    const Milliseconds now = Now();
    for (const PacketCGSyncPositionElement& push : request._positions)
    {
        WorldEntity* victim = _world.FindEntity(push.VID);
        if (!victim || !CanPush(*victim, now)) continue;
        // The client truncates to whole units, so the middle of the unit is the best guess.
        const glm::vec2 position = glm::vec2(float(push.X), float(push.Y)) / float(HundredthsPerUnit) + 0.5f;
        const glm::vec2 start = victim->PositionAt(now);
        if (glm::distance(position, start) > MaxPush || glm::distance(position, _body->PositionAt(now)) > MaxReach)
            continue;
        const bool mayFall = !victim->visibleState.MountVnum;
        const glm::vec2 end = mayFall ? ShortenPush(start, position) : position;
        victim->SetPosition(_world.atlas.StopBeforeObstacle(start, end));
        const glm::vec2 reached = victim->Destination();
        _world.SendToViewers(*victim, PacketGCSyncPosition{{{push.VID, reached.x, reached.y}}}, &_player);
    }
}

void Combat::SendHealth(const WorldEntity& entity)
{
    if (entity.Vid() != _target) return;
    const int64_t maxHealth = std::max(Fights::MaxHealthOf(entity), 1), health = Fights::HealthOf(entity);
    const int64_t percent = (health * 100 + maxHealth - 1) / maxHealth; // rounded up: 0 only if it is dead
    Send(PacketGCTarget{_target, uint8_t(std::clamp<int64_t>(percent, 0, 100))});
}

BattleStatusSnapshot Combat::Status()
{
    BattleStatusSnapshot status(_character->points, _character->info.Job);
    status.SetWeapon(_player.equipment.Weapon());
    return status;
}

void Combat::SetTarget(const PacketCGTarget& request)
{
    _target = request._vid;
    if (const WorldEntity* target = _world.FindEntity(_target))
        SendHealth(*target);
    else
        Send(PacketGCTarget{0, 0});
}

void Combat::SetFlyTarget(const PacketCGFlyTargeting& request)
{
    _flyTargets = {request._vid};
    _shotCount = 0;
    const PacketGCFlyTargeting packet{_body->Vid(), request._vid, WrapMultiply(request._x, HundredthsPerUnit),
                                      WrapMultiply(request._y, HundredthsPerUnit)};
    _world.SendToViewers(*_body, packet, &_player);
}

void Combat::AddFlyTarget(const PacketCGAddFlyTargeting& request)
{
    constexpr size_t MaxFlyTargets = 16;
    if (request._vid && _flyTargets.size() < MaxFlyTargets) _flyTargets.push_back(request._vid);
    // Unlike in SetFlyTarget(), these are scene coordinates: relative to the map's origin, with a mirrored x axis.
    const glm::vec2 origin = _world.atlas.MapOriginAt(_body->Destination());
    const glm::vec2 position = origin + glm::vec2(-float(request._x), float(request._y));
    PacketGCAddFlyTargeting packet;
    packet.ShooterVID = _body->Vid();
    packet.TargetVID = request._vid;
    packet.X = Truncate<int32_t>(position.x * HundredthsPerUnit);
    packet.Y = Truncate<int32_t>(position.y * HundredthsPerUnit);
    _world.SendToViewers(*_body, packet, &_player);
}

bool Combat::HasAttackedWithin(Milliseconds duration) const
{
    const auto isRecent = [duration, now = Now()](const auto& hit) { return now - hit.second < duration; };
    return std::ranges::any_of(_lastHits, isRecent);
}
}
