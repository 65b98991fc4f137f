#include "data/Tables.h"
#include "core/GameTypes.h"
#include "data/CollectionTables.h"
#include "data/MobTables.h"
#include "data/WorldTables.h"
#include "net/packets/CGPlay.h"
#include "net/packets/GCChat.h"
#include "net/packets/GCQuest.h"
#include "net/packets/GCWorld.h"
#include "runtime/Find.h"
#include "server/world/Fights.h"
#include "server/world/ItemUpgrades.h"
#include "testing/TableTest.h"

using namespace DevServer;
using namespace DevServer::Testing;
using GameMain::MetaData::MobData;

namespace
{
constexpr uint32_t Races[] = {MAIN_RACE_WARRIOR_M, MAIN_RACE_ASSASSIN_W, MAIN_RACE_SURA_M, MAIN_RACE_SHAMAN_W,
                              MAIN_RACE_WOLFMAN_M};

// True for items that are used by themselves, not worn or used on other items.
bool IsForUse(const ItemData& kind)
{
    constexpr EnumItemType Types[] = {ITEM_TYPE_GIFTBOX,   ITEM_TYPE_BLEND,       ITEM_TYPE_SKILLBOOK,
                                      ITEM_TYPE_POLYMORPH, ITEM_TYPE_SKILLFORGET, ITEM_TYPE_LOTTERY,
                                      ITEM_TYPE_USE};
    return std::ranges::count(Types, kind.Type) && !IsUsedOnItems(kind);
}

// Returns the item in all states that tools need: new, with bonuses, with a place for jewels, with a whole or a cracked
// stone.
std::vector<GameItemData> StatesOf(uint32_t vnum)
{
    std::vector<GameItemData> states(6, MakeItem(vnum, 1));
    for (size_t i = 0; i < 4; ++i)
        states[1].Attr[i] = {uint8_t(APPLY_STR + i), 1};
    states[2].Attr[0] = {APPLY_STR, 1};
    states[3].Sockets[1] = 1;
    states[4].Sockets[0] = 28030;
    states[5].Sockets[0] = BrokenStone;
    return states;
}

// A reward of an NPC, a quest, a mail, a collection, a chest, an event or the calendar.
struct Payment
{
    uint32_t vnum;
    int32_t level; // that the player has by then
    std::string by;
};

// The world of the game with its tables. These tests have to pass however the game is balanced.
struct PlayedWorld : TableTest
{
    PlayedWorld()
    {
        server.emplace(World::Load("devserver/world.json"));
        CollectGiven();
        CollectPayments();
    }
    void CollectGiven()
    {
        const World& world = server->GameWorld;
        for (const GivenItem& item : world.start.items)
            given.insert(item.Vnum);
        for (const Npc& npc : world.npcs)
        {
            for (const PacketShopTab& tab : npc.Shop)
            {
                EXPECT_TRUE(&tab == npc.Shop.data() || tab.CoinType == SHOP_COIN_TYPE_SECONDARY_COIN)
                    << npc.Race << " shows nobody " << tab.Name;
                for (const GameShopItemData& item : tab.Items)
                    given.insert(item.Vnum);
            }
            for (const Recipe& recipe : npc.Recipes)
                given.insert(recipe.Vnum);
            for (const DialogPage& page : npc.Pages)
                for (const GivenItem& item : page.Items)
                    given.insert(item.Vnum);
        }
        for (const Quest& quest : world.quests)
            for (const DialogPage& page : quest.Pages)
            {
                for (const GivenItem& item : page.Items)
                    given.insert(item.Vnum);
                for (const QuestRewardItem& item : page.Rewards)
                    given.insert(item.ItemId);
            }
        AddRefined(certain = given);
        for (const Drop& drop : world.monsters.drops)
            for (const DropItem& item : drop.Items)
                given.insert(item.Vnum);
        for (const DropItem& fish : world.fishes)
            given.insert(fish.Vnum);
        for (const auto& [owner, shop] : world.offlineShops)
            for (const OfflineshopItemInfo& item : shop.Items)
                given.insert(item.Item.Vnum);
        AddRefined(given);
    }
    static void AddRefined(std::set<uint32_t>& things) // adds what refining makes of them
    {
        things.erase(0);
        for (const uint32_t vnum : std::set(things))
            for (const ItemData* kind = FindItemKind(vnum); kind && kind->RefinedId;
                 kind = FindItemKind(uint32_t(kind->RefinedId)))
                things.insert(uint32_t(kind->RefinedId));
    }
    static constexpr int32_t Newcomer = 1, Comer = 10; // levels; players who come each day aren't new for long
    void CollectPayments()
    {
        for (const Npc& npc : server->GameWorld.npcs)
            for (const DialogPage& page : npc.Pages)
                for (const GivenItem& item : page.Items)
                    payments.push_back({item.Vnum, Newcomer, "people"});
        for (const Quest& quest : server->GameWorld.quests)
            for (const DialogPage& page : quest.Pages)
            {
                for (const GivenItem& item : page.Items)
                    payments.push_back({item.Vnum, std::max(quest.Level, Newcomer), quest.Title});
                for (const QuestRewardItem& item : page.Rewards)
                    payments.push_back({item.ItemId, Newcomer, quest.Title});
            }
        for (const Account& account : server->GameWorld.accounts)
            for (const Mail& mail : account.mails)
                for (const MailReward& item : mail.Rewards)
                    payments.push_back({item.Vnum, account.characters[0].info.Level, mail.Title});
        for (const auto& collection : GameMain::MetaData::Collection::All())
            payments.push_back({uint32_t(collection.RewardItemId), Comer, "a collection"});
        for (const char* kind : {"mails", "events", "attendance", "chests"})
            CollectFrom(*server->GameWorld.web.Find(kind), kind);
        EXPECT_GT(payments.size(), 150u);
    }
    void CollectFrom(const Json& web, const std::string& by)
    {
        if (const Json* item = web.Find("itemId")) payments.push_back({uint32_t(*item->As<int32_t>()), Comer, by});
        if (const auto* list = web.As<Json::Array>())
            for (const Json& entry : *list)
                CollectFrom(entry, by);
        if (const auto* object = web.As<Json::Object>())
            for (const auto& [name, entry] : *object)
                CollectFrom(entry, by);
    }
    std::map<uint32_t, std::string> Wanted() const // items that are a price or a material, and what for
    {
        std::map<uint32_t, std::string> wanted{
            {50604, "new stones"}, {70065, "costumes"}, {27996, "skills"}, {80017, "the court"}};
        for (const uint32_t tool : {55001, 28030, 50300, 71085, 50621})
            wanted.emplace(tool, "what quests want to be done");
        const auto add = [&](const std::vector<GivenItem>& items, std::string_view by) {
            for (const GivenItem& item : items)
                wanted.emplace(item.Vnum, by);
        };
        for (const Refining& one : server->GameWorld.refinings)
            add(one.Materials, "refining");
        for (const Npc& npc : server->GameWorld.npcs)
            for (const Recipe& recipe : npc.Recipes)
            {
                add(recipe.Materials, "a recipe");
                add(recipe.OneOf, "a recipe");
            }
        for (const Quest& quest : server->GameWorld.quests)
            for (const DialogPage& page : quest.Pages)
            {
                add(page.Needs, quest.Title);
                for (const QuestRewardItem& item : page.Rewards)
                    wanted.emplace(item.RequiredItemId, quest.Title);
            }
        for (const auto& building : GameMain::MetaData::GuildBuilding::All())
            add(MaterialsOf(building), building.name);
        for (const auto& one : GameMain::MetaData::CollectionItem::All())
            wanted.emplace(uint32_t(one.ItemId), "a collection");
        wanted.erase(0);
        return wanted;
    }
    static bool HasSuch(const std::set<uint32_t>& things, auto test)
    {
        return std::ranges::any_of(things, [&](uint32_t vnum) { return test(*FindItemKind(vnum)); });
    }
    bool HelpsOthers(const ItemData& tool, uint32_t race, int32_t level) const
    {
        if (tool.IsKey()) return HasSuch(given, [](const ItemData& box) { return box.Type == ITEM_TYPE_TREASURE_BOX; });
        const RefineScroll* scroll =
            Platform::FindBy(server->GameWorld.scrolls, uint32_t(tool.Id), &RefineScroll::Vnum);
        return HasSuch(certain, [&](const ItemData& kind) {
            if (!kind.CanBeUsedBy(race, level)) return false;
            if (tool.IsRefineScroll()) return scroll && kind.HasNextGrade() && int32_t(kind.GetRefine()) < scroll->Most;
            return std::ranges::any_of(StatesOf(uint32_t(kind.Id)),
                                       [&](GameItemData& target) { return UpgradeItem(tool, target).IsDone; });
        });
    }
    std::set<uint32_t> given, certain; // with and without items that only luck brings
    std::vector<Payment> payments;
};
}

