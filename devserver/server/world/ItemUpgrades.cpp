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
constexpr size_t MaxBonuses = 5, MaxCostumeBonuses = 3;
constexpr uint32_t MaxJewels = 3, JewelSeconds = 24 * 60 * 60;

// Whether the socket has a stone, and not only the type of the empty socket.
bool IsStone(uint32_t socket) { return socket >= RUVEK_SOCKET_TYPE_MAX; }

// Takes a chance of one in `count`.
bool IsOneIn(int32_t count) { return Random::Int(0, count) == 0; }

// The stone may break. Gold sockets take all stones, silver ones none of gold.
bool AttachStone(const ItemData& stone, const ItemData& kind, GameItemData& target)
{
    constexpr int32_t StonesPerBrokenOne = 10;
    const bool isGold = stone.GetRuvekSubType() == RUVEK_GOLD;
    const auto free = std::ranges::find_if(target.Sockets, [=](uint32_t socket) {
        return socket == RUVEK_SOCKET_TYPE_GOLD || (socket == RUVEK_SOCKET_TYPE_SILVER && !isGold);
    });
    if (!(stone.WearFlags & kind.WearFlags) || free == target.Sockets.end()) return false;
    *free = IsOneIn(StonesPerBrokenOne) ? BrokenStone : uint32_t(stone.Id);
    return true;
}

// Removes the stone of a socket.
void EmptySocket(GameItemData& target, size_t socket)
{
    const uint32_t type = SocketsOf(target.Vnum)[socket]; // 0 if the console has put a stone where no socket was
    target.Sockets[socket] = type ? type : uint32_t(RUVEK_SOCKET_TYPE_SILVER);
}

// Removes the first whole stone and returns its vnum; 0 if there is none.
uint32_t DetachStone(GameItemData& target)
{
    for (size_t i = 0; i < target.Sockets.size(); ++i)
        if (const uint32_t stone = target.Sockets[i]; IsStone(stone) && stone != BrokenStone)
        {
            EmptySocket(target, i);
            return stone;
        }
    return 0;
}

// Returns false if there are none.
bool RemoveBrokenStones(GameItemData& target)
{
    bool hasRemoved = false;
    for (size_t i = 0; i < target.Sockets.size(); ++i)
        if (target.Sockets[i] == BrokenStone)
        {
            EmptySocket(target, i);
            hasRemoved = true;
        }
    return hasRemoved;
}

size_t CountBonuses(const GameItemData& item)
{
    return size_t(std::ranges::count_if(item.Attr, [](const auto& bonus) { return bonus.Type != APPLY_NONE; }));
}

// Replaces the bonuses from index `first` up to `end` by new ones: each of a type that the item doesn't have yet, at
// one of its five levels.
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

// Replaces all bonuses by `count` new ones. Returns false if the count isn't possible.
bool ChangeBonuses(GameItemData& target, size_t maxCount, size_t count)
{
    if (!count || count > maxCount) return false;
    target.Attr = {};
    RollBonuses(target, 0, count);
    return true;
}

// The three sockets of accessories and belts hold the number of jewels, the number of places for them, and the seconds
// that the last jewel has left.
bool AddJewel(GameItemData& target)
{
    auto& [jewels, places, seconds] = target.Sockets;
    if (jewels >= places) return false;
    ++jewels;
    seconds = JewelSeconds;
    return true;
}
bool AddJewelPlace(GameItemData& target)
{
    uint32_t& places = target.Sockets[1];
    if (places >= MaxJewels) return false;
    ++places;
    return true;
}

bool IsAccessory(const ItemData& kind)
{
    return kind.Type == ITEM_TYPE_ARMOR &&
           (kind.SubType == ARMOR_WRIST || kind.SubType == ARMOR_NECK || kind.SubType == ARMOR_EAR);
}
bool HoldsJewels(const ItemData& kind) { return IsAccessory(kind) || kind.Type == ITEM_TYPE_BELT; }
}

