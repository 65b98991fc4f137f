#include "entities/CharacterManager.h"
#include "entities/GroundItem.h"
#include "inspector/PlayedSession.h"
#include "model/GameCollection.h"
#include "model/events/ItemEvents.h"
#include "model/events/MapEvents.h"
#include "model/events/RewardEvents.h"
#include "model/events/SceneEvents.h"
#include "net/packets/GCWorld.h"
#include "scenes/MainWindows.h"
#include "screens/crafts/PanelAtlas.h"
#include "screens/crafts/PanelAutoPotion.h"
#include "screens/crafts/PanelLoot.h"
#include "screens/crafts/PanelPetSetting.h"
#include "screens/crafts/PanelReceivedItem.h"
#include "screens/crafts/PopupCollection.h"
#include "screens/crafts/PopupCube.h"
#include "server/connections/GameConnection.h"
#include "ui/Panel.h"

using namespace GameMain;

namespace
{
// Windows of crafting, collections, the atlas and received items, for a player on a local server.
class CraftPage final : public PlayedSession
{
public:
    std::function<void(CraftPage&)> OpenWindows;
    std::function<void()> Finish; // called once the windows are open; null = nothing more to do
    Ref<MainWindows> Windows;     // null until the player is in the game

    DevServer::GameConnection& Server() const { return Connection(); }
    void Give(std::initializer_list<std::pair<uint32_t, uint32_t>> items) const
    {
        for (const auto& [itemId, count] : items)
            Server().inventory.Put(itemId, count);
    }
    void GiveCostume(uint32_t itemId, ItemAttributes bonuses) const
    {
        GameItemData costume = DevServer::MakeItem(itemId, 1);
        costume.Attr = bonuses;
        Server().inventory.Put(std::vector{costume});
    }
    GameEnvironment& Environment() const { return *_environment; }

    // Adds a smith beside the player, and clicks on the smith.
    void VisitSmith() const
    {
        constexpr uint32_t SmithRace = 20016;
        DevServer::World& world = Server().GameWorld();
        world.npcs.push_back(
            {.Race = SmithRace, .Places = {}, .Shop = {}, .Command = {}, .Pages = {}, .Recipes = Recipes()});
        DevServer::WorldEntity& smith =
            world.Add(TYPE_NPC, SmithRace, Server().Body().PositionAt(DevServer::Now()), world.NewVid());
        // The pointer stays valid: the sample world has no other NPCs, and the page adds only this one.
        smith.npc = &world.npcs.back();
        Server().npcs.Click({smith.Vid()});
    }

private:
    // Each has the product and its count, the price in gold, the materials, and further items of which one is needed.
    static std::vector<DevServer::Recipe> Recipes()
    {
        return {{27002, 5, 200, {{27001, 5}}, {{90023, 1}, {90024, 1}}},                            // red potions
                {27100, 2, 0, {{90022, 2}}, {}},                                                    // green potions
                {11210, 1, 12000, {{50605, 20}, {90021, 6}, {50604, 2}}, {{90025, 1}, {50602, 1}}}, // armour
                {14000, 1, 500, {{50605, 5}}, {}},                                                  // a bracelet
                {27400, 1, 300, {{90021, 2}, {90024, 1}}, {}},                                      // a fishing rod
                {3000, 1, 8000, {{50605, 20}, {90021, 6}}, {}},                                     // a greatsword
                {70038, 3, 900, {{90021, 3}, {90022, 3}}, {}},                                      // capes
                {50634, 1, 9000, {{27992, 1}, {27993, 1}, {27994, 1}}, {}}};                        // a jewel of pearls
    }
    Routine RunPage() override
    {
        Windows = MainWindows::OpenOnly(Host(), {&AddCraftingWindows});
        co_await SampleItemsArrived();
        Give({{90021, 30}, {50605, 64}, {50604, 17}, {90022, 3}}); // materials for some of the recipes
        co_await Until{[] { return GamePlayer::Instance().GetItemCountById(90022) > 0; }};
        Windows->Get<PanelReceivedItem>().Host()->SetActive(false); // items that this page has given aren't news
        OpenWindows(*this);
        for (int i = 0; i < 10; ++i) // until the server's packets have arrived
            co_await NextFrame{};
        if (Finish) Finish();
    }
};

void OpenSession(const Ref<Object>& page, std::function<void(CraftPage&)> openWindows,
                 std::function<void()> finish = {})
{
    page->Add<Panel>()->Style = "screen";
    const auto session = page->Add<CraftPage>();
    session->OpenWindows = std::move(openWindows);
    session->Finish = std::move(finish);
}
}

void BuildCrafting(Ref<Object> page)
{
    OpenSession(page, [](CraftPage& game) {
        game.VisitSmith();
        const Ref<CubeRowList> recipes =
            game.Windows->Get<PopupCube>().Host()->Find("Frame/GridH/Recipes/List")->Get<CubeRowList>();
        // Selects the armour, which needs the most materials, as soon as the recipes have arrived.
        recipes->DataSourceChanged.Add(*recipes, [list = recipes.Get()] {
            if (list->SelectedIndex() < 0 && list->DataSource() && list->DataSource()->Count() > 2) list->Select(2);
        });
    });
}

