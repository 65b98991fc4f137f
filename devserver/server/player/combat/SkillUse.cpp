#include "server/player/combat/SkillUse.h"
#include "core/Constants.h"
#include "core/GameTypes.h"
#include "data/DataCallbacks.h"
#include "data/SkillData.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"
#include "server/world/StatusEffects.h"

namespace DevServer
{
using namespace GameMain::MetaData;

namespace
{
struct Buff
{
    std::string_view name; // of the effect in the skill table
    EnumPointTypes point;  // that it changes
    EnumAffect type;       // the nearest one, as not all effects have a type; clients show no icon for these
};

constexpr Buff Buffs[] = {{"ATT_GRADE", POINT_ATT_GRADE_BONUS, NEW_AFFECT_ATT_GRADE},
                          {"ATT_SPEED", POINT_ATT_SPEED, NEW_AFFECT_ATT_SPEED},
                          {"MOV_SPEED", POINT_MOV_SPEED, NEW_AFFECT_MOV_SPEED},
                          {"DEF_GRADE", POINT_DEF_GRADE_BONUS, NEW_AFFECT_CON},
                          {"CRITICAL", POINT_CRITICAL_PCT, NEW_AFFECT_STR},
                          {"INVISIBILITY", POINT_NONE, NEW_AFFECT_INVISIBILITY},
                          {"REFLECT", POINT_REFLECT_MELEE, NEW_AFFECT_CAST_SPEED},
                          {"STEAL_HP", POINT_STEAL_HP, NEW_AFFECT_HP_RECOVER_CONTINUE},
                          {"LESS_DAMAGE", POINT_RESIST_NORMAL_DAMAGE, NEW_AFFECT_CON},
                          {"SP_FOR_HP", POINT_NONE, NEW_AFFECT_INT},
                          {"WISPS", POINT_NONE, NEW_AFFECT_FIRE}};

constexpr SkillAffect Possessions[] = {{174, AFFECT_RED_POSSESSION}, {175, AFFECT_BLUE_POSSESSION}};

// Returns the flag that others see while the skill is active; AFFECT_NUM = none. `Possessions` adds skills that the
// lists of the classes lack.
uint32_t FlagOf(uint32_t skill)
{
    const std::span<const SkillAffect> lists[] = {
        ListWarriorBodySkillBuffAffect,     ListWarriorMentalSkillBuffAffect, ListAssassinBladeSkillBuffAffect,
        ListAssassinArcherySkillBuffAffect, ListSuraWeaponrySkillBuffAffect,  ListSuraBlackMagicSkillBuffAffect,
        ListShamanDragonSkillBuffAffect,    ListShamanHealingSkillBuffAffect, Possessions};
    for (const auto& list : lists)
        for (const SkillAffect& entry : list)
            if (uint32_t(entry.skill) == skill) return entry.affect;
    return AFFECT_NUM;
}

// While this object exists, the formulas of skills use the points of the given player. They normally use those of the
// local player, if a client runs in the same process.
class ScopedFormulaPoints
{
public:
    explicit ScopedFormulaPoints(const BattleStatusSnapshot& status)
    {
        _status = &status;
        Callbacks.GetStatus = [](EnumPointTypes point) { return (*_status)[point]; };
    }
    ~ScopedFormulaPoints() { Callbacks.GetStatus = _previous; }

private:
    static inline const BattleStatusSnapshot* _status = nullptr;
    int32_t (*const _previous)(EnumPointTypes) = Callbacks.GetStatus;
};
}

void SkillUse::Start() { On(&SkillUse::Use); }

void SkillUse::Use(const PacketCGUseSkill& request)
{
    const auto skill = uint32_t(request._skillIndex);
    const SkillData* kind = SkillData::GetEntityByKeySkillData_Key_Id(request._skillIndex);
    if (!kind || skill >= _character->skills.size() || Fights::IsDead(*_body)) return;
    const float power = PowerOf(skill);
    if (power <= 0) return;
    const BattleStatusSnapshot status = _player.combat.Status();
    const ScopedFormulaPoints points(status);

    Cast& cast = _casts[skill];
    const Milliseconds now = Now();
    const bool isActive = std::ranges::count(_body->effects, skill, &StatusEffect::skill);
    if (kind->IsToggleSkill() && isActive) return StatusEffects::EndSkill(_world, *_body, skill);
    // A charge from far away has two uses: the first begins the run, without a target; the second hits on arrival.
    const bool isArrival = kind->IsChargeSkill() && isActive;
    if (!isArrival && (now < cast.readyAt || !PayFor(*kind, power))) return;
    cast.usedAt = now;
    Begin(cast, *kind, power, request._targetVid);

    if (skill == SkillIndex_Summon) return CallHorse();
    if (skill == SkillIndex_Combo)
    {
        _character->usesCombo = !_character->usesCombo;
        return SendCommand(fmt::format("combo {:d}", _character->usesCombo));
    }
    constexpr Milliseconds MaxRunTime = 8000;
    if (isArrival)
        StatusEffects::EndSkill(_world, *_body, skill);
    else if (kind->IsChargeSkill() && !request._targetVid)
        StatusEffects::Add(
            _world, *_body,
            {.type = NEW_AFFECT_MOV_SPEED, .flag = AFFECT_DASH, .end = now + MaxRunTime, .skill = skill});
    ApplyEffects(cast, *kind, power, request._targetVid);
}

void SkillUse::Begin(Cast& cast, const SkillData& kind, float power, uint32_t targetVid)
{
    constexpr Milliseconds Tolerance = 500; // the client has a clock of its own
    cast.effects.clear();
    cast.victims.clear();
    cast.maxVictims = size_t(std::max(kind.GetTargetCount(power), 0));
    const WorldEntity* target = _world.FindEntity(targetVid);
    if (target && Fights::CanAttack(_world, *_body, *target)) cast.victims.insert(targetVid);
    // The cooldown of a charge starts with its hit, as in the client: the second use sets it again.
    const auto cooldown = Milliseconds(kind.GetCooldown(power, Point(POINT_CASTING_SPEED)) * 1000);
    cast.readyAt = cast.usedAt + cooldown - Tolerance;
}

// Heals and gives buffs now. The effects of an attack skill wait for its hits.
void SkillUse::ApplyEffects(Cast& cast, const SkillData& kind, float power, uint32_t targetVid)
{
    constexpr int32_t UntilSwitchedOff = 3600; // seconds
    const auto skill = uint32_t(kind.Id);
    WorldEntity* target = FindBuffTarget(kind, targetVid);
    int32_t seconds = kind.GetDuration(power);
    if (!seconds && kind.IsToggleSkill()) seconds = UntilSwitchedOff;
    for (const SkillData::Affect& effect : kind.GetEffects(power))
    {
        const int32_t value = _world.random.Between(int32_t(effect.min), int32_t(effect.max));
        if (kind.IsAttackSkill())
        {
            cast.effects[effect.type] = value;
            continue;
        }
        if (!target) continue;
        const Buff* buff = std::ranges::find(Buffs, effect.type, &Buff::name);
        if (effect.type == "HP")
            Fights::Heal(_world, *target, value);
        else if (buff != std::end(Buffs) && seconds > 0)
            StatusEffects::Add(_world, *target,
                               {.type = buff->type,
                                .point = buff->point,
                                .value = value,
                                .flag = FlagOf(skill),
                                .end = cast.usedAt + seconds * 1000ll,
                                .skill = skill});
    }
}

// Returns the chosen player if that isn't an enemy, else the own body; null if the skill can't be used on players.
WorldEntity* SkillUse::FindBuffTarget(const SkillData& kind, uint32_t targetVid) const
{
    if (!kind.CanUseForMe()) return nullptr;
    WorldEntity* chosen = _world.FindEntity(targetVid);
    const bool isFriend = chosen && chosen->type == TYPE_PC && !Fights::CanAttack(_world, *_body, *chosen);
    return isFriend ? chosen : _body;
}

SkillUse::Cast* SkillUse::FindCast(uint32_t skill, Milliseconds now)
{
    constexpr Milliseconds MaxHitDelay = 8000; // from the use of a skill to its last hit
    const auto cast = _casts.find(skill);
    return cast != _casts.end() && now - cast->second.usedAt < MaxHitDelay ? &cast->second : nullptr;
}

// Hits the victim with a skill, and applies its side effects.
void SkillUse::Hit(const Cast& cast, WorldEntity& victim)
{
    const auto strengthOf = [&](std::string_view name) {
        const int32_t* value = FindIn(cast.effects, name);
        return value ? *value : 0;
    };
    const auto rollChanceOf = [&](std::string_view name) {
        return _world.random.Chance(uint32_t(std::max(strengthOf(name), 0)));
    };
    if (rollChanceOf("DISPEL")) StatusEffects::EndAllSkills(_world, victim);
    if (const int32_t power = strengthOf("HP"))
    {
        const int32_t percent =
            Point(POINT_SKILL_DAMAGE_BONUS) + (Fights::IsBehind(*_body, victim) ? strengthOf("FROM_BEHIND") : 0);
        Fights::Hit(_world, *_body, victim, power + power * percent / 100);
    }
    if (rollChanceOf("POISON")) Fights::Poison(_world, victim);
    if (rollChanceOf("FIRE")) Fights::Burn(_world, victim);
    if (rollChanceOf("BLEEDING")) Fights::Bleed(_world, victim);
    if (rollChanceOf("STUN")) Fights::Stun(_world, victim);
    if (const int32_t percent = strengthOf("SLOW")) Fights::Slow(_world, victim, percent);
}

float SkillUse::PowerOf(uint32_t skill) const
{
    const size_t level = std::min<size_t>(_character->skills[skill].Level, std::size(Skill_Power_By_Level) - 1);
    return float(Skill_Power_By_Level[level]) / 100;
}

int32_t SkillUse::PassiveBonus(uint32_t skill) const
{
    const SkillData* kind = SkillData::GetEntityByKeySkillData_Key_Id(int32_t(skill));
    const auto effects = kind ? kind->GetEffects(PowerOf(skill)) : std::vector<SkillData::Affect>();
    return effects.empty() ? 0 : int32_t(effects[0].min);
}

void SkillUse::CallHorse()
{
    if (_world.random.Chance(uint32_t(GetHorseCallChance(_character->skills[SkillIndex_Summon].Level))))
        _player.horse.Ride(true);
    else
        Inform("SAY_NOTHING");
}

bool SkillUse::PayFor(const SkillData& kind, float power)
{
    constexpr uint32_t PoisonBottle = 27996;
    const int32_t cost = kind.GetNeedSP(power);
    const EnumPointTypes currency = kind.IsUseHPSkill() ? POINT_HP : POINT_SP;
    if (Point(currency) < cost || (kind.IsNeedPoisonBottle() && !_player.inventory.CountOwned(PoisonBottle)))
        return false;
    if (kind.IsNeedPoisonBottle()) _player.inventory.Take(PoisonBottle, 1);
    const int32_t minLeft = currency == POINT_HP ? 1 : 0; // a skill never kills its user
    if (cost > 0) SetPoint(currency, std::max(Point(currency) - cost, minLeft));
    return true;
}

// While the skill for wisps is active, one flies at an enemy every two seconds: at the nearest of the player's target
// and attackers.
void SkillUse::UpdateWisps(Milliseconds now)
{
    constexpr uint8_t WispEffect = 16; // the client's number of the flying effect
    constexpr Milliseconds Interval = 2000;
    constexpr float Range = 12; // units
    const StatusEffect* wisps = FindBy(_body->effects, uint32_t(AFFECT_MUYEONG), &StatusEffect::flag);
    if (!wisps || now < _nextWisp) return;
    const int32_t attack = wisps->value; // a copy, because the hit may end the effect
    WorldEntity* victim = NearestEnemy(Range, now);
    if (!victim) return;
    _nextWisp = now + Interval;
    _world.SendToViewers(*_body, PacketGCCreateFly{WispEffect, _body->Vid(), victim->Vid()});
    Fights::Hit(_world, *_body, *victim, attack);
}

WorldEntity* SkillUse::NearestEnemy(float range, Milliseconds now) const
{
    WorldEntity* nearest = nullptr;
    float minDistance = range;
    for (const auto& [vid, entity] : _world.entities)
    {
        const bool isAttacker = entity->ai && entity->ai->victim == _body->Vid();
        if ((vid != _player.combat.Target() && !isAttacker) || !Fights::CanAttack(_world, *_body, *entity)) continue;
        const float distance = glm::distance(entity->PositionAt(now), _body->PositionAt(now));
        if (distance >= minDistance) continue;
        minDistance = distance;
        nearest = entity.get();
    }
    return nearest;
}

bool SkillUse::RollDrop(const DropItem& item, uint32_t skill)
{
    return _world.random.Chance(item.Percent * uint32_t(100 + PassiveBonus(skill)) / 100);
}
}
