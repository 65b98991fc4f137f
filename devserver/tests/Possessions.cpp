#include "core/GameTypes.h"
#include "net/packets/CGTradeAndCommunity.h"
#include "net/packets/GCPlayer.h"
#include "server/SavedGame.h"
#include "testing/Fakes.h"
#include "testing/FightTest.h"
#include <random>

using namespace DevServer;
using namespace DevServer::Testing;
using namespace Platform::Testing;

using Possessions = FightTest;

TEST_F(Possessions, BonusesWorkAsDescribed)
{
    TestPlayer arven(*server, "a");
    GameConnection& player = *arven.connection;
    const auto damageToWolf = [&](int32_t health) { // by an attack of 100
        WorldEntity& wolf = AddMonster(Wolf, arven);
        wolf.health = health;
        wolf.defence = 0;
        Fights::Hit(server->GameWorld, player.Body(), wolf, 100);
        return health - wolf.health;
    };
    EXPECT_EQ(damageToWolf(1000), 100);
    player.SetPoint(POINT_ATTBONUS_ANIMAL, 30);
    player.SetPoint(POINT_STEAL_HP, 10);
    player.SetPoint(POINT_HP, 50);
    EXPECT_EQ(damageToWolf(1000), 130);
    EXPECT_EQ(player.Point(POINT_HP), 63); // has stolen 10% of the damage

    WorldEntity& wolf = AddMonster(Wolf, arven);
    wolf.defence = 1000;
    const auto damageByWolf = [&](int32_t attack = 60) { // in addition to the player's defence
        player.SetPoint(POINT_HP, 90);
        Fights::Hit(server->GameWorld, wolf, player.Body(), attack + player.Point(POINT_DEF_GRADE));
        return 90 - player.Point(POINT_HP);
    };
    player.SetPoint(POINT_DX, -2); // never evades; at 0, the chance is still 1 percent
    EXPECT_EQ(damageByWolf(), 60);
    // The defence becomes 80. An eighth of the attack, which is 80 as well, gets through.
    player.SetPoint(POINT_DEF_GRADE_BONUS, 80 - player.Point(POINT_DEF_GRADE));
    EXPECT_EQ(damageByWolf(0), 10) << "no armour stops all of it";
    for (const EnumPointTypes shield : {POINT_BLOCK, POINT_DODGE})
    {
        player.SetPoint(shield, 100);
        EXPECT_EQ(damageByWolf(), 0);
        player.SetPoint(shield, 0);
    }
    player.SetPoint(POINT_PENETRATE_PCT, 100);
    player.SetPoint(POINT_SLOW_PCT, 100);
    wolf.health = 1000;
    Fights::Hit(server->GameWorld, player.Body(), wolf, 100);
    EXPECT_EQ(wolf.health, 870); // 130 of damage, in spite of the wolf's defence of 1000
    EXPECT_TRUE(wolf.HasFlag(AFFECT_SLOW));

    player.SetPoint(POINT_NEXT_EXP, 1'000'000);
    damageToWolf(1); // kills it
    const int32_t usualExperience = player.Point(POINT_EXP);
    player.SetPoint(POINT_EXP_DOUBLE_BONUS, 100);
    damageToWolf(1);
    EXPECT_EQ(player.Point(POINT_EXP), 3 * usualExperience); // the first wolf once, the second one twice

    const ItemPos ring(Equipment_Unique1);
    player.inventory.Put(ring, MakeItem(71001, 1)); // lasts for an hour while it is worn
    player.PassTime(1800);
    EXPECT_EQ(arven.WaitFor<PacketGCItemUpdate>().Sockets[0], 1800) << "the player should see that half is left";
    player.PassTime(1800);
    EXPECT_FALSE(player.inventory.ItemAt(ring));

    constexpr uint32_t ParadeSword = 40101; // lasts for 30 days
    player.inventory.Put(ItemPos(Equipment_Start + WEAR_COSTUME_WEAPON), {.Vnum = ParadeSword, .Count = 1});
    player.PassTime(1);
    EXPECT_GT(arven.WaitFor<PacketGCItemUpdate>().Sockets[0], 0) << "its time should begin";
}

