#include "core/Items.h"
#include <gtest/gtest.h>
#include <unordered_set>

using namespace VuriZaz;

TEST(Items, PositionsAreClassifiedByCell)
{
    static_assert(sizeof(ItemPos) == 4);
    // The cells 216 to 247 are equipment, 248 to 265 worn dragon souls, 284 to 299 the belt.
    const struct
    {
        ItemPos pos;
        bool valid, equip, belt;
    } rows[] = {
        {{}, false, false, false},
        {{INVENTORY, 299}, true, false, true},
        {{INVENTORY, 300}, false, false, false},
        {{INVENTORY, 216}, true, true, false},
        {{EQUIPMENT, 247}, true, true, false},
        {{EQUIPMENT, 248}, true, false, false},
        {{EQUIPMENT, 266}, false, false, false},
        {{DRAGON_SOUL_INVENTORY, 220}, true, false, false},
        {{DRAGON_SOUL_INVENTORY, 960}, false, false, false},
        {{SAFEBOX, 0}, false, false, false},
        {{SAFEBOX, 290}, false, false, true}, // IsBeltInventoryCell() ignores the window
    };
    for (const auto& row : rows)
    {
        SCOPED_TRACE(testing::Message() << int(row.pos.WindowType) << ", " << row.pos.Cell);
        EXPECT_EQ(row.pos.IsValidCell(), row.valid);
        EXPECT_EQ(row.pos.IsEquipCell(), row.equip);
        EXPECT_EQ(row.pos.IsBeltInventoryCell(), row.belt);
    }
    EXPECT_LT(ItemPos(INVENTORY, 500), ItemPos(EQUIPMENT, 0));
    EXPECT_EQ(std::hash<ItemPos>()({INVENTORY, 5}), 5 + 65535u * INVENTORY); // different for all cells below 65535
    EXPECT_EQ(std::unordered_set<ItemPos>({{INVENTORY, 3}, ItemPos(3)}).size(), 1u) << "both are the same cell";
}

TEST(Items, AttributeCountsByTypeNotValue)
{
    GameItemData item;
    EXPECT_TRUE(item.HasAttribute(APPLY_NONE)) << "every line is empty";
    item.Attr[6].Value = 50;
    EXPECT_FALSE(item.HasAnyAttribute() || item.HasAnySocket());
    item.Attr[6].Type = APPLY_SKILL;
    item.Sockets[2] = 1;
    EXPECT_TRUE(item.HasAnyAttribute() && item.HasAttribute(APPLY_SKILL) && item.HasAnySocket());
}
