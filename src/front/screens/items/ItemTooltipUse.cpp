#include "core/GameTypes.h"
#include "runtime/Numbers.h"
#include "screens/items/ItemTooltipText.h"
#include "world/MapManager.h"

// The tooltip's lines about items that are used, and about smaller kinds of items.
namespace GameMain
{
namespace
{
bool IsMemoryScroll(int32_t id) { return id == 22011 || id == 22000 || id == 22010; }

// The total number of uses; 0 = unlimited.
int32_t UsesOf(int32_t id) { return id == 27989 || id == 76006 ? 6 : id == 50004 ? 10 : 0; }
}

void ItemTooltipText::AppendUse()
{
    AppendLimitInfo();
    const EnumUseSubTypes type = _item.GetSubType();
    if (type == USE_POTION || type == USE_POTION_NODELAY) AppendPotionInfo();
    if (type == USE_ABILITY_UP) AppendAbilityPotionInfo();
    if (type == USE_AFFECT) AppendAffectPotionInfo();
    if (HasSockets())
    {
        if (const int32_t uses = UsesOf(_item.Id))
        {
            Space();
            Write({}, "TOOLTIP_REST_USABLE_COUNT", uses - Socket(0));
        }
        if (IsAutoPotion(uint32_t(_item.Id))) AppendAutoPotionInfo();
        if (IsMemoryScroll(_item.Id) && Socket(0) && Socket(1)) AppendMemorizedPosition();
    }
    const int32_t charge = Socket(2) >= 1 ? Socket(2) : _item.GetValue(0);
    if (type == USE_TIME_CHARGE_PER) Write({}, "TOOLTIP_TIME_CHARGER_PER", charge);
    if (type == USE_TIME_CHARGE_FIX) Write({}, "USE_TIME_CHARGE_FIX", charge);
}

void ItemTooltipText::AppendPotionInfo()
{
    if (_isCollectionItem) return;
    Space();
    const auto gain = [&](int32_t value, std::string_view key) {
        if (_item.GetValue(value) > 0) Write(UITooltip::POSITIVE_COLOR, key, _item.GetValue(value));
    };
    gain(0, "TOOLTIP_POTION_PLUS_HP_POINT");
    gain(1, "TOOLTIP_POTION_PLUS_SP_POINT");
    if (const int32_t cure = _item.GetValue(2))
        Write(cure < 1 ? UITooltip::NEGATIVE_COLOR : UITooltip::POSITIVE_COLOR, "TOOLTIP_POTION_CURE", cure);
    gain(3, "TOOLTIP_POTION_PLUS_HP_PERCENT");
    gain(4, "TOOLTIP_POTION_PLUS_SP_PERCENT");
}

void ItemTooltipText::AppendAbilityPotionInfo()
{
    if (_isCollectionItem) return;
    Space();
    const int32_t gain = _item.GetValue(2), seconds = _item.GetValue(1);
    const glm::vec4 colour = gain > 0   ? UITooltip::POSITIVE_COLOR
                             : gain < 0 ? UITooltip::NEGATIVE_COLOR
                                        : UITooltip::NORMAL_COLOR;
    const auto raised = uint8_t(_item.GetValue(0));
    if (raised == APPLY_MOV_SPEED) Write(colour, "TOOLTIP_POTION_PLUS_MOVING_SPEED", gain);
    if (raised == APPLY_ATT_SPEED) Write(colour, "TOOLTIP_POTION_PLUS_ATTACK_SPEED", gain);
    AppendPotionTime(seconds);
}

// Waters restore points at once, or raise a bonus for a while. Their values are then the bonus, the seconds and the
// amount.
void ItemTooltipText::AppendAffectPotionInfo()
{
    if (!_item.GetValue(2)) return AppendPotionInfo();
    const std::string gain = UITooltip::GetAffectString(EnumApplyTypes(_item.GetValue(0)), _item.GetValue(2));
    if (_isCollectionItem || gain.empty()) return;
    Space();
    _tooltip.CreateText(gain, UITooltip::POSITIVE_COLOR);
    AppendPotionTime(_item.GetValue(1));
}

void ItemTooltipText::AppendPotionTime(int32_t seconds)
{
    if (seconds < 1) return;
    std::string line = TR::LocalizeGame("TOOLTIP_POTION_TIME");
    if (seconds > 59) line += std::to_string(seconds / 60) + TR::LocalizeGame("TOOLTIP_POTION_MIN");
    if (seconds % 60) line += " " + std::to_string(seconds % 60) + TR::LocalizeGame("TOOLTIP_POTION_SEC");
    _tooltip.CreateText(line, {});
}

void ItemTooltipText::AppendAutoPotionInfo()
{
    Space();
    if (Socket(0))
    {
        _tooltip.CreateText("(" + TR::LocalizeGame("TOOLTIP_AUTO_POTION_USING") + ")",
                            UITooltip::SPECIAL_POSITIVE_COLOR);
        Space();
    }
    const float used = float(Socket(1)) / float(Socket(2) ? Socket(2) : 1) * 100;
    Write(UITooltip::POSITIVE_COLOR, "TOOLTIP_AUTO_POTION_REST", double(100 - used));
}

void ItemTooltipText::AppendMemorizedPosition()
{
    const int32_t x = Socket(0), y = Socket(1); // in hundredths of a unit
    const MapInfo* map =
        MapManager::Instantiated()
            ? MapManager::Instance().GlobalPositionToMapInfo(int32_t(float(x) * 0.01f), int32_t(float(y) * 0.01f))
            : nullptr;
    Space();
    if (!map) return Write(UITooltip::NORMAL_COLOR, "TOOLTIP_MEMORIZED_POSITION_ERROR", x / 100, y / 100);
    std::string name = map->Name;
    constexpr std::string_view prefix = "ruvek2_";
    if (const size_t at = name.find(prefix); at != std::string::npos) name.erase(at, prefix.size());
    const auto inMap = [](int64_t place, uint32_t base) { return (place - 100 * int64_t(base)) / 100; };
    Write(UITooltip::NORMAL_COLOR, "TOOLTIP_MEMORIZED_POSITION", TR::LocalizeGame(Upper(name)), inMap(x, map->BaseX),
          inMap(y, map->BaseY));
}

void ItemTooltipText::AppendBlend()
{
    AppendLimitInfo();
    if (!HasSockets()) return Write({}, "BLEND_POTION_NO_INFO");
    Space();
    _tooltip.CreateText(UITooltip::GetAffectString(EnumApplyTypes(Socket(0)), Socket(1)), {});
    const int32_t seconds = Socket(2);
    if (seconds < 1) return Write({}, "BLEND_POTION_NO_TIME");
    std::string line = TR::LocalizeGame("TOOLTIP_POTION_TIME");
    if (seconds > 59) line += fmt::format("{} {}", seconds / 60, TR::LocalizeGame("TOOLTIP_POTION_MIN"));
    if (seconds % 60) line += fmt::format("{} {}", seconds % 60, TR::LocalizeGame("TOOLTIP_POTION_SEC"));
    _tooltip.CreateText(line, {});
}

void ItemTooltipText::AppendRodInfo()
{
    if (_isCollectionItem) return;
    const int32_t experience = Socket(0), needed = _item.GetValue(2);
    Space();
    Write({}, "TOOLTIP_FISHINGROD_LEVEL", _item.GetValue(0) / 10);
    Write({}, "TOOLTIP_FISHINGROD_EXP", experience, needed);
    if (experience != needed) return;
    Space();
    for (const char* key :
         {"TOOLTIP_FISHINGROD_UPGRADE1", "TOOLTIP_FISHINGROD_UPGRADE2", "TOOLTIP_FISHINGROD_UPGRADE3"})
        Write({}, key);
}

void ItemTooltipText::AppendRuvekInfo()
{
    for (int32_t i = 0; i < 3; i++)
    {
        const MetaData::ItemApply affect = _item.GetAffect(i);
        const auto value = int32_t(affect.Value);
        _tooltip.AppendDescription(UITooltip::GetAffectString(affect.Type, value),
                                   value > 0 ? UITooltip::POSITIVE_COLOR : UITooltip::NEGATIVE_COLOR);
    }
}

void ItemTooltipText::AppendRuvekWearInfo()
{
    static constexpr std::pair<EnumItemWearableFlag, std::string_view> parts[] = {
        {WEARABLE_BODY, "TOOLTIP_ARMOR"},     {WEARABLE_HEAD, "TOOLTIP_HELMET"},   {WEARABLE_FOOTS, "TOOLTIP_SHOES"},
        {WEARABLE_WRIST, "TOOLTIP_WRISTLET"}, {WEARABLE_WEAPON, "TOOLTIP_WEAPON"}, {WEARABLE_NECK, "TOOLTIP_NECK"},
        {WEARABLE_EAR, "TOOLTIP_EAR"},        {WEARABLE_UNIQUE, "TOOLTIP_UNIQUE"}, {WEARABLE_SHIELD, "TOOLTIP_SHIELD"},
        {WEARABLE_ARROW, "TOOLTIP_ARROW"}};
    Space();
    Write({}, "TOOLTIP_SOCKET_REFINABLE_ITEM");
    std::string line;
    for (const auto& [flag, key] : parts)
        if (_item.IsWearableFlag(flag)) line += " " + TR::LocalizeGame(key);
    _tooltip.CreateText(line, UITooltip::NORMAL_COLOR);
}

void ItemTooltipText::AppendDragonSoulStep()
{
    const int32_t step = _item.Id / 100 % 10, strength = _item.Id / 10 % 10;
    if (step > 4) return;
    _tooltip.CreateText(TR::LocalizeGame(fmt::format("DRAGON_SOUL_STEP_LEVEL{}", step + 1)) + " " +
                            TR::LocalizeGame("DRAGON_SOUL_STRENGTH", strength),
                        {});
}
}
