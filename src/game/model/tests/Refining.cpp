#include "model/GamePlayer.h"
#include "testing/GameTables.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
// Item 11 is a sword that can be refined. Each test puts items into cell 0.
struct Refining : testing::Test
{
    enum : uint32_t { Scroll = 1, Detach, Stone, GoldStone, Ring, Key, Sword = 11, Best, Rod, Sash, Box, Nails, Dear };

    void Put(uint32_t item, std::array<uint32_t, 3> sockets = {}, uint8_t count = 1)
    {
        player.SetItemData(ItemPos(0), {item, count, 0, 0, sockets, {}});
    }

    GameTables tables{
        {{"ItemData", "Id,Type,SubType,Flags,WearFlags,SellItemPrice,RefinedId\n"
                      "1,ITEM_TYPE_USE,USE_TUNING,,,,\n2,ITEM_TYPE_USE,USE_DETACHMENT,,,,\n"
                      "3,ITEM_TYPE_RUVEK,RUVEK_NORMAL,,WEARABLE_WEAPON,,\n"
                      "4,ITEM_TYPE_RUVEK,RUVEK_GOLD,,WEARABLE_WEAPON,,\n"
                      "5,ITEM_TYPE_RUVEK,RUVEK_NORMAL,,WEARABLE_BODY,,\n6,ITEM_TYPE_TREASURE_KEY,0,,,,\n"
                      "11,ITEM_TYPE_WEAPON,0,ITEM_REFINEABLE,WEARABLE_WEAPON,1000,12\n"
                      "12,ITEM_TYPE_WEAPON,0,,WEARABLE_WEAPON,,\n13,ITEM_TYPE_ROD,0,,WEARABLE_WEAPON,,14\n"
                      "14,ITEM_TYPE_COSTUME,COSTUME_ACCE,ITEM_REFINEABLE,,,\n15,ITEM_TYPE_TREASURE_BOX,0,,,,\n"
                      "16,ITEM_TYPE_MATERIAL,0,ITEM_COUNT_PER_1GOLD,,100,\n17,ITEM_TYPE_MATERIAL,0,,,1000000000,\n"},
         {"ItemValue", "ItemId,Value1\n14,7\n"}}};
    GamePlayer player;
};
}

TEST_F(Refining, ChecksScrolls)
{
    EXPECT_EQ(player.CanRefine(Scroll, 0), REFINE_CANT);
    const auto answer = [this](uint32_t item, uint32_t scroll) {
        Put(item);
        return player.CanRefine(scroll, 0);
    };
    EXPECT_EQ(answer(Sword, Scroll), REFINE_OK);
    EXPECT_EQ(answer(Sword, Detach), REFINE_CANT);
    EXPECT_EQ(answer(Best, Scroll), REFINE_NOT_NEXT_GRADE_ITEM);
    EXPECT_EQ(answer(Rod, Scroll), REFINE_CANT_REFINE_ROD);
    EXPECT_EQ(player.CanRefine(99, Equipment_Start), REFINE_CANT_REFINE_RUVEK_TO_EQUIPMENT);
}

TEST_F(Refining, ChecksStonesAndSockets)
{
    const auto answer = [this](uint32_t stone, std::array<uint32_t, 3> sockets, uint32_t item = Sword) {
        Put(item, sockets);
        return player.CanAttachRuvek(stone, 0);
    };
    EXPECT_EQ(answer(GoldStone, {1, 1, 0}), ATTACH_RUVEK_NOT_EXIST_GOLD_SOCKET);
    EXPECT_EQ(answer(GoldStone, {0, 0, 0}), ATTACH_RUVEK_NO_MATCHABLE_SOCKET);
    EXPECT_EQ(answer(GoldStone, {Stone, 2, 1}), ATTACH_RUVEK_OK);
    EXPECT_EQ(answer(Stone, {Stone, Stone, 1}), ATTACH_RUVEK_OK);
    EXPECT_EQ(answer(Stone, {Stone, Stone, Stone}), ATTACH_RUVEK_NO_MATCHABLE_SOCKET);
    EXPECT_EQ(answer(Ring, {1, 1, 1}), ATTACH_RUVEK_NOT_MATCHABLE_ITEM);
    EXPECT_EQ(answer(Stone, {1, 1, 1}, Rod), ATTACH_RUVEK_CANT);
    EXPECT_EQ(answer(Stone, {1, 1, 1}, 0), ATTACH_RUVEK_CANT);
    EXPECT_EQ(player.CanAttachRuvek(99, Equipment_Start), ATTACH_RUVEK_CANT_ATTACH_TO_EQUIPMENT);

    const auto comesOff = [this](uint32_t item, std::array<uint32_t, 3> sockets) {
        Put(item, sockets);
        return player.CanDetach(Detach, 0);
    };
    EXPECT_TRUE(comesOff(Sword, {1, 2, Stone}) && comesOff(Sash, {0, 1, 0}));
    EXPECT_FALSE(comesOff(Sword, {1, 2, 0}) || comesOff(Best, {Stone, 0, 0}) || comesOff(Sash, {Stone, 0, 0}) ||
                 comesOff(0, {Stone, 0, 0}));
    EXPECT_FALSE(player.CanDetach(Scroll, 0));
    EXPECT_EQ(player.GetItemRuvekSocket(0, 0), 0u) << "an empty cell has no stones";
    Put(Sword, {Stone, 0, 0});
    EXPECT_TRUE(player.GetItemRuvekSocket(0, 0) == Stone && player.GetItemRuvekSocket(0, 3) == 0 &&
                player.GetItemAttribute(0, 7) == PlayerItemAttribute{});
}

TEST_F(Refining, ChecksKeysAndSellPrices)
{
    Put(Box);
    EXPECT_TRUE(player.CanUnlock(Key, ItemPos(0)));
    EXPECT_FALSE(player.CanUnlock(Scroll, ItemPos(0)) || player.CanUnlock(Key, ItemPos(1)));
    const auto price = [this](uint32_t item, uint8_t has, uint32_t count = 0) {
        Put(item, {}, has);
        return player.GetItemSellPrice(ItemPos(0), count);
    };
    EXPECT_EQ(price(Nails, 200), 2);
    EXPECT_EQ(price(Sword, 5), 5000);
    EXPECT_EQ(price(Sword, 5, 2), 2000);
    EXPECT_EQ(price(Dear, 3), -1294967296);
    EXPECT_EQ(price(0, 3), 0);
}
