#include "core/GameTypes.h"
#include "data/DataCallbacks.h"
#include "data/ItemTables.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "screens/items/ItemTooltipText.h"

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
    if (!_isCollectionItem && _item.GetValue(1) >= 1)
        Write(UITooltip::POSITIVE_COLOR, "TOOLTIP_ITEM_DEF_GRADE", _item.GetValue(1) + 2 * _item.GetValue(5));
    AppendMagicDefenceInfo(_item);
    AppendAffectInfo();
    AppendAttributeInfo();
    AppendWearableInfo();
    const EnumArmorSubTypes type = _item.GetArmorType();
    if (type != ARMOR_WRIST && type != ARMOR_NECK && type != ARMOR_EAR)
        AppendRuvekSlotInfo();
    else
        AppendAccessoryRuvekSlotInfo(GetAccessoryMaterialId(uint32_t(_item.Id), _item.SubType));
}

// Shows what the accessory has absorbed of a weapon or an armour.
void ItemTooltipText::AppendAccessory()
{
    const int32_t chance = Socket(ACCE_ABSORPTION_SOCKET), absorbedId = Socket(ACCE_ABSORBED_SOCKET);
    Write(UITooltip::CONDITION_COLOR, "ACCE_ABSORB_CHANCE", chance);
    if (absorbedId < 1)
    {
        AppendAttributeInfo();
        return AppendWearableInfo();
    }
    const Row* absorbed = ItemManager::Get(uint32_t(absorbedId));
    if (absorbed && absorbed->Type == ITEM_TYPE_ARMOR)
    {
        if (const int32_t defence = UITooltip::CalcAcceValue(absorbed->GetValue(1), chance); defence >= 1)
        {
            Space();
            Write(UITooltip::POSITIVE_COLOR, "TOOLTIP_ITEM_DEF_GRADE",
                  defence + UITooltip::CalcAcceValue(2 * absorbed->GetValue(5), chance));
        }
        AppendMagicDefenceInfo(*absorbed, chance);
    }
    else if (absorbed && absorbed->Type == ITEM_TYPE_WEAPON)
        AppendAttack(*absorbed, chance);
    for (int32_t i = 0; i < 3; i++)
    {
        const MetaData::ItemApply affect = _item.GetAffect(i);
        if (affect.Type == APPLY_ACCEDRAIN_RATE) continue; // the chance itself, shown above
        if (const int32_t value = UITooltip::CalcAcceValue(int32_t(affect.Value), chance); value >= 1)
            WriteAffect(affect.Type, value);
    }
    AppendAttributeInfo(chance);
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
        if (limit.Type != LIMIT_LEVEL) continue;
        const bool isReached = GamePlayer::Instance().GetStatus(POINT_LEVEL) >= limit.Value;
        Write(isReached ? UITooltip::ENABLE_COLOR : UITooltip::DISABLE_COLOR, "TOOLTIP_ITEM_LIMIT_LEVEL", limit.Value);
    }
}

void ItemTooltipText::AppendAttack(const Row& from, int32_t chance)
{
    if (_isCollectionItem) return;
    const bool isFan = from.Type == ITEM_TYPE_WEAPON && from.SubType == WEAPON_FAN;
    if (isFan) AppendMagicAttackInfo(from, chance);
    AppendAttackPowerInfo(from, chance);
    if (!isFan) AppendMagicAttackInfo(from, chance);
}

void ItemTooltipText::AppendAttackPowerInfo(const Row& from, int32_t chance)
{
    const int32_t least = Share(from.GetValue(3), chance), most = Share(from.GetValue(4), chance),
                  bonus = Share(from.GetValue(5), chance);
    if (least < most)
        Write(UITooltip::POSITIVE_COLOR, "TOOLTIP_ITEM_ATT_POWER", least + bonus, most + bonus);
    else
        Write(UITooltip::POSITIVE_COLOR, "TOOLTIP_ITEM_ATT_POWER_ONE_ARG", least + bonus);
}

