#include "model/GamePlayer.h"
#include "testing/GameTables.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
// Whether an item can be used on another one. Each test puts the second one into cell 0.
struct Refining : testing::Test
{
    using Sockets = std::array<uint32_t, 3>;
    enum Socket : uint32_t { NoSocket = RUVEK_SOCKET_TYPE_NONE, Silver, Gold }; // empty sockets
    enum Item : uint32_t {
        RefineScroll = 1,
        DetachScroll,
        Stone,
        GoldStone,
        ArmourStone,
        Key,
        Sword = 11,
        BestSword, // can't be refined further
        FishingRod,
        Wings, // a costume that can absorb another item
        Box,
        Nails, // 100 cost 1 gold
        Jewel, // costs a billion
        AnyItem = 99
    };

    void Put(uint32_t item, Sockets sockets = {}, uint8_t count = 1)
    {
        player.SetItemData(ItemPos(0), {.Vnum = item, .Count = count, .Sockets = sockets});
    }

    GameTables tables{{{"ItemData", "Id,Type,SubType,Flags,WearFlags,SellItemPrice,RefinedId\n"
                                    "1,ITEM_TYPE_USE,USE_TUNING,,,,\n"
                                    "2,ITEM_TYPE_USE,USE_DETACHMENT,,,,\n"
                                    "3,ITEM_TYPE_RUVEK,RUVEK_NORMAL,,WEARABLE_WEAPON,,\n"
                                    "4,ITEM_TYPE_RUVEK,RUVEK_GOLD,,WEARABLE_WEAPON,,\n"
                                    "5,ITEM_TYPE_RUVEK,RUVEK_NORMAL,,WEARABLE_BODY,,\n"
                                    "6,ITEM_TYPE_TREASURE_KEY,0,,,,\n"
                                    "11,ITEM_TYPE_WEAPON,0,ITEM_REFINEABLE,WEARABLE_WEAPON,1000,12\n"
                                    "12,ITEM_TYPE_WEAPON,0,,WEARABLE_WEAPON,,\n"
                                    "13,ITEM_TYPE_ROD,0,,WEARABLE_WEAPON,,14\n"
                                    "14,ITEM_TYPE_COSTUME,COSTUME_ACCE,ITEM_REFINEABLE,,,\n"
                                    "15,ITEM_TYPE_TREASURE_BOX,0,,,,\n"
                                    "16,ITEM_TYPE_MATERIAL,0,ITEM_COUNT_PER_1GOLD,,100,\n"
                                    "17,ITEM_TYPE_MATERIAL,0,,,1000000000,\n"},
                       {"ItemValue", "ItemId,Value1\n14,7\n"}}}; // 7 = ACCE_CLEAN_ATTR_VALUE0
    GamePlayer player;
};
}

TEST_F(Refining, ChecksScrolls)
{
    EXPECT_EQ(player.CanRefine(RefineScroll, 0), REFINE_CANT) << "the cell is empty";
    const auto canRefine = [this](uint32_t item, uint32_t scroll) {
        Put(item);
        return player.CanRefine(scroll, 0);
    };
    EXPECT_EQ(canRefine(Sword, RefineScroll), REFINE_OK);
    EXPECT_EQ(canRefine(Sword, DetachScroll), REFINE_CANT);
    EXPECT_EQ(canRefine(BestSword, RefineScroll), REFINE_NOT_NEXT_GRADE_ITEM);
    EXPECT_EQ(canRefine(FishingRod, RefineScroll), REFINE_CANT_REFINE_ROD);
    EXPECT_EQ(player.CanRefine(AnyItem, Equipment_Start), REFINE_CANT_REFINE_RUVEK_TO_EQUIPMENT);
}

