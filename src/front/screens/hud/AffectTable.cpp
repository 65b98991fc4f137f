#include "screens/hud/AffectTable.h"
#include <algorithm>

namespace GameMain
{
// The game's own texts and pictures, even where they seem to belong to another affect.
static constexpr AffectRow Rows[] = {
    {AFFECT_POISON, "SKILL_TOXICDIE", "ui/skill/common/affect/poison.png", true},
    {AFFECT_SLOW, "SKILL_SLOW", "ui/skill/common/affect/slow.png", true},
    {AFFECT_STUN, "SKILL_STUN", "ui/skill/common/affect/stun.png", true},
    {AFFECT_POLYMORPH, "CANNOT_SKILL_MASKED", "ui/skill/common/affect/mask.png"},
    {AFFECT_ATT_SPEED_POTION, "SKILL_INC_ATKSPD", "ui/skill/common/affect/increase_attack_speed.png"},
    {AFFECT_MOV_SPEED_POTION, "SKILL_INC_MOVSPD", "ui/skill/common/affect/increase_move_speed.png"},
    {AFFECT_FISH_MIND, "SKILL_FISHMIND", "ui/skill/common/affect/fishmind.png"},
    {AFFECT_JEONGWI, "SKILL_JEONGWI", "ui/skill/warrior/jeongwi_03.png"},
    {AFFECT_GEOMGYEONG, "SKILL_GEOMGYEONG", "ui/skill/warrior/geomgyeong_03.png"},
    {AFFECT_CHEONGEUN, "SKILL_CHEONGEUN", "ui/skill/warrior/cheongeun_03.png"},
    {AFFECT_GYEONGGONG, "SKILL_GYEONGGONG", "ui/skill/assassin/gyeonggong_03.png"},
    {AFFECT_EUNHYEONG, "SKILL_EUNHYEONG", "ui/skill/assassin/eunhyeong_03.png"},
    {AFFECT_GWIGEOM, "SKILL_GWIGEOM", "ui/skill/sura/gwigeom_03.png"},
    {AFFECT_GONGPO, "SKILL_GONGPO", "ui/skill/sura/gongpo_03.png"},
    {AFFECT_JUMAGAP, "SKILL_JUMAGAP", "ui/skill/sura/jumagap_03.png"},
    {AFFECT_HOSIN, "SKILL_HOSIN", "ui/skill/shaman/hosin_03.png"},
    {AFFECT_BOHO, "SKILL_BOHO", "ui/skill/shaman/boho_03.png"},
    {AFFECT_KWAESOK, "SKILL_KWAESOK", "ui/skill/shaman/kwaesok_03.png"},
    {AFFECT_HEUKSIN, "SKILL_HEUKSIN", "ui/skill/sura/heuksin_03.png"},
    {AFFECT_MUYEONG, "SKILL_MUYEONG", "ui/skill/sura/muyeong_03.png"},
    {AFFECT_GICHEON, "SKILL_GICHEON", "ui/skill/shaman/gicheon_03.png"},
    {AFFECT_JEUNGRYEOK, "SKILL_JEUNGRYEOK", "ui/skill/shaman/jeungryeok_03.png"},
    {AFFECT_PABEOP, "SKILL_PABEOP", "ui/skill/sura/pabeop_03.png", true},
    {AFFECT_FALLEN_CHEONGEUN, "SKILL_CHEONGEUN", "ui/skill/warrior/cheongeun_03.png"},
    {AFFECT_FIRE, "SKILL_FIRE", "ui/skill/sura/hwayeom_03.png", true},
    {AFFECT_CHINA_FIREWORK, "SKILL_POWERFUL_STRIKE", "ui/skill/common/affect/powerfulstrike.png"},
    {NEW_AFFECT_EXP_BONUS, "TOOLTIP_MALL_EXPBONUS_STATIC", "ui/skill/common/affect/item_bonus.png"},
    {NEW_AFFECT_ITEM_BONUS, "TOOLTIP_MALL_ITEMBONUS_STATIC", "ui/skill/common/affect/safebox.png"},
    {NEW_AFFECT_SAFEBOX, "TOOLTIP_MALL_SAFEBOX", "ui/skill/common/affect/safebox.png"},
    {NEW_AFFECT_AUTOLOOT, "TOOLTIP_MALL_AUTOLOOT", "ui/skill/common/affect/autoloot.png"},
    {NEW_AFFECT_FISH_MIND, "TOOLTIP_MALL_FISH_MIND", "ui/skill/common/affect/fishmind.png"},
    {NEW_AFFECT_MARRIAGE_FAST, "TOOLTIP_MALL_MARRIAGE_FAST", "ui/skill/common/affect/marriage_fast.png"},
    {NEW_AFFECT_GOLD_BONUS, "TOOLTIP_MALL_GOLDBONUS_STATIC", "ui/skill/common/affect/gold_bonus.png"},
    {NEW_AFFECT_NO_DEATH_PENALTY, "TOOLTIP_APPLY_NO_DEATH_PENALTY", "ui/skill/common/affect/gold_premium.png"},
    {NEW_AFFECT_SKILL_BOOK_BONUS, "TOOLTIP_APPLY_SKILL_BOOK_BONUS", "ui/skill/common/affect/gold_premium.png"},
    {NEW_AFFECT_SKILL_BOOK_NO_DELAY, "TOOLTIP_APPLY_SKILL_BOOK_NO_DELAY", "ui/skill/common/affect/gold_premium.png"},
    {NEW_AFFECT_AUTO_HP_RECOVERY, "TOOLTIP_AUTO_POTION_REST", "ui/pattern/auto_hpgauge/05.png"},
    {NEW_AFFECT_AUTO_SP_RECOVERY, "TOOLTIP_AUTO_POTION_REST", "ui/pattern/auto_spgauge/05.png"},
    {MALL_DESC_IDX_START + POINT_MALL_ATTBONUS, "TOOLTIP_MALL_ATTBONUS_STATIC", "ui/skill/common/affect/att_bonus.png"},
    {MALL_DESC_IDX_START + POINT_MELEE_MAGIC_ATT_BONUS_PER, "TOOLTIP_MALL_ATTBONUS_STATIC",
     "ui/skill/common/affect/att_bonus.png"},
    {MALL_DESC_IDX_START + POINT_MALL_DEFBONUS, "TOOLTIP_MALL_DEFBONUS_STATIC", "ui/skill/common/affect/def_bonus.png"},
    {MALL_DESC_IDX_START + POINT_MALL_EXPBONUS, "TOOLTIP_MALL_EXPBONUS", "ui/skill/common/affect/exp_bonus.png"},
    {MALL_DESC_IDX_START + POINT_MALL_ITEMBONUS, "TOOLTIP_MALL_ITEMBONUS", "ui/skill/common/affect/item_bonus.png"},
    {MALL_DESC_IDX_START + POINT_MALL_GOLDBONUS, "TOOLTIP_MALL_GOLDBONUS", "ui/skill/common/affect/gold_bonus.png"},
    {MALL_DESC_IDX_START + POINT_CRITICAL_PCT, "TOOLTIP_APPLY_CRITICAL_PCT", "ui/skill/common/affect/critical.png"},
    {MALL_DESC_IDX_START + POINT_PENETRATE_PCT, "TOOLTIP_APPLY_PENETRATE_PCT",
     "ui/skill/common/affect/gold_premium.png"},
    {MALL_DESC_IDX_START + POINT_MAX_HP_PCT, "TOOLTIP_MAX_HP_PCT", "ui/skill/common/affect/gold_premium.png"},
    {MALL_DESC_IDX_START + POINT_MAX_SP_PCT, "TOOLTIP_MAX_SP_PCT", "ui/skill/common/affect/gold_premium.png"},
    // The effects of the items called waters and dews.
    {MALL_DESC_IDX_START + POINT_ATT_GRADE_BONUS, "TOOLTIP_ATT_GRADE", "ui/skill/common/affect/att_bonus.png"},
    {MALL_DESC_IDX_START + POINT_DEF_GRADE_BONUS, "TOOLTIP_DEF_GRADE", "ui/skill/common/affect/def_bonus.png"},
    {MALL_DESC_IDX_START + POINT_ST, "TOOLTIP_STR", "ui/skill/common/affect/att_bonus.png"},
    {MALL_DESC_IDX_START + POINT_MAX_HP, "TOOLTIP_MAX_HP", "ui/skill/common/affect/gold_premium.png"},
    {MALL_DESC_IDX_START + POINT_MAX_SP, "TOOLTIP_MAX_SP", "ui/skill/common/affect/gold_premium.png"},
    {MALL_DESC_IDX_START + POINT_STUN_PCT, "TOOLTIP_APPLY_STUN_PCT", "ui/skill/common/affect/stun.png"},
    {MALL_DESC_IDX_START + POINT_REFLECT_MELEE, "TOOLTIP_APPLY_REFLECT_MELEE", "ui/skill/common/affect/def_bonus.png"},
    // A "PC bang" is an internet cafe. The texts call these bonuses VIP.
    {MALL_DESC_IDX_START + POINT_PC_BANG_EXP_BONUS, "TOOLTIP_MALL_EXPBONUS_P_STATIC",
     "ui/skill/common/affect/exp_bonus_p_on.png"},
    {MALL_DESC_IDX_START + POINT_PC_BANG_DROP_BONUS, "TOOLTIP_MALL_ITEMBONUS_P_STATIC",
     "ui/skill/common/affect/item_bonus_p_on.png"},
    {NEW_AFFECT_DRAGON_SOUL_DECK1, "TOOLTIP_DRAGON_SOUL_DECK1", "ui/dragonsoul/buff_ds_sky1.tga"},
    {NEW_AFFECT_DRAGON_SOUL_DECK2, "TOOLTIP_DRAGON_SOUL_DECK2", "ui/dragonsoul/buff_ds_land1.tga"},
    {AFFECT_BLEEDING, "SKILL_BLEEDING", "ui/skill/common/affect/poison.png", true},
    {AFFECT_RED_POSSESSION, "SKILL_GWIGEOM", "ui/skill/wolfman/red_possession_03.png"},
    {AFFECT_BLUE_POSSESSION, "SKILL_CHEONGEUN", "ui/skill/wolfman/blue_possession_03.png"},
};

std::span<const AffectRow> AffectRows() { return Rows; }

const AffectRow* FindAffectRow(EnumAffect affect)
{
    const auto found = std::ranges::find(Rows, int32_t(affect), &AffectRow::Key);
    return found == std::end(Rows) ? nullptr : found;
}
}
