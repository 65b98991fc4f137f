#include "core/GameTypes.h"
#include "data/DataCallbacks.h"
#include "data/ItemTables.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "screens/items/ItemTooltipText.h"
#include "screens/items/ItemValues.h"

// The tooltip's lines about items that can be worn.
namespace GameMain
{
void ItemTooltipText::AppendWeapon()
{
    AppendLimitInfo();
    Space();
    AppendAttack(_item);
    AppendAffectInfo();
    AppendAttributeInfo();
    AppendWearableInfo();
    AppendRuvekSlotInfo();
}

void ItemTooltipText::AppendArmor()
{
    AppendLimitInfo();
    Space();
    if (!_isCollectionItem && _item.GetValue(ArmourValue::Defence) >= 1)
        Write(UITooltip::POSITIVE_COLOR, "TOOLTIP_ITEM_DEF_GRADE", GetTotalDefence(_item));
    AppendMagicDefenceInfo(_item);
    AppendAffectInfo();
    AppendAttributeInfo();
    AppendWearableInfo();
    const EnumArmorSubTypes type = _item.GetArmorType();
    const bool takesJewels = type == ARMOR_WRIST || type == ARMOR_NECK || type == ARMOR_EAR;
    if (takesJewels)
        AppendAccessoryRuvekSlotInfo(GetAccessoryMaterialId(uint32_t(_item.Id), _item.SubType));
    else
        AppendRuvekSlotInfo();
}

// Shows what the accessory has absorbed of a weapon or an armour.
void ItemTooltipText::AppendAccessory()
{
    const int32_t absorption = Socket(ACCE_ABSORPTION_SOCKET);
    const int32_t absorbedId = Socket(ACCE_ABSORBED_SOCKET);
    Write(UITooltip::CONDITION_COLOR, "ACCE_ABSORB_CHANCE", absorption);
    if (absorbedId < 1)
    {
        AppendAttributeInfo();
        return AppendWearableInfo();
    }

    const ItemData* absorbed = ItemManager::Get(uint32_t(absorbedId));
    if (absorbed && absorbed->Type == ITEM_TYPE_ARMOR)
    {
        const int32_t defence = UITooltip::CalcAcceValue(absorbed->GetValue(ArmourValue::Defence), absorption);
        // Refining counts twice, as in GetTotalDefence().
        const int32_t refineBonus =
            UITooltip::CalcAcceValue(2 * absorbed->GetValue(ArmourValue::RefineBonus), absorption);
        if (defence >= 1)
        {
            Space();
            Write(UITooltip::POSITIVE_COLOR, "TOOLTIP_ITEM_DEF_GRADE", defence + refineBonus);
        }
        AppendMagicDefenceInfo(*absorbed, absorption);
    }
    else if (absorbed && absorbed->Type == ITEM_TYPE_WEAPON)
        AppendAttack(*absorbed, absorption);

    for (int32_t i = 0; i < ITEM_APPLY_MAX_NUM; i++)
    {
        const MetaData::ItemApply bonus = _item.GetAffect(i);
        if (bonus.Type == APPLY_ACCEDRAIN_RATE) continue; // the absorption itself, shown above
        const int32_t value = UITooltip::CalcAcceValue(int32_t(bonus.Value), absorption);
        if (value >= 1) WriteBonus(bonus.Type, value);
    }
    AppendAttributeInfo(absorption);
    AppendWearableInfo();
}

void ItemTooltipText::AppendLimitInfo()
{
    bool isFirst = true;
    for (int32_t i = 0; i < ITEM_LIMIT_MAX_NUM; i++)
    {
        const MetaData::ItemLimit limit = _item.GetLimit(i);
        if (limit.Value <= 0) continue;
        if (std::exchange(isFirst, false)) Space();
        if (limit.Type != LIMIT_LEVEL) continue; // AppendAllLimitInfo() writes time limits
        const bool isReached = GamePlayer::Instance().GetStatus(POINT_LEVEL) >= limit.Value;
        Write(isReached ? UITooltip::ENABLE_COLOR : UITooltip::DISABLE_COLOR, "TOOLTIP_ITEM_LIMIT_LEVEL", limit.Value);
    }
}

// Begins with the more important attack, which is the magic one for fans.
void ItemTooltipText::AppendAttack(const ItemData& item, int32_t absorption)
{
    if (_isCollectionItem) return;
    const bool isFan = item.Type == ITEM_TYPE_WEAPON && item.SubType == WEAPON_FAN;
    if (isFan) AppendMagicAttackInfo(item, absorption);
    AppendAttackPowerInfo(item, absorption);
    if (!isFan) AppendMagicAttackInfo(item, absorption);
}

void ItemTooltipText::AppendAttackPowerInfo(const ItemData& item, int32_t absorption)
{
    const int32_t min = Absorb(item.GetValue(WeaponValue::MinAttack), absorption);
    const int32_t max = Absorb(item.GetValue(WeaponValue::MaxAttack), absorption);
    const int32_t refineBonus = Absorb(item.GetValue(WeaponValue::RefineBonus), absorption);
    if (min < max)
        Write(UITooltip::POSITIVE_COLOR, "TOOLTIP_ITEM_ATT_POWER", min + refineBonus, max + refineBonus);
    else
        Write(UITooltip::POSITIVE_COLOR, "TOOLTIP_ITEM_ATT_POWER_ONE_ARG", min + refineBonus);
}

void ItemTooltipText::AppendMagicAttackInfo(const ItemData& item, int32_t absorption)
{
    const int32_t min = Absorb(item.GetValue(WeaponValue::MinMagicAttack), absorption);
    const int32_t max = Absorb(item.GetValue(WeaponValue::MaxMagicAttack), absorption);
    const int32_t refineBonus = Absorb(item.GetValue(WeaponValue::RefineBonus), absorption);
    if (min < 1 && max < 1) return;
    if (min < max)
        Write(UITooltip::POSITIVE_COLOR, "TOOLTIP_ITEM_MAGIC_ATT_POWER", min + refineBonus, max + refineBonus);
    else
        Write(UITooltip::POSITIVE_COLOR, "TOOLTIP_ITEM_MAGIC_ATT_POWER_ONE_ARG", min + refineBonus);
}

void ItemTooltipText::AppendMagicDefenceInfo(const ItemData& item, int32_t absorption)
{
    const int32_t defence = Absorb(item.GetValue(ArmourValue::MagicDefence), absorption);
    if (!_isCollectionItem && defence >= 1) Write(UITooltip::POSITIVE_COLOR, "TOOLTIP_ITEM_MAGIC_DEF_POWER", defence);
}

// Shows the bonuses that every item of the kind has.
void ItemTooltipText::AppendAffectInfo()
{
    if (_isCollectionItem) return;
    for (int32_t i = 0; i < ITEM_APPLY_MAX_NUM; i++)
    {
        const MetaData::ItemApply bonus = _item.GetAffect(i);
        if (bonus.Type != APPLY_ACCEDRAIN_RATE && bonus.Type != APPLY_MOUNT)
            WriteBonus(bonus.Type, int32_t(bonus.Value));
    }
}

// Shows the bonuses of this single item.
void ItemTooltipText::AppendAttributeInfo(int32_t absorption)
{
    constexpr glm::vec4 HighestLevelColour{0, 0.9f, 0, 0.9f};
    if (_isCollectionItem || std::ranges::none_of(_attributes, [](const auto& a) { return a.Value != 0; })) return;
    Space();
    for (size_t i = 0; i < _attributes.size(); i++)
    {
        const auto type = EnumApplyTypes(_attributes[i].Type);
        const int32_t value = Absorb(_attributes[i].Value, absorption);
        const auto* levels = MetaData::ItemAttr::GetEntityByKeyKeyType(type);
        const bool isRare = i >= ITEM_ATTRIBUTE_SLOT_RARE_START;
        glm::vec4 colour = isRare ? UITooltip::SPECIAL_POSITIVE_COLOR2 : UITooltip::SPECIAL_POSITIVE_COLOR;
        if (value < 0)
            colour = UITooltip::NEGATIVE_COLOR;
        else if (levels && levels->Lv5 == value)
            colour = HighestLevelColour;
        _tooltip.CreateText(UITooltip::GetAffectString(type, value), colour);
    }
}

void ItemTooltipText::AppendWearableInfo()
{
    if (_isCollectionItem) return;
    // By job. Werewolves aren't listed.
    static constexpr std::string_view jobKeys[] = {"TOOLTIP_WARRIOR", "TOOLTIP_ASSASSIN", "TOOLTIP_SURA",
                                                   "TOOLTIP_SHAMAN"};
    Space();
    Write(_item.CanEquip() ? UITooltip::SPECIAL_POSITIVE_COLOR2 : UITooltip::DISABLE_COLOR,
          "TOOLTIP_ITEM_WEARABLE_JOB");
    std::string jobs;
    for (int32_t job = 0; job < int32_t(std::size(jobKeys)); job++)
    {
        if (_item.IsAntiFlag(UITooltip::GetAntiFlags().at(job))) continue;
        const bool isPlayersJob = RaceToJob(MetaData::Callbacks.GetRace()) == job;
        jobs += (jobs.empty() ? "" : " | ") +
                UITooltip::Coloured(TR::LocalizeGame(jobKeys[job]),
                                    isPlayersJob ? UITooltip::SPECIAL_POSITIVE_COLOR2 : UITooltip::DISABLE_COLOR);
    }
    _tooltip.CreateText(jobs, UITooltip::NORMAL_COLOR);
    if (_item.IsAntiFlag(ANTI_MALE)) Write({}, "FOR_FEMALE");
    if (_item.IsAntiFlag(ANTI_FEMALE)) Write({}, "FOR_MALE");
}
}