TEST_F(PlayedWorld, HasEnemiesAndGearForEachLevel)
{
    const World& world = server->GameWorld;
    for (int32_t level = 1; level <= 60; ++level)
    {
        std::set<uint32_t> common;
        for (const Spawn& spawn : world.monsters.spawns)
            if (const MobData* kind = MobData::GetEntityByKeyKey_Id(int32_t(spawn.Race));
                kind->Type == TYPE_ENEMY && std::abs(kind->Level - level) <= 3)
                common.insert(spawn.Race);
        EXPECT_GE(common.size(), 3u) << "level " << level;
        for (const uint32_t race : Races)
            for (const EnumItemType type : {ITEM_TYPE_WEAPON, ITEM_TYPE_ARMOR})
                EXPECT_TRUE(std::ranges::any_of(given,
                                                [&](uint32_t vnum) {
                                                    const ItemData* kind = FindItemKind(vnum);
                                                    return kind->Type == type && kind->HasNextGrade() &&
                                                           kind->CanBeUsedBy(race, level) &&
                                                           (level <= 11 || !kind->CanBeUsedBy(race, level - 11));
                                                }))
                    << "level " << level << ", race " << race;
    }
}

TEST_F(PlayedWorld, StarsCallMonstersOfTheirLevel)
{
    World& world = server->GameWorld;
    std::vector<WorldEntity*> stars;
    for (const auto& [vid, one] : world.entities)
        if (one->type == TYPE_STONE) stars.push_back(one.get());
    for (WorldEntity* star : stars)
    {
        const uint32_t next = world.NewVid();
        Fights::ApplyDamage(world, *star, star->maxHealth / 2, DAMAGE_NORMAL, nullptr);
        const WorldEntity* called = world.FindEntity(next + 1);
        ASSERT_TRUE(called) << star->race;
        EXPECT_LE(std::abs(int(called->level) - int(star->level)), 5) << star->race << " calls " << called->race;
    }
}

