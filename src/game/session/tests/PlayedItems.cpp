#include "ServerSessionTest.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr uint32_t RedPotion = 27001, Sword = 14;
constexpr int32_t SwordCell = 2, StoneCell = 4;

using PlayedItems = ServerSessionTest;
}

TEST_F(PlayedItems, PlayerDataAndQuickSlotsFollowServer)
{
    EXPECT_NEAR(double(Timer::GetServerTime()), double(Clock::UnixSeconds()), 60);
    EXPECT_EQ(player.GetStatus(POINT_LEVEL), 42);
    EXPECT_EQ(player.GetGoldAmount(), 250'000);
    EXPECT_EQ(player.GetItemCountById(RedPotion), 50u);
    EXPECT_EQ(player.GetItemIndex(SwordCell), Sword);
    EXPECT_GT(player.GetItemFlags(SwordCell), 0u);

    game.SendQuickSlotAddPacket(3, SLOT_TYPE_INVENTORY, 0);
    game.SendQuickSlotMovePacket(3, 5);
    WaitForReplies();
    EXPECT_EQ(player.GetGlobalQuickSlotData(5), (QuickSlot{SLOT_TYPE_INVENTORY, 0}));
    game.SendItemMovePacket(0, 30, 50);
    WaitForReplies();
    EXPECT_EQ(player.GetGlobalQuickSlotData(5), (QuickSlot{SLOT_TYPE_INVENTORY, 30}))
        << "quick slots should follow moved items";
    game.SendItemMovePacket(30, 0, 20);
    WaitForReplies();
    EXPECT_EQ(player.GetGlobalQuickSlotData(5), (QuickSlot{SLOT_TYPE_INVENTORY, 30}));
    game.SendItemMovePacket(30, 0, 30);
    WaitForReplies();
    EXPECT_EQ(player.GetGlobalQuickSlotData(5), (QuickSlot{SLOT_TYPE_INVENTORY, 0}));
    game.SendQuickSlotDelPacket(5);
    WaitForReplies();
    EXPECT_EQ(player.GetGlobalQuickSlotData(5), QuickSlot());
}

TEST_F(PlayedItems, QuickSlotMovesOnToNextPotion)
{
    constexpr uint32_t Blue = 27004, StrongRed = 27002;
    connection->Put({INVENTORY, 30}, DevServer::MakeItem(RedPotion, 1));
    connection->Put({INVENTORY, 31}, DevServer::MakeItem(Blue, 1));
    connection->Put({INVENTORY, 32}, DevServer::MakeItem(StrongRed, 9));
    connection->Take({INVENTORY, 0}, 0);
    game.SendQuickSlotAddPacket(3, SLOT_TYPE_INVENTORY, 30);
    game.SendItemUsePacket(30);
    WaitForReplies();
    EXPECT_EQ(player.GetGlobalQuickSlotData(3), (QuickSlot{SLOT_TYPE_INVENTORY, 32}));
    for (int last = 0; last < 9; ++last)
        game.SendItemUsePacket(32);
    WaitForReplies();
    connection->Give(Blue, 200);
    connection->Give(Blue, 200);
    WaitForReplies();
    EXPECT_EQ(player.GetGlobalQuickSlotData(3), QuickSlot()) << "no red potion is left";
    connection->Give(StrongRed);
    WaitForReplies();
    EXPECT_EQ(player.GetItemIndex(player.GetGlobalQuickSlotData(3).Position), StrongRed);
    const int32_t potion = player.GetGlobalQuickSlotData(3).Position;
    game.SendItemDropPacket(INVENTORY, uint16_t(potion), 1);
    WaitForReplies();
    game.SendItemMovePacket(SwordCell, potion, 1);
    WaitForReplies();
    EXPECT_EQ(player.GetGlobalQuickSlotData(3), QuickSlot()) << "a sword should not take the potion's slot";
}

TEST_F(PlayedItems, EmptyQuickSlotTakesNextItemOfItsKind)
{
    constexpr uint32_t Antidote = 27301, GreenPotion = 27100, Blue = 27006;
    constexpr int32_t First = 40, Next = 41;
    for (const uint32_t wanted : {Antidote, GreenPotion})
    {
        for (const int32_t cell : {First, Next})
            connection->Put(ItemPos(cell), {.Vnum = wanted, .Count = 1});
        game.SendQuickSlotAddPacket(3, SLOT_TYPE_INVENTORY, First);
        game.SendItemUsePacket(First);
        WaitForReplies();
        EXPECT_EQ(player.GetGlobalQuickSlotData(3), (QuickSlot{SLOT_TYPE_INVENTORY, Next})) << wanted;
        game.SendItemUsePacket(Next);
        connection->Give(Blue);
        WaitForReplies();
        EXPECT_EQ(player.GetGlobalQuickSlotData(3), QuickSlot()) << wanted;
        connection->Give(wanted);
        WaitForReplies();
        EXPECT_EQ(player.GetItemIndex(player.GetGlobalQuickSlotData(3).Position), wanted)
            << "the slot should find the item in any cell";
    }
}

TEST_F(PlayedItems, CharacterListShowsWornItems)
{
    const auto read = [this](size_t slot, EnumAccountCharacterSlot what) {
        return game.GetAccountCharacterSlotData(slot, what);
    };
    EXPECT_EQ(read(0, ACCOUNT_CHARACTER_SLOT_FORM), 11210u); // the armour; the wings below are sent minus 85000
    EXPECT_EQ(read(0, ACCOUNT_CHARACTER_SLOT_ACCE), 1u);
    EXPECT_EQ(read(1, ACCOUNT_CHARACTER_SLOT_FORM), 11800u);
}

TEST_F(PlayedItems, ItemsMoveOnlyWhereThereIsRoom)
{
    game.SendItemMovePacket(0, 20, 3);
    WaitForReplies();
    EXPECT_EQ(player.GetItemCount(0), 47u);
    EXPECT_EQ(player.GetItemCount(20), 3u);
    game.SendItemMovePacket(20, 0, 3);
    game.SendItemMovePacket(0, SwordCell + 6, 1); // the sword covers this cell
    game.SendItemMovePacket(SwordCell, 30, 1);    // the sword needs the cell below, too
    game.SendItemMovePacket(SwordCell, SwordCell + 6, 1);
    WaitForReplies();
    EXPECT_EQ(player.GetItemCount(0), 50u);
    EXPECT_EQ(player.GetItemIndex(SwordCell), 0u);
    EXPECT_EQ(player.GetItemIndex(SwordCell + 6), Sword);
}

TEST_F(PlayedItems, ItemsSwapCells)
{
    const uint32_t stone = player.GetItemIndex(StoneCell);
    game.SendQuickSlotAddPacket(3, SLOT_TYPE_INVENTORY, 0);
    game.SendItemMovePacket(0, StoneCell, 0);
    WaitForReplies();
    EXPECT_EQ(player.GetItemIndex(0), stone);
    EXPECT_EQ(player.GetItemCount(StoneCell), 50u);
    EXPECT_EQ(player.GetGlobalQuickSlotData(3), (QuickSlot{SLOT_TYPE_INVENTORY, StoneCell}));
    connection->Put({INVENTORY, 6}, DevServer::MakeItem(RedPotion, 1));
    game.SendItemMovePacket(SwordCell, 0, 0); // the sword needs the cell below, too
    EXPECT_EQ(WaitForReplies(), "info:It doesn't fit.");
    EXPECT_EQ(player.GetItemIndex(0), stone);
    EXPECT_EQ(player.GetItemIndex(SwordCell), Sword);
}

TEST_F(PlayedItems, ItemsAreUsedAndWorn)
{
    game.SendItemUsePacket(SwordCell);
    WaitForReplies();
    EXPECT_EQ(player.GetItemIndex(Equipment_Weapon), Sword);
    EXPECT_EQ(player.GetStatus(POINT_MAX_ATK), connection->Fighting()[POINT_MAX_ATK])
        << "the character window should show the server's attack value";
    game.SendItemMovePacket(Equipment_Weapon, 40, 1);
    WaitForReplies();
    EXPECT_EQ(player.GetItemIndex(40), Sword);

    connection->SetPoint(POINT_HP, 100);
    game.SendItemUsePacket(0);
    WaitForReplies();
    EXPECT_EQ(player.GetStatus(POINT_HP), 160);
    EXPECT_EQ(player.GetItemCount(0), 49u);
    game.SendItemUsePacket(StoneCell);
    EXPECT_EQ(WaitForReplies(), "info:Drag it onto something in your bag. Take off first what you wear.");
    game.SendItemUseToItemPacket(StoneCell, 40);
    EXPECT_EQ(WaitForReplies(), "info:It doesn't fit.");
    connection->Put(ItemPos(50),
                    {.Vnum = Sword, .Count = 1, .Sockets = {RUVEK_SOCKET_TYPE_GOLD, RUVEK_SOCKET_TYPE_SILVER}});
    game.SendItemUseToItemPacket(StoneCell, 50);
    WaitForReplies();
    EXPECT_EQ(player.GetItemRuvekSocket(50, 0), 28030u) << "the first suitable socket should be filled";
    EXPECT_EQ(player.GetItemIndex(StoneCell), 0u);
}

TEST_F(PlayedItems, RingsAreWornInSelectedSlot)
{
    constexpr uint32_t Ring = 71001, Primer = 71002;
    constexpr int32_t OneRing = 30, OtherRing = 31, Book = 32;
    for (const auto& [cell, item] : {std::pair{OneRing, Ring}, {OtherRing, Ring}, {Book, Primer}})
        connection->Put(ItemPos(cell), {.Vnum = item, .Count = 1});
    const auto worn = [this] {
        return std::pair(player.GetItemIndex(Equipment_Unique1), player.GetItemIndex(Equipment_Unique2));
    };
    game.SendItemMovePacket(OneRing, Equipment_Unique2, 1);
    WaitForReplies();
    EXPECT_EQ(worn(), std::pair(0u, Ring));
    game.SendItemUsePacket(OtherRing);
    WaitForReplies();
    EXPECT_EQ(worn(), std::pair(0u, Ring)) << "two items of a kind can't be worn";
    game.SendItemUsePacket(Book);
    WaitForReplies();
    EXPECT_EQ(worn(), std::pair(Primer, Ring));
    game.SendItemMovePacket(OtherRing, Equipment_Head, 1);
    EXPECT_EQ(WaitForReplies(), "info:It doesn't fit.");
}

TEST_F(PlayedItems, DewsStayInBagWhileTheirEffectLasts)
{
    constexpr uint32_t Strong = 50819, Weak = 50802, Punch = 50806; // Punch can be drunk at any time
    const std::pair<uint32_t, bool> rows[] = {{Weak, true},    {Weak, false}, {Strong, true}, {Weak, false},
                                              {Strong, false}, {Punch, true}, {Punch, true}};
    for (const auto& [water, isDrunk] : rows)
    {
        connection->Put(ItemPos(60), {.Vnum = water, .Count = 1});
        game.SendItemUsePacket(60);
        WaitForReplies();
        EXPECT_EQ(player.GetItemIndex(60), isDrunk ? 0 : water);
    }
    EXPECT_EQ(player.GetStatus(POINT_ATT_BONUS), 60);
}

TEST_F(PlayedItems, ToolsImproveItems)
{
    constexpr uint32_t Prise = 71109, Cleaner = 71083, Reinforce = 71085, Marble = 70024, Enchant = 71084, Key = 50008,
                       Box = 50006, Broken = 28960;
    constexpr int32_t Tool = 60, Target = 61;
    const auto use = [&](uint32_t tool, const GameItemData& target) {
        connection->Put(ItemPos(Tool), {.Vnum = tool, .Count = 1});
        connection->Put(ItemPos(Target), target);
        game.SendItemUseToItemPacket(Tool, Target);
        return WaitForReplies();
    };
    const auto bonuses = [&] {
        int32_t count = 0;
        for (int32_t i = 0; i < 7; ++i)
            count += player.GetItemAttribute(Target, i).Type != APPLY_NONE;
        return count;
    };
    const uint32_t stones = player.GetItemCountById(28030);
    use(Prise, {.Vnum = 3010, .Count = 1, .Sockets = {Broken, 1, 28030}});
    EXPECT_EQ(player.GetItemCountById(28030), stones + 1);
    EXPECT_EQ(player.GetItemRuvekSocket(Target, 2), uint32_t(RUVEK_SOCKET_TYPE_GOLD));
    EXPECT_EQ(use(Prise, {.Vnum = 3010, .Count = 1, .Sockets = {Broken, 1, 2}}), "info:It doesn't fit.");
    use(Cleaner, {.Vnum = 3010, .Count = 1, .Sockets = {Broken, 1, 2}});
    EXPECT_EQ(player.GetItemRuvekSocket(Target, 0), uint32_t(RUVEK_SOCKET_TYPE_SILVER));

    GameItemData sword{.Vnum = 3010, .Count = 1};
    use(Reinforce, sword);
    EXPECT_EQ(bonuses(), 1);
    for (size_t i = 0; i < 4; ++i)
        sword.Attr[i] = {uint8_t(APPLY_STR + i), 1};
    EXPECT_EQ(use(Reinforce, sword), "info:It doesn't fit.");
    use(Marble, sword);
    EXPECT_EQ(bonuses(), 5);
    use(Enchant, sword);
    EXPECT_EQ(bonuses(), 4);

    constexpr uint32_t Drill = 50621, Agate = 50623, Necklace = 16002, Stud = 18900, Belt = 18000;
    constexpr int32_t Neck = 221;
    EXPECT_EQ(use(Prise, {.Vnum = Necklace, .Count = 1, .Sockets = {2, 3, 40}}), "info:It doesn't fit.")
        << "a necklace's sockets are no stones";
    EXPECT_FALSE(player.CanDetach(Prise, Target));
    use(Drill, {.Vnum = Necklace, .Count = 1, .Sockets = {1, 1, 40}});
    EXPECT_EQ(player.GetItemRuvekSocket(Target, 1), 2u);
    EXPECT_EQ(use(Agate, {.Vnum = Necklace, .Count = 1, .Sockets = {2, 2, 40}}), "info:It doesn't fit.");
    use(Agate, {.Vnum = Necklace, .Count = 1, .Sockets = {1, 2, 40}});
    EXPECT_EQ(player.GetItemRuvekSocket(Target, 0), 2u);
    for (const auto& [before, after] :
         {std::pair(std::array{0u, 0u}, std::array{1u, 1u}), {{1, 3}, {2, 3}}, {{3, 3}, {3, 3}}})
    {
        use(Stud, {.Vnum = Belt, .Count = 1, .Sockets = {before[0], before[1], 40}});
        EXPECT_EQ((std::array{player.GetItemRuvekSocket(Target, 0), player.GetItemRuvekSocket(Target, 1)}), after);
    }
    connection->Put(ItemPos(Neck), {.Vnum = Necklace, .Count = 1, .Sockets = {2, 3, 40}});
    connection->PassTime(30);
    WaitForReplies();
    EXPECT_EQ(player.GetItemRuvekSocket(Neck, 2), 10u);
    connection->PassTime(30); // one socket has run out
    WaitForReplies();
    EXPECT_EQ(player.GetItemRuvekSocket(Neck, 0), 1u);

    server.Data.web["chests"] = *Json::Parse(R"({"50006": [{"itemId": 27001, "quantity": 10}]})");
    const uint32_t potions = player.GetItemCountById(RedPotion);
    use(Key, {.Vnum = Box, .Count = 1});
    EXPECT_EQ(player.GetItemCountById(RedPotion), potions + 10);
    EXPECT_EQ(player.GetItemIndex(Target), 0u);
}

TEST_F(PlayedItems, CraftingUsesAllMaterialsInBag)
{
    constexpr uint32_t Smith = 9003, Ore = 50605, Bracelet = 14000;
    connection->Give(Ore, 5);
    for (const int32_t cell : {60, 61})
        connection->Put(ItemPos(cell), {.Vnum = Ore, .Count = 5});
    WaitForReplies();
    game.SendOnClickPacket(Person(Smith));
    game.SendScriptAnswerPacket(0);
    game.SendChatPacket(fmt::format("/cube add 0 {}", player.GetItemById(Ore).first), CHAT_TYPE_TALKING);
    game.SendChatPacket("/cube make all", CHAT_TYPE_TALKING);
    WaitForReplies();
    EXPECT_EQ(player.GetItemCountById(Bracelet), 3u);
}

// The request may name the items by any window.
TEST_F(PlayedItems, GivenItemsLeaveNoBonusesBehind)
{
    constexpr uint32_t KeenSword = 20, Ilveth = 501;
    const int32_t critical = player.GetStatus(POINT_CRITICAL_PCT);
    connection->Put(ItemPos(Equipment_Weapon), {.Vnum = KeenSword, .Count = 1});
    connection->Put(ItemPos(Belt_Inventory_Slot_Start), {.Vnum = RedPotion, .Count = 5});
    WaitForReplies();
    EXPECT_EQ(player.GetStatus(POINT_CRITICAL_PCT), critical + 3);
    game.SendGiveItemPacket(Ilveth, {EQUIPMENT, Equipment_Weapon}, 1);
    game.SendGiveItemPacket(Ilveth, {BELT_INVENTORY, Belt_Inventory_Slot_Start}, 2);
    WaitForReplies();
    EXPECT_EQ(player.GetStatus(POINT_CRITICAL_PCT), critical);
    EXPECT_EQ(player.GetItemIndex(Equipment_Weapon), 0u);
    EXPECT_EQ(player.GetItemCount(Belt_Inventory_Slot_Start), 3u);
}

TEST_F(PlayedItems, ItemsAreDroppedAndPickedUp)
{
    game.SendItemDropPacket(INVENTORY, 0, 20);
    WaitForReplies();
    EXPECT_EQ(player.GetItemCount(0), 30u);
    ASSERT_EQ(server.Data.ground.size(), 1u);
    screens.EventServerInfo_ReceivedItem.Add(*this, [](uint32_t item, uint32_t count, uint32_t) {
        RecordEvent(fmt::format("received:{}:{}", item, count));
    });
    game.SendItemPickUpPacket(server.Data.ground.begin()->first);
    game.SendItemPickUpPacket(server.Data.ground.begin()->first);
    EXPECT_EQ(WaitForReplies(), "received:27001:20");
    EXPECT_EQ(player.GetItemCount(0), 50u);
}

TEST_F(PlayedItems, ItemsAreRefined)
{
    constexpr uint32_t Scroll = 25040, NewSword = 10;
    RecordOn(model.EventServerCommand, "command");
    model.EventRefineInformation.Add(
        *this, [](uint8_t, uint8_t, const RefineTable& table) { RecordEvent(fmt::format("offer:{}%", table.Prob)); });
    const int32_t scroll = player.GetItemById(Scroll).first;
    connection->Give(NewSword);
    WaitForReplies();
    const int32_t cell = player.GetItemById(NewSword).first;
    game.SendItemUseToItemPacket(scroll, cell);
    EXPECT_EQ(WaitForReplies(), "offer:100%");
    game.SendRefinePacket(uint16_t(cell), 0);
    EXPECT_THAT(WaitForReplies(), testing::EndsWith("command:RefineSuceeded"));
    EXPECT_EQ(player.GetItemIndex(cell), NewSword + 1);

    game.SendItemUseToItemPacket(scroll, SwordCell);
    game.SendRefinePacket(255, 255);
    game.SendRefinePacket(SwordCell, 0);
    EXPECT_EQ(WaitForReplies(), "offer:60%") << "cancelling should change nothing";
    game.SendItemUseToItemPacket(scroll, SwordCell);
    game.SendRefinePacket(SwordCell, 0);
    EXPECT_EQ(WaitForReplies(), "offer:60% info:You lack what it costs.");
}

TEST_F(PlayedItems, RodsCatchFishAndEggsCallPets)
{
    constexpr uint32_t Rod = 27400, Egg = 55001, Perch = 27803;
    server.Data.fishes = {{Perch}};
    game.SendFishingPacket(90);
    EXPECT_EQ(WaitForReplies(), "info:You need a fishing rod.");
    connection->Put(ItemPos(Equipment_Weapon), {.Vnum = Rod, .Count = 1});
    game.SendFishingPacket(90);
    WaitForReplies();
    Clock::Skip(10.1); // until a fish bites
    FramesUntil([&] { return connection->HasBite(); });
    game.SendFishingPacket(90);
    connection->Put(ItemPos(50), {.Vnum = Egg, .Count = 1});
    game.SendItemUsePacket(50);
    WaitForReplies();
    EXPECT_EQ(player.GetItemCountById(Perch), 1u);
    ASSERT_TRUE(player.HasPickPet());
    game.SendItemDropPacket(INVENTORY, 0, 20);
    WaitForReplies();
    game.SendPickPetCommandPacket(player.FindPickPet()->VID, server.Data.ground.begin()->first);
    game.SendItemUsePacket(50);
    WaitForReplies();
    EXPECT_EQ(player.GetItemCount(0), 50u);
    EXPECT_FALSE(player.HasPet());
    game.SendItemUsePacket(50);
    WaitForReplies();
    EXPECT_TRUE(player.HasPet());
    connection->GiveAway(ItemPos(50));
    WaitForReplies();
    EXPECT_FALSE(player.HasPet()) << "the pet should leave with its egg";
}