// Bonuses count while the item is worn, and only once after several logins.
TEST_F(Possessions, WornBonusesStonesAndJewelsCount)
{
    constexpr uint32_t Sword = 10, Stone = 28030, Bracelet = 14000;
    GameItemData sword{.Vnum = Sword, .Count = 1, .Sockets = {Stone}};
    sword.Attr[0] = {APPLY_ATTBONUS_ANIMAL, 10};
    // The sockets of the bracelet: jewels, places for them, and the seconds that the last jewel has left.
    for (const GameItemData& item : {sword, GameItemData{.Vnum = Bracelet, .Count = 1, .Sockets = {2, 3, 100}}})
        server->GameWorld.FindAccount("a")->characters[0].items.Items[EquipmentCellFor(*FindItemKind(item.Vnum))] =
            item;
    server->GameWorld.FindAccount("a")->characters[0].items.Items[Belt_Inventory_Slot_Start] = sword; // isn't worn
    for (const bool isFirstLogin : {true, false})
    {
        TestPlayer arven(*server, "a");
        GameConnection& player = *arven.connection;
        const auto gainOf = [&](EnumPointTypes point) { return player.Point(point) - player.PermanentPoints()[point]; };
        EXPECT_EQ(player.Point(POINT_ATTBONUS_ANIMAL), 10);
        EXPECT_EQ(player.Point(POINT_ATT_GRADE_BONUS), 5); // from the stone
        EXPECT_EQ(gainOf(POINT_MAX_HP), 4) << "two jewels give a fifth of the bracelet's 20";
        if (isFirstLogin) continue;
        player.inventory.Take(Sword, 1); // the one in the bag comes first
        player.inventory.Take(Sword, 1);
        EXPECT_EQ(player.Point(POINT_ATTBONUS_ANIMAL) + player.Point(POINT_ATT_GRADE_BONUS), 0);
    }
}

TEST_F(Possessions, StartEquipmentGivesItsBonuses)
{
    constexpr uint32_t Armour = 11210; // health +80
    server->GameWorld.FindAccount("a")->characters[0].startEquipment = {{Armour}};
    TestPlayer arven(*server, "a");
    GameConnection& player = *arven.connection;
    const int32_t basicHealth = 600 + 40 * player.Point(POINT_HT);
    EXPECT_EQ(player.Point(POINT_MAX_HP), basicHealth + 80);
    EXPECT_EQ(player.Point(POINT_HP), basicHealth + 80);
    player.inventory.Take(Armour, 1);
    EXPECT_EQ(player.Point(POINT_MAX_HP), basicHealth);
}

TEST_F(Possessions, StoredItemsCantBeWorn)
{
    constexpr uint32_t Sword = 10; // for any level
    const ItemPos storedSword(MALL, 0);
    TestPlayer arven(*server, "a");
    ItemContainer& mall = server->GameWorld.FindAccount("a")->mall;
    mall.Items[storedSword.Cell] = MakeItem(Sword, 1);
    arven.Say("/mall_password 000000");
    arven.Send(PacketCGItemUse{storedSword});
    arven.Send(PacketCGItemMove{storedSword, ItemPos(Equipment_Weapon), Inventory::WholeStack});
    arven.WaitForServer();
    EXPECT_TRUE(mall.Find(storedSword.Cell));
}

