#include "entities/CharacterManager.h"
#include "inspector/PlayedSession.h"
#include "model/MainMenu.h"
#include "model/events/ExchangeEvents.h"
#include "model/events/ShopEvents.h"
#include "screens/trade/PopupEventTrade.h"
#include "screens/trade/PopupExchange.h"
#include "screens/trade/PopupPrivateShopBuilder.h"
#include "screens/trade/PopupShop.h"
#include "server/connections/GameConnection.h"
#include "ui/Panel.h"
#include "ui/popup/PopupMain.h"
#include "ui/slots/MouseController.h"

using namespace GameMain;

namespace
{
// Windows of trade, for a player on a local server.
class TradePage final : public PlayedSession
{
public:
    std::function<void(TradePage&)> OpenWindows;
    std::function<bool(TradePage&)> Finish; // called repeatedly until it returns true and the picture is ready
    Ref<PopupMain> Shell;

    DevServer::GameConnection& Server() const { return Connection(); }

    // Adds a trader beside the player, and clicks on the trader.
    void VisitTrader(uint32_t race, const std::string& name, std::initializer_list<GameShopItemData> goods)
    {
        DevServer::World& world = Server().GameWorld();
        PacketShopTab tab;
        std::ranges::copy(goods, tab.Items.begin());
        world.npcs.push_back({.Race = race, .Places = {}, .Shop = {tab}, .Command = {}, .Pages = {}, .Recipes = {}});
        DevServer::WorldEntity& trader =
            world.Add(TYPE_NPC, race, Server().Body().PositionAt(DevServer::Now()), world.NewVid());
        trader.npc = &world.npcs.back();
        Add({.Type = TYPE_NPC, .VID = trader.Vid(), .Race = race, .Name = name});
        Server().npcs.Click({trader.Vid()});
    }
    void Add(const EntityCreateData& who)
    {
        const auto& figure = _figures.emplace_back(CharacterManager::Instance().CreateEntityTarget(who));
        auto& person = _people.emplace_back(std::make_unique<GameMain::Testing::FakeEntity>(who.VID, who.Name));
        person->Actor = figure->GetActor();
        person->AnswerGetRace = who.Race;
        person->Level = who.Level;
        _environment->world.Add(*person);
    }

    void AddPlayer(const EntityCreateData& who) // who can also be found by name
    {
        _environment->world.Add(*_environment->world.CharacterManager::CreateEntity(who));
    }

private:
    Routine RunPage() override
    {
        ShopEvents::Instance().EventShopStart.Add(*this, [this](uint32_t) { Open(EnumMainMenu::Shop); });
        ShopEvents::Instance().EventPrivateShopOpen.Add(*this, [this] { Open(EnumMainMenu::PrivateShopBuilder); });
        co_await SampleItemsArrived();
        OpenWindows(*this);
        while (!Finish(*this))
            co_await NextFrame{};
        for (int i = 0; i < 2; ++i)
            co_await NextFrame{};
    }
    void Open(EnumMainMenu menu)
    {
        Shell = OpenScreen<PopupMain>(Host());
        Shell->DisplayMenu(*GameMenus::GetMainMenu(menu), EnumSubMenu::Default);
    }
    std::vector<std::unique_ptr<IGameEntity>> _figures;
    std::vector<std::unique_ptr<GameMain::Testing::FakeEntity>> _people;
};

void OpenSession(const Ref<Object>& page, std::function<void(TradePage&)> openWindows,
                 std::function<bool(TradePage&)> finish)
{
    page->Add<Panel>()->Style = "screen";
    const auto session = page->Add<TradePage>();
    session->OpenWindows = std::move(openWindows);
    session->Finish = std::move(finish);
}
}

void BuildShop(Ref<Object> page)
{
    OpenSession(
        page,
        [](TradePage& game) {
            game.VisitTrader(20016, "Bram the Smith",
                             {{.Vnum = 10},
                              {.Vnum = 3000},
                              {.Vnum = 2000},
                              {.Vnum = 11200},
                              {.Vnum = 12200},
                              {.Vnum = 13000},
                              {.Vnum = 15000},
                              {.Vnum = 18000},
                              {.Vnum = 27001, .Count = 200},
                              {.Vnum = 27004, .Count = 200},
                              {.Vnum = 22000},
                              {.Vnum = 8000, .Count = 100},
                              {.Vnum = 5000},
                              {.Vnum = 1000}});
        },
        [page](TradePage&) {
            const Ref<PopupShop> shop = page->FindInChildren<PopupShop>(true);
            if (!shop) return false;
            const auto touch = [&](const char* bag, std::initializer_list<int32_t> cells) {
                for (const int32_t cell : cells)
                    shop->Host()->Find(bag)->Get<UIInventory>()->SelectItemSlotEvent(cell, cell);
            };
            if (PageArguments == "chosen") touch("ShopInventory", {0});
            if (PageArguments == "sale") touch("Bag", {2, 4, 15});
            if (PageArguments == "count") touch("Bag", {11});
            if (PageArguments == "sale" || PageArguments == "count")
                shop->Host()->Find("Buttons/ButtonSell")->Get<Button>()->Click();
            if (PageArguments == "poor") ShopEvents::Instance().OnShopError("NOT_ENOUGH_MONEY");
            return true;
        });
}