TEST_F(Refining, ChecksStonesAndSockets)
{
    const auto canAttach = [this](uint32_t stone, Sockets sockets, uint32_t item = Sword) {
        Put(item, sockets);
        return player.CanAttachRuvek(stone, 0);
    };
    EXPECT_EQ(canAttach(GoldStone, {Silver, Silver, NoSocket}), ATTACH_RUVEK_NOT_EXIST_GOLD_SOCKET);
    EXPECT_EQ(canAttach(GoldStone, {NoSocket, NoSocket, NoSocket}), ATTACH_RUVEK_NO_MATCHABLE_SOCKET);
    EXPECT_EQ(canAttach(GoldStone, {Stone, Gold, Silver}), ATTACH_RUVEK_OK);
    EXPECT_EQ(canAttach(Stone, {Stone, Stone, Silver}), ATTACH_RUVEK_OK);
    EXPECT_EQ(canAttach(Stone, {Stone, Stone, Stone}), ATTACH_RUVEK_NO_MATCHABLE_SOCKET);
    EXPECT_EQ(canAttach(ArmourStone, {Silver, Silver, Silver}), ATTACH_RUVEK_NOT_MATCHABLE_ITEM);
    EXPECT_EQ(canAttach(Stone, {Silver, Silver, Silver}, FishingRod), ATTACH_RUVEK_CANT);
    EXPECT_EQ(canAttach(Stone, {Silver, Silver, Silver}, 0), ATTACH_RUVEK_CANT) << "the cell is empty";
    EXPECT_EQ(player.CanAttachRuvek(AnyItem, Equipment_Start), ATTACH_RUVEK_CANT_ATTACH_TO_EQUIPMENT);
}

TEST_F(Refining, DetachesStonesAndAbsorbedItems)
{
    const auto canDetach = [this](uint32_t item, Sockets sockets) {
        Put(item, sockets);
        return player.CanDetach(DetachScroll, 0);
    };
    constexpr uint32_t AbsorbedItem = 1; // any ID, in the second socket
    EXPECT_TRUE(canDetach(Sword, {Silver, Gold, Stone}));
    EXPECT_TRUE(canDetach(Wings, {0, AbsorbedItem, 0}));
    EXPECT_FALSE(canDetach(Sword, {Silver, Gold, NoSocket}));
    EXPECT_FALSE(canDetach(BestSword, {Stone, 0, 0})) << "the item isn't refineable";
    EXPECT_FALSE(canDetach(Wings, {Stone, 0, 0}));
    EXPECT_FALSE(canDetach(0, {Stone, 0, 0}));
    EXPECT_FALSE(player.CanDetach(RefineScroll, 0));

    EXPECT_EQ(player.GetItemRuvekSocket(0, 0), 0u) << "an empty cell has no stones";
    Put(Sword, {Stone, 0, 0});
    EXPECT_EQ(player.GetItemRuvekSocket(0, 0), uint32_t(Stone));
    EXPECT_EQ(player.GetItemRuvekSocket(0, 3), 0u) << "there is no such socket";
    EXPECT_EQ(player.GetItemAttribute(0, 7), PlayerItemAttribute{}) << "there is no such attribute";
}

TEST_F(Refining, ChecksKeysAndSellPrices)
{
    Put(Box);
    EXPECT_TRUE(player.CanUnlock(Key, ItemPos(0)));
    EXPECT_FALSE(player.CanUnlock(RefineScroll, ItemPos(0)));
    EXPECT_FALSE(player.CanUnlock(Key, ItemPos(1))) << "the cell is empty";
    constexpr uint32_t WholeStack = 0;
    const auto sellPrice = [this](uint32_t item, uint8_t stackSize, uint32_t count) {
        Put(item, {}, stackSize);
        return player.GetItemSellPrice(ItemPos(0), count);
    };
    EXPECT_EQ(sellPrice(Nails, 200, WholeStack), 2);
    EXPECT_EQ(sellPrice(Sword, 5, WholeStack), 5000);
    EXPECT_EQ(sellPrice(Sword, 5, 2), 2000);
    EXPECT_EQ(sellPrice(Jewel, 3, WholeStack), -1294967296) << "prices should wrap at 32 bits, as on the server";
    EXPECT_EQ(sellPrice(0, 3, WholeStack), 0);
}
