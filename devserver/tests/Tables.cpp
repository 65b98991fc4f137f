#include "data/Tables.h"
#include "assets/Assets.h"
#include "data/CollectionTables.h"
#include "data/MobTables.h"
#include "data/WorldTables.h"
#include "net/packets/GCChat.h"
#include "net/packets/GCQuest.h"
#include "net/packets/GCWorld.h"
#include "runtime/Find.h"
#include "server/Fights.h"
#include "server/ItemUpgrades.h"
#include "tables/TableDatabase.h"
#include "testing/TestPlayer.h"

using namespace DevServer;
using namespace DevServer::Testing;
using GameMain::MetaData::MobData;

namespace
{
// The world that is played, with its tables: what has to hold however it is tuned.
struct PlayedWorld : testing::Test
{
    PlayedWorld()
    {
        EXPECT_TRUE(Platform::Assets::Init());
        GameMain::MetaData::RegisterTables();
        EXPECT_EQ(Platform::TableDatabase::Load(*Platform::Assets::LoadNow<std::string>(GameMain::MetaData::DatabaseAddress)), std::nullopt);
        server.emplace(World::Load("devserver/world.json"));
        CollectGiven();
    }
    ~PlayedWorld() override
    {
        server.reset();
        Platform::TableDatabase::Unload();
    }
    void CollectGiven()
    {
        const World& world = server->Data;
        for (const GivenItem& item : world.start.items) given.insert(item.Vnum);
        for (const Npc& npc : world.npcs)
        {
            for (const PacketShopTab& tab : npc.Shop)
            {
                EXPECT_TRUE(&tab == npc.Shop.data() || tab.CoinType == SHOP_COIN_TYPE_SECONDARY_COIN) << npc.Race << " shows nobody " << tab.Name;
                for (const GameShopItemData& item : tab.Items) given.insert(item.Vnum);
            }
            for (const Recipe& recipe : npc.Recipes) given.insert(recipe.Vnum);
            for (const DialogPage& page : npc.Pages)
                for (const GivenItem& item : page.Items) given.insert(item.Vnum);
        }
        for (const Drop& drop : world.monsters.drops)
            for (const DropItem& item : drop.Items) given.insert(item.Vnum);
        for (const DropItem& fish : world.fishes) given.insert(fish.Vnum);
        for (const Quest& quest : world.quests)
            for (const DialogPage& page : quest.Pages)
            {
                for (const GivenItem& item : page.Items) given.insert(item.Vnum);
                for (const QuestRewardItem& item : page.Rewards) given.insert(item.ItemId);
            }
        for (const auto& [owner, shop] : world.offlineShops)
            for (const OfflineshopItemInfo& item : shop.Items) given.insert(item.Item.Vnum);
        given.erase(0);
        for (const uint32_t vnum : std::set(given)) // and what becomes of it at the smith's
            for (const ItemData* kind = FindItemKind(vnum); kind && kind->RefinedId; kind = FindItemKind(uint32_t(kind->RefinedId)))
                given.insert(uint32_t(kind->RefinedId));
    }
    std::optional<Server> server;
    std::set<uint32_t> given;
};
}

TEST_F(PlayedWorld, HasEnemiesAndGearForEachLevel)
{
    const World& world = server->Data;
    for (int32_t level = 1; level <= 60; ++level)
    {
        std::set<uint32_t> common;
        for (const Spawn& spawn : world.monsters.spawns)
            if (const MobData* kind = MobData::GetEntityByKeyKey_Id(int32_t(spawn.Race)); kind->Type == TYPE_ENEMY && std::abs(kind->Level - level) <= 3)
                common.insert(spawn.Race);
        EXPECT_GE(common.size(), 3u) << "level " << level;
        for (const uint32_t race : {MAIN_RACE_WARRIOR_M, MAIN_RACE_ASSASSIN_W, MAIN_RACE_SURA_M, MAIN_RACE_SHAMAN_W, MAIN_RACE_WOLFMAN_M})
            for (const EnumItemType type : {ITEM_TYPE_WEAPON, ITEM_TYPE_ARMOR})
                EXPECT_TRUE(std::ranges::any_of(given,
                                                [&](uint32_t vnum) {
                                                    const ItemData* kind = FindItemKind(vnum);
                                                    return kind->Type == type && kind->HasNextGrade() && kind->IsFor(race, level) &&
                                                           (level <= 11 || !kind->IsFor(race, level - 11));
                                                }))
                    << "level " << level << ", race " << race;
    }
}

