#include "server/player/combat/SkillUse.h"
#include "core/Constants.h"
#include "core/GameTypes.h"
#include "data/DataCallbacks.h"
#include "data/SkillData.h"
#include "net/packets/GCChat.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"
#include "server/world/StatusEffects.h"

namespace DevServer
{
using namespace GameMain::MetaData;

namespace
{
// The point that a kind of effect changes, and its entry in the player's list of affects.
struct Kind
{
    std::string_view name;
    EnumPointTypes point;
    EnumAffect type;
};

constexpr Kind Kinds[] = {{"ATT_GRADE", POINT_ATT_GRADE_BONUS, NEW_AFFECT_ATT_GRADE},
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

// Returns the flag that others see while the skill works; AFFECT_NUM = none. `Possessions` adds what the class lists
// lack.
uint32_t FlagOf(uint32_t skill)
{
    const std::span<const SkillAffect> lists[] = {
        ListWarriorBodySkillBuffAffect,     ListWarriorMentalSkillBuffAffect, ListAssassinBladeSkillBuffAffect,
        ListAssassinArcherySkillBuffAffect, ListSuraWeaponrySkillBuffAffect,  ListSuraBlackMagicSkillBuffAffect,
        ListShamanDragonSkillBuffAffect,    ListShamanHealingSkillBuffAffect, Possessions};
    for (const auto& list : lists)
        for (const SkillAffect& one : list)
            if (uint32_t(one.skill) == skill) return one.affect;
    return AFFECT_NUM;
}

// While this object exists, the formulas of skills use the points of the given player.
class Asked
{
public:
    explicit Asked(const BattleStatusSnapshot& status)
    {
        _status = &status;
        Callbacks.GetStatus = [](EnumPointTypes point) { return (*_status)[point]; };
    }
    ~Asked() { Callbacks.GetStatus = _others; }

private:
    static inline const BattleStatusSnapshot* _status = nullptr;
    int32_t (*const _others)(EnumPointTypes) = Callbacks.GetStatus;
};
}

void SkillUse::Start() { On(&SkillUse::Use); }

void SkillUse::Use(const PacketCGUseSkill& request)
{
    const auto id = uint32_t(request._skillIndex);
    const SkillData* kind = SkillData::GetEntityByKeySkillData_Key_Id(request._skillIndex);
    if (!kind || id >= _character->skills.size() || Fights::IsDead(*_body)) return;
    const float power = PowerOf(id);
    if (power <= 0) return;
    const BattleStatusSnapshot status = _player.combat.Status();
    const Asked own(status);
    const Milliseconds now = Now();
    Cast& cast = _casts[id];
    const bool isAtWork = std::ranges::count(_body->effects, id, &StatusEffect::skill);
    if (kind->IsToggleSkill() && isAtWork) return StatusEffects::EndSkill(_world, *_body, id);
    const bool goesOn = kind->IsChargeSkill() && isAtWork; // a charge that began far away hits on arrival
    if (!goesOn && (now < cast.free || !PayFor(*kind, power))) return;
    constexpr Milliseconds Slack = 500; // ms, because the client has a clock of its own
    cast.used = now;
    cast.effects.clear();
    cast.met.clear();
    cast.most = size_t(std::max(kind->GetTargetCount(power), 0));
    const WorldEntity* meant = _world.FindEntity(request._targetVid);
    if (meant && Fights::CanAttack(_world, *_body, *meant))
        cast.met.insert(meant->Vid()); // the target always counts as one of the victims
    // a charge's pause starts with its hit, as the client shows it.
    cast.free = now + Milliseconds(kind->GetCooldown(power, Point(POINT_CASTING_SPEED)) * 1000) - Slack;

    if (id == SkillIndex_Summon) return CallHorse();
    if (id == SkillIndex_Combo)
        return SendCommand(fmt::format("combo {:d}", _character->usesCombo = !_character->usesCombo));
    constexpr Milliseconds Rush = 8000;
    if (goesOn)
        StatusEffects::EndSkill(_world, *_body, id);
    else if (kind->IsChargeSkill() && !request._targetVid)
        StatusEffects::Add(_world, *_body,
                           {.type = NEW_AFFECT_MOV_SPEED, .flag = AFFECT_DASH, .end = now + Rush, .skill = id});

    WorldEntity* target = kind->CanUseForMe() ? _body : nullptr;
    if (WorldEntity* other = _world.FindEntity(request._targetVid);
        other && other->type == TYPE_PC && target && !Fights::CanAttack(_world, *_body, *other))
        target = other;
    constexpr int32_t UntilSwitchedOff = 3600;
    const int32_t duration = kind->GetDuration(power),
                  seconds = !duration && kind->IsToggleSkill() ? UntilSwitchedOff : duration;
    for (const SkillData::Affect& effect : kind->GetEffects(power))
    {
        const int32_t value = _world.random.Between(int32_t(effect.min), int32_t(effect.max));
        if (kind->IsAttackSkill())
            cast.effects[effect.type] = value;
        else if (effect.type == "HP" && target)
            Fights::Heal(_world, *target, value);
        else if (const Kind* lent = std::ranges::find(Kinds, effect.type, &Kind::name);
                 lent != std::end(Kinds) && target && seconds > 0)
            StatusEffects::Add(_world, *target,
                               {.type = lent->type,
                                .point = lent->point,
                                .value = value,
                                .flag = FlagOf(id),
                                .end = now + seconds * 1000ll,
                                .skill = id});
    }
}

SkillUse::Cast* SkillUse::FindCast(uint32_t skill, Milliseconds now)
{
    constexpr Milliseconds Works = 8000;
    const auto cast = _casts.find(skill);
    return cast != _casts.end() && now - cast->second.used < Works ? &cast->second : nullptr;
}

// Hits the victim with a skill, and applies its side effects.
void SkillUse::Hit(const Cast& cast, WorldEntity& victim)
{
    const auto effect = [&](std::string_view name) {
        const int32_t* value = FindIn(cast.effects, name);
        return value ? *value : 0;
    };
    const auto happens = [&](std::string_view name) {
        return _world.random.Chance(uint32_t(std::max(effect(name), 0)));
    };
    if (happens("DISPEL")) StatusEffects::EndAllSkills(_world, victim);
    if (const int32_t power = effect("HP"))
    {
        const int32_t percent =
            Point(POINT_SKILL_DAMAGE_BONUS) + (Fights::IsBehind(*_body, victim) ? effect("FROM_BEHIND") : 0);
        Fights::Hit(_world, *_body, victim, power + power * percent / 100);
    }
    if (happens("POISON")) Fights::Poison(_world, victim);
    if (happens("FIRE")) Fights::Burn(_world, victim);
    if (happens("BLEEDING")) Fights::Bleed(_world, victim);
    if (happens("STUN")) Fights::Stun(_world, victim);
    if (effect("SLOW")) Fights::Slow(_world, victim, effect("SLOW"));
}

float SkillUse::PowerOf(uint32_t skill) const
{
    return float(Skill_Power_By_Level[std::min<size_t>(_character->skills[skill].Level,
                                                       std::size(Skill_Power_By_Level) - 1)]) /
           100;
}

int32_t SkillUse::GainFrom(uint32_t skill) const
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
    const EnumPointTypes purse = kind.IsUseHPSkill() ? POINT_HP : POINT_SP;
    if (Point(purse) < cost || (kind.IsNeedPoisonBottle() && !_player.inventory.CountOwned(PoisonBottle))) return false;
    if (kind.IsNeedPoisonBottle()) _player.inventory.TakeOwned(PoisonBottle, 1);
    if (cost > 0) SetPoint(purse, std::max(Point(purse) - cost, int32_t(purse == POINT_HP))); // never kills the player
    return true;
}

// Sends the next wisp of the dark arts against the nearest enemy: the player's target or an attacker.
void SkillUse::UpdateWisps(Milliseconds now)
{
    constexpr uint8_t Wisp = 16; // number of the flying effect
    constexpr Milliseconds Pause = 2000;
    constexpr float Reach = 12;
    const StatusEffect* wisps = FindBy(_body->effects, uint32_t(AFFECT_MUYEONG), &StatusEffect::flag);
    if (!wisps || now < _nextWisp) return;
    const int32_t attack = wisps->value;
    WorldEntity* nearest = nullptr;
    const auto away = [&](const WorldEntity& one) {
        return glm::distance(one.PositionAt(now), _body->PositionAt(now));
    };
    for (const auto& [vid, one] : _world.entities)
        if ((vid == _player.combat.Target() || (one->ai && one->ai->victim == _body->Vid())) &&
            Fights::CanAttack(_world, *_body, *one) && away(*one) < Reach && (!nearest || away(*one) < away(*nearest)))
            nearest = one.get();
    if (!nearest) return;
    _nextWisp = now + Pause;
    _world.SendToViewers(*_body, PacketGCCreateFly{Wisp, _body->Vid(), nearest->Vid()});
    Fights::Hit(_world, *_body, *nearest, attack);
}

bool SkillUse::Finds(const DropItem& item, uint32_t skill)
{
    return _world.random.Chance(item.Percent * uint32_t(100 + GainFrom(skill)) / 100);
}
}
