#include "model/CustomInventory.h"
#include "testing/GameTables.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr GameItemData Sword{.Vnum = 11, .Count = 1};

// Adds an item of this height to the first free cell, which is returned. It comes from cell 100 + height.
int AddToFreeCell(CustomInventory& grid, uint8_t height) { return grid.AddItem(ItemPos(100 + height), Sword, height); }
}

TEST(CustomInventories, FindsFirstFreeCellWithinPage)
{
    CustomInventory grid(2, 6, 6); // two pages of 6 x 6 cells
    EXPECT_EQ(AddToFreeCell(grid, 1), 0);
    EXPECT_EQ(AddToFreeCell(grid, 2), 1);
    EXPECT_EQ(AddToFreeCell(grid, 3), 2);
    EXPECT_EQ(grid.GetDstSlot(2)->Cell, 103);
    EXPECT_EQ(grid.GetDstSlot(2)->GetSize(), 3);
    EXPECT_FALSE(grid.GetDstSlot(7) || grid.GetDstSlot(14)) << "lower cells of an item should hold no other item";
    EXPECT_FALSE(grid.GetDstSlot(-1) || grid.GetDstSlot(72)) << "there are no such cells";

    grid.Clear();
    for (int i = 0; i < 6; i++)
        AddToFreeCell(grid, 4);
    EXPECT_EQ(AddToFreeCell(grid, 3), 36); // two free rows are left on the first page
    EXPECT_EQ(AddToFreeCell(grid, 2), 24);
    while (grid.GetEmptyInventory(1) >= 0)
        AddToFreeCell(grid, 1);
    EXPECT_EQ(AddToFreeCell(grid, 1), -1);
    EXPECT_EQ(CustomInventory(0, 6, 6).GetEmptyInventory(1), -1);
}

TEST(CustomInventories, RemovedItemFreesOnlyItsOwnCells)
{
    CustomInventory grid(1, 6, 6);
    grid.AddItem(0, 5, Sword, 3);
    grid.SetItem(0, ItemPos(6), &Sword, 1); // replaces it by a shorter one
    EXPECT_TRUE(grid.IsEmptyItemGrid(6, 2)) << "the cells 6 and 12 should be free";
    EXPECT_EQ(AddToFreeCell(grid, 2), 1);
    EXPECT_EQ(grid.AddItem(6, 7, Sword, 1), 6);
    grid.SetItem(0, ItemPos(8), &Sword, 1);
    EXPECT_FALSE(grid.IsEmptyItemGrid(6, 1)) << "the item in cell 6 should stay";

    grid.Clear();
    grid.AddItem(0, 5, Sword, 2);
    grid.AddItem(6, 6, Sword, 1); // servers may send overlapping items
    EXPECT_EQ(grid.RemoveItem(0), 0);
    EXPECT_EQ(grid.GetEmptyInventory(2), 1) << "cell 6 should still be covered";

    grid.Clear();
    EXPECT_EQ(AddToFreeCell(grid, 0), 0);
    EXPECT_EQ(AddToFreeCell(grid, 1), 1) << "an item without a size should take one cell";
    grid.RemoveItem(0);
    EXPECT_EQ(grid.GetEmptyInventory(1), 0);
    grid.SetItem(36, ItemPos(1), &Sword, 1); // cells out of range are ignored
    EXPECT_EQ(grid.RemoveItem(400), 400);
}

TEST(CustomInventories, ShowsBagItemsInTheirCells)
{
    const GameTables tables{{{"ItemData", "Id,Size\n11,2\n"}}};
    std::array<GameItemData, 72> bag{};
    bag[3] = Sword;
    bag[4].Vnum = 99; // no such item
    CustomInventory grid(2, 6, 6);
    grid.SetInventory(bag);
    ASSERT_TRUE(grid.GetDstSlot(3));
    EXPECT_EQ(grid.GetDstSlot(3)->GetSize(), 2);
    EXPECT_EQ(grid.GetDstSlot(3)->GetItemData().Vnum, Sword.Vnum);
    EXPECT_FALSE(grid.GetDstSlot(4));

    EXPECT_EQ(grid.InventoryLocalSlotPosToGlobalSlotPos(2, 5), 77);
    EXPECT_EQ(grid.InventoryGlobalSlotPosToLocalSlotPos(77), 5);
}
