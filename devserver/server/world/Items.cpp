#include "server/world/Items.h"
#include "data/ItemTables.h"
#include "runtime/Clock.h"

namespace DevServer
{
namespace
{
constexpr int32_t Columns = Inventory_Page_Column, PageSize = Inventory_Page_Size;
}

GameItemData* ItemContainer::Find(int32_t cell)
{
    const auto found = Items.find(cell);
    return found == Items.end() ? nullptr : &found->second;
}

int32_t ItemContainer::HeightAt(int32_t cell, uint32_t vnum) const
{
    const ItemData* kind = cell < _gridCells ? FindItemKind(vnum) : nullptr;
    return kind ? std::max<int32_t>(kind->Size, 1) : 1;
}

bool ItemContainer::HasRoom(int32_t cell, uint32_t vnum, int32_t ignoredCell) const
{
    const int32_t lowest = cell + Columns * (HeightAt(cell, vnum) - 1);
    const bool isOnOnePage = lowest / PageSize == cell / PageSize;
    if (cell < 0 || lowest >= _cells || !isOnOnePage) return false;
    const auto overlaps = [&](int32_t other, const GameItemData& item) {
        if (cell >= _gridCells) return other == cell;
        const int32_t otherLowest = other + Columns * (HeightAt(other, item.Vnum) - 1);
        const bool isSameColumn = (other - cell) % Columns == 0;
        return isSameColumn && other <= lowest && cell <= otherLowest;
    };
    return std::ranges::none_of(
        Items, [&](const auto& entry) { return entry.first != ignoredCell && overlaps(entry.first, entry.second); });
}

int32_t ItemContainer::FindRoom(uint32_t vnum) const
{
    for (int32_t cell = 0; cell < _gridCells; ++cell)
        if (HasRoom(cell, vnum)) return cell;
    return -1;
}

int32_t ItemContainer::Count(uint32_t vnum) const
{
    int32_t count = 0;
    for (const auto& [cell, item] : Items)
        if (cell < _gridCells && item.Vnum == vnum) count += item.Count;
    return count;
}

int32_t ItemContainer::Add(const GameItemData& item)
{
    const ItemData* kind = FindItemKind(item.Vnum);
    if (kind && kind->HasFlag(ITEM_STACKABLE))
        for (auto& [cell, other] : Items) // also worn arrows
            if (AreAlike(other, item) && other.Count + item.Count <= MaxStack)
            {
                other.Count += item.Count;
                return cell;
            }
    const int32_t cell = FindRoom(item.Vnum);
    if (cell >= 0) Items[cell] = item;
    return cell;
}

GameItemData MakeItem(uint32_t vnum, uint8_t count)
{
    GameItemData made{.Vnum = vnum, .Count = count, .Sockets = SocketsOf(vnum), .Attr = {}};
    if (const ItemData* kind = FindItemKind(vnum))
        for (int32_t i = 0; i < ITEM_LIMIT_MAX_NUM; ++i)
        {
            const auto limit = kind->GetLimit(i);
            if (limit.Type == LIMIT_REAL_TIME) made.Sockets[0] = uint32_t(Platform::Clock::UnixSeconds() + limit.Value);
            if (limit.Type == LIMIT_TIMER_BASED_ON_WEAR) made.Sockets[0] = uint32_t(limit.Value);
        }
    return made;
}

std::vector<GameItemData> MakeItems(uint32_t vnum, uint32_t count)
{
    const ItemData* kind = FindItemKind(vnum);
    const uint32_t stackSize = kind && kind->HasFlag(ITEM_STACKABLE) ? MaxStack : 1;
    std::vector<GameItemData> items;
    for (uint32_t left = kind ? count : 0; left; left -= items.back().Count)
        items.push_back(MakeItem(vnum, uint8_t(std::min(left, stackSize))));
    return items;
}

bool IsPetEgg(const GameItemData& item)
{
    const ItemData* kind = FindItemKind(item.Vnum);
    return kind && kind->Type == ITEM_TYPE_PET && kind->SubType == PET_EGG;
}

std::array<uint32_t, 3> SocketsOf(uint32_t vnum)
{
    const auto rows =
        GameMain::MetaData::ItemSocket::FindEntitiesByIndexIndex_ItemId(Platform::IndexRange::Equal, int32_t(vnum));
    if (rows.empty()) return {};
    return {uint32_t(rows[0]->Socket1), uint32_t(rows[0]->Socket2), uint32_t(rows[0]->Socket3)};
}

int32_t EquipmentCellFor(const ItemData& kind)
{
    constexpr EnumWearPositions Armor[] = {WEAR_BODY,  WEAR_HEAD, WEAR_SHIELD, WEAR_WRIST,
                                           WEAR_FOOTS, WEAR_NECK, WEAR_EAR};
    constexpr EnumWearPositions Costumes[] = {WEAR_COSTUME_BODY, WEAR_COSTUME_HAIR, WEAR_COSTUME_MOUNT,
                                              WEAR_COSTUME_ACCE, WEAR_COSTUME_WEAPON};
    const auto cellBySubType = [&](std::span<const EnumWearPositions> positions) {
        return kind.SubType < positions.size() ? Equipment_Start + positions[kind.SubType] : -1;
    };
    switch (kind.Type)
    {
    case ITEM_TYPE_WEAPON:
        return Equipment_Start +
               (kind.SubType == WEAPON_ARROW || kind.SubType == WEAPON_QUIVER ? WEAR_ARROW : WEAR_WEAPON);
    case ITEM_TYPE_ROD:
    case ITEM_TYPE_PICK: return Equipment_Weapon;
    case ITEM_TYPE_ARMOR: return cellBySubType(Armor);
    case ITEM_TYPE_COSTUME: return cellBySubType(Costumes);
    case ITEM_TYPE_UNIQUE: return Equipment_Unique1;
    case ITEM_TYPE_RING: return Equipment_Ring1;
    case ITEM_TYPE_BELT: return Equipment_Belt;
    case ITEM_TYPE_DS: return kind.SubType < DragonSoul_Equip_Slot_Max ? DragonSoul_Equip_Start + kind.SubType : -1;
    default: return -1;
    }
}
}
