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
// Each class has a man and a woman. For these tests, one of them is enough.
constexpr uint32_t Races[] = {MAIN_RACE_WARRIOR_M, MAIN_RACE_ASSASSIN_W, MAIN_RACE_SURA_M, MAIN_RACE_SHAMAN_W};

// Whether the item is used by itself, not worn or used on other items.
bool IsUsedAlone(const ItemData& kind)
{
    constexpr EnumItemType Types[] = {ITEM_TYPE_GIFTBOX,   ITEM_TYPE_BLEND,       ITEM_TYPE_SKILLBOOK,
                                      ITEM_TYPE_POLYMORPH, ITEM_TYPE_SKILLFORGET, ITEM_TYPE_LOTTERY,
                                      ITEM_TYPE_USE};
    return std::ranges::count(Types, kind.Type) && !IsUsedOnItems(kind);
}

// Returns the item in all states that tools for upgrades need.
std::vector<GameItemData> StatesOf(uint32_t vnum)
{
    constexpr uint32_t WholeStone = 28030;
    const GameItemData newItem = MakeItem(vnum, 1);
    GameItemData oneBonus = newItem, fourBonuses = newItem, jewelPlace = newItem, stone = newItem,
                 brokenStone = newItem;
    oneBonus.Attr[0] = {APPLY_STR, 1};
    for (size_t i = 0; i < 4; ++i)
        fourBonuses.Attr[i] = {uint8_t(APPLY_STR + i), 1};
    jewelPlace.Sockets[1] = 1; // room for one jewel
    stone.Sockets[0] = WholeStone;
    brokenStone.Sockets[0] = BrokenStone;
    return {newItem, oneBonus, fourBonuses, jewelPlace, stone, brokenStone};
}

// A reward of an NPC, a quest, a mail, a collection, a chest, an event or the calendar.
struct Reward
{
    uint32_t vnum;
    int32_t level; // that the player has by then
    std::string source;
};