TEST_F(PlayedWorld, WantedItemsAndEnemiesExist)
{
    for (const auto& [vnum, by] : Wanted())
        EXPECT_TRUE(given.contains(vnum)) << vnum << " for " << by;
    for (const Quest& quest : server->GameWorld.quests)
        for (const DialogPage& page : quest.Pages)
            for (const Kills& wanted : page.Kills)
                EXPECT_TRUE(Platform::FindBy(server->GameWorld.monsters.spawns, wanted.Race, &Spawn::Race))
                    << wanted.Race << " for " << quest.Title;
    for (const uint32_t vnum : given) // items that need another one, as their tooltips say
    {
        const ItemData& kind = *FindItemKind(vnum);
        const auto isGiven = [&](auto test) {
            EXPECT_TRUE(HasSuch(given, test)) << "for " << vnum << " " << kind.name;
        };
        if (kind.Type == ITEM_TYPE_ARMOR &&
            (kind.SubType == ARMOR_WRIST || kind.SubType == ARMOR_NECK || kind.SubType == ARMOR_EAR))
            isGiven([&](const ItemData& jewel) {
                return uint32_t(jewel.Id) == GetAccessoryMaterialId(vnum, kind.SubType);
            });
        if (kind.Type == ITEM_TYPE_BELT)
            isGiven([](const ItemData& jewel) {
                return jewel.Type == ITEM_TYPE_USE && jewel.SubType == USE_PUT_INTO_BELT_SOCKET;
            });
        if (kind.Type == ITEM_TYPE_TREASURE_BOX) isGiven([](const ItemData& key) { return key.IsKey(); });
        if (kind.Type == ITEM_TYPE_WEAPON && kind.SubType == WEAPON_BOW)
            isGiven([](const ItemData& arrow) { return arrow.SubType == WEAPON_ARROW; });
    }
}