bool IsUsedOnItems(const ItemData& tool)
{
    constexpr uint8_t ToolTypes[] = {USE_TUNING,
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
           (tool.Type == ITEM_TYPE_USE && std::ranges::count(ToolTypes, tool.SubType));
}

void AgeJewels(GameItemData& item, uint32_t seconds)
{
    const ItemData* kind = FindItemKind(item.Vnum);
    auto& [jewels, places, left] = item.Sockets;
    if (!kind || !HoldsJewels(*kind) || !jewels) return;
    left -= std::min(left, seconds);
    if (!left && --jewels) left = JewelSeconds; // the next jewel starts with its full time
}

std::vector<PlayerItemAttribute> UpgradesOf(const GameItemData& item)
{
    std::vector<PlayerItemAttribute> upgrades(item.Attr.begin(), item.Attr.end());
    // Adds the bonuses that the tables give an item, each changed by `valueOf`.
    const auto add = [&](uint32_t vnum, auto valueOf) {
        for (const auto* bonus :
             GameMain::MetaData::ItemApply::FindEntitiesByIndexIndex_ItemId(Platform::IndexRange::Equal, int32_t(vnum)))
            upgrades.push_back({uint8_t(bonus->Type), int16_t(valueOf(int32_t(bonus->Value)))});
    };
    const ItemData& kind = *FindItemKind(item.Vnum);
    const auto jewels = int32_t(std::min(item.Sockets[0], MaxJewels));
    if (HoldsJewels(kind))
    {
        if (jewels) add(item.Vnum, [&](int32_t value) { return GetJewelBonus(value, jewels); });
    }
    else if (kind.Type == ITEM_TYPE_WEAPON || kind.Type == ITEM_TYPE_ARMOR)
        for (const uint32_t socket : item.Sockets)
            if (IsStone(socket) && socket != BrokenStone) add(socket, [](int32_t value) { return value; });
    return upgrades;
}

static Upgrade TryToDetachStone(const ItemData& tool, const ItemData& kind, GameItemData& target)
{
    constexpr int32_t FinePrise = 71109; // the tool that never breaks a stone
    constexpr int32_t StonesPerWholeOne = 4;
    if (!kind.HasFlag(ITEM_REFINEABLE) || HoldsJewels(kind)) return {};
    const uint32_t stone = DetachStone(target);
    const bool isWhole = tool.Id == FinePrise || IsOneIn(StonesPerWholeOne);
    return {.IsDone = stone != 0, .FreedStone = stone, .IsStoneWhole = isWhole};
}

// Changes the bonuses of an item. Returns false if the tool doesn't suit it.
static bool UpgradeBonuses(const ItemData& tool, const ItemData& kind, GameItemData& target)
{
    const bool isGear = kind.IsEquipment(), isCostume = kind.Type == ITEM_TYPE_COSTUME;
    const size_t count = CountBonuses(target);
    switch (tool.SubType)
    {
    case USE_ADD_ATTRIBUTE:
    case USE_ADD_ATTRIBUTE2:
    {
        const bool isLastBonus = count == MaxBonuses - 1; // only USE_ADD_ATTRIBUTE2 adds it
        if (!isGear || count >= MaxBonuses || isLastBonus != (tool.SubType == USE_ADD_ATTRIBUTE2)) return false;
        RollBonuses(target, count, count + 1);
        return true;
    }
    case USE_CHANGE_ATTRIBUTE:
    case USE_CHANGE_ATTRIBUTE2: return isGear && ChangeBonuses(target, MaxBonuses, count);
    case USE_CHANGE_COSTUME_ATTR:
        return isCostume && ChangeBonuses(target, MaxCostumeBonuses, size_t(Random::Int(1, MaxCostumeBonuses + 1)));
    case USE_RESET_COSTUME_ATTR:
        if (!isCostume || !count) return false;
        target.Attr = {};
        return true;
    default: return false;
    }
}

Upgrade UpgradeItem(const ItemData& tool, GameItemData& target)
{
    const ItemData& kind = *FindItemKind(target.Vnum);
    if (tool.IsRuvek()) return {AttachStone(tool, kind, target)};
    if (tool.Type != ITEM_TYPE_USE) return {};
    switch (tool.SubType)
    {
    case USE_DETACHMENT: return TryToDetachStone(tool, kind, target);
    case USE_CLEAN_SOCKET: return {kind.IsEquipment() && RemoveBrokenStones(target)};
    case USE_ADD_ACCESSORY_SOCKET: return {IsAccessory(kind) && AddJewelPlace(target)};
    case USE_PUT_INTO_ACCESSORY_SOCKET:
    {
        const bool isRightJewel =
            IsAccessory(kind) && GetAccessoryMaterialId(target.Vnum, kind.SubType) == uint32_t(tool.Id);
        return {isRightJewel && AddJewel(target)};
    }
    case USE_PUT_INTO_BELT_SOCKET: // makes a place for the jewel if there is none
        return {kind.Type == ITEM_TYPE_BELT && (AddJewel(target) || (AddJewelPlace(target) && AddJewel(target)))};
    default: return {UpgradeBonuses(tool, kind, target)};
    }
}
}
