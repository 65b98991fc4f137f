#include "ServerSessionTest.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr uint32_t RedPotion = 27001, StrongRedPotion = 27002, BluePotion = 27004, Sword = 14;
constexpr int32_t PotionCell = 0, SwordCell = 2, StoneCell = 4; // of the first items in the bag
constexpr int32_t CellsPerRow = 6;

struct ServerItems : ServerSessionTest
{
    void PutItem(int32_t cell, uint32_t item, uint8_t count = 1) const
    {
        connection->inventory.Put(ItemPos(cell), {.Vnum = item, .Count = count});
    }
    // Asks the server to move `count` items of the stack; 0 = swap the contents of the two cells.
    std::string MoveItem(int32_t from, int32_t to, uint8_t count)
    {
        game.SendItemMovePacket(from, to, count);
        return WaitForReplies();
    }
    std::string UseItem(int32_t cell)
    {
        game.SendItemUsePacket(cell);
        return WaitForReplies();
    }
};

// Tests of quick slots use the slot 3.
struct ServerQuickSlots : ServerItems
{
    static constexpr uint8_t Slot = 3;
    void FillSlot(uint16_t cell) { game.SendQuickSlotAddPacket(Slot, SLOT_TYPE_INVENTORY, cell); }
    QuickSlot Content(int32_t slot = Slot) const { return player.GetGlobalQuickSlotData(slot); }
    uint32_t ItemInSlot() const { return player.GetItemIndex(Content().Position); }
    static QuickSlot Cell(int32_t cell) { return {SLOT_TYPE_INVENTORY, uint8_t(cell)}; }
};
}