TEST_F(PlayedWorld, RewardsCanBeUsed)
{
    const auto wanted = Wanted();
    for (const auto& [vnum, level, by] : payments)
    {
        const ItemData* kind = FindItemKind(vnum);
        ASSERT_TRUE(kind) << vnum << " by " << by;
        const bool isPet = kind->Type == ITEM_TYPE_PET && (kind->SubType == PET_EGG || kind->SubType == PET_FEEDSTUFF);
        const bool isBox =
            kind->Type == ITEM_TYPE_TREASURE_BOX && server->GameWorld.web["chests"].Find(std::to_string(vnum));
        const auto isOfUse = [&](uint32_t race) {
            return kind->CanBeUsedBy(race, level) &&
                   (IsUsedOnItems(*kind) ? HelpsOthers(*kind, race, level)
                                         : IsForUse(*kind) || EquipmentCellFor(*kind) >= 0 || isPet || isBox);
        };
        EXPECT_TRUE(wanted.contains(vnum) || std::ranges::all_of(Races, isOfUse))
            << vnum << " " << kind->name << " by " << by << ", for somebody of level " << level;
    }
}

TEST_F(PlayedWorld, OffersShowLifetimeOfItems)
{
    for (const Quest& quest : server->GameWorld.quests)
        for (const DialogPage& page : quest.Pages)
            for (const QuestRewardItem& offer : page.Rewards)
            {
                const auto limit = FindItemKind(offer.ItemId)->GetLimit(0);
                EXPECT_EQ(offer.Time, limit.Type == LIMIT_REAL_TIME ? uint32_t(limit.Value) : 0) << offer.ItemId;
            }
}

TEST_F(PlayedWorld, BuyingAndSellingEarnsNothing)
{
    const auto expect = [](uint32_t vnum, double price) {
        const ItemData* kind = FindItemKind(vnum);
        if (!kind || kind->IsAntiFlag(ANTI_SELL) || kind->Is1GoldItem()) return;
        EXPECT_LT(kind->SellItemPrice, std::max(price, 1.0)) << vnum;
    };
    for (const Npc& npc : server->GameWorld.npcs)
        for (const PacketShopTab& tab : npc.Shop)
            for (const GameShopItemData& item : tab.Items)
                if (item.Vnum && tab.CoinType == SHOP_COIN_TYPE_GOLD)
                    expect(item.Vnum, item.Price ? double(item.Price) / std::max<int>(item.Count, 1)
                                                 : FindItemKind(item.Vnum)->BuyItemPrice);
    for (const auto& [owner, shop] : server->GameWorld.offlineShops)
        for (const OfflineshopItemInfo& item : shop.Items)
            expect(item.Item.Vnum, double(item.PriceInfo.Gold) / item.Item.Count);

    const auto worthOf = [this](uint32_t vnum) { // of a chest: all that it holds
        double worth = double(FindItemKind(vnum)->SellItemPrice);
        if (const Json* held = server->GameWorld.web["chests"].Find(std::to_string(vnum)))
            for (const Json& item : *held->As<Json::Array>())
                worth +=
                    double(FindItemKind(uint32_t(Number(item, "itemId")))->SellItemPrice) * Number(item, "quantity");
        return worth;
    };
    for (const Quest& quest : server->GameWorld.quests)
        for (const DialogPage& page : quest.Pages)
            for (const QuestRewardItem& offer : page.Rewards)
                if (const ItemData* asked = FindItemKind(offer.RequiredItemId))
                    EXPECT_LE(worthOf(offer.ItemId) * offer.Count,
                              offer.RequiredGold + double(asked->BuyItemPrice) * offer.RequiredCount)
                        << offer.ItemId;
}

