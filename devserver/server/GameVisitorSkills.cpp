#include "core/Constants.h"
#include "core/GameTypes.h"
#include "data/DataLinks.h"
#include "data/SkillData.h"
#include "data/SkillTables.h"
#include "runtime/Find.h"
#include "server/Fights.h"
#include "server/GameVisitor.h"
#include "text/Expression.h"

// Skills and what potions do for a while. Costs, times and powers are the formulas of the skill tables.
namespace DevServer
{
using namespace GameMain::MetaData;

namespace
{
// What a kind of effect raises, and the affect that its bearer's list shows.
struct Kind
{
    std::string_view name;
    EnumPointTypes point;
    EnumAffect type;
};
constexpr Kind Kinds[] = {{"ATT_GRADE", POINT_ATT_GRADE_BONUS, NEW_AFFECT_ATT_GRADE}, {"ATT_SPEED", POINT_ATT_SPEED, NEW_AFFECT_ATT_SPEED},
                          {"MOV_SPEED", POINT_MOV_SPEED, NEW_AFFECT_MOV_SPEED},       {"DEF_GRADE", POINT_DEF_GRADE_BONUS, NEW_AFFECT_CON},
                          {"CRITICAL", POINT_CRITICAL_PCT, NEW_AFFECT_STR},           {"INVISIBILITY", POINT_NONE, NEW_AFFECT_INVISIBILITY},
                          {"REFLECT", POINT_REFLECT_MELEE, NEW_AFFECT_CAST_SPEED},    {"LUCK", POINT_PENETRATE_PCT, NEW_AFFECT_DEX}};

// Healers have none of their own in the lists of the classes.
uint32_t FlagOf(uint32_t skill)
{
    const std::span<const SkillAffect> lists[] = {ListWarriorBodySkillBuffAffect,     ListWarriorMentalSkillBuffAffect, ListAssassinBladeSkillBuffAffect,
                                                  ListAssassinArcherySkillBuffAffect, ListSuraWeaponrySkillBuffAffect,  ListSuraBlackMagicSkillBuffAffect,
                                                  ListShamanDragonSkillBuffAffect,    ListShamanHealingSkillBuffAffect};
    for (const auto& list : lists)
        for (const SkillAffect& one : list)
            if (uint32_t(one.skill) == skill) return one.affect;
    return AFFECT_NUM;
}
}

// The tables ask for the points of a player: here of this one.
double GameVisitor::Reckon(std::string_view formula, double power, bool isMost)
{
    if (formula.empty()) return 0;
    static GameVisitor* asked;
    asked = this;
    Expression expression(formula);
    const auto others = std::exchange(Links.GetStatus, [](EnumPointTypes point) {
        const auto [least, most] = asked->Attack();
        return point == POINT_MIN_ATK ? least : point == POINT_MAX_ATK ? most : asked->Point(point);
    });
    for (const std::string& name : expression.Variables())
    {
        int32_t value = 0;
        if (name != "k" && name != "SkillPoint" && !SkillData::GetState(name, value, isMost ? VALUE_TYPE_MAX : VALUE_TYPE_MIN))
            SkillData::GetState(name, value);
        expression.Bind(name, name == "k" || name == "SkillPoint" ? power : value);
    }
    Links.GetStatus = others;
    return expression.Evaluate();
}

void GameVisitor::UseSkill(const PacketCGUseSkill& request)
{
    const auto id = uint32_t(request._skillIndex);
    const SkillData* kind = SkillData::GetEntityByKeySkillData_Key_Id(request._skillIndex);
    if (!kind || id >= _character->skills.size() || Fights::IsDead(*_body)) return;
    const PlayerSkill& own = _character->skills[id];
    const size_t level = std::min<size_t>(own.Level, std::size(Skill_Power_By_Level) - 1);
    if (!level) return;
    const double power = double(Skill_Power_By_Level[level]) / 100;
    const Moment now = Now();
    Cast& cast = _casts[id];
    const bool isAtWork = std::ranges::count(_body->lasting, id, &Lasting::skill);
    if (kind->IsToggleSkill() && isAtWork) return Fights::EndSkill(_world, *_body, id);
    const bool goesOn = kind->IsChargeSkill() && isAtWork; // begun from far away, it hits on arrival
    if (now < cast.free && !goesOn) return;
    const auto cost = int32_t(Reckon(kind->FormulaNeedSP, power, false));
    const EnumPointTypes purse = kind->IsUseHPSkill() ? POINT_HP : POINT_SP;
    if (!goesOn && Point(purse) < cost + (purse == POINT_HP)) return;
    constexpr uint32_t PoisonBottle = 27996;
    if (!goesOn && kind->IsNeedPoisonBottle())
    {
        if (!CountOwned(PoisonBottle)) return;
        TakeFromBag(PoisonBottle, 1);
    }
    if (!goesOn && cost > 0) SetPoint(purse, Point(purse) - cost);
    constexpr Moment Slack = 500; // the client's clock is another one
    cast.used = now, cast.power = 0;
    if (!goesOn) cast.free = now + Moment(Reckon(kind->FormulaCooltime, power, false) * 1000) - Slack;

    constexpr Moment Rush = 8000;
    if (goesOn) Fights::EndSkill(_world, *_body, id);
    else if (kind->IsChargeSkill() && !request._targetVid)
        Fights::Begin(_world, *_body, {.type = NEW_AFFECT_MOV_SPEED, .flag = AFFECT_DASH, .end = now + Rush, .skill = id});

    Creature* target = kind->CanUseForMe() ? _body : nullptr;
    if (Creature* other = _world.FindCreature(request._targetVid); other && other->type == TYPE_PC && target && !Fights::MayHurt(_world, *_body, *other))
        target = other;
    auto seconds = int32_t(Reckon(kind->Duration, power, false));
    if (kind->IsToggleSkill()) seconds = 3600;
    for (const auto* row : SkillAffectDataNew::FindEntitiesByIndexIndex_SkillId(IndexRange::Equal, request._skillIndex))
    {
        const auto value = int32_t(Reckon(row->Poly, power, _world.monsters.Happens(50)));
        if (row->Type == "HP" && value < 0) cast.power = -value;
        else if (row->Type == "HP" && target) Fights::Heal(_world, *target, value);
        else if (row->Type == "POISON") cast.poison = value;
        else if (const Kind* effect = std::ranges::find(Kinds, row->Type, &Kind::name); effect != std::end(Kinds) && target && seconds > 0)
            Fights::Begin(_world, *target, {effect->type, effect->point, value, FlagOf(id), now + seconds * 1000ll, _body->Vid(), id});
    }
}

const GameVisitor::Cast* GameVisitor::FindCast(uint32_t skill, Moment now) const
{
    constexpr Moment Works = 8000;
    const Cast* cast = FindIn(_casts, skill);
    return cast && now - cast->used < Works ? cast : nullptr;
}

void GameVisitor::Drink(EnumPointTypes point, int32_t value, int32_t seconds)
{
    const bool isAttack = point == POINT_ATT_SPEED;
    Fights::Begin(_world, *_body,
                  {isAttack ? NEW_AFFECT_ATT_SPEED : NEW_AFFECT_MOV_SPEED, point, value, uint32_t(isAttack ? AFFECT_ATT_SPEED_POTION : AFFECT_MOV_SPEED_POTION),
                   Now() + seconds * 1000ll});
}

// Health and strength come back by themselves.
void GameVisitor::Rest(Moment now)
{
    constexpr Moment First = 10'000, Next = 3000;
    if (!_rest) _rest = now + First;
    if (now < _rest || Fights::IsDead(*_body)) return;
    _rest = now + (IsByFire() ? Next / 2 : Next);
    const auto share = [&](EnumPointTypes point, EnumPointTypes most, int32_t percent, EnumPointTypes more) {
        return Point(point) < Point(most) ? std::max(Point(most) * percent * (100 + Point(more)) / 10'000, 1) : 0;
    };
    Heal(share(POINT_HP, POINT_MAX_HP, 2, POINT_HP_REGEN), share(POINT_SP, POINT_MAX_SP, 4, POINT_SP_REGEN));
}
}
