#include "server/world/Fights.h"
#include "core/PvpRules.h"
#include "data/MobTables.h"
#include "net/packets/GCPlayer.h"
#include "net/packets/GCWorld.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"
#include <cmath>

namespace DevServer::Fights
{
int32_t LevelStats::Attack(uint32_t level, int rank)
{
    using GameMain::MetaData::EnumMobRank;
    constexpr double Strong = 1.2;
    if (rank >= int(EnumMobRank::BOSS)) return int32_t(std::min(72 + 6.3 * level, 46.0 + 9 * level));
    return int32_t((17 + 5.3 * level) * (rank >= int(EnumMobRank::KNIGHT) ? Strong : 1));
}

int32_t LevelStats::Experience(uint32_t level) { return int32_t(16 * std::pow(double(level), 1.25)); }

int32_t HealthOf(const WorldEntity& entity) { return entity.player ? entity.player->Point(POINT_HP) : entity.health; }
int32_t MostHealthOf(const WorldEntity& entity)
{
    return entity.player ? entity.player->Point(POINT_MAX_HP) : entity.maxHealth;
}

bool MayHurt(const World& world, const WorldEntity& by, const WorldEntity& victim)
{
    if (&by == &victim || IsDead(by) || IsDead(victim)) return false;
    const Moment now = Now();
    if (world.atlas.IsOn(by.PositionAt(now), GameMain::AttrFlags::BanPK) ||
        world.atlas.IsOn(victim.PositionAt(now), GameMain::AttrFlags::BanPK))
        return false;
    if (!by.player) return victim.type == TYPE_PC && !(victim.player && victim.player->skillPath.IsChoosing());
    if (victim.type != TYPE_PC)
        return victim.type == TYPE_ENEMY || victim.type == TYPE_STONE || victim.type == TYPE_DOOR;
    const auto pvpState = [](const WorldEntity& one) -> PvpState {
        return {EnumPkMode(one.looks.PkMode), one.looks.GuildId, int16_t(one.looks.Alignment),
                (one.looks.StateFlag & ADD_CHARACTER_STATE_KILLER) != 0};
    };
    const bool areEnemies =
        by.empire != victim.empire || world.IsDuel(by.Vid(), victim.Vid()) || world.wars.AreEnemies(by, victim);
    return CanAttackPlayer(pvpState(by), pvpState(victim), world.AreInParty(by, victim), areEnemies);
}

// Only the attacker and the victim get the damage numbers. The attacker's client plays the victim's reaction by itself.
void Hurt(World& world, WorldEntity& victim, int32_t damage, uint8_t flags, WorldEntity* by)
{
    const int32_t left = std::max(0, HealthOf(victim) - damage);
    if (by && by->player && victim.ai) victim.ai->wounds[by->Vid()] += HealthOf(victim) - left;
    if (victim.player)
        victim.player->SetPoint(POINT_HP, left);
    else
        victim.health = left;
    const PacketGCDamageInfo told{victim.Vid(), flags, damage};
    if (victim.player) victim.player->Send(told);
    if (by && by->player) by->player->Send(told);
    world.TellHealth(victim);
    const Moment now = Now();
    if (by && victim.ai) world.monsters.Provoke(victim, *by, now);
    if (left) return victim.ai ? world.monsters.Weaken(world, victim, now) : void();
    victim.looks.StateFlag |= ADD_CHARACTER_STATE_DEAD;
    victim.Stand(victim.PositionAt(now)); // a running victim stops here
    world.SendToViewers(victim, PacketGCDead{victim.Vid()});
    const bool isMurder = by && by->player && victim.player && !world.IsDuel(by->Vid(), victim.Vid()) &&
                          !world.wars.AreEnemies(*by, victim);
    if (victim.type == TYPE_PC) world.EndDuels(victim.Vid(), by ? by->Vid() : 0);
    if (isMurder) world.LetAvenge(victim, *by);
    if (victim.type == TYPE_PC && by) world.wars.OnKill(world, *by, victim);
    if (!victim.ai) return;
    const bool rises = victim.type == TYPE_PC || (victim.ai->flags & AIFLAG_REVIVE && !victim.ai->hasRisen);
    victim.ai->isRising = rises;
    victim.ai->hasRisen = true;
    victim.gone = now + (rises ? 3000 : 5000);
    if (by && !rises) world.monsters.Reward(world, victim, *by);
}

// Returns the player's damage bonus against this kind of enemy, in percent.
static int32_t StrengthAgainst(const GameConnection& player, const WorldEntity& victim)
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

// Returns the point that protects against the attacker's weapon.
static EnumPointTypes ResistanceTo(const WorldEntity& by)
{
    constexpr std::pair<EnumWeaponSubTypes, EnumPointTypes> Weapons[] = {
        {WEAPON_SWORD, POINT_RESIST_SWORD},   {WEAPON_TWO_HANDED, POINT_RESIST_TWOHAND},
        {WEAPON_DAGGER, POINT_RESIST_DAGGER}, {WEAPON_BELL, POINT_RESIST_BELL},
        {WEAPON_FAN, POINT_RESIST_FAN},       {WEAPON_BOW, POINT_RESIST_BOW}};
    const ItemData* weapon = by.player ? by.player->equipment.Weapon() : nullptr;
    for (const auto& [kind, point] : Weapons)
        if (weapon && weapon->SubType == kind) return point;
    return POINT_NONE;
}

// While the victim has the sheltering effect, spirit points pay for a part of the damage. Returns the rest.
static int32_t PayWithSpirit(WorldEntity& victim, int32_t damage)
{
    const StatusEffect* shelter = FindBy(victim.effects, uint32_t(AFFECT_HEUKSIN), &StatusEffect::flag);
    if (!victim.player || !shelter) return damage;
    const int32_t paid = std::min(damage * std::clamp(shelter->value, 0, 100) / 100, victim.player->Point(POINT_SP));
    if (paid > 0) victim.player->SetPoint(POINT_SP, victim.player->Point(POINT_SP) - paid);
    return damage - std::max(paid, 0);
}

bool IsBehind(const WorldEntity& by, const WorldEntity& victim)
{
    const Moment now = Now();
    const float turn = glm::radians(5.0f * float(victim.turn));
    return glm::dot(by.PositionAt(now) - victim.PositionAt(now), glm::vec2(std::sin(turn), std::cos(turn))) < 0;
}

static bool IsLucky(const WorldEntity& who, EnumPointTypes chance) { return who.player && who.player->IsLucky(chance); }

// Returns how the victim avoids a hit; none if it doesn't.
static std::optional<EnumDamageFlag> AvoidanceOf(World& world, const WorldEntity& victim)
{
    if (victim.player && world.monsters.Happens(uint32_t(victim.player->combat.Status().GetEvadeRate())))
        return DAMAGE_DODGE;
    if (IsLucky(victim, POINT_DODGE)) return DAMAGE_DODGE;
    if (IsLucky(victim, POINT_BLOCK)) return DAMAGE_BLOCK;
    return {};
}

// Returns what the victim's armour and resistances let through.
static int32_t DamageOf(const WorldEntity& by, WorldEntity& victim, int32_t attack, int32_t defence)
{
    constexpr int32_t Felt = 8; // even the best armour lets an eighth through
    int32_t damage = std::max({1, attack / Felt, attack - defence});
    if (const GameConnection* player = victim.player)
        for (const EnumPointTypes less : {ResistanceTo(by), POINT_RESIST_NORMAL_DAMAGE})
            damage = std::max(1, damage * (100 - std::clamp(player->Point(less), 0, 100)) / 100);
    damage = PayWithSpirit(victim, damage);
    const bool hasStoneSkin = victim.ai && victim.ai->flags & AIFLAG_STONESKIN;
    return hasStoneSkin ? std::max(1, damage / 2) : damage;
}

// The attacker steals health and spirit, and is hurt by the victim's thorns.
static void ReturnDamage(World& world, WorldEntity& by, WorldEntity& victim, int32_t damage)
{
    if (GameConnection* player = by.player)
        player->recovery.Heal(damage * player->Point(POINT_STEAL_HP) / 100,
                              damage * player->Point(POINT_STEAL_SP) / 100);
    if (!victim.player) return;
    const int32_t thorns = damage * std::clamp(victim.player->Point(POINT_REFLECT_MELEE), 0, 100) / 100;
    if (thorns > 0 && !IsDead(by) && world.AttackOf(by).Reach > 0) Hurt(world, by, thorns, DAMAGE_NORMAL, &victim);
}

void Hit(World& world, WorldEntity& by, WorldEntity& victim, int32_t attack, uint8_t flags)
{
    if (const auto avoidance = AvoidanceOf(world, victim)) return Hurt(world, victim, 0, *avoidance, &by);
    if (IsLucky(by, POINT_CRITICAL_PCT))
    {
        attack *= 2;
        flags |= DAMAGE_CRITICAL;
    }
    if (by.player) attack += attack * std::max(StrengthAgainst(*by.player, victim), 0) / 100;
    int32_t defence = victim.player ? victim.player->Point(POINT_DEF_GRADE) : victim.defence;
    if (IsLucky(by, POINT_PENETRATE_PCT))
    {
        defence = 0;
        flags |= DAMAGE_PENETRATE;
    }
    const int32_t damage = DamageOf(by, victim, attack, defence);

    world.SendToViewers(victim,
                        PacketGCOwnership{by.Vid(), victim.Vid()}); // clients can't push a victim without an owner
    constexpr uint8_t Critical = 5;                                 // number of the special effect
    if (flags & DAMAGE_CRITICAL) world.SendToViewers(victim, PacketGCSpecialEffect{Critical, victim.Vid()});
    Hurt(world, victim, damage, flags, &by);
    ReturnDamage(world, by, victim, damage);
    const bool isPoisonousBite = by.ai && by.ai->isPoisonous && world.monsters.Happens(15);
    if (isPoisonousBite || IsLucky(by, POINT_POISON_PCT)) Poison(world, victim, by);
    if (IsLucky(by, POINT_STUN_PCT)) Stun(world, victim);
    if (IsLucky(by, POINT_SLOW_PCT)) Slow(world, victim);
}

// Monsters are immune by race, players by items: always, but against poison only with a chance in percent.
static bool IsImmune(const WorldEntity& victim, EnumMobImmuneFlag flag, EnumPointTypes point)
{
    if (victim.ai) return int(victim.ai->immune) & int(flag);
    return victim.player &&
           (point == POINT_POISON_REDUCE ? victim.player->IsLucky(point) : victim.player->Point(point) > 0);
}

void Poison(World& world, WorldEntity& victim, const WorldEntity& by, Ailment what)
{
    constexpr Moment Lasts = 15'000, Second = 1000;
    if (IsDead(victim) ||
        (what.flag == AFFECT_POISON && IsImmune(victim, EnumMobImmuneFlag::IMMUNE_POISON, POINT_POISON_REDUCE)))
        return;
    const Moment now = Now();
    Begin(world, victim,
          {.type = what.type,
           .value = std::max(MostHealthOf(victim) / 100, 1),
           .flag = what.flag,
           .end = now + Lasts,
           .from = by.Vid(),
           .next = now + Second});
}

void Stun(World& world, WorldEntity& victim)
{
    constexpr Moment Lasts = 2000;
    if (IsDead(victim) || IsImmune(victim, EnumMobImmuneFlag::IMMUNE_STUN, POINT_IMMUNE_STUN)) return;
    Begin(world, victim, {.type = NEW_AFFECT_STUN, .flag = AFFECT_STUN, .end = Now() + Lasts});
}

void Slow(World& world, WorldEntity& victim, int32_t percent)
{
    constexpr Moment Lasts = 10'000;
    if (IsDead(victim) || IsImmune(victim, EnumMobImmuneFlag::IMMUNE_SLOW, POINT_IMMUNE_SLOW)) return;
    Begin(world, victim,
          {.type = NEW_AFFECT_SLOW,
           .point = POINT_MOV_SPEED,
           .value = -percent,
           .flag = AFFECT_SLOW,
           .end = Now() + Lasts});
}

void Heal(World& world, WorldEntity& entity, int32_t health)
{
    if (IsDead(entity)) return;
    if (entity.player)
        entity.player->recovery.Heal(health, 0);
    else
        entity.health = std::min(entity.maxHealth, entity.health + health);
    world.TellHealth(entity);
}

// ---- temporary effects

namespace
{
void Carry(World& world, WorldEntity& bearer, const StatusEffect& one, bool isOn)
{
    if (GameConnection* player = bearer.player)
    {
        if (one.point != POINT_NONE)
            player->SetPoint(one.point, player->Point(one.point) + (isOn ? one.value : -one.value));
        if (isOn)
            player->Send(
                PacketGCAffectAdd{{one.type, uint8_t(one.point), one.value, 0, int32_t((one.end - Now()) / 1000), 0}});
        else
            player->Send(PacketGCAffectRemove{one.type, uint8_t(one.point)});
    }
    else if (one.point == POINT_MOV_SPEED)
        bearer.looks.MovingSpeed =
            uint8_t(std::clamp(bearer.looks.MovingSpeed + (isOn ? one.value : -one.value), 0, 255));
    if (one.flag < AFFECT_NUM) bearer.SetFlag(one.flag, isOn);
    if (bearer.player)
        bearer.player->appearance.Update();
    else
        world.SendToViewers(bearer, bearer.looks);
    if (one.type != NEW_AFFECT_POLYMORPH) return;
    // Only now: the new announcement must come after the update that removes the sign.
    bearer.mask = uint16_t(isOn ? one.value : 0);
    bearer.player ? bearer.player->view.AnnounceAgain() : bearer.Reappear();
}

void EndIf(World& world, WorldEntity& bearer, auto test)
{
    for (size_t i = bearer.effects.size(); i-- > 0;)
        if (i < bearer.effects.size() && test(bearer.effects[i]))
        {
            const StatusEffect ended = bearer.effects[i];
            bearer.effects.erase(bearer.effects.begin() + ptrdiff_t(i));
            Carry(world, bearer, ended, false);
        }
}
}

void Begin(World& world, WorldEntity& bearer, StatusEffect effect)
{
    EndIf(world, bearer, [&](const StatusEffect& one) {
        return one.type == effect.type && one.point == effect.point && one.skill == effect.skill;
    });
    bearer.effects.push_back(effect);
    Carry(world, bearer, effect, true);
}

void EndSkill(World& world, WorldEntity& bearer, uint32_t skill)
{
    EndIf(world, bearer, [&](const StatusEffect& one) { return one.skill == skill; });
}

void EndBlessings(World& world, WorldEntity& bearer)
{
    EndIf(world, bearer, [](const StatusEffect& one) { return one.skill != 0; });
}

void End(World& world, WorldEntity& bearer, uint32_t type)
{
    EndIf(world, bearer, [&](const StatusEffect& one) { return one.type == type; });
}

void EndAtDeath(World& world, WorldEntity& bearer)
{
    EndIf(world, bearer, [](const StatusEffect& one) { return !one.OutlivesDeath(); });
}

void EndAll(World& world, WorldEntity& bearer)
{
    EndIf(world, bearer, [](const StatusEffect&) { return true; });
}

void Step(World& world, WorldEntity& bearer, Moment now)
{
    if (bearer.effects.empty()) return;
    for (size_t i = 0; i < bearer.effects.size(); ++i)
        if (StatusEffect& one = bearer.effects[i]; one.next && now >= one.next && !IsDead(bearer))
        {
            one.next = now + 1000;
            // Poison never kills.
            Hurt(world, bearer, std::min(one.value, HealthOf(bearer) - 1), DAMAGE_POISON, nullptr);
        }
    EndIf(world, bearer, [&](const StatusEffect& one) { return now >= one.end; });
}
}