void BuildStall(Ref<Object> page)
{
    OpenSession(
        page, [](TradePage&) { ShopEvents::Instance().PrivateShopOpen(); },
        [page](TradePage&) {
            const Ref<PopupPrivateShopBuilder> stall = page->FindInChildren<PopupPrivateShopBuilder>(true);
            if (!stall) return false;
            UIGridSlotList& grid = *stall->Host()->Find("OtherInventory/Slots")->Get<UIGridSlotList>();
            if (grid.GetSlot(13)->IsItem())
            {
                grid.OverInItemEvent(13);
                if (PageArguments == "price") stall->Host()->Find("Buttons/ButtonPrice")->Get<Button>()->Click();
                return true;
            }
            const Ref<Object> price = stall->Host()->Find("PopupDialogMoney/Dialog");
            const std::tuple<int32_t, int32_t, std::string_view> things[] = {
                {0, 0, "92000"}, {11, 3, "4500"}, {14, 4, "3600"}, {15, 13, "520000"}};
            for (const auto& [bag, cell, amount] : things)
            {
                const auto item = GamePlayer::Instance().GetItemIndex(bag);
                MouseController::Instance().AttachObject(SLOT_TYPE_INVENTORY, bag, int32_t(item), 1);
                grid.SelectEmptySlotEvent(cell);
                for (const char digit : amount)
                    price->Find(fmt::format("Pad/Button{}", digit))->Get<Button>()->Click();
                price->Find("Buttons/ButtonOk")->Get<Button>()->Click();
            }
            return false;
        });
}

void BuildExchange(Ref<Object> page)
{
    OpenSession(
        page,
        [page](TradePage& game) {
            constexpr uint32_t Sennet = 777;
            game.AddPlayer({.Type = TYPE_PC,
                            .Level = 58,
                            .VID = Sennet,
                            .Race = MAIN_RACE_ASSASSIN_W,
                            .Armor = 11410,
                            .Name = "Sennet"});
            const auto window = OpenScreen<PopupExchange>(page);
            ExchangeEvents::Instance().EventExchangeStart.Add(*window, [window] { window->Open(); });
            DevServer::GameConnection& server = game.Server();
            const auto offer = [&server](bool isMe, uint32_t item, int32_t place, uint8_t count) {
                server.Send(PacketGCExchange{EXCHANGE_SUBHEADER_GC_ITEM_ADD, isMe, item, ItemPos(place), count});
            };
            server.Send(PacketGCExchange{EXCHANGE_SUBHEADER_GC_START, false, Sennet});
            offer(false, 45002, 0, 1);
            offer(false, 70024, 1, 3);
            offer(false, 28430, 2, 2);
            offer(true, 19, 0, 1);
            offer(true, 28030, 1, 3);
            server.Send(PacketGCExchange{EXCHANGE_SUBHEADER_GC_ELK_ADD, false, 350'000});
            if (PageArguments != "changed") server.Send(PacketGCExchange{EXCHANGE_SUBHEADER_GC_ACCEPT, false, 1});
        },
        [](TradePage& game) {
            const Trade& partner = GameExchange::Instance().Target;
            if (!partner.Gold || (PageArguments != "changed" && !partner.Accept)) return false;
            if (PageArguments == "changed")
                game.Server().Send(PacketGCExchange{EXCHANGE_SUBHEADER_GC_ITEM_ADD, false, 90021, ItemPos(3), 1});
            return true;
        });
}

void BuildEventTrade(Ref<Object> page)
{
    page->Add<QuestManager>()->SetQuestRewardItems({
        {45002, 1, 90021, 50, 250'000, 30 * 86400, REWARD_LIMIT_TYPE_COUNT, 3},
        {27201, 10, 50628, 5, 0, 0, REWARD_LIMIT_TYPE_NONE, 0},
        {50010, 1, 0, 0, 1'000'000, 0, REWARD_LIMIT_TYPE_COUNT, 0},
        {40101, 1, 27992, 1, 80'000, 7 * 86400, REWARD_LIMIT_TYPE_TIME, 187'200},
        {70024, 2, 50604, 20, 0, 0, REWARD_LIMIT_TYPE_COUNT, 12},
        {27001, 200, 0, 0, 1, 0, REWARD_LIMIT_TYPE_NONE, 0},
    });
    OpenSession(
        page, [page](TradePage&) { OpenScreen<PopupEventTrade>(page)->Host()->SetActive(true); },
        [](TradePage&) { return true; });
}
