#include "server/world/ItemUpgrades.h"
#include "core/GameTypes.h"
#include "data/ItemTables.h"
#include "machine/Random.h"
#include <algorithm>

namespace DevServer
{
namespace
{
using Platform::Random;
constexpr size_t MostBonuses = 5, MostCostumeBonuses = 3;
constexpr uint32_t MostJewels = 3, JewelSeconds = 24 * 60 * 60;

bool IsStone(uint32_t socket) { return socket >= RUVEK_SOCKET_TYPE_MAX; }

bool AttachStone(const ItemData& stone, const ItemData& kind, GameItemData& target)
{
    constexpr int32_t OneInSoManyBreaks = 10;
    const bool isGold = stone.GetRuvekSubType() == RUVEK_GOLD;
    const auto free = std::ranges::find_if(target.Sockets, [=](uint32_t socket) {
        return socket == RUVEK_SOCKET_TYPE_GOLD || (socket == RUVEK_SOCKET_TYPE_SILVER && !isGold);
    });
    if (!(stone.WearFlags & kind.WearFlags) || free == target.Sockets.end()) return false;
    *free = Random::Int(0, OneInSoManyBreaks) ? uint32_t(stone.Id) : BrokenStone;
    return true;
}

// Empties the sockets for which `holds` is true, or only the first of them. Returns what the last one held, 0 if none
// did.
uint32_t EmptySockets(GameItemData& target, bool (*holds)(uint32_t), bool isOneOnly)
{
    const auto kinds = SocketsOf(target.Vnum);
    uint32_t last = 0;
    for (size_t i = 0; i < target.Sockets.size() && !(last && isOneOnly); ++i)
        if (holds(target.Sockets[i]))
            last = std::exchange(target.Sockets[i], kinds[i] ? kinds[i] : uint32_t(RUVEK_SOCKET_TYPE_SILVER));
    return last;
}

size_t CountBonuses(const GameItemData& item)
{
    return size_t(std::ranges::count_if(item.Attr, [](const auto& bonus) { return bonus.Type != APPLY_NONE; }));
}

// Fills the places from `first` up to `end` with new bonuses: each of a kind that the item doesn't have yet, at one of
// its five levels.
void RollBonuses(GameItemData& item, size_t first, size_t end)
{
    // No enemy uses these elements.
    constexpr EnumApplyTypes Useless[] = {APPLY_RESIST_FIRE, APPLY_RESIST_ELEC, APPLY_RESIST_MAGIC, APPLY_RESIST_WIND};
    const auto all = GameMain::MetaData::ItemAttr::All();
    const auto has = [&](EnumApplyTypes type) {
        return std::ranges::count(item.Attr, uint8_t(type), &PlayerItemAttribute::Type) > 0;
    };
    for (size_t i = first; i < end; ++i)
        item.Attr[i] = {};
    for (size_t i = first; i < end;)
    {
        const auto& row = all[size_t(Random::Int(0, int32_t(all.size())))];
        if (has(row.Type) || std::ranges::count(Useless, row.Type)) continue;
        const int16_t levels[] = {row.Lv1, row.Lv2, row.Lv3, row.Lv4, row.Lv5};
        item.Attr[i++] = {uint8_t(row.Type), levels[Random::Int(0, 5)]};
    }
}

bool ChangeBonuses(GameItemData& target, size_t most, size_t count)
{
    if (!count || count > most) return false;
    target.Attr = {};
    RollBonuses(target, 0, count);
    return true;
}

// The sockets of accessories and belts hold the number of jewels, the number of places for them, and the seconds that
// the last jewel has left.
bool AddJewel(GameItemData& target)
{
    auto& [jewels, places, seconds] = target.Sockets;
    if (jewels >= places) return false;
    ++jewels;
    seconds = JewelSeconds;
    return true;
}
bool AddJewelPlace(GameItemData& target) { return target.Sockets[1] < MostJewels && ++target.Sockets[1]; }

bool IsAccessory(const ItemData& kind)
{
    return kind.Type == ITEM_TYPE_ARMOR &&
           (kind.SubType == ARMOR_WRIST || kind.SubType == ARMOR_NECK || kind.SubType == ARMOR_EAR);
}
bool HoldsJewels(const ItemData& kind) { return IsAccessory(kind) || kind.Type == ITEM_TYPE_BELT; }
}

bool IsForOthers(const ItemData& tool)
{
    constexpr uint8_t Uses[] = {USE_TUNING,
                                USE_DETACHMENT,
                                USE_CLEAN_SOCKET,
                                USE_CHANGE_ATTRIBUTE,
                                USE_ADD_ATTRIBUTE,
                                USE_ADD_ACCESSORY_SOCKET,
                                USE_PUT_INTO_ACCESSORY_SOCKET,
                                USE_ADD_ATTRIBUTE2,
                                USE_CHANGE_ATTRIBUTE2,
                                USE_PUT_INTO_BELT_SOCKET,
                                USE_CHANGE_COSTUME_ATTR,
                                USE_RESET_COSTUME_ATTR};
    return tool.IsRuvek() || tool.IsKey() || tool.IsRefineScroll() ||
           (tool.Type == ITEM_TYPE_USE && std::ranges::count(Uses, tool.SubType));
}

bool AgeJewels(GameItemData& item, uint32_t seconds)
{
    const ItemData* kind = FindItemKind(item.Vnum);
    auto& [jewels, places, left] = item.Sockets;
    if (!kind || !HoldsJewels(*kind) || !jewels) return false;
    left -= std::min(left, seconds);
    if (!left && --jewels) left = JewelSeconds; // the next jewel starts with its full time
    return true;
}

std::vector<PlayerItemAttribute> UpgradesOf(const GameItemData& item)
{
    std::vector<PlayerItemAttribute> upgrades(item.Attr.begin(), item.Attr.end());
    const auto add = [&](uint32_t vnum, auto share) {
        for (const auto* bonus :
             GameMain::MetaData::ItemApply::FindEntitiesByIndexIndex_ItemId(Platform::IndexRange::Equal, int32_t(vnum)))
            upgrades.push_back({uint8_t(bonus->Type), int16_t(share(int32_t(bonus->Value)))});
    };
    const ItemData& kind = *FindItemKind(item.Vnum);
    const auto jewels = int32_t(std::min(item.Sockets[0], MostJewels));
    if (HoldsJewels(kind))
    {
        if (jewels) add(item.Vnum, [&](int32_t value) { return GetJewelBonus(value, jewels); });
    }
    else if (kind.Type == ITEM_TYPE_WEAPON || kind.Type == ITEM_TYPE_ARMOR)
        for (const uint32_t socket : item.Sockets)
            if (IsStone(socket) && socket != BrokenStone) add(socket, [](int32_t value) { return value; });
    return upgrades;
}

Upgrade UpgradeItem(const ItemData& tool, GameItemData& target)
{
    const ItemData& kind = *FindItemKind(target.Vnum);
    const bool isGear = kind.IsEquipment(), isCostume = kind.Type == ITEM_TYPE_COSTUME;
    const size_t bonuses = CountBonuses(target);
    if (tool.IsRuvek()) return {AttachStone(tool, kind, target)};
    if (tool.Type != ITEM_TYPE_USE) return {};
    switch (tool.SubType)
    {
    case USE_DETACHMENT:
    {
        if (!kind.HasFlag(ITEM_REFINEABLE) || HoldsJewels(kind)) return {};
        constexpr int32_t FinePrise = 71109, OneInSoManySurvives = 4;
        const uint32_t stone =
            EmptySockets(target, [](uint32_t socket) { return IsStone(socket) && socket != BrokenStone; }, true);
        const bool isWhole = tool.Id == FinePrise || !Random::Int(0, OneInSoManySurvives);
        return {stone != 0, isWhole ? stone : 0};
    }
    case USE_CLEAN_SOCKET:
        return {isGear && EmptySockets(target, [](uint32_t socket) { return socket == BrokenStone; }, false)};
    case USE_ADD_ATTRIBUTE:
    case USE_ADD_ATTRIBUTE2:
        if (!isGear || bonuses >= MostBonuses || (bonuses == MostBonuses - 1) != (tool.SubType == USE_ADD_ATTRIBUTE2))
            return {}; // only USE_ADD_ATTRIBUTE2 adds the fifth bonus
        RollBonuses(target, bonuses, bonuses + 1);
        return {true};
    case USE_CHANGE_ATTRIBUTE:
    case USE_CHANGE_ATTRIBUTE2: return {isGear && ChangeBonuses(target, MostBonuses, bonuses)};
    case USE_CHANGE_COSTUME_ATTR:
        return {isCostume && ChangeBonuses(target, MostCostumeBonuses, size_t(Random::Int(1, MostCostumeBonuses + 1)))};
    case USE_RESET_COSTUME_ATTR:
        if (!isCostume || !bonuses) return {};
        target.Attr = {};
        return {true};
    case USE_ADD_ACCESSORY_SOCKET: return {IsAccessory(kind) && AddJewelPlace(target)};
    case USE_PUT_INTO_ACCESSORY_SOCKET:
        return {IsAccessory(kind) && GetAccessoryMaterialId(target.Vnum, kind.SubType) == uint32_t(tool.Id) &&
                AddJewel(target)};
    case USE_PUT_INTO_BELT_SOCKET:
        return {kind.Type == ITEM_TYPE_BELT && (AddJewel(target) || (AddJewelPlace(target) && AddJewel(target)))};
    default: return {};
    }
}
}
