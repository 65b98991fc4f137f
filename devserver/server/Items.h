#pragma once
#include "core/Items.h"
#include "data/ItemData.h"
#include <map>

namespace DevServer
{
using namespace VuriZaz;
using GameMain::MetaData::ItemData;

inline const ItemData* FindItemKind(uint32_t vnum) { return ItemData::GetEntityByKeyKey_Id(int32_t(vnum)); } // none when unknown

// Cells that hold items. In the open ones, pages of 6 x 6, an item covers its own cell and as many below as it is high. Each of
// the others holds one item of any size, and only whoever asks for it gets it.
class ItemBox
{
public:
    explicit ItemBox(int32_t cells) : ItemBox(cells, cells) {}
    ItemBox(int32_t cells, int32_t openCells) : _cells(cells), _openCells(openCells) {}

    GameItemData* Find(int32_t cell);                                      // whose upper cell it is; none otherwise
    bool HasRoom(int32_t cell, uint32_t vnum, int32_t leaving = -1) const; // as if the item that is leaving was gone
    int32_t FindRoom(uint32_t vnum) const;                                 // -1: it is full
    int32_t Count(uint32_t vnum) const;                                    // pieces in the open cells
    int32_t Add(const GameItemData& item);                                 // on a stack or where there is room; its cell, or -1: it is full
    int32_t CellCount() const { return _cells; }

    std::map<int32_t, GameItemData> Items; // by their upper cells

private:
    int32_t HeightAt(int32_t cell, uint32_t vnum) const;
    int32_t _cells, _openCells;
};

inline constexpr uint8_t MaxStack = 200;

// The bag and all that is worn share one numbering, whatever their windows are called.
inline ItemPos Plain(ItemPos pos) { return pos.WindowType == EQUIPMENT || pos.WindowType == BELT_INVENTORY ? ItemPos(INVENTORY, pos.Cell) : pos; }

std::array<uint32_t, 3> SocketsOf(uint32_t vnum);                   // of a new one, without stones
GameItemData MakeItem(uint32_t vnum, uint8_t count);                // what lasts for some days counts from now
std::vector<GameItemData> MakeItems(uint32_t vnum, uint32_t count); // as many stacks as they need; none of what nobody knows

// Only then they can be one stack.
inline bool IsSameKind(const GameItemData& a, const GameItemData& b) { return a.Vnum == b.Vnum && a.Sockets == b.Sockets && a.Attr == b.Attr; }
inline bool IsSame(const GameItemData& a, const GameItemData& b) { return IsSameKind(a, b) && a.Count == b.Count; }

bool IsPetEgg(const GameItemData& item);
inline constexpr size_t AwayFromEgg = 2; // the socket of an egg that tells that its pet is awake

// The cell of the bag's numbering where it is worn, -1 for what can't be worn.
int32_t WearCell(const ItemData& kind);
}
