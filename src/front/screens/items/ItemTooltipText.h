#pragma once
#include "locale/TR.h"
#include "screens/items/UITooltip.h"

namespace GameMain
{
// Writes the description of an item into a tooltip: its name, time limits, effects, who can wear it, and its sockets.
class ItemTooltipText
{
public:
    // The collection book shows little more of an item than its name, its texts and the level that it needs.
    ItemTooltipText(UITooltip& tooltip, const MetaData::ItemData& item, UITooltip::Sockets sockets,
                    UITooltip::Attributes attributes, bool isCollectionItem)
        : _tooltip(tooltip), _item(item), _sockets(sockets), _attributes(attributes),
          _isCollectionItem(isCollectionItem)
    {
    }
    void AddItemData();

private:
    using ItemData = MetaData::ItemData;

    // ---- ItemTooltipText.cpp: the order of the parts
    bool AppendSpecialItem(); // returns true for an item with a text of its own, to which nothing else is added
    void AppendItemTitle();
    void SetSkillBookToolTip(std::string_view bookKey, bool isForgetBook);
    void AppendTexts();
    void AppendTypeData();
    void AppendAntiFlagInfo();
    std::string Name() const { return TR::LocalizeItem(_item.GetLocaleName(), false); }
    std::string Description() const { return TR::LocalizeItem(_item.GetLocaleDesc(), true); }
    std::string Summary() const { return TR::LocalizeItem(_item.GetLocaleSummary(), true); }

    // ---- ItemTooltipStats.cpp: items that can be worn. An accessory absorbs a part of the values of another item:
    // `absorption` is that part in percent; 0 = describes the item itself, with its full values.
    void AppendWeapon();
    void AppendArmor();
    void AppendAccessory();
    void AppendLimitInfo();
    void AppendAttack(const ItemData& item, int32_t absorption = 0);
    void AppendAttackPowerInfo(const ItemData& item, int32_t absorption);
    void AppendMagicAttackInfo(const ItemData& item, int32_t absorption);
    void AppendMagicDefenceInfo(const ItemData& item, int32_t absorption = 0);
    void AppendAffectInfo();
    void AppendAttributeInfo(int32_t absorption = 0);
    void AppendWearableInfo();
    static int32_t Absorb(int32_t value, int32_t absorption)
    {
        return absorption == 0 ? value : UITooltip::CalcAcceValue(value, absorption);
    }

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
    void AppendAccessoryRuvekSlotInfo(uint32_t jewelId);
    void AppendRuvekSocketData(size_t index, uint32_t content, const std::array<std::string, 3>& bonuses = {},
                               int32_t secondsLeft = 0);
    void AppendAllLimitInfo();
    void AppendTimeOfSpecialItem();
    void AppendTimeOfOtherItem();
    void AppendRealTimeLimit(int64_t duration);
    void AppendEndTime(int64_t unixSeconds);
    void AppendTimeLeft(int64_t seconds, glm::vec4 colour);
    // Returns the time that a socket holds, in Unix seconds. It is unsigned, to last beyond 2038.
    int64_t EndTimeIn(size_t socket) const { return int64_t(uint32_t(Socket(socket))); }

    void Write(glm::vec4 colour, std::string_view key, const auto&... args) // adds a line; {} = the normal colour
    {
        _tooltip.CreateText(TR::LocalizeGame(key, args...), colour);
    }
    void WriteBonus(EnumApplyTypes type, int32_t value)
    {
        _tooltip.CreateText(UITooltip::GetAffectString(type, value), ColourOf(value));
    }
    static glm::vec4 ColourOf(int64_t value)
    {
        return value > 0 ? UITooltip::POSITIVE_COLOR : UITooltip::NEGATIVE_COLOR;
    }
    void Space() { _tooltip.AppendSpace(); }
    bool HasSockets() const { return !_sockets.empty(); }
    int32_t Socket(size_t i) const { return i < _sockets.size() ? _sockets[i] : 0; }

    UITooltip& _tooltip;
    const ItemData& _item;
    const UITooltip::Sockets _sockets; // their meaning depends on the item's type
    const UITooltip::Attributes _attributes;
    const bool _isCollectionItem;
};
}