TEST_F(ServerItems, ServerSendsPlayerData)
{
    EXPECT_NEAR(double(Timer::GetServerTime()), double(Clock::UnixSeconds()), 60);
    EXPECT_EQ(player.GetStatus(POINT_LEVEL), 42);
    EXPECT_EQ(player.GetGoldAmount(), 250'000);
    EXPECT_EQ(player.GetItemCountById(RedPotion), 50u);
    EXPECT_EQ(player.GetItemIndex(SwordCell), Sword);
    EXPECT_GT(player.GetItemFlags(SwordCell), 0u);
}

TEST_F(ServerItems, CharacterListShowsWornItems)
{
    constexpr uint32_t Armour = 11210, OtherArmour = 11800, Wings = 85001, FirstWings = 85000;
    EXPECT_EQ(game.GetAccountCharacterSlotData(0, ACCOUNT_CHARACTER_SLOT_FORM), Armour);
    EXPECT_EQ(game.GetAccountCharacterSlotData(0, ACCOUNT_CHARACTER_SLOT_ACCE), Wings - FirstWings);
    EXPECT_EQ(game.GetAccountCharacterSlotData(1, ACCOUNT_CHARACTER_SLOT_FORM), OtherArmour);
}

// ---- quick slots

TEST_F(ServerQuickSlots, QuickSlotsFollowMovedItems)
{
    constexpr uint8_t NewSlot = 5;
    FillSlot(PotionCell);
    game.SendQuickSlotMovePacket(Slot, NewSlot);
    WaitForReplies();
    EXPECT_EQ(Content(NewSlot), Cell(PotionCell));
    MoveItem(PotionCell, 30, 50);
    EXPECT_EQ(Content(NewSlot), Cell(30));
    MoveItem(30, PotionCell, 20);
    EXPECT_EQ(Content(NewSlot), Cell(30)) << "the slot should stay with the rest of the stack";
    MoveItem(30, PotionCell, 30);
    EXPECT_EQ(Content(NewSlot), Cell(PotionCell));
    game.SendQuickSlotDelPacket(NewSlot);
    WaitForReplies();
    EXPECT_EQ(Content(NewSlot), QuickSlot());
}

TEST_F(ServerQuickSlots, QuickSlotMovesOnToNextPotion)
{
    connection->inventory.Take(ItemPos(PotionCell));
    PutItem(30, RedPotion);
    PutItem(31, BluePotion);
    PutItem(32, StrongRedPotion, 9);
    FillSlot(30);
    UseItem(30);
    EXPECT_EQ(Content(), Cell(32)) << "another red potion should follow";

    for (int i = 0; i < 9; ++i)
        game.SendItemUsePacket(32);
    WaitForReplies();
    connection->inventory.Put(BluePotion, 200);
    connection->inventory.Put(BluePotion, 200);
    WaitForReplies();
    EXPECT_EQ(Content(), QuickSlot()) << "no red potion is left";
    connection->inventory.Put(StrongRedPotion);
    WaitForReplies();
    EXPECT_EQ(ItemInSlot(), StrongRedPotion);

    const int32_t potionCell = Content().Position;
    game.SendItemDropPacket(INVENTORY, uint16_t(potionCell), 1);
    WaitForReplies();
    MoveItem(SwordCell, potionCell, 1);
    EXPECT_EQ(Content(), QuickSlot()) << "a sword should not take the potion's slot";
}

TEST_F(ServerQuickSlots, EmptyQuickSlotTakesNextItemOfItsKind)
{
    constexpr uint32_t Antidote = 27301, GreenPotion = 27100, OtherItem = 27006;
    constexpr int32_t FirstCell = 40, NextCell = 41;
    for (const uint32_t item : {Antidote, GreenPotion})
    {
        PutItem(FirstCell, item);
        PutItem(NextCell, item);
        FillSlot(FirstCell);
        UseItem(FirstCell);
        EXPECT_EQ(Content(), Cell(NextCell)) << item;
        game.SendItemUsePacket(NextCell);
        connection->inventory.Put(OtherItem);
        WaitForReplies();
        EXPECT_EQ(Content(), QuickSlot()) << item;
        connection->inventory.Put(item);
        WaitForReplies();
        EXPECT_EQ(ItemInSlot(), item) << "the slot should find the item in any cell";
    }
}

TEST_F(ServerQuickSlots, QuickSlotLeavesCellOfWornItem)
{
    FillSlot(SwordCell);
    MoveItem(SwordCell, Equipment_Weapon, 1);
    EXPECT_EQ(player.GetItemIndex(Equipment_Weapon), Sword);
    EXPECT_EQ(Content(), QuickSlot()) << "the next item in this cell may be a helmet";
}

TEST_F(ServerQuickSlots, QuickSlotLeavesUsedUpCostume)
{
    constexpr uint32_t Cloak = 41001, Mirror = 70065; // the mirror moves bonuses from one costume to another
    constexpr int32_t UsedUp = 40, Remaining = 41, MirrorCell = 42;
    GameItemData cloak{.Vnum = Cloak, .Count = 1};
    cloak.Attr[0] = {APPLY_STR, 1};
    connection->inventory.Put(ItemPos(UsedUp), cloak);
    PutItem(Remaining, Cloak);
    PutItem(MirrorCell, Mirror);
    FillSlot(UsedUp);
    game.SendItemUseToItemPacket(UsedUp, Remaining);
    WaitForReplies();
    EXPECT_EQ(player.GetItemAttribute(Remaining, 0).Type, APPLY_STR);
    EXPECT_EQ(Content(), Cell(Remaining));
}

// ---- moving

TEST_F(ServerItems, ItemsMoveOnlyWhereThereIsRoom)
{
    constexpr int32_t BelowSword = SwordCell + CellsPerRow; // the sword covers this cell, too
    constexpr int32_t LastRow = 30;                         // of a page; the sword needs two rows
    MoveItem(PotionCell, 20, 3);
    EXPECT_EQ(player.GetItemCount(PotionCell), 47u);
    EXPECT_EQ(player.GetItemCount(20), 3u);
    MoveItem(20, PotionCell, 3);
    MoveItem(PotionCell, BelowSword, 1);
    EXPECT_EQ(player.GetItemCount(PotionCell), 50u);
    MoveItem(SwordCell, LastRow, 1);
    MoveItem(SwordCell, BelowSword, 1);
    EXPECT_EQ(player.GetItemIndex(SwordCell), 0u);
    EXPECT_EQ(player.GetItemIndex(BelowSword), Sword);
}

TEST_F(ServerItems, ItemsSwapCells)
{
    const uint32_t stone = player.GetItemIndex(StoneCell);
    game.SendQuickSlotAddPacket(3, SLOT_TYPE_INVENTORY, PotionCell);
    MoveItem(PotionCell, StoneCell, 0);
    EXPECT_EQ(player.GetItemIndex(PotionCell), stone);
    EXPECT_EQ(player.GetItemCount(StoneCell), 50u);
    EXPECT_EQ(player.GetGlobalQuickSlotData(3), (QuickSlot{SLOT_TYPE_INVENTORY, StoneCell}));

    PutItem(PotionCell + CellsPerRow, RedPotion); // the sword needs this cell, too
    EXPECT_EQ(MoveItem(SwordCell, PotionCell, 0), "info:It doesn't fit.");
    EXPECT_EQ(player.GetItemIndex(PotionCell), stone);
    EXPECT_EQ(player.GetItemIndex(SwordCell), Sword);
}

// ---- using and wearing

TEST_F(ServerItems, EquipmentIsWornAndTakenOff)
{
    UseItem(SwordCell);
    EXPECT_EQ(player.GetItemIndex(Equipment_Weapon), Sword);
    EXPECT_EQ(player.GetStatus(POINT_MAX_ATK), connection->combat.Status()[POINT_MAX_ATK])
        << "the character window should show the server's attack value";
    MoveItem(Equipment_Weapon, 40, 1);
    EXPECT_EQ(player.GetItemIndex(40), Sword);
}

TEST_F(ServerItems, PotionsHeal)
{
    connection->SetPoint(POINT_HP, 100);
    UseItem(PotionCell);
    EXPECT_EQ(player.GetStatus(POINT_HP), 160); // a red potion restores 60
    EXPECT_EQ(player.GetItemCount(PotionCell), 49u);
}

TEST_F(ServerItems, MemoryScrollsOfStackRememberOnePlaceEach)
{
    constexpr uint32_t Scroll = 22010, Stone = 28030;
    constexpr int32_t Cell = 60;
    const auto remembers = [&](int32_t cell) { return player.GetItemRuvekSocket(cell, 0) != 0; };
    PutItem(Cell, Scroll, 3);
    UseItem(Cell);
    EXPECT_TRUE(remembers(Cell)) << "the next use of the same cell should lead back";
    const int32_t others = player.GetItemById(Scroll).first; // in the first free cell
    ASSERT_FALSE(remembers(others)) << "only the used scroll should remember the place";
    EXPECT_EQ(player.GetItemCount(others), 2u);
    while (connection->inventory.Put(Stone))
        ;
    UseItem(others);
    EXPECT_TRUE(remembers(others)) << "a full bag shouldn't prevent it";
    EXPECT_EQ(player.GetItemCountById(Scroll), 3u);
}

TEST_F(ServerItems, StonesFillSuitableSockets)
{
    constexpr int32_t PlainSword = 40, SwordWithSockets = 50;
    const uint32_t stone = player.GetItemIndex(StoneCell);
    EXPECT_EQ(UseItem(StoneCell), "info:Drag it onto something in your bag. Take off first what you wear.");
    PutItem(PlainSword, Sword);
    game.SendItemUseToItemPacket(StoneCell, PlainSword);
    EXPECT_EQ(WaitForReplies(), "info:It doesn't fit.");
    connection->inventory.Put(
        ItemPos(SwordWithSockets),
        {.Vnum = Sword, .Count = 1, .Sockets = {RUVEK_SOCKET_TYPE_GOLD, RUVEK_SOCKET_TYPE_SILVER}});
    game.SendItemUseToItemPacket(StoneCell, SwordWithSockets);
    WaitForReplies();
    EXPECT_EQ(player.GetItemRuvekSocket(SwordWithSockets, 0), stone) << "the first suitable socket should be filled";
    EXPECT_EQ(player.GetItemIndex(StoneCell), 0u);
}

TEST_F(ServerItems, RingsAreWornInSelectedSlot)
{
    constexpr uint32_t Ring = 71001, Primer = 71002;
    constexpr int32_t FirstRing = 30, SecondRing = 31, Book = 32; // cells
    PutItem(FirstRing, Ring);
    PutItem(SecondRing, Ring);
    PutItem(Book, Primer);
    const auto wornItems = [this] {
        return std::pair(player.GetItemIndex(Equipment_Unique1), player.GetItemIndex(Equipment_Unique2));
    };
    MoveItem(FirstRing, Equipment_Unique2, 1);
    EXPECT_EQ(wornItems(), std::pair(0u, Ring));
    UseItem(SecondRing);
    EXPECT_EQ(wornItems(), std::pair(0u, Ring)) << "two items of a kind can't be worn";
    UseItem(Book);
    EXPECT_EQ(wornItems(), std::pair(Primer, Ring));
    EXPECT_EQ(MoveItem(SecondRing, Equipment_Head, 1), "info:It doesn't fit.");
}

TEST_F(ServerItems, WatersStayInBagWhileTheirEffectLasts)
{
    // Punch can be drunk at any time.
    constexpr uint32_t StrongWater = 50819, WeakWater = 50802, Punch = 50806;
    constexpr int32_t Cell = 60;
    const struct
    {
        uint32_t item;
        bool isDrunk;
    } rows[] = {{WeakWater, true},    {WeakWater, false}, {StrongWater, true}, {WeakWater, false},
                {StrongWater, false}, {Punch, true},      {Punch, true}};
    for (const auto& row : rows)
    {
        PutItem(Cell, row.item);
        UseItem(Cell);
        EXPECT_EQ(player.GetItemIndex(Cell), row.isDrunk ? 0 : row.item);
    }
    EXPECT_EQ(player.GetStatus(POINT_ATT_BONUS), 60); // from the strong one; the weak one gives 25
}

// The request may name the items by any window.
TEST_F(ServerItems, GivenItemsLeaveNoBonusesBehind)
{
    constexpr uint32_t KeenSword = 20, Ilveth = 501; // a companion
    constexpr int32_t BeltCell = Belt_Inventory_Slot_Start, KeenSwordBonus = 3;
    const int32_t criticalChance = player.GetStatus(POINT_CRITICAL_PCT);
    PutItem(Equipment_Weapon, KeenSword);
    PutItem(BeltCell, RedPotion, 5);
    WaitForReplies();
    EXPECT_EQ(player.GetStatus(POINT_CRITICAL_PCT), criticalChance + KeenSwordBonus);
    game.SendGiveItemPacket(Ilveth, {EQUIPMENT, Equipment_Weapon}, 1);
    game.SendGiveItemPacket(Ilveth, {BELT_INVENTORY, BeltCell}, 2);
    WaitForReplies();
    EXPECT_EQ(player.GetStatus(POINT_CRITICAL_PCT), criticalChance);
    EXPECT_EQ(player.GetItemIndex(Equipment_Weapon), 0u);
    EXPECT_EQ(player.GetItemCount(BeltCell), 3u);
}

TEST_F(ServerItems, ItemsAreDroppedAndPickedUp)
{
    game.SendItemDropPacket(INVENTORY, PotionCell, 20);
    WaitForReplies();
    EXPECT_EQ(player.GetItemCount(PotionCell), 30u);
    ASSERT_EQ(server.GameWorld.ground.size(), 1u);
    RecordOn(screens.EventServerInfo_ReceivedItem, "received");
    const uint32_t droppedItem = server.GameWorld.ground.begin()->first;
    game.SendItemPickUpPacket(droppedItem);
    game.SendItemPickUpPacket(droppedItem);
    EXPECT_EQ(WaitForReplies(), "received:27001:20:0");
    EXPECT_EQ(player.GetItemCount(PotionCell), 50u);
}

// ---- fishing and pets

TEST_F(ServerItems, FishingNeedsRodAndCatchesFish)
{
    constexpr uint32_t Rod = 27400, Perch = 27803;
    constexpr int32_t Direction = 90; // degrees
    constexpr double LongestWait = 10.1;
    server.GameWorld.fishes = {{Perch}};
    game.SendFishingPacket(Direction);
    EXPECT_EQ(WaitForReplies(), "info:You need a fishing rod.");
    PutItem(Equipment_Weapon, Rod);
    game.SendFishingPacket(Direction);
    WaitForReplies();
    game.SendFishingPacket(Direction); // pulls the line in before a fish has bitten
    EXPECT_THAT(WaitForReplies(), testing::HasSubstr("info:You have found nothing."));
    game.SendFishingPacket(Direction);
    WaitForReplies();
    Clock::Skip(LongestWait);
    FramesUntil([&] { return connection->fishing.HasBite(); });
    game.SendFishingPacket(Direction); // pulls the line in
    WaitForReplies();
    EXPECT_EQ(player.GetItemCountById(Perch), 1u);

    game.SendFishingPacket(Direction);
    WaitForReplies();
    connection->view.AnnounceAgain(); // as after a revival; the client forgets the line
    WaitForReplies();
    game.SendFishingPacket(Direction);
    EXPECT_THAT(WaitForReplies(), testing::HasSubstr("StartFishing"));
}

TEST_F(ServerItems, EggsCallAndDismissPets)
{
    constexpr uint32_t Egg = 55001;
    constexpr int32_t EggCell = 50;
    PutItem(EggCell, Egg);
    UseItem(EggCell);
    ASSERT_TRUE(player.HasPickPet());
    game.SendItemDropPacket(INVENTORY, PotionCell, 20);
    WaitForReplies();
    game.SendPickPetCommandPacket(player.FindPickPet()->VID, server.GameWorld.ground.begin()->first);
    UseItem(EggCell);
    EXPECT_EQ(player.GetItemCount(PotionCell), 50u) << "the pet should pick up the potions";
    EXPECT_FALSE(player.HasPet());
    UseItem(EggCell);
    EXPECT_TRUE(player.HasPet());
    connection->inventory.Take(ItemPos(EggCell));
    WaitForReplies();
    EXPECT_FALSE(player.HasPet()) << "the pet should leave with its egg";
}
