#include "core/EnumHelper.h"
#include "locale/TR.h"
#include "runtime/Numbers.h"
#include "screens/items/UITooltip.h"
#include <cmath>

// The tables that all tooltips share.
namespace GameMain
{
namespace
{
// Returns the key of a bonus' text: "TOOLTIP_" and the name of its type, for most types without "APPLY_".
std::string GetTextKey(EnumApplyTypes type)
{
    static constexpr std::pair<EnumApplyTypes, std::string_view> irregularKeys[] = {
        {APPLY_ATT_GRADE_BONUS, "ATT_GRADE"},
        {APPLY_DEF_GRADE_BONUS, "DEF_GRADE"},
        {APPLY_ATT_BONUS_TO_WARRIOR, "APPLY_ATTBONUS_WARRIOR"},
        {APPLY_ATT_BONUS_TO_ASSASSIN, "APPLY_ATTBONUS_ASSASSIN"},
        {APPLY_ATT_BONUS_TO_SURA, "APPLY_ATTBONUS_SURA"},
        {APPLY_ATT_BONUS_TO_SHAMAN, "APPLY_ATTBONUS_SHAMAN"},
        {APPLY_ATT_BONUS_TO_MONSTER, "APPLY_ATTBONUS_MONSTER"},
        {APPLY_ATT_BONUS_TO_WOLFMAN, "APPLY_ATTBONUS_WOLFMAN"},
        {APPLY_PC_BANG_EXP_BONUS, "MALL_EXPBONUS_P_STATIC"},
        {APPLY_PC_BANG_DROP_BONUS, "MALL_ITEMBONUS_P_STATIC"},
    };
    for (const auto& [known, key] : irregularKeys)
        if (known == type) return "TOOLTIP_" + std::string(key);
    // Ranges of types, ends included, whose keys keep "APPLY_".
    static constexpr std::pair<EnumApplyTypes, EnumApplyTypes> rangesWithPrefix[] = {
        {APPLY_POISON_PCT, APPLY_RESIST_FAN},        {APPLY_RESIST_WIND, APPLY_IMMUNE_FALL},
        {APPLY_MAX_HP_PCT, APPLY_MAX_SP_PCT},        {APPLY_RESIST_WARRIOR, APPLY_RESIST_SHAMAN},
        {APPLY_BLEEDING_REDUCE, APPLY_BLEEDING_PCT}, {APPLY_RESIST_WOLFMAN, APPLY_RESIST_CLAW},
    };
    const bool hasPrefix = std::ranges::any_of(
        rangesWithPrefix, [=](const auto& range) { return type >= range.first && type <= range.second; });
    const size_t start = hasPrefix ? 0 : std::string_view("APPLY_").size();
    return "TOOLTIP_" + EnumHelper<EnumApplyTypes>::GetName(type).substr(start);
}
}

void UITooltip::InitializeStatic()
{
    GetApplyNames();
    GetAntiFlags();
}

const std::map<EnumApplyTypes, std::string>& UITooltip::GetApplyNames()
{
    static const std::map<EnumApplyTypes, std::string> names = [] {
        std::map<EnumApplyTypes, std::string> keys;
        for (int32_t type = APPLY_NONE + 1; type < MAX_APPLY_NUM; type++)
            keys[EnumApplyTypes(type)] = GetTextKey(EnumApplyTypes(type));
        for (const auto unnamed :
             {APPLY_SKILL, APPLY_CURSE_PCT, APPLY_EXTRACT_HP_PCT, APPLY_DEF_GRADE, APPLY_ACCEDRAIN_RATE, APPLY_MOUNT})
            keys.erase(unnamed);
        return keys;
    }();
    return names;
}

const std::map<int32_t, EnumItemAntiFlag>& UITooltip::GetAntiFlags()
{
    static const std::map<int32_t, EnumItemAntiFlag> flags{{JOB_WARRIOR, ANTI_WARRIOR},
                                                           {JOB_ASSASSIN, ANTI_ASSASSIN},
                                                           {JOB_SURA, ANTI_SURA},
                                                           {JOB_SHAMAN, ANTI_SHAMAN},
                                                           {JOB_WOLFMAN, ANTI_WOLFMAN}};
    return flags;
}

std::string UITooltip::GetAffectString(EnumApplyTypes type, int32_t value)
{
    if (type == APPLY_NONE || value == 0) return {};
    const auto name = GetApplyNames().find(type);
    if (name != GetApplyNames().end()) return TR::LocalizeGame(name->second, value);
    return fmt::format("Unknown apply : Type({}), Value({})", EnumHelper<EnumApplyTypes>::GetName(type), value);
}

int32_t UITooltip::CalcAcceValue(int32_t value, int32_t percent)
{
    const auto absorbed = Truncate<int32_t>(std::round(float(value) * float(percent) / 100.0f));
    return value > 0 ? std::max(absorbed, 1) : absorbed;
}
}