TEST_F(PlayedWorld, UsableItemsHaveAnEffect)
{
    constexpr int32_t Cell = 100;
    TestPlayer arven(*server, "corvane");
    GameConnection& player = *arven.connection;
    for (const Payment& one : payments)
        given.insert(one.vnum);
    for (const uint32_t vnum : given)
    {
        const ItemData& kind = *FindItemKind(vnum);
        if (kind.Type == ITEM_TYPE_USE && IsUsedOnItems(kind))
            EXPECT_TRUE(kind.GetUseType() != "USE_UNKNOWN_TYPE" || kind.HasFlag(ITEM_APPLICABLE))
                << vnum << " can't be laid on anything";
        if (!IsForUse(kind) || kind.SubType == USE_TALISMAN || kind.SubType == USE_MOVE)
            continue; // the last two warp the player
        player.inventory.ContainerOf(INVENTORY)->Items.clear();
        player.inventory.Put(ItemPos(Cell), MakeItem(vnum, 1));
        arven.packets.clear();
        arven.Send(PacketCGItemUse{ItemPos(Cell)});
        player.RecordOnly<PacketCGPong>();
        player.Ping();
        NextRequest<PacketCGPong>(player);
        const auto isNothing = [](const auto& packet) {
            return packet->OpCode == PacketGCChat::Header &&
                   packet->template As<PacketGCChat>().Message.find("SAY_NOTHING") != std::string::npos;
        };
        EXPECT_FALSE(std::ranges::any_of(arven.packets, isNothing)) << vnum << " " << kind.name;
    }
}

TEST_F(PlayedWorld, MarkLeadsToGoalOfQuest)
{
    const struct
    {
        uint16_t quest;
        int32_t level;
        const char* place;
    } ways[] = {{10, 1, "map_a1/field-1"},   {13, 6, "map_a1/field-5"}, {15, 7, "map_a1/vein"},
                {16, 7, "map_a1/field-7"},   {16, 9, "map_a1/field-8"}, {20, 10, "map_a1/bank-2"},
                {21, 11, "map_a1/trader-8"}, {25, 17, "map_a1/field-5"}};
    for (const auto& [quest, level, name] : ways)
    {
        TestPlayer arven(*server, "corvane");
        arven.connection->SetPoint(POINT_LEVEL, level);
        arven.connection->inventory.ContainerOf(INVENTORY)->Items.clear();
        arven.connection->quests.Restart(quest);
        arven.connection->CurrentCharacter()->kills[{25, 8003}] = 1; // the star is dead, but its stone is lost
        arven.packets.clear();
        arven.Send(PacketCGScriptButton{quest});
        const Atlas::Place place = server->GameWorld.atlas.Find(name).value();
        const auto isThere = [&](const PacketGCTargetUpdate& mark) {
            return glm::distance(glm::vec2(mark.X, mark.Y), place.position) <= place.radius;
        };
        arven.WaitFor<PacketGCTargetUpdate>(isThere);
        EXPECT_FALSE(HasFailure()) << "quest " << quest << ", level " << level;
    }
}

