#include "core/GameTypes.h"
#include "runtime/Numbers.h"
#include "screens/items/ItemTooltipText.h"
#include "screens/items/ItemValues.h"
#include "world/MapManager.h"

// The tooltip's lines about items that are used, and about smaller kinds of items.
namespace GameMain
{
namespace
{
// Returns true for items that remember a position to which they bring the player back.
bool IsMemoryScroll(int32_t itemId)
{
    constexpr int32_t ScrollOfTheWayHome = 22000, MemoryScroll = 22010, RavensCall = 22011;
    return itemId == ScrollOfTheWayHome || itemId == MemoryScroll || itemId == RavensCall;
}

int32_t GetMaxUses(int32_t itemId) // 0 = unlimited
{
    constexpr int32_t StarFinder = 27989, TravellersStarFinder = 76006, StarCompass = 50004;
    if (itemId == StarFinder || itemId == TravellersStarFinder) return 6;
    return itemId == StarCompass ? 10 : 0;
}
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
        if (const int32_t maxUses = GetMaxUses(_item.Id))
        {
            const int32_t uses = Socket(0);
            Space();
            Write({}, "TOOLTIP_REST_USABLE_COUNT", maxUses - uses);
        }
        if (IsAutoPotion(uint32_t(_item.Id))) AppendAutoPotionInfo();
        if (IsMemoryScroll(_item.Id) && Socket(0) && Socket(1)) AppendMemorizedPosition();
    }
    // Both types give a dragon soul some of its time back, in percent or minutes. The second text key has no prefix.
    const int32_t charge = Socket(2) >= 1 ? Socket(2) : _item.GetValue(0);
    if (type == USE_TIME_CHARGE_PER) Write({}, "TOOLTIP_TIME_CHARGER_PER", charge);
    if (type == USE_TIME_CHARGE_FIX) Write({}, "USE_TIME_CHARGE_FIX", charge);
}

void ItemTooltipText::AppendPotionInfo()
{
    if (_isCollectionItem) return;
    Space();
    const auto writeGain = [&](int32_t valueIndex, std::string_view key) {
        const int32_t gain = _item.GetValue(valueIndex);
        if (gain > 0) Write(UITooltip::POSITIVE_COLOR, key, gain);
    };
    writeGain(0, "TOOLTIP_POTION_PLUS_HP_POINT");
    writeGain(1, "TOOLTIP_POTION_PLUS_SP_POINT");
    if (const int32_t cure = _item.GetValue(2)) Write(ColourOf(cure), "TOOLTIP_POTION_CURE", cure);
    writeGain(3, "TOOLTIP_POTION_PLUS_HP_PERCENT");
    writeGain(4, "TOOLTIP_POTION_PLUS_SP_PERCENT");
}

void ItemTooltipText::AppendAbilityPotionInfo()
{
    if (_isCollectionItem) return;
    Space();
    const auto raisedBonus = EnumApplyTypes(_item.GetValue(0));
    const int32_t seconds = _item.GetValue(1), gain = _item.GetValue(2);
    const glm::vec4 colour = gain == 0 ? UITooltip::NORMAL_COLOR : ColourOf(gain);
    if (raisedBonus == APPLY_MOV_SPEED) Write(colour, "TOOLTIP_POTION_PLUS_MOVING_SPEED", gain);
    if (raisedBonus == APPLY_ATT_SPEED) Write(colour, "TOOLTIP_POTION_PLUS_ATTACK_SPEED", gain);
    AppendPotionTime(seconds);
}

// Waters restore points at once, as potions do, or raise a bonus for a while. In the latter case the third value is the
// gain.
void ItemTooltipText::AppendAffectPotionInfo()
{
    const int32_t gain = _item.GetValue(2);
    if (!gain) return AppendPotionInfo();
    const auto raisedBonus = EnumApplyTypes(_item.GetValue(0));
    const int32_t seconds = _item.GetValue(1);
    const std::string text = UITooltip::GetAffectString(raisedBonus, gain);
    if (_isCollectionItem || text.empty()) return;
    Space();
    _tooltip.CreateText(text, UITooltip::POSITIVE_COLOR);
    AppendPotionTime(seconds);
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
    if (Socket(AutoPotionSocket::IsActive))
    {
        _tooltip.CreateText("(" + TR::LocalizeGame("TOOLTIP_AUTO_POTION_USING") + ")",
                            UITooltip::SPECIAL_POSITIVE_COLOR);
        Space();
    }
    const float percentLeft =
        GetPercentLeftInAutoPotion(Socket(AutoPotionSocket::Used), Socket(AutoPotionSocket::Capacity));
    Write(UITooltip::POSITIVE_COLOR, "TOOLTIP_AUTO_POTION_REST", double(percentLeft));
}

