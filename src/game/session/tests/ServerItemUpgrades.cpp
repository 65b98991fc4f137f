#include "ServerSessionTest.h"

using namespace GameMain;
using namespace GameMain::Testing;

// Items that improve others: stones, bonuses, jewels, refining; and what is made from materials or opened with keys.
namespace
{
struct ServerItemUpgrades : ServerSessionTest
{
    static constexpr int32_t ToolCell = 60, TargetCell = 61;
    static constexpr uint32_t Sword = 3010, Necklace = 16002, Belt = 18000;
    static constexpr const char* Refusal = "info:It doesn't fit.";

    std::string UseOn(uint32_t tool, const GameItemData& target) // puts both into the bag first
    {
        connection->inventory.Put(ItemPos(ToolCell), {.Vnum = tool, .Count = 1});
        connection->inventory.Put(ItemPos(TargetCell), target);
        game.SendItemUseToItemPacket(ToolCell, TargetCell);
        return WaitForReplies();
    }
    static GameItemData WithSockets(uint32_t item, uint32_t first, uint32_t second, uint32_t third)
    {
        return {.Vnum = item, .Count = 1, .Sockets = {first, second, third}};
    }
    uint32_t TargetSocket(int32_t socket) const { return uint32_t(player.GetItemRuvekSocket(TargetCell, socket)); }
    int32_t CountTargetBonuses() const
    {
        int32_t count = 0;
        for (int32_t i = 0; i < ITEM_ATTRIBUTE_SLOT_MAX_NUM; ++i)
            count += player.GetItemAttribute(TargetCell, i).Type != APPLY_NONE;
        return count;
    }
};
}

TEST_F(ServerItemUpgrades, StonesComeOutOfSockets)
{
    constexpr uint32_t Prise = 71109, Cleaner = 71083, Stone = 28030, BrokenStone = 28960;
    // Empty sockets. The sword's first two are silver, its third one is gold.
    constexpr uint32_t Silver = RUVEK_SOCKET_TYPE_SILVER, Gold = RUVEK_SOCKET_TYPE_GOLD;
    const uint32_t stoneCount = player.GetItemCountById(Stone);
    UseOn(Prise, WithSockets(Sword, BrokenStone, Silver, Stone));
    EXPECT_EQ(player.GetItemCountById(Stone), stoneCount + 1);
    EXPECT_EQ(TargetSocket(2), Gold);
    EXPECT_EQ(UseOn(Prise, WithSockets(Sword, BrokenStone, Silver, Gold)), Refusal);
    UseOn(Cleaner, WithSockets(Sword, BrokenStone, Silver, Gold));
    EXPECT_EQ(TargetSocket(0), Silver);
    EXPECT_EQ(UseOn(Prise, WithSockets(Necklace, 2, 3, 40)), Refusal) << "a necklace has jewels instead of stones";
    EXPECT_FALSE(player.CanDetach(Prise, TargetCell));
}

TEST_F(ServerItemUpgrades, StonesStayInSocketsWhileBagIsFull)
{
    constexpr uint32_t Prise = 25100, Stone = 28030; // this prise breaks three of four stones
    while (connection->inventory.Put(Stone))
        ;
    for (int i = 0; i < 10; ++i)
        EXPECT_EQ(UseOn(Prise, WithSockets(Sword, Stone, 0, 0)), "info:There is no room in your bag.");
}

TEST_F(ServerItemUpgrades, BonusesAreAddedAndReplaced)
{
    constexpr uint32_t Reinforce = 71085, Marble = 70024, Enchant = 71084;
    GameItemData sword{.Vnum = Sword, .Count = 1};
    UseOn(Reinforce, sword);
    EXPECT_EQ(CountTargetBonuses(), 1);
    for (size_t i = 0; i < 4; ++i)
        sword.Attr[i] = {uint8_t(APPLY_STR + i), 1};
    EXPECT_EQ(UseOn(Reinforce, sword), Refusal) << "it should add only the first four bonuses";
    UseOn(Marble, sword);
    EXPECT_EQ(CountTargetBonuses(), 5);
    UseOn(Enchant, sword);
    EXPECT_EQ(CountTargetBonuses(), 4);
}

