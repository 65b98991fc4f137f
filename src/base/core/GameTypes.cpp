#include "core/GameTypes.h"

namespace VuriZaz
{
namespace
{
constexpr uint32_t FirstJewel = 50623, JewelCount = 17; // item IDs

// Jewels of accessories that don't follow the rule in GetAccessoryMaterialId(). The last digit of an accessory's ID is
// its refinement, and 0 here.
struct AccessoryException
{
    uint32_t jewel, wrist, neck, ear; // item IDs
};
constexpr AccessoryException AccessoryExceptions[] = {{50634, 14420, 16220, 17220}, {50635, 14500, 16500, 17500},
                                                      {50636, 14520, 16520, 17520}, {50637, 14540, 16540, 17540},
                                                      {50638, 14560, 16560, 17560}, {50639, 14570, 16570, 17570}};

// Indexed by EnumApplyTypes. Attack bonuses against classes and monsters, and resistances to classes, use points named
// "unused". APPLY_MALL_ATTBONUS raises the general attack bonus, not POINT_MALL_ATTBONUS.
constexpr EnumPointTypes PointOfBonus[] = {POINT_NONE,
                                           POINT_MAX_HP,
                                           POINT_MAX_SP,
                                           POINT_HT,
                                           POINT_IQ,
                                           POINT_ST,
                                           POINT_DX,
                                           POINT_ATT_SPEED,
                                           POINT_MOV_SPEED,
                                           POINT_CASTING_SPEED,
                                           POINT_HP_REGEN,
                                           POINT_SP_REGEN,
                                           POINT_POISON_PCT,
                                           POINT_STUN_PCT,
                                           POINT_SLOW_PCT,
                                           POINT_CRITICAL_PCT,
                                           POINT_PENETRATE_PCT,
                                           POINT_ATTBONUS_HUMAN,
                                           POINT_ATTBONUS_ANIMAL,
                                           POINT_ATTBONUS_ORC,
                                           POINT_ATTBONUS_MILGYO,
                                           POINT_ATTBONUS_UNDEAD,
                                           POINT_ATTBONUS_DEVIL,
                                           POINT_STEAL_HP,
                                           POINT_STEAL_SP,
                                           POINT_MANA_BURN_PCT,
                                           POINT_DAMAGE_SP_RECOVER,
                                           POINT_BLOCK,
                                           POINT_DODGE,
                                           POINT_RESIST_SWORD,
                                           POINT_RESIST_TWOHAND,
                                           POINT_RESIST_DAGGER,
                                           POINT_RESIST_BELL,
                                           POINT_RESIST_FAN,
                                           POINT_RESIST_BOW,
                                           POINT_RESIST_FIRE,
                                           POINT_RESIST_ELEC,
                                           POINT_RESIST_MAGIC,
                                           POINT_RESIST_WIND,
                                           POINT_REFLECT_MELEE,
                                           POINT_REFLECT_CURSE,
                                           POINT_POISON_REDUCE,
                                           POINT_KILL_SP_RECOVER,
                                           POINT_EXP_DOUBLE_BONUS,
                                           POINT_GOLD_DOUBLE_BONUS,
                                           POINT_ITEM_DROP_BONUS,
                                           POINT_POTION_BONUS,
                                           POINT_KILL_HP_RECOVER,
                                           POINT_IMMUNE_STUN,
                                           POINT_IMMUNE_SLOW,
                                           POINT_IMMUNE_FALL,
                                           POINT_NONE,
                                           POINT_BOW_DISTANCE,
                                           POINT_ATT_GRADE_BONUS,
                                           POINT_DEF_GRADE_BONUS,
                                           POINT_MAGIC_ATT_GRADE_BONUS,
                                           POINT_MAGIC_DEF_GRADE_BONUS,
                                           POINT_CURSE_PCT,
                                           POINT_MAX_STAMINA,
                                           POINT_ATTBONUS_UNUSED1,
                                           POINT_ATTBONUS_UNUSED2,
                                           POINT_ATTBONUS_UNUSED3,
                                           POINT_ATTBONUS_UNUSED4,
                                           POINT_ATTBONUS_UNUSED0,
                                           POINT_ATT_BONUS,
                                           POINT_MALL_DEFBONUS,
                                           POINT_MALL_EXPBONUS,
                                           POINT_MALL_ITEMBONUS,
                                           POINT_MALL_GOLDBONUS,
                                           POINT_MAX_HP_PCT,
                                           POINT_MAX_SP_PCT,
                                           POINT_SKILL_DAMAGE_BONUS,
                                           POINT_NORMAL_HIT_DAMAGE_BONUS,
                                           POINT_SKILL_DEFEND_BONUS,
                                           POINT_NORMAL_HIT_DEFEND_BONUS,
                                           POINT_NONE,
                                           POINT_PC_BANG_EXP_BONUS,
                                           POINT_PC_BANG_DROP_BONUS,
                                           POINT_ATTBONUS_UNUSED6,
                                           POINT_ATTBONUS_UNUSED7,
                                           POINT_ATTBONUS_UNUSED8,
                                           POINT_ATTBONUS_UNUSED9,
                                           POINT_ENERGY,
                                           POINT_DEF_GRADE};
static_assert(std::size(PointOfBonus) == APPLY_DEF_GRADE + 1);

uint32_t AccessoryOf(const AccessoryException& exception, uint8_t subType) // 0 for other subtypes
{
    switch (subType)
    {
    case ARMOR_WRIST: return exception.wrist;
    case ARMOR_NECK: return exception.neck;
    case ARMOR_EAR: return exception.ear;
    default: return 0;
    }
}

uint32_t FirstAccessory(uint8_t subType) // the lowest item ID; 0 for other subtypes
{
    switch (subType)
    {
    case ARMOR_WRIST: return 14000;
    case ARMOR_NECK: return 16000;
    case ARMOR_EAR: return 17000;
    default: return 0;
    }
}
}

EnumPointTypes GetPointType(uint8_t applyType)
{
    return applyType < std::size(PointOfBonus) ? PointOfBonus[applyType] : POINT_MAX_NUM;
}

uint32_t GetAccessoryMaterialId(uint32_t id, uint8_t subType)
{
    const uint32_t unrefinedId = id / 10 * 10;
    for (const auto& exception : AccessoryExceptions)
        if (unrefinedId && unrefinedId == AccessoryOf(exception, subType)) return exception.jewel;
    if (unrefinedId == 16210) return 50625; // another exception, for any subtype

    // Each jewel belongs to 20 IDs in a row. IDs after those of the last jewel take the jewel of the ID 170 before.
    constexpr uint32_t IdsPerJewel = 20, SecondSeries = 170;
    const uint32_t offset = id - FirstAccessory(subType); // wraps for lower IDs, which then match no jewel
    for (const uint32_t index : {offset / IdsPerJewel, (offset - SecondSeries) / IdsPerJewel})
        if (index < JewelCount) return FirstJewel + index;
    return 0;
}

bool IsAutoPotionHp(uint32_t id) { return (id >= 72723 && id <= 72726) || id == 76021 || id == 76022 || id == 79012; }
bool IsAutoPotionSp(uint32_t id) { return (id >= 72727 && id <= 72730) || id == 76004 || id == 76005 || id == 79013; }

std::string Detail::GroupDigits(uint64_t value, bool negative)
{
    std::string text = std::to_string(value);
    for (int position = int(text.size()) - 3; position > 0; position -= 3)
        text.insert(size_t(position), 1, '.');
    return negative ? "-" + text : text;
}
}