void BuildCollections(Ref<Object> page)
{
    OpenSession(
        page,
        [](CraftPage& game) {
            game.Give({{27994, 2}, {50604, 1}});
            GameCollection& book = GameCollection::Instance();
            for (const auto& [collection, item] :
                 {std::pair(3u, 7u), {3, 8}, {3, 9}, {1, 1}, {7, 23}, {7, 24}, {4, 13}})
                book.OnAdded(collection, item);
            book.OnCompleted(3);
            game.Windows->OpenPopup(EnumMainMenu::Collection, EnumSubMenu::Default);
        },
        [page] {
            const Ref<PopupCollection> window = page->FindInChildren<PopupCollection>(true);
            GameCollection& book = GameCollection::Instance();
            PopupCollection::SetSelectedCollectionItem(book.GetCollectionItemById(2));
            // The bag has one piece of item 10 and several of item 2, which open different dialogs.
            if (PageArguments == "one") window->OnAddCollectionItemClicked(*book.GetCollectionItemById(10));
            if (PageArguments == "several") window->OnAddCollectionItemClicked(*book.GetCollectionItemById(2));
            if (PageArguments == "complete") book.OnCompleted(5);
        });
}

void BuildCostumeTransfer(Ref<Object> page)
{
    OpenSession(page, [](CraftPage& game) {
        game.GiveCostume(41001, {{{APPLY_MAX_HP, 700}, {APPLY_ATT_SPEED, 6}, {APPLY_ATT_BONUS_TO_MONSTER, 4}}});
        game.Give({{41002, 1}, {45002, 1}, {70065, 2}}); // two other costumes, and mirrors, which the transfer costs
        ItemEvents::Instance().ShowCostumeTransfer();
    });
}

void BuildAutoPotions(Ref<Object> page)
{
    OpenSession(page, [](CraftPage& game) {
        ItemEvents::Instance().ShowAutoPotionUI();
        const Ref<Object> tabs = game.Windows->Get<PanelAutoPotion>().Host()->Find("Window/Tabs");
        for (const char* tab : {"Healing", "Waters", "Dews"})
            if (PageArguments == tab) tabs->Find(tab)->Get<Toggle>()->Set(true);
    });
}

void BuildPet(Ref<Object> page)
{
    OpenSession(page, [](CraftPage& game) { game.Windows->Get<PanelPetSetting>().Host()->SetActive(true); });
}

void BuildRewards(Ref<Object> page)
{
    OpenSession(page, [](CraftPage& game) {
        game.Windows->Get<PanelReceivedItem>().Host()->SetActive(true);
        RewardEvents& rewards = RewardEvents::Instance();
        const std::pair<uint32_t, uint8_t> items[] = {{50010, 2}, {27003, 50}, {27006, 50}, {25040, 3}, {28030, 1},
                                                      {40101, 1}, {50628, 1},  {45002, 1},  {50604, 5}, {50816, 10}};
        std::vector<GameItemData> given;
        for (const auto& [vnum, count] : items)
            given.push_back({.Vnum = vnum, .Count = count, .Attr = {}});
        rewards.ShowRewardView(std::string("Attendance"), given, true, std::string("These items are yours now."));
        game.Windows->Get<PanelReceivedItem>().Host()->MoveLast(); // above the window's dark background, as in the game
        // Item, count, and the first socket, which is the skill of a book. Item 0 is gold.
        rewards.OnServerInfo_ReceivedItem(28030u, 1u, 0u);
        rewards.OnServerInfo_ReceivedItem(90021u, 3u, 0u);
        rewards.OnServerInfo_ReceivedItem(50300u, 1u, 3u);
        rewards.OnServerInfo_ReceivedItem(0u, 1250u, 0u);
    });
}

void BuildLoot(Ref<Object> page)
{
    OpenSession(page, [page](CraftPage& game) {
        PanelLoot& loot = game.Windows->Get<PanelLoot>();
        ItemEvents& items = ItemEvents::Instance();
        loot.Host()->SetActive(true);
        loot.OpenPopup();
        uint32_t vid = 5000;
        for (const int32_t vnum : {27001, 90021, 11210})
        {
            const auto item = Object::Create("GroundItem", page)->Add<GroundItem>();
            item->SetItemData(MetaData::ItemData::GetEntityByKeyKey_Id(vnum));
            item->SetVID(++vid);
            items.OnAddGroundItem(item);
        }
        items.OnChangeOwnershipGroundItem(vid, std::string("Odrin"));
    });
}

void BuildAtlas(Ref<Object> page)
{
    OpenSession(page, [](CraftPage& game) {
        game.Environment().map.Name = "map_a1";
        game.Environment().character.AnswerGetPixelPosition = {-460, 0, 640}; // x points west, on the map east
        // Type 1 are people, all others are gates to other lands.
        const PacketNpcPosition people[] = {{1, 9001, 463, 532}, {1, 9002, 457, 515}, {1, 9003, 470, 520},
                                            {1, 9005, 452, 524}, {1, 9006, 490, 540}, {2, 10003, 640, 120},
                                            {2, 10004, 110, 350}};
        SceneEvents::Instance().OnMapEnter();
        for (const PacketNpcPosition& one : people)
        {
            CharacterManager::Instance().AddNPCPosition(one);
            MapEvents::Instance().OnAtlasMarkRegister(one.Type, one.NpcId, float(one.X), float(one.Y));
        }
        MapEvents::Instance().OnNPCListReceived();
        game.Windows->Get<PanelAtlas>().ShowCanvas();
        const Ref<Object> list = game.Windows->Get<PanelAtlas>().Host()->Find("Canvas/People");
        list->Find("ButtonOpen")->Get<Button>()->Click();
        list->Find("List")->Get<AtlasList>()->Select(0);
    });
}