void ItemTooltipText::AppendMagicAttackInfo(const Row& from, int32_t chance)
{
    const int32_t least = Share(from.GetValue(1), chance), most = Share(from.GetValue(2), chance),
                  bonus = Share(from.GetValue(5), chance);
    if (least < 1 && most < 1) return;
    if (least < most)
        Write(UITooltip::POSITIVE_COLOR, "TOOLTIP_ITEM_MAGIC_ATT_POWER", least + bonus, most + bonus);
    else
        Write(UITooltip::POSITIVE_COLOR, "TOOLTIP_ITEM_MAGIC_ATT_POWER_ONE_ARG", least + bonus);
}

void ItemTooltipText::AppendMagicDefenceInfo(const Row& from, int32_t chance)
{
    const int32_t defence = Share(from.GetValue(0), chance);
    if (!_isCollectionItem && defence >= 1) Write(UITooltip::POSITIVE_COLOR, "TOOLTIP_ITEM_MAGIC_DEF_POWER", defence);
}

void ItemTooltipText::AppendAffectInfo()
{
    if (_isCollectionItem) return;
    for (int32_t i = 0; i < 3; i++)
        if (const MetaData::ItemApply affect = _item.GetAffect(i);
            affect.Type != APPLY_ACCEDRAIN_RATE && affect.Type != APPLY_MOUNT)
            WriteAffect(affect.Type, int32_t(affect.Value));
}

void ItemTooltipText::AppendAttributeInfo(int32_t chance)
{
    if (_isCollectionItem || std::ranges::none_of(_attributes, [](const auto& a) { return a.Value != 0; })) return;
    Space();
    for (size_t i = 0; i < _attributes.size(); i++)
    {
        const auto type = EnumApplyTypes(_attributes[i].Type);
        const int32_t value = Share(_attributes[i].Value, chance);
        const auto* levels = MetaData::ItemAttr::GetEntityByKeyKeyType(type);
        // The last two are rare bonuses.
        glm::vec4 colour = i >= 5 ? UITooltip::SPECIAL_POSITIVE_COLOR2 : UITooltip::SPECIAL_POSITIVE_COLOR;
        if (value < 0)
            colour = UITooltip::NEGATIVE_COLOR;
        else if (levels && levels->Lv5 == value)
            colour = {0, 0.9f, 0, 0.9f}; // the highest level
        _tooltip.CreateText(UITooltip::GetAffectString(type, value), colour);
    }
}

void ItemTooltipText::AppendWearableInfo()
{
    if (_isCollectionItem) return;
    // Werewolves aren't listed.
    static constexpr std::string_view names[] = {"TOOLTIP_WARRIOR", "TOOLTIP_ASSASSIN", "TOOLTIP_SURA",
                                                 "TOOLTIP_SHAMAN"};
    Space();
    Write(_item.CanEquip() ? UITooltip::SPECIAL_POSITIVE_COLOR2 : UITooltip::DISABLE_COLOR,
          "TOOLTIP_ITEM_WEARABLE_JOB");
    std::string jobs;
    for (int32_t job = 0; job < int32_t(std::size(names)); job++)
    {
        if (_item.IsAntiFlag(UITooltip::GetAntiFlags().at(job))) continue;
        const bool isOwn = RaceToJob(MetaData::Callbacks.GetRace()) == job;
        jobs += (jobs.empty() ? "" : " | ") +
                UITooltip::Coloured(TR::LocalizeGame(names[job]),
                                    isOwn ? UITooltip::SPECIAL_POSITIVE_COLOR2 : UITooltip::DISABLE_COLOR);
    }
    _tooltip.CreateText(jobs, UITooltip::NORMAL_COLOR);
    if (_item.IsAntiFlag(ANTI_MALE)) Write({}, "FOR_FEMALE");
    if (_item.IsAntiFlag(ANTI_FEMALE)) Write({}, "FOR_MALE");
}
}