TEST_F(PlayedWorld, HasHelpForEachStarThatIsOfItsLevel)
{
    World& world = server->Data;
    std::vector<Creature*> stars;
    for (const auto& [vid, one] : world.creatures)
        if (one->type == TYPE_STONE) stars.push_back(one.get());
    for (Creature* star : stars)
    {
        const uint32_t next = world.NewVid();
        Fights::Hurt(world, *star, star->mostHealth / 2, DAMAGE_NORMAL, nullptr);
        const Creature* called = world.FindCreature(next + 1);
        ASSERT_TRUE(called) << star->race;
        EXPECT_LE(std::abs(int(called->level) - int(star->level)), 5) << star->race << " calls " << called->race;
    }
}

TEST_F(PlayedWorld, GivesWhatItAsksFor)
{
    const auto expect = [&](const std::vector<GivenItem>& items, std::string_view by) {
        for (const GivenItem& item : items) EXPECT_TRUE(given.contains(item.Vnum)) << item.Vnum << " for " << by;
    };
    for (const Refining& one : server->Data.refinings) expect(one.Materials, "refining");
    for (const Npc& npc : server->Data.npcs)
        for (const Recipe& recipe : npc.Recipes) expect(recipe.Materials, "a recipe"), expect(recipe.OneOf, "a recipe");
    for (const Quest& quest : server->Data.quests)
        for (const DialogPage& page : quest.Pages)
        {
            expect(page.Needs, quest.Title);
            for (const Kills& wanted : page.Kills)
                EXPECT_TRUE(Platform::FindBy(server->Data.monsters.spawns, wanted.Race, &Spawn::Race)) << wanted.Race << " for " << quest.Title;
        }
    constexpr uint32_t PoisonBottle = 27996; // for assassins' skills
    expect({{PoisonBottle, 1}}, "skills");
    for (const auto& building : GameMain::MetaData::GuildBuilding::All()) expect(MaterialsOf(building), building.name);
    for (const auto& wanted : GameMain::MetaData::CollectionItem::All())
        EXPECT_TRUE(given.contains(uint32_t(wanted.ItemId))) << wanted.ItemId << " for a collection";
}

TEST_F(PlayedWorld, MakesNobodyRichWhoBuysAndSells)
{
    const auto expect = [](uint32_t vnum, double price) {
        const ItemData* kind = FindItemKind(vnum);
        if (!kind || kind->IsAntiFlag(ANTI_SELL) || kind->Is1GoldItem()) return;
        EXPECT_LT(kind->SellItemPrice, std::max(price, 1.0)) << vnum;
    };
    for (const Npc& npc : server->Data.npcs)
        for (const PacketShopTab& tab : npc.Shop)
            for (const GameShopItemData& item : tab.Items)
                if (item.Vnum && tab.CoinType == SHOP_COIN_TYPE_GOLD)
                    expect(item.Vnum, item.Price ? double(item.Price) / std::max<int>(item.Count, 1) : FindItemKind(item.Vnum)->BuyItemPrice);
    for (const auto& [owner, shop] : server->Data.offlineShops)
        for (const OfflineshopItemInfo& item : shop.Items) expect(item.Item.Vnum, double(item.PriceInfo.Gold) / item.Item.Count);
}

// Without what is used on other things.
TEST_F(PlayedWorld, GivesNothingThatDoesNothing)
{
    constexpr int32_t Cell = 100;
    TestPlayer arven(*server, "corvane");
    GameVisitor& player = *arven.visitor;
    for (const uint32_t vnum : given)
    {
        const ItemData& kind = *FindItemKind(vnum);
        const bool isUsed = kind.Type == ITEM_TYPE_GIFTBOX || kind.Type == ITEM_TYPE_BLEND || kind.Type == ITEM_TYPE_SKILLBOOK ||
                            kind.Type == ITEM_TYPE_POLYMORPH || kind.Type == ITEM_TYPE_SKILLFORGET || kind.Type == ITEM_TYPE_LOTTERY ||
                            kind.Type == ITEM_TYPE_USE;
        if (!isUsed || IsForOthers(kind) || kind.SubType == USE_TALISMAN || kind.SubType == USE_MOVE) continue; // the last two lead elsewhere
        player.BoxOf(INVENTORY)->Items.clear();
        player.Put(ItemPos(Cell), MakeItem(vnum, 1));
        arven.packets.clear();
        arven.Send(PacketCGItemUse{ItemPos(Cell)});
        player.Leave<PacketCGPong>(), player.Ping();
        NextRequest<PacketCGPong>(player);
        const auto isNothing = [](const auto& packet) {
            return packet->OpCode == PacketGCChat::Header && packet->template As<PacketGCChat>().Message.find("SAY_NOTHING") != std::string::npos;
        };
        EXPECT_FALSE(std::ranges::any_of(arven.packets, isNothing)) << vnum << " " << kind.name;
    }
}