// There has to be a way at each step, for a player without items who starts in the village.
TEST_F(PlayedWorld, EachStepOfQuestHasAWay)
{
    // The quest's button says how.
    constexpr QuestObjective Anywhere[] = {QuestObjective::COLLECT, QuestObjective::PET,   QuestObjective::RIDE,
                                           QuestObjective::READ,    QuestObjective::BONUS, QuestObjective::JEWEL};
    TestPlayer(*server, "corvane");
    Character& character = server->GameWorld.accounts[0].characters[0];
    const auto expectWay = [&](const Quest& quest, const char* step) {
        character.takenQuests = {quest.Index};
        character.doneQuests.clear();
        character.points[POINT_LEVEL] = quest.Level;
        TestPlayer arven(*server, "corvane");
        arven.WaitFor<PacketGCTargetUpdate>([](const auto&) { return true; });
        EXPECT_FALSE(HasFailure()) << "quest " << quest.Index << ", " << step;
    };
    for (const Quest& quest : server->GameWorld.quests)
    {
        if (!quest.Level) continue;
        const DialogPage& last = quest.Pages.back();
        character.items.Items.clear();
        character.kills.clear();
        character.objectives.clear();
        if (!last.Kills.empty()) expectWay(quest, "to fight");
        for (const Kills& wanted : last.Kills)
            character.kills[{quest.Index, wanted.Race}] = wanted.Count;
        const auto canBeLost = [](const GivenItem& item) { return !FindItemKind(item.Vnum)->IsAntiFlag(ANTI_DROP); };
        if (std::ranges::any_of(last.Needs, canBeLost) ||
            (last.Did != QuestObjective::NONE && !std::ranges::count(Anywhere, last.Did)))
            expectWay(quest, "to get something");
        for (const GivenItem& item : last.Needs)
            character.items.Items[int32_t(&item - last.Needs.data())] = MakeItem(item.Vnum, uint8_t(item.Count));
        character.objectives.insert(last.Did);
        expectWay(quest, "to be paid");
    }
    character.takenQuests.clear();
    character.items.Items.clear();
    character.points[POINT_LEVEL] = 3;
    TestPlayer(*server, "corvane");
    EXPECT_EQ(character.takenQuests, std::set<uint16_t>{11})
        << "the next quest needs a letter, which the player doesn't have";
}

TEST_F(PlayedWorld, NoWayIsShownForItemThatPlayerCanRefine)
{
    constexpr uint16_t Cap = 11;
    constexpr uint32_t IronCap = 12200;
    TestPlayer(*server, "corvane");
    Character& character = server->GameWorld.accounts[0].characters[0];
    const auto isLed = [&](int32_t cell) {
        character.takenQuests = {Cap};
        character.doneQuests.clear();
        character.points[POINT_LEVEL] = 2;
        character.items.Items.clear();
        if (cell >= 0) character.items.Items[cell] = MakeItem(IronCap, 1);
        TestPlayer arven(*server, "corvane");
        arven.WaitFor<PacketGCQuestInfo>([](const auto& quest) { return quest.Index == Cap && quest.CounterValue; });
        arven.connection->RecordOnly<PacketCGPong>();
        arven.connection->Ping();
        NextRequest<PacketCGPong>(*arven.connection);
        return std::ranges::any_of(
            arven.packets, [](const auto& packet) { return packet->OpCode == PacketGCTargetCreateNew::Header; });
    };
    EXPECT_TRUE(isLed(-1)) << "to the market, as the cap is lost";
    EXPECT_FALSE(isLed(0));
}

