#pragma once
#include "core/Items.h"
#include "data/ItemData.h"
#include <map>

namespace DevServer
{
using namespace VuriZaz;
using GameMain::MetaData::ItemData;

// Returns the row of the item table; null if there is none.
inline const ItemData* FindItemKind(uint32_t vnum) { return ItemData::GetEntityByKeyKey_Id(int32_t(vnum)); }

// Cells that hold items: first the grid cells, then single ones, such as those for worn items. The grid has pages of
// 6 x 6 cells, where an item covers as many cells as it is high, from its own one downwards. A single cell holds an
// item of any size.
class ItemContainer
{
public:
    explicit ItemContainer(int32_t cells) : ItemContainer(cells, cells) {}
    ItemContainer(int32_t cells, int32_t gridCells) : _cells(cells), _gridCells(gridCells) {}

    GameItemData* Find(int32_t cell); // by the item's upper cell; null if there is none
    // `ignoredCell`: of an item that will be moved away; -1 = none.
    bool HasRoom(int32_t cell, uint32_t vnum, int32_t ignoredCell = -1) const;
    int32_t FindRoom(uint32_t vnum) const; // in the grid; -1 = full
    int32_t Count(uint32_t vnum) const;    // pieces in the grid
    int32_t Add(const GameItemData& item); // onto a stack or into free cells of the grid; returns the cell, -1 = full
    int32_t CellCount() const { return _cells; }

    std::map<int32_t, GameItemData> Items; // by their upper cells

private:
    int32_t HeightAt(int32_t cell, uint32_t vnum) const;
    int32_t _cells, _gridCells;
};

inline constexpr uint8_t MaxStack = 200;

// Turns a position in the equipment or the belt into one in the bag, as all three share one numbering of cells.
inline ItemPos ToBagPosition(ItemPos pos)
{
    return pos.WindowType == EQUIPMENT || pos.WindowType == BELT_INVENTORY ? ItemPos(INVENTORY, pos.Cell) : pos;
}

std::array<uint32_t, 3> SocketsOf(uint32_t vnum);    // of a new item, without stones
GameItemData MakeItem(uint32_t vnum, uint8_t count); // an end time is counted from now
// Returns as many stacks as needed; none if the item is unknown.
std::vector<GameItemData> MakeItems(uint32_t vnum, uint32_t count);

// Whether the items differ at most in their count. Only such items can be stacked.
inline bool AreAlike(const GameItemData& a, const GameItemData& b)
{
    return a.Vnum == b.Vnum && a.Sockets == b.Sockets && a.Attr == b.Attr;
}
inline bool IsSameStack(const GameItemData& a, const GameItemData& b) { return AreAlike(a, b) && a.Count == b.Count; }

inline bool IsWorn(ItemPos pos)
{
    return pos.WindowType == INVENTORY && pos.Cell >= Equipment_Start && pos.Cell < DragonSoul_Equip_End;
}

bool IsPetEgg(const GameItemData& item);
inline constexpr size_t PetIsOutSocket = 2; // the socket of an egg that is 1 while its pet is out

// Returns the bag cell where the item is worn, or -1 if it can't be worn. Special items (ITEM_TYPE_UNIQUE) also fit
// into Equipment_Unique2.
int32_t EquipmentCellFor(const ItemData& kind);
}
