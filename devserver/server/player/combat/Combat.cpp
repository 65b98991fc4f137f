#include "server/player/combat/Combat.h"
#include "core/GameTypes.h"
#include "net/packets/GCPlayer.h"
#include "runtime/Numbers.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"
#include "server/world/Leveling.h"
#include "server/world/StatusEffects.h"

namespace DevServer
{
namespace
{
constexpr float ArmLength = 7, BowRange = 40; // units, with a margin, as positions aren't exact

constexpr Milliseconds MinInterval = 150; // ms between two hits on the same target
}

void Combat::Start()
{
    On<PacketCGAttack>([this](const PacketCGAttack& request) { Attack(request._type, request._vid); });
    On<PacketCGShoot>([this](const PacketCGShoot& request) { Shoot(request._type); });
    On(&Combat::SetTarget);
    On(&Combat::Aim);
    On(&Combat::AddAim);
    On(&Combat::Push);
    _world.duels.SendRevengeOf(_world, _body->Vid());
}

void Combat::Attack(uint32_t skill, uint32_t vid)
{
    WorldEntity* victim = _world.FindEntity(vid);
    const Milliseconds now = Now();
    if (!victim || !Fights::CanAttack(_world, *_body, *victim)) return;
    const float far = glm::distance(victim->PositionAt(now), _body->PositionAt(now));
    if (far > (skill || _player.equipment.HasBow() ? BowRange : ArmLength)) return;
    StatusEffects::EndType(_world, *_body, NEW_AFFECT_INVISIBILITY);
    Milliseconds& last = _attacked[{vid, skill != 0}]; // skills and normal attacks have separate intervals
    if (last && now - last < MinInterval) return;
    if (skill)
    {
        SkillUse::Cast* cast = _player.skillUse.FindCast(skill, now);
        if (!cast || !cast->AddVictim(vid)) return;
        last = now;
        return _player.skillUse.Hit(*cast, *victim);
    }
    if (_player.equipment.HasBow() && !_player.equipment.UseArrow()) return;
    last = now;
    const BattleStatusSnapshot status = Status();
    const int32_t attack = _world.random.Between(status[POINT_MIN_ATK], status[POINT_MAX_ATK]) +
                           Point(POINT_ATT_BONUS) + Point(POINT_PARTY_ATT_GRADE);
    Fights::Hit(_world, *_body, *victim, attack + attack * Point(POINT_NORMAL_HIT_DAMAGE_BONUS) / 100);
}

// Each shot takes the next fly target. A skill that hits several also hits the other fly targets, then the creatures
// nearest to the first one.
void Combat::Shoot(uint32_t skill)
{
    constexpr float Around = 4;
    if (_aims.empty()) return;
    const uint32_t aim = _aims[_shots++ % _aims.size()];
    const Milliseconds now = Now();
    const SkillUse::Cast* cast = skill ? _player.skillUse.FindCast(skill, now) : nullptr;
    const WorldEntity* first = _world.FindEntity(aim);
    std::vector<std::pair<float, uint32_t>> victims{{-1.0f, aim}};
    if (first && cast && cast->most > 1)
        for (const auto& [vid, one] : _world.entities)
        {
            const float away =
                std::ranges::count(_aims, vid) ? 0 : glm::distance(one->PositionAt(now), first->PositionAt(now));
            if (vid != aim && away < Around) victims.emplace_back(away, vid);
        }
    std::ranges::sort(victims);
    for (const auto& [away, vid] : victims)
        Attack(skill, vid);
}

// Moves creatures that a hit has pushed, and tells all other clients, including that of a pushed player.
void Combat::Push(const PacketCGSyncPosition& request)
{
    const Milliseconds now = Now();
    for (const PacketCGSyncPositionElement& one : request._positions)
    {
        WorldEntity* victim = _world.FindEntity(one.VID);
        // Truncated to whole units, as in Movement::PlaceOf().
        const glm::vec2 to = glm::vec2(float(one.X), float(one.Y)) / 100.0f + 0.5f;
        const bool canMove = victim && (victim->type == TYPE_PC || (victim->type == TYPE_ENEMY && victim->ai));
        if (!canMove || glm::distance(to, victim->PositionAt(now)) > 6 ||
            glm::distance(to, _body->PositionAt(now)) > BowRange || !Fights::CanAttack(_world, *_body, *victim))
            continue;
        victim->SetPosition(_world.atlas.StopBeforeObstacle(victim->PositionAt(now), to));
        _world.SendToViewers(*victim, PacketGCSyncPosition{{{one.VID, to.x, to.y}}}, &_player);
    }
}

void Combat::SendHealth(const WorldEntity& entity)
{
    if (entity.Vid() != _target) return;
    const int64_t most = std::max(Fights::MaxHealthOf(entity), 1), health = Fights::HealthOf(entity);
    Send(PacketGCTarget{_target, uint8_t(std::clamp<int64_t>((health * 100 + most - 1) / most, 0, 100))});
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

void Combat::Aim(const PacketCGFlyTargeting& request)
{
    _aims = {request._vid};
    _shots = 0;
    _world.SendToViewers(
        *_body,
        PacketGCFlyTargeting{_body->Vid(), request._vid, WrapMultiply(request._x, 100), WrapMultiply(request._y, 100)},
        &_player);
}

void Combat::AddAim(const PacketCGAddFlyTargeting& request)
{
    constexpr size_t Most = 16;
    if (request._vid && _aims.size() < Most) _aims.push_back(request._vid);
    const glm::vec2 base = _world.atlas.MapOriginAt(_body->Destination());
    PacketGCAddFlyTargeting told;
    told.ShooterVID = _body->Vid();
    told.TargetVID = request._vid;
    told.X = Truncate<int32_t>((base.x - float(request._x)) * 100); // the request has scene coordinates
    told.Y = Truncate<int32_t>((base.y + float(request._y)) * 100);
    _world.SendToViewers(*_body, told, &_player);
}

bool Combat::HasAttackedWithin(Milliseconds time) const
{
    return std::ranges::any_of(_attacked, [=, now = Now()](const auto& one) { return now - one.second < time; });
}
}
