#include "server/world/Fights.h"
#include "core/PvpRules.h"
#include "data/MobTables.h"
#include "net/packets/GCWorld.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"
#include "server/world/StatusEffects.h"
#include <cmath>

namespace DevServer::Fights
{
int32_t LevelStats::Attack(uint32_t level, int rank)
{
    using GameMain::MetaData::EnumMobRank;
    constexpr double KnightFactor = 1.2;
    // The second formula makes bosses below level 10 weaker, for beginners.
    if (rank >= int(EnumMobRank::BOSS)) return int32_t(std::min(72 + 6.3 * level, 46.0 + 9 * level));
    return int32_t((17 + 5.3 * level) * (rank >= int(EnumMobRank::KNIGHT) ? KnightFactor : 1));
}

int32_t LevelStats::Experience(uint32_t level) { return int32_t(16 * std::pow(double(level), 1.25)); }

int32_t HealthOf(const WorldEntity& entity) { return entity.player ? entity.player->Point(POINT_HP) : entity.health; }
int32_t MaxHealthOf(const WorldEntity& entity)
{
    return entity.player ? entity.player->Point(POINT_MAX_HP) : entity.maxHealth;
}

static bool IsInSafeZone(const World& world, const WorldEntity& entity)
{
    return world.atlas.HasAttribute(entity.PositionAt(Now()), GameMain::AttrFlags::BanPK);
}

static PvpState PvpStateOf(const WorldEntity& entity)
{
    const PacketGCCharacterUpdate& state = entity.visibleState;
    return {EnumPkMode(state.PkMode), state.GuildId, int16_t(state.Alignment),
            (state.StateFlag & ADD_CHARACTER_STATE_KILLER) != 0};
}

bool CanAttack(const World& world, const WorldEntity& attacker, const WorldEntity& victim)
{
    if (&attacker == &victim || IsDead(attacker) || IsDead(victim)) return false;
    if (IsInSafeZone(world, attacker) || IsInSafeZone(world, victim)) return false;
    if (!attacker.player) // monsters only attack players, who are left alone while they choose their skill path
        return victim.type == TYPE_PC && !(victim.player && victim.player->skillPath.IsChoosing());
    if (victim.type != TYPE_PC)
        return victim.type == TYPE_ENEMY || victim.type == TYPE_STONE || victim.type == TYPE_DOOR;
    const bool areEnemies = attacker.empire != victim.empire || world.duels.Has(attacker.Vid(), victim.Vid()) ||
                            world.wars.AreEnemies(attacker, victim);
    return CanAttackPlayer(PvpStateOf(attacker), PvpStateOf(victim), world.parties.AreTogether(world, attacker, victim),
                           areEnemies);
}

bool IsBehind(const WorldEntity& attacker, const WorldEntity& victim)
{
    const Milliseconds now = Now();
    return glm::dot(attacker.PositionAt(now) - victim.PositionAt(now), victim.DirectionVector()) < 0;
}

// ---- damage

// Ends duels, counts the kill for wars, and leaves a dead monster's reward.
static void HandleDeath(World& world, WorldEntity& victim, WorldEntity* attacker, Milliseconds now)
{
    constexpr Milliseconds TimeToRevival = 3000, TimeToRemoval = 5000;
    victim.visibleState.StateFlag |= ADD_CHARACTER_STATE_DEAD;
    victim.SetPosition(victim.PositionAt(now)); // a running victim stops here
    world.SendToViewers(victim, PacketGCDead{victim.Vid()});
    if (victim.type == TYPE_PC)
    {
        const bool isMurder = attacker && attacker->player && victim.player &&
                              !world.duels.Has(attacker->Vid(), victim.Vid()) &&
                              !world.wars.AreEnemies(*attacker, victim);
        world.duels.EndFor(world, victim.Vid(), attacker ? attacker->Vid() : 0);
        if (isMurder) world.duels.AllowRevenge(world, victim, *attacker);
        if (attacker) world.wars.OnKill(world, *attacker, victim);
    }
    if (!victim.ai) return;
    AiState& ai = *victim.ai;
    ai.attackHitsAt = 0; // otherwise it would hit as soon as it revives
    ai.willRevive = victim.type == TYPE_PC || (ai.flags & AIFLAG_REVIVE && !ai.hasRevived);
    ai.hasRevived = true;
    victim.removalTime = now + (ai.willRevive ? TimeToRevival : TimeToRemoval);
    if (attacker && !ai.willRevive) world.monsters.Reward(world, victim, *attacker);
}

// Only the attacker and the victim get the damage numbers. The attacker's client plays the victim's reaction by itself.
void ApplyDamage(World& world, WorldEntity& victim, int32_t damage, uint8_t flags, WorldEntity* attacker)
{
    const int32_t healthLeft = std::max(0, HealthOf(victim) - damage);
    if (attacker && attacker->player && victim.ai) victim.ai->damage[attacker->Vid()] += HealthOf(victim) - healthLeft;
    if (victim.player)
        victim.player->SetPoint(POINT_HP, healthLeft);
    else
        victim.health = healthLeft;

    const PacketGCDamageInfo damageInfo{victim.Vid(), flags, damage};
    if (victim.player) victim.player->Send(damageInfo);
    if (attacker && attacker->player) attacker->player->Send(damageInfo);
    world.SendTargetHealth(victim);

    const Milliseconds now = Now();
    if (attacker && victim.ai) world.monsters.Provoke(victim, *attacker, now);
    if (!healthLeft)
        HandleDeath(world, victim, attacker, now);
    else if (victim.ai)
        world.monsters.OnHealthLost(world, victim, now);
}

// Returns the player's damage bonus against this kind of enemy, in percent.
static int32_t BonusAgainst(const GameConnection& player, const WorldEntity& victim)
{
    constexpr std::pair<EnumMobRaceFlag, EnumPointTypes> Kinds[] = {
        {RACEFLAG_ANIMAL, POINT_ATTBONUS_ANIMAL}, {RACEFLAG_UNDEAD, POINT_ATTBONUS_UNDEAD},
        {RACEFLAG_DEVIL, POINT_ATTBONUS_DEVIL},   {RACEFLAG_HUMAN, POINT_ATTBONUS_HUMAN},
        {RACEFLAG_ORC, POINT_ATTBONUS_ORC},       {RACEFLAG_MILGYO, POINT_ATTBONUS_MILGYO}};
    if (victim.type == TYPE_PC) return player.Point(POINT_ATTBONUS_HUMAN);
    const auto* race = GameMain::MetaData::MobData::GetEntityByKeyKey_Id(int32_t(victim.race));
    int32_t percent = 0;
    for (const auto& [flag, point] : Kinds)
        if (race && std::ranges::count(race->RaceFlag, flag)) percent += player.Point(point);
    return percent;
}

// Returns the point that protects against the attacker's weapon; POINT_NONE if there is none.
static EnumPointTypes ResistanceTo(const WorldEntity& attacker)
{
    constexpr std::pair<EnumWeaponSubTypes, EnumPointTypes> Weapons[] = {
        {WEAPON_SWORD, POINT_RESIST_SWORD},   {WEAPON_TWO_HANDED, POINT_RESIST_TWOHAND},
        {WEAPON_DAGGER, POINT_RESIST_DAGGER}, {WEAPON_BELL, POINT_RESIST_BELL},
        {WEAPON_FAN, POINT_RESIST_FAN},       {WEAPON_BOW, POINT_RESIST_BOW}};
    const ItemData* weapon = attacker.player ? attacker.player->equipment.Weapon() : nullptr;
    for (const auto& [kind, point] : Weapons)
        if (weapon && weapon->SubType == kind) return point;
    return POINT_NONE;
}

// While the victim has the sheltering effect, spirit points pay for a part of the damage. Returns the rest.
static int32_t PayWithSpirit(WorldEntity& victim, int32_t damage)
{
    const StatusEffect* shelter = FindBy(victim.effects, uint32_t(AFFECT_HEUKSIN), &StatusEffect::flag);
    if (!victim.player || !shelter) return damage;
    const int32_t sheltered = damage * std::clamp(shelter->value, 0, 100) / 100;
    const int32_t paid = std::min(sheltered, victim.player->Point(POINT_SP));
    if (paid <= 0) return damage;
    victim.player->SetPoint(POINT_SP, victim.player->Point(POINT_SP) - paid);
    return damage - paid;
}

// Takes a chance that is one of the player's points. Other creatures have none.
static bool IsLucky(const WorldEntity& entity, EnumPointTypes chance)
{
    return entity.player && entity.player->IsLucky(chance);
}

// Returns how the victim avoids a hit; none if it doesn't.
static std::optional<EnumDamageFlag> AvoidanceOf(World& world, const WorldEntity& victim)
{
    if (victim.player && world.random.Chance(uint32_t(victim.player->combat.Status().GetEvadeRate())))
        return DAMAGE_DODGE;
    if (IsLucky(victim, POINT_DODGE)) return DAMAGE_DODGE;
    if (IsLucky(victim, POINT_BLOCK)) return DAMAGE_BLOCK;
    return {};
}

// Returns the damage that the victim's armour and resistances let through. Takes the spirit points that pay for a part.
static int32_t ReduceDamage(const WorldEntity& attacker, WorldEntity& victim, int32_t attack, int32_t defence)
{
    constexpr int32_t MinShare = 8; // even the best armour lets an eighth through
    int32_t damage = std::max({1, attack / MinShare, attack - defence});
    if (const GameConnection* player = victim.player)
        for (const EnumPointTypes resistance : {ResistanceTo(attacker), POINT_RESIST_NORMAL_DAMAGE})
            damage = std::max(1, damage * (100 - std::clamp(player->Point(resistance), 0, 100)) / 100);
    damage = PayWithSpirit(victim, damage);
    const bool hasStoneSkin = victim.ai && victim.ai->flags & AIFLAG_STONESKIN;
    return hasStoneSkin ? std::max(1, damage / 2) : damage;
}

// The attacker steals health and spirit. The victim's thorns hurt an attacker who is near and isn't an archer.
static void ReturnDamage(World& world, WorldEntity& attacker, WorldEntity& victim, int32_t damage)
{
    if (GameConnection* player = attacker.player)
        player->recovery.Heal(damage * player->Point(POINT_STEAL_HP) / 100,
                              damage * player->Point(POINT_STEAL_SP) / 100);
    if (!victim.player) return;
    const int32_t thorns = damage * std::clamp(victim.player->Point(POINT_REFLECT_MELEE), 0, 100) / 100;
    const Milliseconds now = Now();
    const bool isMelee =
        !world.IsArcher(attacker) && glm::distance(attacker.PositionAt(now), victim.PositionAt(now)) <= MeleeRange;
    if (thorns > 0 && !IsDead(attacker) && isMelee) ApplyDamage(world, attacker, thorns, DAMAGE_NORMAL, &victim);
}

// Adds the effects that the attacker's bonuses or bite may have.
static void AddHitEffects(World& world, const WorldEntity& attacker, WorldEntity& victim)
{
    constexpr uint32_t BitePoisons = 15; // percent
    const bool isPoisonousBite = attacker.ai && attacker.ai->isPoisonous && world.random.Chance(BitePoisons);
    if (isPoisonousBite || IsLucky(attacker, POINT_POISON_PCT)) Poison(world, victim);
    if (IsLucky(attacker, POINT_STUN_PCT)) Stun(world, victim);
    if (IsLucky(attacker, POINT_SLOW_PCT)) Slow(world, victim);
}

void Hit(World& world, WorldEntity& attacker, WorldEntity& victim, int32_t attack, uint8_t flags)
{
    if (const auto avoidance = AvoidanceOf(world, victim)) return ApplyDamage(world, victim, 0, *avoidance, &attacker);
    if (IsLucky(attacker, POINT_CRITICAL_PCT))
    {
        attack *= 2;
        flags |= DAMAGE_CRITICAL;
    }
    if (attacker.player) attack += attack * std::max(BonusAgainst(*attacker.player, victim), 0) / 100;
    int32_t defence = victim.player ? victim.player->Point(POINT_DEF_GRADE) : victim.defence;
    if (IsLucky(attacker, POINT_PENETRATE_PCT))
    {
        defence = 0;
        flags |= DAMAGE_PENETRATE;
    }
    const int32_t damage = ReduceDamage(attacker, victim, attack, defence);

    // Clients can't push a victim without an owner.
    world.SendToViewers(victim, PacketGCOwnership{attacker.Vid(), victim.Vid()});
    constexpr uint8_t CriticalEffect = 5; // number of the special effect
    if (flags & DAMAGE_CRITICAL) world.SendToViewers(victim, PacketGCSpecialEffect{CriticalEffect, victim.Vid()});
    ApplyDamage(world, victim, damage, flags, &attacker);
    ReturnDamage(world, attacker, victim, damage);
    AddHitEffects(world, attacker, victim);
}

void Heal(World& world, WorldEntity& entity, int32_t health)
{
    if (IsDead(entity)) return;
    if (entity.player)
        entity.player->recovery.Heal(health, 0);
    else
        entity.health = std::min(entity.maxHealth, entity.health + health);
    world.SendTargetHealth(entity);
}

// ---- harmful effects

// Monsters are immune by race, players by items: always, but against poison only with a chance in percent.
static bool IsImmune(const WorldEntity& victim, EnumMobImmuneFlag flag, EnumPointTypes point)
{
    if (victim.ai) return int(victim.ai->immune) & int(flag);
    if (!victim.player) return false;
    return point == POINT_POISON_REDUCE ? victim.player->IsLucky(point) : victim.player->Point(point) > 0;
}

static void DamageEachSecond(World& world, WorldEntity& victim, uint32_t type, uint32_t flag)
{
    constexpr Milliseconds Duration = 15'000, Second = 1000;
    if (IsDead(victim)) return;
    const Milliseconds now = Now();
    StatusEffects::Add(world, victim,
                       {.type = type,
                        .value = std::max(MaxHealthOf(victim) / 100, 1),
                        .flag = flag,
                        .end = now + Duration,
                        .nextDamage = now + Second});
}

void Poison(World& world, WorldEntity& victim)
{
    if (IsDead(victim) || IsImmune(victim, EnumMobImmuneFlag::IMMUNE_POISON, POINT_POISON_REDUCE)) return;
    DamageEachSecond(world, victim, NEW_AFFECT_POISON, AFFECT_POISON);
}

void Burn(World& world, WorldEntity& victim) { DamageEachSecond(world, victim, NEW_AFFECT_FIRE, AFFECT_FIRE); }
// There is no NEW_AFFECT_BLEEDING, so the flag is also the type.
void Bleed(World& world, WorldEntity& victim) { DamageEachSecond(world, victim, AFFECT_BLEEDING, AFFECT_BLEEDING); }

void Stun(World& world, WorldEntity& victim)
{
    constexpr Milliseconds Duration = 2000;
    if (IsDead(victim) || IsImmune(victim, EnumMobImmuneFlag::IMMUNE_STUN, POINT_IMMUNE_STUN)) return;
    StatusEffects::Add(world, victim, {.type = NEW_AFFECT_STUN, .flag = AFFECT_STUN, .end = Now() + Duration});
    if (victim.player) return;
    victim.SetPosition(victim.PositionAt(Now())); // clients stop it, too, and end its attack
    if (victim.ai) victim.ai->attackHitsAt = 0;
}

void Slow(World& world, WorldEntity& victim, int32_t percent)
{
    constexpr Milliseconds Duration = 10'000;
    if (IsDead(victim) || IsImmune(victim, EnumMobImmuneFlag::IMMUNE_SLOW, POINT_IMMUNE_SLOW)) return;
    StatusEffects::Add(world, victim,
                       {.type = NEW_AFFECT_SLOW,
                        .point = POINT_MOV_SPEED,
                        .value = -percent,
                        .flag = AFFECT_SLOW,
                        .end = Now() + Duration});
}
}
