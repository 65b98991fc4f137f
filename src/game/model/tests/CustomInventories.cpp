#include "model/CustomInventory.h"
#include "testing/GameTables.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr GameItemData sword{11, 1, 0, 0, {}, {}};
int Fill(CustomInventory& grid, uint8_t size) { return grid.AddItem(ItemPos(100 + size), sword, size); }
}

TEST(CustomInventories, FindsFirstFreePlaceWithinPage)
{
    CustomInventory grid(2, 6, 6);
    EXPECT_EQ(Fill(grid, 1), 0);
    EXPECT_EQ(Fill(grid, 2), 1);
    EXPECT_EQ(Fill(grid, 3), 2);
    EXPECT_EQ(grid.GetDstSlot(2)->Cell, 103);
    EXPECT_EQ(grid.GetDstSlot(2)->GetSize(), 3);
    // Covered, outside
    EXPECT_FALSE(grid.GetDstSlot(7) || grid.GetDstSlot(14) || grid.GetDstSlot(-1) || grid.GetDstSlot(72));

    grid.Clear();
    for (int i = 0; i < 6; i++)
        Fill(grid, 4);
    EXPECT_EQ(Fill(grid, 3), 36); // two free rows are left on the first page
    EXPECT_EQ(Fill(grid, 2), 24);
    while (grid.GetEmptyInventory(1) >= 0)
        Fill(grid, 1);
    EXPECT_EQ(Fill(grid, 1), -1);
    EXPECT_EQ(CustomInventory(0, 6, 6).GetEmptyInventory(1), -1);
}

TEST(CustomInventories, RemovedItemFreesOnlyItsOwnCells)
{
    CustomInventory grid(1, 6, 6);
    grid.AddItem(0, 5, sword, 3);
    grid.SetItem(0, ItemPos(6), &sword, 1); // replaces it by a shorter one
    EXPECT_EQ(Fill(grid, 2), 1);
    EXPECT_EQ(grid.AddItem(6, 7, sword, 1), 6);
    grid.SetItem(0, ItemPos(8), &sword, 1);
    EXPECT_EQ(grid.GetEmptyInventory(1), 2);

    grid.Clear();
    grid.AddItem(0, 5, sword, 2);
    grid.AddItem(6, 6, sword, 1); // servers may send overlapping items
    EXPECT_EQ(grid.RemoveItem(0), 0);
    EXPECT_EQ(grid.GetEmptyInventory(2), 1);
    grid.Clear();
    EXPECT_EQ(Fill(grid, 0), 0);
    EXPECT_EQ(Fill(grid, 1), 1) << "an item without a size should take one cell";
    grid.RemoveItem(0);
    EXPECT_EQ(grid.GetEmptyInventory(1), 0);
    grid.SetItem(36, ItemPos(1), &sword, 1);
    EXPECT_EQ(grid.RemoveItem(400), 400);
}

TEST(CustomInventories, ShowsBagItemsInTheirCells)
{
    const GameTables tables{{{"ItemData", "Id,Size\n11,2\n"}}};
    std::array<GameItemData, 72> bag{};
    bag[3] = sword;
    bag[4].Vnum = 99; // no such item
    CustomInventory grid(2, 6, 6);
    grid.SetInventory(bag);
    EXPECT_TRUE(grid.GetDstSlot(3) && grid.GetDstSlot(3)->GetSize() == 2 &&
                grid.GetDstSlot(3)->GetItemData().Vnum == 11);
    EXPECT_FALSE(grid.GetDstSlot(4));
    EXPECT_EQ(grid.InventoryLocalSlotPosToGlobalSlotPos(2, 5), 77);
    EXPECT_EQ(grid.InventoryGlobalSlotPosToLocalSlotPos(77), 5);
}