void ItemTooltipText::AppendMemorizedPosition()
{
    constexpr int32_t Hundredths = 100; // sockets hold hundredths of a unit
    const int32_t x = Socket(0), y = Socket(1);
    // The map is looked up in single precision, which may be off by a unit.
    const MapInfo* map =
        MapManager::Instantiated()
            ? MapManager::Instance().GlobalPositionToMapInfo(int32_t(float(x) * 0.01f), int32_t(float(y) * 0.01f))
            : nullptr;
    Space();
    if (!map) return Write(UITooltip::NORMAL_COLOR, "TOOLTIP_MEMORIZED_POSITION_ERROR", x / Hundredths, y / Hundredths);

    std::string mapName = map->Name; // its text key has no prefix
    constexpr std::string_view Prefix = "ruvek2_";
    if (const size_t found = mapName.find(Prefix); found != std::string::npos) mapName.erase(found, Prefix.size());
    const auto withinMap = [](int64_t coordinate, uint32_t mapStart) {
        return (coordinate - int64_t(mapStart) * Hundredths) / Hundredths;
    };
    Write(UITooltip::NORMAL_COLOR, "TOOLTIP_MEMORIZED_POSITION", TR::LocalizeGame(Upper(mapName)),
          withinMap(x, map->BaseX), withinMap(y, map->BaseY));
}

void ItemTooltipText::AppendBlend()
{
    AppendLimitInfo();
    if (!HasSockets()) return Write({}, "BLEND_POTION_NO_INFO");
    const auto raisedBonus = EnumApplyTypes(Socket(0));
    const int32_t gain = Socket(1), seconds = Socket(2);
    Space();
    _tooltip.CreateText(UITooltip::GetAffectString(raisedBonus, gain), {});
    if (seconds < 1) return Write({}, "BLEND_POTION_NO_TIME");
    // As in AppendPotionTime(), but with blanks between numbers and units, and none before the seconds.
    std::string line = TR::LocalizeGame("TOOLTIP_POTION_TIME");
    if (seconds > 59) line += fmt::format("{} {}", seconds / 60, TR::LocalizeGame("TOOLTIP_POTION_MIN"));
    if (seconds % 60) line += fmt::format("{} {}", seconds % 60, TR::LocalizeGame("TOOLTIP_POTION_SEC"));
    _tooltip.CreateText(line, {});
}

// Fishing rods and pickaxes gain experience. With enough of it they can be improved.
void ItemTooltipText::AppendRodInfo()
{
    if (_isCollectionItem) return;
    const int32_t level = _item.GetValue(0) / 10; // the table has ten times the level
    const int32_t experience = Socket(0), neededExperience = _item.GetValue(2);
    Space();
    Write({}, "TOOLTIP_FISHINGROD_LEVEL", level);
    Write({}, "TOOLTIP_FISHINGROD_EXP", experience, neededExperience);
    if (experience != neededExperience) return;
    Space();
    Write({}, "TOOLTIP_FISHINGROD_UPGRADE1");
    Write({}, "TOOLTIP_FISHINGROD_UPGRADE2");
    Write({}, "TOOLTIP_FISHINGROD_UPGRADE3");
}

void ItemTooltipText::AppendRuvekInfo()
{
    for (int32_t i = 0; i < ITEM_APPLY_MAX_NUM; i++)
    {
        const MetaData::ItemApply bonus = _item.GetAffect(i);
        const auto value = int32_t(bonus.Value);
        _tooltip.AppendDescription(UITooltip::GetAffectString(bonus.Type, value), ColourOf(value));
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
    constexpr int32_t MaxStep = 4;
    // Digits of the item ID.
    const int32_t step = _item.Id / 100 % 10, strength = _item.Id / 10 % 10;
    if (step > MaxStep) return;
    const std::string stepName = TR::LocalizeGame(fmt::format("DRAGON_SOUL_STEP_LEVEL{}", step + 1));
    _tooltip.CreateText(stepName + " " + TR::LocalizeGame("DRAGON_SOUL_STRENGTH", strength), {});
}
}
