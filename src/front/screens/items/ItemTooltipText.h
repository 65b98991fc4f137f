#pragma once
#include "locale/TR.h"
#include "screens/items/UITooltip.h"

namespace GameMain
{
// Writes the description of an item into a tooltip: its name, time limits, effects, who can wear it, and its sockets.
class ItemTooltipText
{
public:
    // Items of the collection book are described without the values of a single piece.
    ItemTooltipText(UITooltip& tooltip, const MetaData::ItemData& item, UITooltip::Sockets sockets,
                    UITooltip::Attributes attributes, bool isCollectionItem)
        : _tooltip(tooltip), _item(item), _sockets(sockets), _attributes(attributes),
          _isCollectionItem(isCollectionItem)
    {
    }
    void AddItemData();

private:
    using Row = MetaData::ItemData;

    // ---- ItemTooltipText.cpp
    bool AppendSpecialItem(); // true: the item has a text of its own, and nothing else is written
    void AppendItemTitle();
    void SetSkillBookToolTip(std::string_view bookKey, bool isForgetBook);
    void AppendTexts();
    void AppendTypeData();
    void AppendAntiFlagInfo();
    std::string Name() const { return TR::LocalizeItem(_item.GetLocaleName(), false); }
    std::string Description() const { return TR::LocalizeItem(_item.GetLocaleDesc(), true); }
    std::string Summary() const { return TR::LocalizeItem(_item.GetLocaleSummary(), true); }

    // ---- ItemTooltipStats.cpp: items that can be worn. `chance` is the share in percent that an accessory absorbs; 0
    // = the full value.
    void AppendWeapon();
    void AppendArmor();
    void AppendAccessory();
    void AppendLimitInfo();
    void AppendAttack(const Row& from, int32_t chance = 0);
    void AppendAttackPowerInfo(const Row& from, int32_t chance);
    void AppendMagicAttackInfo(const Row& from, int32_t chance);
    void AppendMagicDefenceInfo(const Row& from, int32_t chance = 0);
    void AppendAffectInfo();
    void AppendAttributeInfo(int32_t chance = 0);
    void AppendWearableInfo();

    // ---- ItemTooltipUse.cpp: items that are used
    void AppendUse();
    void AppendPotionInfo();
    void AppendAbilityPotionInfo();
    void AppendAffectPotionInfo();
    void AppendPotionTime(int32_t seconds);
    void AppendAutoPotionInfo();
    void AppendMemorizedPosition();
    void AppendBlend();
    void AppendRodInfo();
    void AppendRuvekInfo();
    void AppendRuvekWearInfo();
    void AppendDragonSoulStep();

    // ---- ItemTooltipSockets.cpp: sockets and time limits
    void AppendRuvekSlotInfo();
    void AppendAccessoryRuvekSlotInfo(uint32_t material);
    void AppendRuvekSocketData(size_t index, uint32_t material, const std::array<std::string, 3>& affects = {},
                               int32_t leftTime = 0);
    void AppendAllLimitInfo();
    void AppendLeftTime(int64_t seconds, glm::vec4 colour);
    void AppendEndTime(int64_t unixSeconds);

    void Write(glm::vec4 colour, std::string_view key, const auto&... args)
    {
        _tooltip.CreateText(TR::LocalizeGame(key, args...), colour);
    }
    void WriteAffect(EnumApplyTypes type, int32_t value)
    {
        _tooltip.CreateText(UITooltip::GetAffectString(type, value),
                            value > 0 ? UITooltip::POSITIVE_COLOR : UITooltip::NEGATIVE_COLOR);
    }
    void Space() { _tooltip.AppendSpace(); }
    bool HasSockets() const { return !_sockets.empty(); }
    int32_t Socket(size_t i) const { return i < _sockets.size() ? _sockets[i] : 0; }
    static int32_t Share(int32_t value, int32_t chance)
    {
        return chance == 0 ? value : UITooltip::CalcAcceValue(value, chance);
    }

    UITooltip& _tooltip;
    const Row& _item;
    const UITooltip::Sockets _sockets;
    const UITooltip::Attributes _attributes;
    const bool _isCollectionItem;
};
}