TEST_F(PlayedWorld, LeadsToTheWorkOfItsQuests)
{
    const struct
    {
        uint16_t quest;
        int32_t level;
        const char* place;
    } ways[] = {{10, 1, "map_a1/field-1"}, {13, 6, "map_a1/field-5"}, {15, 7, "map_a1/vein"},     {16, 7, "map_a1/field-7"},
                {16, 9, "map_a1/field-8"}, {20, 10, "map_a1/bank-2"}, {21, 11, "map_a1/trader-8"}};
    for (const auto& [quest, level, name] : ways)
    {
        TestPlayer arven(*server, "corvane");
        arven.visitor->SetPoint(POINT_LEVEL, level);
        arven.visitor->BoxOf(INVENTORY)->Items.clear();
        arven.visitor->RestartQuest(quest);
        arven.packets.clear();
        arven.Send(PacketCGScriptButton{quest});
        const Atlas::Place place = server->Data.atlas.Find(name).value();
        const auto isThere = [&](const PacketGCTargetUpdate& mark) { return glm::distance(glm::vec2(mark.X, mark.Y), place.at) <= place.radius; };
        arven.WaitFor<PacketGCTargetUpdate>(isThere);
        EXPECT_FALSE(HasFailure()) << "quest " << quest << ", level " << level;
    }
}

// On the square of Amberfall the way to the wolves goes past a gate.
TEST_F(PlayedWorld, LetsHuntersPassGatesThatTheyDontNeed)
{
    TestPlayer arven(*server, "corvane");
    const auto say = [&](const char* words) { arven.Send(PacketCGChat{CHAT_TYPE_TALKING, words}); };
    arven.visitor->SetPoint(POINT_LEVEL, 6);
    arven.visitor->RestartQuest(14);
    arven.packets.clear();
    say("/autoplay_on");
    arven.Send(PacketCGScriptButton{14});
    const glm::vec2 gate = server->Data.atlas.Find("map_a1/gate-green")->at;
    arven.WaitFor<PacketGCTargetUpdate>([&](const auto& mark) { return glm::vec2(mark.X, mark.Y) != gate; }); // as the quest before may lead there
    arven.visitor->Body().Stand(gate);
    arven.visitor->Live(Now());
    say("/enable_tutorial 1");
    arven.WaitFor<PacketGCChat>([](const auto& said) { return said.Message == "enable_tutorial 1"; });
    EXPECT_EQ(server->Data.atlas.MapAt(arven.visitor->Body().Goal()), "map_a1");
    say("/autoplay_off");
    arven.WaitFor<PacketGCWarp>([](const auto&) { return true; });
}

TEST_F(PlayedWorld, TellsWhatItsQuestsWantAndWho)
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
        arven.visitor->BoxOf(INVENTORY)->Items.clear();
        arven.visitor->RestartQuest(quest);
        arven.Send(PacketCGScriptButton{quest});
        const auto said = arven.WaitFor<PacketGCScript>([](const auto& script) { return script.Message.find("QUEST_FOR") != std::string::npos; });
        for (const std::string_view word : words) EXPECT_NE(said.Message.find(word), std::string::npos) << said.Message;
    }
}

// Who walks back from his work to the one who pays mustn't find himself in another land.
TEST_F(PlayedWorld, KeepsGatesOffTheWaysFromWorkToPeople)
{
    const Atlas& atlas = server->Data.atlas;
    for (const Gate& gate : server->Data.gates)
    {
        const Atlas::Place door = *atlas.Find(gate.Place);
        const std::string land = atlas.LandAt(door.at);
        for (const Spawn& spawn : server->Data.monsters.spawns)
            for (const Npc& npc : server->Data.npcs)
                for (const std::string& name : npc.Places)
                {
                    const glm::vec2 from = atlas.Find(spawn.Place)->at, way = atlas.Find(name)->at - from;
                    if (atlas.LandAt(from) != land || atlas.LandAt(from + way) != land || glm::length(way) < 1) continue;
                    const float share = std::clamp(glm::dot(door.at - from, way) / glm::dot(way, way), 0.0f, 1.0f);
                    EXPECT_GT(glm::distance(door.at, from + way * share), door.radius) << gate.Place << " between " << spawn.Place << " and " << name;
                }
    }
}