// In Ravenmoor, the way to the wolves passes a gate.
TEST_F(PlayedWorld, AutoHuntPassesGatesThatItDoesntNeed)
{
    TestPlayer arven(*server, "corvane");
    const auto say = [&](const char* words) { arven.Send(PacketCGChat{CHAT_TYPE_TALKING, words}); };
    arven.connection->SetPoint(POINT_LEVEL, 6);
    arven.connection->quests.Restart(14);
    arven.packets.clear();
    say("/autoplay_on");
    arven.Send(PacketCGScriptButton{14});
    const glm::vec2 gate = server->GameWorld.atlas.Find("map_a1/gate-green")->position;
    // The quest before may lead there.
    arven.WaitFor<PacketGCTargetUpdate>([&](const auto& mark) { return glm::vec2(mark.X, mark.Y) != gate; });
    arven.connection->Body().SetPosition(gate);
    arven.connection->Update(Now());
    say("/enable_tutorial 1");
    arven.WaitFor<PacketGCChat>([](const auto& said) { return said.Message == "enable_tutorial 1"; });
    EXPECT_EQ(server->GameWorld.atlas.MapAt(arven.connection->Body().Destination()), "map_a1");
    say("/autoplay_off");
    arven.WaitFor<PacketGCWarp>([](const auto&) { return true; });
}

// New players take quests from everybody, and most of them are for higher levels.
TEST_F(PlayedWorld, QuestForHigherLevelDoesntChangeWay)
{
    constexpr uint16_t Letter = 46;
    constexpr uint32_t CountsWolves = 9014;
    TestPlayer(*server, "corvane");
    Character& character = server->GameWorld.accounts[0].characters[0];
    character.takenQuests = {Letter};
    character.points[POINT_LEVEL] = 3;
    const glm::vec2 smith = server->GameWorld.atlas.Find("map_a1/trader-1")->position;
    const auto isLed = [&](const auto& mark) { return glm::distance(glm::vec2(mark.X, mark.Y), smith) < 1; };
    {
        TestPlayer arven(*server, "corvane");
        arven.Send(PacketCGOnClick{server->GameWorld.FindNpc(CountsWolves)->Vid()});
        arven.Send(PacketCGScriptAnswer{0});
        arven.WaitFor<PacketGCQuestInfo>([](const auto& quest) { return quest.Index == 14; });
        arven.connection->inventory.Give(50013);
        arven.WaitFor<PacketGCTargetUpdate>(isLed);
    }
    TestPlayer arven(*server, "corvane"); // after a new login
    EXPECT_TRUE(isLed(arven.WaitFor<PacketGCTargetUpdate>([](const auto&) { return true; })));
}

TEST_F(PlayedWorld, PlayerCanRunOnBehindGate)
{
    constexpr float Ahead = 50;
    const World& world = server->GameWorld;
    for (const Gate& gate : world.gates)
    {
        {
            const TestPlayer runner(*server, "corvane");
            runner.connection->Body().SetPosition(world.atlas.Find(gate.Place)->position);
            runner.connection->Update(Now());
        }
        const TestPlayer arven(*server, "corvane");
        const glm::vec2 place = arven.connection->Body().Destination();
        EXPECT_LT(glm::distance(place, world.atlas.Find(gate.To)->position), 3) << gate.Place;
        const float facing = glm::radians(float(arven.connection->Body().direction) * 5);
        for (float way = 0; way < Ahead; ++way)
            for (const Gate& next : world.gates)
            {
                const Atlas::Place back = *world.atlas.Find(next.Place);
                EXPECT_GT(glm::distance(place + way * glm::vec2(std::sin(facing), std::cos(facing)), back.position),
                          back.radius)
                    << gate.Place;
            }
    }
}

TEST_F(PlayedWorld, ClickOnGateLeadsThroughIt)
{
    constexpr float StopsBefore = 2.9f;
    TestPlayer arven(*server, "corvane");
    const glm::vec2 gate = server->GameWorld.atlas.Find("map_c1/gate-green")->position;
    arven.connection->Body().SetPosition(gate + glm::vec2(0, StopsBefore));
    for (const auto& [vid, one] : server->GameWorld.entities)
        if (one->Destination() == gate) arven.Send(PacketCGOnClick{vid});
    arven.WaitFor<PacketGCWarp>([](const auto&) { return true; });
}