// The sockets of a necklace or belt are: jewels, open sockets, and seconds until a jewel expires.
TEST_F(ServerItemUpgrades, JewelsFillOpenSocketsAndExpire)
{
    constexpr uint32_t Drill = 50621, Agate = 50623, Stud = 18900;
    UseOn(Drill, WithSockets(Necklace, 1, 1, 40));
    EXPECT_EQ(TargetSocket(1), 2u) << "the drill should open a socket";
    EXPECT_EQ(UseOn(Agate, WithSockets(Necklace, 2, 2, 40)), Refusal);
    UseOn(Agate, WithSockets(Necklace, 1, 2, 40));
    EXPECT_EQ(TargetSocket(0), 2u);

    const struct
    {
        uint32_t jewels, openSockets, newJewels, newOpenSockets;
    } rows[] = {{0, 0, 1, 1}, {1, 3, 2, 3}, {3, 3, 3, 3}}; // a stud makes a socket if none is open
    for (const auto& row : rows)
    {
        UseOn(Stud, WithSockets(Belt, row.jewels, row.openSockets, 40));
        EXPECT_EQ(TargetSocket(0), row.newJewels);
        EXPECT_EQ(TargetSocket(1), row.newOpenSockets);
    }

    connection->inventory.Put(ItemPos(Equipment_Neck), WithSockets(Necklace, 2, 3, 40));
    connection->PassTime(30);
    WaitForReplies();
    EXPECT_EQ(player.GetItemRuvekSocket(Equipment_Neck, 2), 10u);
    connection->PassTime(30);
    WaitForReplies();
    EXPECT_EQ(player.GetItemRuvekSocket(Equipment_Neck, 0), 1u) << "one jewel should have expired";
}

TEST_F(ServerItemUpgrades, ItemsAreRefined)
{
    constexpr uint32_t Scroll = 25040, NewSword = 10;
    constexpr int32_t OldSwordCell = 2;
    constexpr uint16_t NoCell = 255;
    constexpr uint8_t Cancel = 255;
    RecordOn(model.EventServerCommand, "command");
    model.EventRefineInformation.Add(
        *this, [](uint8_t, uint8_t, const RefineTable& table) { RecordEvent(fmt::format("offer:{}%", table.Prob)); });
    connection->inventory.Put(NewSword);
    WaitForReplies();
    const int32_t scrollCell = player.GetItemById(Scroll).first, newSwordCell = player.GetItemById(NewSword).first;
    game.SendItemUseToItemPacket(scrollCell, newSwordCell);
    EXPECT_EQ(WaitForReplies(), "offer:100%");
    game.SendRefinePacket(uint16_t(newSwordCell), 0);
    EXPECT_THAT(WaitForReplies(), testing::EndsWith("command:RefineSuceeded"));
    EXPECT_EQ(player.GetItemIndex(newSwordCell), NewSword + 1);

    game.SendItemUseToItemPacket(scrollCell, OldSwordCell);
    game.SendRefinePacket(NoCell, Cancel);
    game.SendRefinePacket(OldSwordCell, 0);
    EXPECT_EQ(WaitForReplies(), "offer:60%") << "cancelling should change nothing";
    game.SendItemUseToItemPacket(scrollCell, OldSwordCell);
    game.SendRefinePacket(OldSwordCell, 0);
    EXPECT_EQ(WaitForReplies(), "offer:60% info:You don't have what this costs.");
}

TEST_F(ServerItemUpgrades, KeysOpenBoxes)
{
    constexpr uint32_t Key = 50008, Box = 50006, RedPotion = 27001;
    server.GameWorld.web["chests"] = *Json::Parse(R"({"50006": [{"itemId": 27001, "quantity": 10}]})");
    const uint32_t potionCount = player.GetItemCountById(RedPotion);
    UseOn(Key, {.Vnum = Box, .Count = 1});
    EXPECT_EQ(player.GetItemCountById(RedPotion), potionCount + 10);
    EXPECT_EQ(player.GetItemIndex(TargetCell), 0u);
}

TEST_F(ServerItemUpgrades, CraftingUsesAllMaterialsInBag)
{
    constexpr uint32_t Smith = 9003, Ore = 50605, Bracelet = 14000; // Smith: the armourer; a bracelet takes five ores
    connection->inventory.Put(Ore, 5);
    connection->inventory.Put(ItemPos(60), {.Vnum = Ore, .Count = 5});
    connection->inventory.Put(ItemPos(61), {.Vnum = Ore, .Count = 5});
    WaitForReplies();
    game.SendOnClickPacket(NpcVid(Smith));
    game.SendScriptAnswerPacket(0);
    GameRequests::SendCommand(fmt::format("/cube add 0 {}", player.GetItemById(Ore).first));
    GameRequests::SendCommand("/cube make all");
    WaitForReplies();
    EXPECT_EQ(player.GetItemCountById(Bracelet), 3u);
}