// The world of the game with its tables. These tests have to pass however the game is balanced.
struct PlayedWorld : TableTest
{
    PlayedWorld()
    {
        server.emplace(World::Load("devserver/world.json"));
        CollectAvailable();
        CollectRewards();
    }
    // Fills `certain` and `available`.
    void CollectAvailable()
    {
        const World& world = server->GameWorld;
        for (const GivenItem& item : world.start.items)
            certain.insert(item.Vnum);
        for (const Npc& npc : world.npcs)
        {
            AddOffersOf(npc);
            AddRewardsOf(npc.Pages);
        }
        for (const Quest& quest : world.quests)
            AddRewardsOf(quest.Pages);
        AddRefined(certain);

        available = certain;
        for (const Drop& drop : world.monsters.drops)
            for (const DropItem& item : drop.Items)
                available.insert(item.Vnum);
        for (const DropItem& fish : world.fishes)
            available.insert(fish.Vnum);
        for (const auto& [owner, shop] : world.offlineShops)
            for (const OfflineshopItemInfo& item : shop.Items)
                available.insert(item.Item.Vnum);
        AddRefined(available);
    }
    void AddOffersOf(const Npc& npc)
    {
        for (const PacketShopTab& tab : npc.Shop)
        {
            const bool isVisible = &tab == npc.Shop.data() || tab.CoinType == SHOP_COIN_TYPE_SECONDARY_COIN;
            EXPECT_TRUE(isVisible) << "clients don't show the tab " << tab.Name << " of " << npc.Race;
            for (const GameShopItemData& item : tab.Items)
                certain.insert(item.Vnum);
        }
        for (const Recipe& recipe : npc.Recipes)
            certain.insert(recipe.Vnum);
    }
    void AddRewardsOf(const std::vector<DialogPage>& pages)
    {
        for (const DialogPage& page : pages)
        {
            for (const GivenItem& item : page.Items)
                certain.insert(item.Vnum);
            for (const QuestRewardItem& item : page.Rewards)
                certain.insert(item.ItemId);
        }
    }
    static void AddRefined(std::set<uint32_t>& items) // adds what refining makes of them
    {
        items.erase(0);
        for (const uint32_t vnum : std::set(items))
            for (const ItemData* kind = FindItemKind(vnum); kind && kind->RefinedId;
                 kind = FindItemKind(uint32_t(kind->RefinedId)))
                items.insert(uint32_t(kind->RefinedId));
    }
    static constexpr int32_t FirstLevel = 1;
    static constexpr int32_t DailyPlayersLevel = 10; // of players who get rewards for many days of play
    void CollectRewards()
    {
        for (const Npc& npc : server->GameWorld.npcs)
            for (const DialogPage& page : npc.Pages)
                for (const GivenItem& item : page.Items)
                    rewards.push_back({item.Vnum, FirstLevel, "people"});
        for (const Quest& quest : server->GameWorld.quests)
            for (const DialogPage& page : quest.Pages)
            {
                for (const GivenItem& item : page.Items)
                    rewards.push_back({item.Vnum, std::max(quest.Level, FirstLevel), quest.Title});
                for (const QuestRewardItem& item : page.Rewards)
                    rewards.push_back({item.ItemId, FirstLevel, quest.Title});
            }
        for (const Account& account : server->GameWorld.accounts)
            for (const Mail& mail : account.mails)
                for (const MailReward& item : mail.Rewards)
                    rewards.push_back({item.Vnum, account.characters[0].info.Level, mail.Title});
        for (const auto& collection : GameMain::MetaData::Collection::All())
            rewards.push_back({uint32_t(collection.RewardItemId), DailyPlayersLevel, "a collection"});
        for (const char* kind : {"mails", "events", "attendance", "chests"})
            CollectFrom(*server->GameWorld.web.Find(kind), kind);
        EXPECT_GT(rewards.size(), 150u);
    }
    void CollectFrom(const Json& web, const std::string& source)
    {
        if (const Json* item = web.Find("itemId"))
            rewards.push_back({uint32_t(*item->As<int32_t>()), DailyPlayersLevel, source});
        if (const auto* list = web.As<Json::Array>())
            for (const Json& entry : *list)
                CollectFrom(entry, source);
        if (const auto* object = web.As<Json::Object>())
            for (const auto& [name, entry] : *object)
                CollectFrom(entry, source);
    }
    // Returns the items that are a price or a material, and what for.
    std::map<uint32_t, std::string> WantedItems() const
    {
        // Star splinters, tailor's mirrors, bottles of poison and court tokens.
        std::map<uint32_t, std::string> wanted{
            {50604, "new stones"}, {70065, "costumes"}, {27996, "skills"}, {80017, "the court"}};
        // A pet's egg, a stone, a skill book, and tools for bonuses and jewels: quests ask players to use one.
        for (const uint32_t tool : {55001, 28030, 50300, 71085, 50621})
            wanted.emplace(tool, "what quests want to be done");
        const auto add = [&](const std::vector<GivenItem>& items, std::string_view purpose) {
            for (const GivenItem& item : items)
                wanted.emplace(item.Vnum, purpose);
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
    static bool HasItem(const std::set<uint32_t>& items, auto test)
    {
        return std::ranges::any_of(items, [&](uint32_t vnum) { return test(*FindItemKind(vnum)); });
    }
    bool CanUpgradeSomething(const ItemData& tool, uint32_t race, int32_t level) const
    {
        if (tool.IsKey())
            return HasItem(available, [](const ItemData& box) { return box.Type == ITEM_TYPE_TREASURE_BOX; });
        const RefineScroll* scroll =
            Platform::FindBy(server->GameWorld.scrolls, uint32_t(tool.Id), &RefineScroll::Vnum);
        return HasItem(certain, [&](const ItemData& kind) {
            if (!kind.CanBeUsedBy(race, level)) return false;
            if (tool.IsRefineScroll()) return scroll && kind.HasNextGrade() && int32_t(kind.GetRefine()) < scroll->Most;
            return std::ranges::any_of(StatesOf(uint32_t(kind.Id)),
                                       [&](GameItemData& target) { return UpgradeItem(tool, target).IsDone; });
        });
    }
    std::set<uint32_t> available; // items that players can get
    std::set<uint32_t> certain;   // those of them that don't need luck
    std::vector<Reward> rewards;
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
        // Each class has gear that isn't outdated: players could not use it eleven levels ago.
        for (const uint32_t race : Races)
            for (const EnumItemType type : {ITEM_TYPE_WEAPON, ITEM_TYPE_ARMOR})
                EXPECT_TRUE(std::ranges::any_of(available,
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
        const WorldEntity* called = world.FindEntity(next + 1); // the first new VID after `next`
        ASSERT_TRUE(called) << star->race;
        EXPECT_LE(std::abs(int(called->level) - int(star->level)), 5) << star->race << " calls " << called->race;
    }
}

TEST_F(PlayedWorld, WantedItemsAndEnemiesExist)
{
    for (const auto& [vnum, purpose] : WantedItems())
        EXPECT_TRUE(available.contains(vnum)) << vnum << " for " << purpose;
    for (const Quest& quest : server->GameWorld.quests)
        for (const DialogPage& page : quest.Pages)
            for (const Kills& wanted : page.Kills)
                EXPECT_TRUE(Platform::FindBy(server->GameWorld.monsters.spawns, wanted.Race, &Spawn::Race))
                    << wanted.Race << " for " << quest.Title;
    for (const uint32_t vnum : available) // items that need another one, as their tooltips say
    {
        const ItemData& kind = *FindItemKind(vnum);
        const auto expectItem = [&](auto test) {
            EXPECT_TRUE(HasItem(available, test)) << "for " << vnum << " " << kind.name;
        };
        if (kind.Type == ITEM_TYPE_ARMOR &&
            (kind.SubType == ARMOR_WRIST || kind.SubType == ARMOR_NECK || kind.SubType == ARMOR_EAR))
            expectItem([&](const ItemData& jewel) {
                return uint32_t(jewel.Id) == GetAccessoryMaterialId(vnum, kind.SubType);
            });
        if (kind.Type == ITEM_TYPE_BELT)
            expectItem([](const ItemData& jewel) {
                return jewel.Type == ITEM_TYPE_USE && jewel.SubType == USE_PUT_INTO_BELT_SOCKET;
            });
        if (kind.Type == ITEM_TYPE_TREASURE_BOX) expectItem([](const ItemData& key) { return key.IsKey(); });
        if (kind.Type == ITEM_TYPE_WEAPON && kind.SubType == WEAPON_BOW)
            expectItem([](const ItemData& arrow) { return arrow.SubType == WEAPON_ARROW; });
    }
}

TEST_F(PlayedWorld, RewardsCanBeUsed)
{
    const auto wanted = WantedItems();
    for (const auto& [vnum, level, source] : rewards)
    {
        const ItemData* kind = FindItemKind(vnum);
        ASSERT_TRUE(kind) << vnum << " from " << source;
        const bool isPet = kind->Type == ITEM_TYPE_PET && (kind->SubType == PET_EGG || kind->SubType == PET_FEEDSTUFF);
        const bool isBox =
            kind->Type == ITEM_TYPE_TREASURE_BOX && server->GameWorld.web["chests"].Find(std::to_string(vnum));
        const auto isOfUse = [&](uint32_t race) {
            return kind->CanBeUsedBy(race, level) &&
                   (IsUsedOnItems(*kind) ? CanUpgradeSomething(*kind, race, level)
                                         : IsUsedAlone(*kind) || EquipmentCellFor(*kind) >= 0 || isPet || isBox);
        };
        EXPECT_TRUE(wanted.contains(vnum) || std::ranges::all_of(Races, isOfUse))
            << vnum << " " << kind->name << " from " << source << " should be of use at level " << level;
    }
}

TEST_F(PlayedWorld, EquipmentInShopsAndLootFitsAtLeastOneClass)
{
    constexpr int32_t AnyLevel = 99;
    const auto expectFits = [](uint32_t vnum, uint32_t source) {
        const ItemData* kind = FindItemKind(vnum);
        if (!kind || !kind->IsEquipment()) return;
        EXPECT_TRUE(std::ranges::any_of(Races, [&](uint32_t race) { return kind->CanBeUsedBy(race, AnyLevel); }))
            << vnum << " " << kind->name << " from " << source;
    };
    for (const Npc& npc : server->GameWorld.npcs)
        for (const PacketShopTab& tab : npc.Shop)
            for (const GameShopItemData& item : tab.Items)
                expectFits(item.Vnum, npc.Race);
    for (const Drop& drop : server->GameWorld.monsters.drops)
        for (const DropItem& item : drop.Items)
            expectFits(item.Vnum, drop.Race);
}

TEST_F(PlayedWorld, RewardsShowLifetimeOfItems)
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
    const auto expectNoProfit = [](uint32_t vnum, double price) {
        const ItemData* kind = FindItemKind(vnum);
        if (!kind || kind->IsAntiFlag(ANTI_SELL) || kind->Is1GoldItem()) return;
        EXPECT_LT(kind->SellItemPrice, std::max(price, 1.0)) << vnum;
    };
    for (const Npc& npc : server->GameWorld.npcs)
        for (const PacketShopTab& tab : npc.Shop)
            for (const GameShopItemData& item : tab.Items)
                if (item.Vnum && tab.CoinType == SHOP_COIN_TYPE_GOLD)
                    expectNoProfit(item.Vnum, item.Price ? double(item.Price) / std::max<int>(item.Count, 1)
                                                         : FindItemKind(item.Vnum)->BuyItemPrice);
    for (const auto& [owner, shop] : server->GameWorld.offlineShops)
        for (const OfflineshopItemInfo& item : shop.Items)
            expectNoProfit(item.Item.Vnum, double(item.PriceInfo.Gold) / item.Item.Count);

    const auto sellPriceOf = [this](uint32_t vnum) { // of a chest: with all that it contains
        double price = double(FindItemKind(vnum)->SellItemPrice);
        if (const Json* held = server->GameWorld.web["chests"].Find(std::to_string(vnum)))
            for (const Json& item : *held->As<Json::Array>())
                price +=
                    double(FindItemKind(uint32_t(Number(item, "itemId")))->SellItemPrice) * Number(item, "quantity");
        return price;
    };
    for (const Quest& quest : server->GameWorld.quests)
        for (const DialogPage& page : quest.Pages)
            for (const QuestRewardItem& offer : page.Rewards)
                if (const ItemData* asked = FindItemKind(offer.RequiredItemId))
                    EXPECT_LE(sellPriceOf(offer.ItemId) * offer.Count,
                              offer.RequiredGold + double(asked->BuyItemPrice) * offer.RequiredCount)
                        << offer.ItemId;
}

TEST_F(PlayedWorld, UsableItemsHaveAnEffect)
{
    constexpr int32_t Cell = 100;
    TestPlayer arven(*server, "corvane");
    GameConnection& player = *arven.connection;
    for (const Reward& reward : rewards)
        available.insert(reward.vnum);
    for (const uint32_t vnum : available)
    {
        const ItemData& kind = *FindItemKind(vnum);
        if (kind.Type == ITEM_TYPE_USE && IsUsedOnItems(kind))
            EXPECT_TRUE(kind.GetUseType() != "USE_UNKNOWN_TYPE" || kind.HasFlag(ITEM_APPLICABLE))
                << vnum << " can't be laid on anything";
        if (!IsUsedAlone(kind) || kind.SubType == USE_TALISMAN || kind.SubType == USE_MOVE)
            continue; // the last two warp the player
        player.inventory.ContainerOf(INVENTORY)->Items.clear();
        player.inventory.Put(ItemPos(Cell), MakeItem(vnum, 1));
        arven.packets.clear();
        arven.Send(PacketCGItemUse{ItemPos(Cell)});
        arven.WaitForServer();
        const auto hasNoEffect = [](const auto& packet) {
            return packet->OpCode == PacketGCChat::Header &&
                   packet->template As<PacketGCChat>().Message.find("SAY_NOTHING") != std::string::npos;
        };
        EXPECT_FALSE(std::ranges::any_of(arven.packets, hasNoEffect)) << vnum << " " << kind.name;
    }
}

TEST_F(TableTest, WorldFileNamesOnlyExistingPlacesRacesAndItems)
{
    const World world = World::Load("devserver/world.json");
    const auto isPlace = [&](const std::string& name) { return world.atlas.Find(name).has_value(); };
    const auto isRace = [](uint32_t race) {
        return GameMain::MetaData::MobData::GetEntityByKeyKey_Id(int32_t(race)) != nullptr;
    };
    for (const Spawn& spawn : world.monsters.spawns)
        EXPECT_TRUE(isPlace(spawn.Place) && isRace(spawn.Race)) << spawn.Place << " " << spawn.Race;
    for (const Gate& gate : world.gates)
        EXPECT_TRUE(isPlace(gate.Place) && isPlace(gate.To) && isRace(gate.Race)) << gate.Place;
    for (const uint32_t race : Races)
        for (const EnumItemType type : {ITEM_TYPE_WEAPON, ITEM_TYPE_ARMOR})
        {
            const auto suits = [&](const GivenItem& item) {
                return FindItemKind(item.Vnum)->Type == type && FindItemKind(item.Vnum)->CanBeUsedBy(race, 1);
            };
            EXPECT_TRUE(std::ranges::any_of(world.start.items, suits)) << "a new character of race " << race;
        }
    for (const Drop& drop : world.monsters.drops)
        for (const DropItem& item : drop.Items)
            EXPECT_TRUE(isRace(drop.Race) && FindItemKind(item.Vnum)) << drop.Race << " " << item.Vnum;
    for (const Npc& npc : world.npcs)
    {
        EXPECT_TRUE(isRace(npc.Race) && std::ranges::all_of(npc.Places, isPlace)) << npc.Race;
        for (const PacketShopTab& tab : npc.Shop)
            for (const GameShopItemData& item : tab.Items)
                EXPECT_TRUE(!item.Vnum || FindItemKind(item.Vnum)) << npc.Race << " " << item.Vnum;
    }
}
