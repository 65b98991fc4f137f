#include "data/SkillData.h"
#include "core/GameTypes.h"
#include "core/Log.h"
#include "data/DataCallbacks.h"
#include "data/SkillTables.h"
#include "runtime/Numbers.h"
#include "text/Encoding.h"
#include "text/Expression.h"
#include <fmt/format.h>

namespace GameMain::MetaData
{
namespace
{
// A variable of formulas.
struct State
{
    std::string_view name; // case-sensitive
    EnumPointTypes point;
    EnumPointTypes maxPoint = point; // used when a formula is evaluated for its highest value
};

constexpr State PlainStates[] = {
    {"chain", POINT_NONE}, // always 0
    {"LV", POINT_LEVEL},
    {"Level", POINT_LEVEL},
    {"lv", POINT_LEVEL},
    {"MaxHP", POINT_MAX_HP},
    {"maxhp", POINT_MAX_HP},
    {"MaxSP", POINT_MAX_SP},
    {"maxsp", POINT_MAX_SP},
    {"STR", POINT_ST},
    {"str", POINT_ST},
    {"CON", POINT_HT},
    {"con", POINT_HT},
    {"DEX", POINT_DX},
    {"dex", POINT_DX},
    {"INT", POINT_IQ},
    {"iq", POINT_IQ},
    {"ATKSPD", POINT_ATT_SPEED},
    {"DefencePower", POINT_DEF_GRADE},
    {"DEF", POINT_DEF_GRADE},
    {"odef", POINT_DEF_GRADE},
    {"MWEP", POINT_MAGIC_ATT_GRADE},
    {"MagicAttackPower", POINT_MAGIC_ATT_GRADE},
    {"MinATK", POINT_MIN_ATK},
    {"AttackPower", POINT_MIN_ATK},
    {"AtkMin", POINT_MIN_ATK},
    {"minatk", POINT_MIN_ATK},
    {"MaxATK", POINT_MAX_ATK},
    {"AtkMax", POINT_MAX_ATK},
    {"maxatk", POINT_MAX_ATK},
    {"MinMWEP", POINT_MIN_WEP}, // not the magic attack, unlike "minmwep"
    {"MinWEP", POINT_MIN_WEP},
    {"minmtk", POINT_MIN_WEP},
    {"minwep", POINT_MIN_WEP},
    {"MaxMWEP", POINT_MAX_WEP},
    {"MaxWEP", POINT_MAX_WEP},
    {"maxmtk", POINT_MAX_WEP},
    {"maxwep", POINT_MAX_WEP},
    {"minmwep", POINT_MIN_MAGIC_WEP},
    {"maxmwep", POINT_MAX_MAGIC_WEP},
    {"HR", POINT_HIT_RATE}, // per cent, unlike "ar": see ProcessFormula()
    {"ar", POINT_HIT_RATE},
};

// For formulas that are evaluated twice, for the lowest and for the highest value.
constexpr State MinMaxStates[] = {
    {"atk", POINT_MIN_ATK, POINT_MAX_ATK},
    {"mtk", POINT_MIN_WEP, POINT_MAX_WEP}, // despite its name, not the magic attack
    {"wep", POINT_MIN_WEP, POINT_MAX_WEP},
    {"lv", POINT_LEVEL},
    {"ar", POINT_HIT_RATE},
    {"iq", POINT_IQ},
    {"str", POINT_ST},
    {"dex", POINT_DX},
    {"con", POINT_HT},
};

std::span<const State> StatesFor(EnumValueType minMaxType)
{
    return minMaxType == VALUE_TYPE_FREE ? std::span<const State>(PlainStates) : MinMaxStates;
}

bool IsSkillPower(std::string_view name) { return name == "SkillPoint" || name == "k"; }

float ProcessFormula(std::string_view formula, float skillPower, EnumValueType minMaxType = VALUE_TYPE_FREE)
{
    Expression expression(formula);
    for (const std::string& name : expression.Variables())
    {
        float value = skillPower;
        if (!IsSkillPower(name))
        {
            int32_t state;
            // Never fails here: GetState() only refuses invalid types, and gives 0 for unknown names.
            if (!SkillData::GetState(name, state, minMaxType))
            {
                Log::Error(" {} is not found.", name);
                return 0;
            }
            value = name == "ar" ? float(state) / 100 : float(state); // "ar" is the hit rate, a fraction of 1
        }
        expression.Bind(name, value);
    }
    return float(expression.Evaluate());
}

float ValueOf(std::string_view formula, float skillPoint) // 0 without a formula
{
    return IsBlank(formula) ? 0 : ProcessFormula(formula, skillPoint);
}

// Negative values wrap: -1 becomes 4294967295.
uint32_t ToUnsigned(float value) { return value < 0 ? uint32_t(Truncate<int32_t>(value)) : Truncate<uint32_t>(value); }

template<class T> std::span<const T* const> RowsOf(int32_t skill)
{
    return T::FindEntitiesByIndexIndex_SkillId(IndexRange::Equal, skill);
}

const SkillAffectData* FindTooltipLine(int32_t skill, size_t index) // null without one
{
    const auto rows = RowsOf<SkillAffectData>(skill);
    const std::string name = fmt::format("{}_affect{}", skill, index + 1);
    const auto row = std::ranges::find(rows, name, &SkillAffectData::LocaleDescription);
    return row == rows.end() ? nullptr : *row;
}
}

bool SkillData::CanUseWeaponType(EnumWeaponSubTypes weaponType) const
{
    constexpr int BitCount = 32; // of NeedWeapon, which has one for each weapon type
    if (!Has(SKILL_ATTRIBUTE_WEAPON_LIMITATION)) return true;
    return weaponType < BitCount && uint32_t(NeedWeapon) >> weaponType & 1;
}

std::string SkillData::GetNameLocalizedKey(int32_t grade) const
{
    return fmt::format("{}_NAME{}", Id, std::clamp(grade, 1, 3));
}
std::string SkillData::GetDescriptionLocalizedKey() const { return fmt::format("{}_DESC", Id); }
std::string SkillData::GetAffectLocalizedKey(int32_t index) const
{
    return index >= 0 && index < 3 ? fmt::format("{}_AFFECT{}", Id, index + 1) : "";
}
std::string SkillData::GetConditionLocalizedKey(int32_t index) const
{
    return index >= 0 && index < 4 ? fmt::format("{}_CONDITION{}", Id, index + 1) : "";
}

int32_t SkillData::GetSkillConditionCount() const { return int32_t(RowsOf<SkillCondition>(Id).size()); }
int32_t SkillData::GetSkillAffectDescriptionCount() const { return int32_t(RowsOf<SkillAffectData>(Id).size()); }

uint32_t SkillData::GetSkillMotionIndex(int32_t grade) const
{
    if (grade >= 0 && grade <= 3)
        for (const SkillGrade* row : RowsOf<SkillGrade>(Id))
            if (row->GradeId == grade) return uint32_t(row->MotionIndex);
    return uint32_t(MotionIndex);
}

uint32_t SkillData::GetSkillCoolTime(float skillPoint) const
{
    return ToUnsigned(ValueOf(FormulaCooltime, skillPoint));
}
float SkillData::GetCooldown(float skillPoint, int32_t castingSpeed) const
{
    return float(GetSkillCoolTime(skillPoint)) * float(TimeAtSpeed(castingSpeed)) / 100;
}
int32_t SkillData::GetDuration(float skillPoint) const { return Truncate<int32_t>(ValueOf(Duration, skillPoint)); }
int32_t SkillData::GetNeedSP(float skillPoint) const { return Truncate<int32_t>(ValueOf(FormulaNeedSP, skillPoint)); }
int32_t SkillData::GetTargetCount(float skillPoint) const
{
    return Truncate<int32_t>(ValueOf(FormulaTargetCount, skillPoint));
}
uint32_t SkillData::GetMotionLoopCount(float skillPoint) const
{
    return ToUnsigned(ValueOf(FormulaMotionLoopCount, skillPoint));
}
int32_t SkillData::GetSkillNeedSP(int32_t skillLevel) const
{
    return IsBlank(FormulaNeedSP) ? 1 : GetNeedSP(float(skillLevel));
}

bool SkillData::HasState(std::string_view stateName, EnumValueType minMaxType)
{
    return IsSkillPower(stateName) || std::ranges::count(StatesFor(minMaxType), stateName, &State::name);
}

bool SkillData::GetState(std::string_view stateName, int32_t& state, EnumValueType minMaxType)
{
    state = 0;
    if (minMaxType < VALUE_TYPE_FREE || minMaxType > VALUE_TYPE_MAX) return false;
    for (const State& known : StatesFor(minMaxType))
        if (known.name == stateName)
            state = Callbacks.GetStatus(minMaxType == VALUE_TYPE_MAX ? known.maxPoint : known.point);
    return true;
}

std::vector<SkillData::Affect> SkillData::GetEffects(float skillPoint) const
{
    std::vector<Affect> effects;
    // The type comes from the one table, the values from the tooltip line with the same index.
    for (const SkillAffectDataNew* row : RowsOf<SkillAffectDataNew>(Id))
        if (const SkillAffectData* line = FindTooltipLine(Id, effects.size()))
        {
            const float min = ValueOf(line->MinFormula, skillPoint);
            const float max = IsBlank(line->MaxFormula) ? min : ValueOf(line->MaxFormula, skillPoint);
            effects.push_back({row->Type, min, max});
        }
    return effects;
}

SkillData::Affect SkillData::GetNewAffectData(int32_t affectIndex, float skillCurrentPercentage) const
{
    const SkillAffectDataNew* row = SkillAffectDataNew::GetEntity(affectIndex);
    if (!row || row->SkillId != Id) return {};
    return {row->Type, ProcessFormula(row->Poly, skillCurrentPercentage, VALUE_TYPE_MIN),
            ProcessFormula(row->Poly, skillCurrentPercentage, VALUE_TYPE_MAX)};
}

std::string SkillData::GetSkillAffectDescription(int32_t affectIndex, float skillPoint) const
{
    const SkillAffectData* line = FindTooltipLine(Id, size_t(affectIndex));
    if (!line)
    {
        Log::Info("Affected data not found. SkillId: {}, Index: {}", Id, affectIndex);
        return {};
    }
    if (IsBlank(line->MinFormula)) return {};
    // Without a second formula, `max` is 0, but then the text shows only `min`.
    const float min = ValueOf(line->MinFormula, skillPoint), max = ValueOf(line->MaxFormula, skillPoint);
    const std::string key = GetAffectLocalizedKey(affectIndex);
    const std::string text = Callbacks.LocalizeSkill(key, std::floor(std::abs(min)), std::floor(std::abs(max)));
    return text == key ? "" : text;
}
}