TEST_F(PlayedWorld, ReturnScrollLeadsToStoredPosition)
{
    const glm::uvec2 square(server->GameWorld.atlas.Find("map_b1/square")->position);
    for (const uint32_t unit : {100, 1}) // 1: stored by an older version
    {
        TestPlayer arven(*server, "corvane");
        arven.connection->inventory.Put(ItemPos(60),
                                        {.Vnum = 22010, .Count = 1, .Sockets = {square.x * unit, square.y * unit}});
        arven.Send(PacketCGItemUse{ItemPos(60)});
        EXPECT_EQ(arven.WaitFor<PacketGCWarp>().X, int32_t(square.x) * 100) << unit;
    }
}

// Auto-hunt leaves bosses and stars to the player, who is told so when a quest needs one.
TEST_F(PlayedWorld, AutoHuntTellsWhatItLeavesToPlayer)
{
    const struct
    {
        uint16_t quest;
        int32_t level;
        const char* told;
    } rows[] = {{22, 12, "BOSSES_BY_HAND"}, {25, 17, "STARS_BY_HAND"}};
    for (const auto& row : rows)
    {
        TestPlayer arven(*server, "corvane");
        arven.connection->SetPoint(POINT_LEVEL, row.level);
        arven.connection->quests.Restart(row.quest);
        arven.packets.clear();
        arven.Send(PacketCGChat{CHAT_TYPE_TALKING, "/autoplay_on"});
        arven.WaitFor<PacketGCChat>([&](const auto& said) { return said.Message.find(row.told) != std::string::npos; });
        EXPECT_FALSE(HasFailure()) << "quest " << row.quest;
    }
}

TEST_F(PlayedWorld, QuestButtonShowsGoalAndNpc)
{
    constexpr struct
    {
        uint16_t quest;
        std::array<std::string_view, 2> words;
    } hints[] = {{14, {"{[MOB value;106]}{12}", "QUEST_FOR}{[MOB value;9014]"}},
                 {18, {"QUEST_HOW_COLLECT", "QUEST_FOR}{[MOB value;9012]"}},
                 {20, {"[INSERT_IMAGE idx;27803|total;5]", "[DONE]"}}};
    for (const auto& [quest, words] : hints)
    {
        TestPlayer arven(*server, "corvane");
        arven.connection->inventory.ContainerOf(INVENTORY)->Items.clear();
        arven.connection->quests.Restart(quest);
        arven.Send(PacketCGScriptButton{quest});
        const auto said = arven.WaitFor<PacketGCScript>(
            [](const auto& script) { return script.Message.find("QUEST_FOR") != std::string::npos; });
        for (const std::string_view word : words)
            EXPECT_NE(said.Message.find(word), std::string::npos) << said.Message;
    }
}

// Players who return from a field to an NPC mustn't run into a gate.
TEST_F(PlayedWorld, NoGateIsBetweenFieldsAndNpcs)
{
    const Atlas& atlas = server->GameWorld.atlas;
    for (const Gate& gate : server->GameWorld.gates)
    {
        const Atlas::Place door = *atlas.Find(gate.Place);
        const std::string land = atlas.AreaAt(door.position);
        for (const Spawn& spawn : server->GameWorld.monsters.spawns)
            for (const Npc& npc : server->GameWorld.npcs)
                for (const std::string& name : npc.Places)
                {
                    const glm::vec2 from = atlas.Find(spawn.Place)->position, way = atlas.Find(name)->position - from;
                    if (atlas.AreaAt(from) != land || atlas.AreaAt(from + way) != land || glm::length(way) < 1)
                        continue;
                    const float share =
                        std::clamp(glm::dot(door.position - from, way) / glm::dot(way, way), 0.0f, 1.0f);
                    EXPECT_GT(glm::distance(door.position, from + way * share), door.radius)
                        << gate.Place << " between " << spawn.Place << " and " << name;
                }
    }
}