TEST_F(Possessions, ItemsShopGuildAndBuildingsAreSaved)
{
    const TemporaryFolder folder;
    const std::string file = folder / "characters";
    server->LoadAndAutosave(file);
    {
        TestPlayer arven(*server, "a");
        arven.connection->SetPoint(POINT_GOLD, 204711); // a guild costs most of it
        arven.connection->inventory.Put(ItemPos(Equipment_Weapon), MakeItem(17, 1));
        arven.connection->CurrentCharacter()->friends.insert("Ilveth \"the tall\"");
        arven.Send(PacketCGGuildAnswerMake{"Night Owls"});
        arven.Say("/setblockmode 8"); // refuses whispers
        arven.WaitForLine("setblockmode 8");
        server->GameWorld.Add(TYPE_BUILDING, 14013, {100.5f, 200}, server->GameWorld.NewVid()).fixedAngle = 90;
        arven.connection->travel.Warp(server->GameWorld.atlas.Find("map_b1/square")->position);
        OfflineShop& shop = server->GameWorld.offlineShops[arven.connection->Id()];
        shop.Info.Name = "Arven@Blades";
        shop.Earned = 5'000'000'000;
        for (const uint32_t id : {7u, 700u})
            shop.Items.push_back({.ItemId = id, .PriceInfo = {900}, .Item = {.Vnum = 18, .Count = 1}});
        shop.ReturnToOwner(7);
    }
    server.reset();
    server.emplace(World::Read(Wilds));
    server->LoadAndAutosave(file);
    TestPlayer arven(*server, "a");
    EXPECT_EQ(arven.connection->Point(POINT_GOLD), 4711);
    EXPECT_EQ(arven.connection->inventory.ItemAt(ItemPos(Equipment_Weapon))->Vnum, 17u);
    EXPECT_TRUE(arven.connection->CurrentCharacter()->friends.contains("Ilveth \"the tall\""));
    EXPECT_EQ(server->GameWorld.atlas.MapAt(arven.connection->Body().Destination()), "map_b1");
    const OfflineShop& shop = server->GameWorld.offlineShops[arven.connection->Id()];
    EXPECT_EQ(shop.Earned, 5'000'000'000u);
    arven.WaitForLine("<{SAY_SHOP_SOLD}>");
    EXPECT_TRUE(shop.Items.size() == 1 && shop.Items[0].Item.Vnum == 18 && shop.Returned.size() == 1 &&
                shop.Returned[0].Id == 7);
    EXPECT_GT(server->GameWorld.NewId(), 700u) << "new offers get new IDs";
    EXPECT_EQ(server->GameWorld.guilds.Of(arven.connection->CurrentCharacter()->info.Id),
              server->GameWorld.guilds.Find("Night Owls"));
    const auto isBuilding = [](const auto& entry) {
        const WorldEntity& entity = *entry.second;
        return entity.type == TYPE_BUILDING && entity.fixedAngle == 90 && entity.Destination().x == 100.5f;
    };
    EXPECT_EQ(std::ranges::count_if(server->GameWorld.entities, isBuilding), 1);
    TestPlayer ilveth(*server, "b");
    EXPECT_NE(ilveth.Vid(), arven.Vid());
    ilveth.Send(PacketCGWhisper{"Arven", "Are you there?"});
    EXPECT_EQ(ilveth.WaitFor<PacketGCWhisper>().Type, WHISPER_TYPE_TARGET_BLOCKED);
}

// IDs that are too high for characters would make the saved game unreadable.
TEST_F(Possessions, ChatUsesNoIdsOfCharacters)
{
    TestPlayer arven(*server, "a");
    const uint32_t lastId = server->GameWorld.NewId();
    arven.Say("Hello");
    arven.Send(PacketCGWhisper{"Arven", "Hello"});
    arven.WaitForServer();
    EXPECT_EQ(server->GameWorld.NewId(), lastId + 1);
}

// A quick slot holds a byte, which can't name the cells of the belt.
TEST_F(Possessions, QuickSlotDoesntFollowItemIntoBelt)
{
    constexpr int FirstCell = Belt_Inventory_Slot_Start, SameByte = uint8_t(FirstCell);
    TestPlayer arven(*server, "a");
    GameConnection& player = *arven.connection;
    const ItemPos bag(100), belt(FirstCell);
    player.inventory.Put(ItemPos(SameByte), MakeItem(18, 1));
    player.inventory.Put(bag, MakeItem(27001, 5));
    player.CurrentCharacter()->quickSlots[0] = {SLOT_TYPE_INVENTORY, uint8_t(bag.Cell)};
    player.inventory.MoveItem(bag, belt, 0);
    ASSERT_TRUE(player.inventory.ItemAt(belt));
    EXPECT_EQ(player.CurrentCharacter()->quickSlots[0], QuickSlot()) << "it should show neither potion nor sword";

    player.CurrentCharacter()->emptySlots = {{0, 27001}};
    player.quickSlots.Refill(belt.Cell, *FindItemKind(27001));
    EXPECT_FALSE(player.CurrentCharacter()->emptySlots.empty()) << "it should go on waiting for a potion in the bag";
}

TEST_F(Possessions, RefiningChangesOnlyOfferedItem)
{
    constexpr uint32_t Scroll = 76016, StrongScroll = 71032, WeakSword = 10, StrongSword = 18;
    server->GameWorld.refinings = {{1, 0, 100, {}}, {9, 0, 100, {}}}; // free, and always successful
    server->GameWorld.scrolls = {{.Vnum = Scroll, .Most = 4}, {.Vnum = StrongScroll}};
    TestPlayer arven(*server, "a");
    GameConnection& player = *arven.connection;
    const ItemPos target(100), scroll(110);
    player.inventory.Put(target, MakeItem(WeakSword, 1));
    player.inventory.Put(scroll, MakeItem(Scroll, 5));
    for (const uint32_t sword : {StrongSword, WeakSword})
    {
        player.refining.Offer(target, scroll);
        player.inventory.Put(target, MakeItem(sword, 1));
        arven.Send(PacketCGRefineItem{target.Cell});
        arven.WaitForServer();
        EXPECT_EQ(player.inventory.ItemAt(target)->Vnum, sword == WeakSword ? WeakSword + 1 : StrongSword);
        player.inventory.Put(target, MakeItem(WeakSword, 1));
    }
    player.inventory.Put(target, MakeItem(StrongSword, 1));
    player.inventory.Put(scroll, MakeItem(StrongScroll, 1));
    player.refining.Offer(target, scroll);
    player.inventory.Put(scroll, MakeItem(Scroll, 1));
    arven.Send(PacketCGRefineItem{target.Cell});
    arven.WaitForServer();
    EXPECT_EQ(player.inventory.ItemAt(target)->Vnum, StrongSword) << "the weak scroll suits only weak swords";
}

// An unfinished card game is paid out, even when the server ends. Expired mails are deleted.
TEST_F(Possessions, LeavingPlayerGetsCardPrize)
{
    const TemporaryFolder folder;
    constexpr uint32_t Deck = 79505, Prize = 27001; // the prize for few points
    server->LoadAndAutosave(folder / "characters");
    {
        TestPlayer arven(*server, "a");
        arven.connection->SetPoint(POINT_GOLD, 40'000); // enough for a game, see CardGamePrice
        arven.connection->inventory.Put(Deck);
        arven.Say("/cards o");
        arven.WaitForLine("cards open");
        for (const char* title : {"Old", "New"})
            arven.connection->mailbox.SendMail({.Title = title});
        server->GameWorld.FindAccount("a")->mails[0].ExpirtTime = 1;
        server.reset();
    }
    server.emplace(World::Read(Wilds));
    server->LoadAndAutosave(folder / "characters");
    TestPlayer arven(*server, "a");
    EXPECT_EQ(arven.connection->inventory.CountOwned(Prize), 10u);
    const auto& mails = server->GameWorld.FindAccount("a")->mails;
    EXPECT_TRUE(mails.size() == 1 && mails[0].Title == "New");
    arven.connection->mailbox.SendMail({.Title = "Newest"});
    EXPECT_NE(mails[0].MailId, mails[1].MailId);
}

TEST_F(Possessions, CardMovesWaitWhileFieldIsFull)
{
    TestPlayer arven(*server, "a");
    arven.connection->SetPoint(POINT_GOLD, 40'000); // enough for a game, see CardGamePrice
    constexpr uint32_t Deck = 79505;
    arven.connection->inventory.Put(Deck);
    for (const char* move : {"o", "a 0", "a 1", "a 2", "p"}) // opens the board, plays three cards, and deals
        arven.Say(std::string("/cards ") + move);
    arven.WaitForLine("cards remaincard 16"); // of 24; 5 were dealt at first, and 3 after the pause
}

TEST_F(Possessions, PrivateShopRefusesItemsThatCantBeGiven)
{
    TestPlayer arven(*server, "a");
    constexpr uint32_t Crate = 50011, Potion = 27001;
    for (const auto& [vnum, reply] :
         {std::pair(Crate, SUBHEADER_GC_SHOP_ERROR), std::pair(Potion, SUBHEADER_GC_SHOP_OPEN_OWNER)})
    {
        arven.connection->inventory.ContainerOf(INVENTORY)->Items = {{0, MakeItem(vnum, 1)}};
        // Offers the item from cell 0 of the bag for 100 gold, in cell 0 of the shop.
        arven.Send(PacketCGMyShop{"Things", {{vnum, 1, ItemPos(0), 100, 0}}});
        arven.WaitFor<PacketGCNewOfflineshop>(
            [&](const PacketGCNewOfflineshop& packet) { return packet.SubHeader == reply; });
    }
}

TEST_F(Possessions, PartyMembersShareLoot)
{
    TestPlayer arven(*server, "a"), ilveth(*server, "b");
    constexpr uint32_t Potion = 27001;
    const auto pickUp = [&] { // an item of the other player
        server->GameWorld.DropOnGround(MakeItem(Potion, 1), arven.connection->Body().Destination(),
                                       arven.connection->Body());
        ilveth.Send(PacketCGItemPickUp{server->GameWorld.ground.rbegin()->first});
    };
    pickUp();
    ilveth.WaitForLine("SAY_NOT_YOURS");
    server->GameWorld.parties.all.push_back(
        {.leader = arven.connection->Id(), .members = {{arven.connection->Id(), {}}, {ilveth.connection->Id(), {}}}});
    pickUp();
    EXPECT_TRUE(FramesUntil([&] { return ilveth.connection->inventory.CountOwned(Potion) == 1; }));
}

TEST_F(Possessions, RandomRequestsEarnNothing)
{
    TestPlayer arven(*server, "a");
    WorldEntity& wolf = AddMonster(Wolf, arven);
    wolf.SetPosition(wolf.Destination() + glm::vec2(60, 0)); // out of reach, also of arrows and skills
    std::mt19937 random(7);
    const auto any = [&](uint32_t end) { return uint32_t(random() % end); }; // below `end`
    const auto vid = [&] {                                                   // often of something that exists
        if (any(2)) return wolf.Vid();
        return any(2) ? any(3000) : uint32_t(random());
    };
    for (int i = 0; i < 20'000; ++i)
    {
        switch (any(9))
        {
        case 0: arven.Send(PacketCGAttack{uint8_t(any(256)), vid(), any(9)}); break;
        case 1: arven.Send(PacketCGUseSkill{int32_t(random()), vid()}); break;
        case 2: arven.Send(PacketCGItemPickUp{vid()}); break;
        case 3: arven.Send(PacketCGShoot{uint8_t(any(256))}); break;
        case 4:
            arven.Send(PacketCGMove{uint8_t(any(256)), uint8_t(any(256)), uint8_t(any(256)), int32_t(random()),
                                    int32_t(random()), any(99), any(99)});
            break;
        case 5: arven.Send(PacketCGSyncPosition{{{vid(), int32_t(any(INT32_MAX)), int32_t(any(INT32_MAX))}}}); break;
        case 6: arven.Send(PacketCGFlyTargeting{vid(), int32_t(random()), int32_t(random())}); break;
        case 7:
            arven.Send(
                PacketCGItemMove{{INVENTORY, int32_t(any(300))}, {INVENTORY, int32_t(any(300))}, uint8_t(any(256))});
            break;
        default: arven.Say(std::array{"/pvp 1", "/ride", "/user_horse_ride", "/PKMode 9", "/restart_town"}[any(5)]);
        }
        if (i % 500 == 0) Frames(2);
    }
    arven.WaitForServer();
    EXPECT_EQ(arven.connection->Point(POINT_GOLD), StartGold);
    EXPECT_EQ(arven.connection->Point(POINT_EXP), 0);
}
