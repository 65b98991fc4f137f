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

    DevServer::GameConnection& Server() const { return Connection(); }

    // Adds a trader beside the player, and clicks on the trader.
    void VisitTrader(uint32_t race, const std::string& name, std::initializer_list<GameShopItemData> offers)
    {
        DevServer::World& world = Server().GameWorld();
        PacketShopTab tab;
        std::ranges::copy(offers, tab.Items.begin());
        world.npcs.push_back({.Race = race, .Places = {}, .Shop = {tab}, .Command = {}, .Pages = {}, .Recipes = {}});
        DevServer::WorldEntity& trader =
            world.Add(TYPE_NPC, race, Server().Body().PositionAt(DevServer::Now()), world.NewVid());
        // The pointer stays valid: the sample world has no other NPCs, and the page adds only this one.
        trader.npc = &world.npcs.back();
        AddNpc({.Type = TYPE_NPC, .VID = trader.Vid(), .Race = race, .Name = name});
        Server().npcs.Click({trader.Vid()});
    }
    void AddPlayer(const EntityCreateData& data)
    {
        // CreateEntity() of FakeCharacters would only create a fake, so this calls that of its base class.
        _environment->world.Add(*_environment->world.CharacterManager::CreateEntity(data));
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
        for (int i = 0; i < 2; ++i) // until the windows show what Finish() has done
            co_await NextFrame{};
    }
    void Open(EnumMainMenu menu)
    {
        OpenScreen<PopupMain>(Host())->DisplayMenu(*GameMenus::GetMainMenu(menu), EnumSubMenu::Default);
    }
    // Adds a character that has a model but doesn't act.
    void AddNpc(const EntityCreateData& data)
    {
        const auto& body = _bodies.emplace_back(CharacterManager::Instance().CreateEntityTarget(data));
        auto& npc = _npcs.emplace_back(std::make_unique<GameMain::Testing::FakeEntity>(data.VID, data.Name));
        npc->Actor = body->GetActor();
        npc->AnswerGetRace = data.Race;
        npc->Level = data.Level;
        _environment->world.Add(*npc);
    }

    std::vector<std::unique_ptr<IGameEntity>> _bodies; // have the models that the NPCs show
    std::vector<std::unique_ptr<GameMain::Testing::FakeEntity>> _npcs;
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
            const auto select = [&](const char* inventory, std::initializer_list<int32_t> cells) {
                for (const int32_t cell : cells)
                    shop->Host()->Find(inventory)->Get<UIInventory>()->SelectItemSlotEvent(cell, cell);
            };
            if (PageArguments == "chosen") select("ShopInventory", {0});
            if (PageArguments == "sale") select("Bag", {2, 4, 15});
            if (PageArguments == "count") select("Bag", {11}); // a stack
            if (PageArguments == "sale" || PageArguments == "count")
                shop->Host()->Find("Buttons/ButtonSell")->Get<Button>()->Click();
            if (PageArguments == "poor") ShopEvents::Instance().OnShopError("NOT_ENOUGH_MONEY");
            return true;
        });
}

// Puts four items into the stall in one frame. They appear in a later one, and then the page is ready.
void BuildStall(Ref<Object> page)
{
    static constexpr int32_t LastStallCell = 13; // of the item that is offered last
    OpenSession(
        page, [](TradePage&) { ShopEvents::Instance().PrivateShopOpen(); },
        [page](TradePage&) {
            const Ref<PopupPrivateShopBuilder> stall = page->FindInChildren<PopupPrivateShopBuilder>(true);
            if (!stall) return false;
            UIGridSlotList& grid = *stall->Host()->Find("OtherInventory/Slots")->Get<UIGridSlotList>();
            if (grid.GetSlot(LastStallCell)->IsItem())
            {
                grid.OverInItemEvent(LastStallCell);
                if (PageArguments == "price") stall->Host()->Find("Buttons/ButtonPrice")->Get<Button>()->Click();
                return true;
            }
            const Ref<Object> priceDialog = stall->Host()->Find("PopupDialogMoney/Dialog");
            const struct
            {
                int32_t bagCell, stallCell;
                std::string_view price;
            } offers[] = {{0, 0, "92000"}, {11, 3, "4500"}, {14, 4, "3600"}, {15, LastStallCell, "520000"}};
            for (const auto& [bagCell, stallCell, price] : offers)
            {
                const auto itemId = int32_t(GamePlayer::Instance().GetItemIndex(bagCell));
                MouseController::Instance().AttachObject(SLOT_TYPE_INVENTORY, bagCell, itemId, 1);
                grid.SelectEmptySlotEvent(stallCell);
                for (const char digit : price)
                    priceDialog->Find(fmt::format("Pad/Button{}", digit))->Get<Button>()->Click();
                priceDialog->Find("Buttons/ButtonOk")->Get<Button>()->Click();
            }
            return false;
        });
}

void BuildExchange(Ref<Object> page)
{
    OpenSession(
        page,
        [page](TradePage& game) {
            constexpr uint32_t Sennet = 777; // VID
            game.AddPlayer({.Type = TYPE_PC,
                            .Level = 58,
                            .VID = Sennet,
                            .Race = MAIN_RACE_ASSASSIN_W,
                            .Armor = 11410,
                            .Name = "Sennet"});
            const auto window = OpenScreen<PopupExchange>(page);
            ExchangeEvents::Instance().EventExchangeStart.Add(*window, [window] { window->Open(); });
            DevServer::GameConnection& server = game.Server();
            const auto offer = [&server](bool isMe, uint32_t itemId, int32_t cell, uint8_t count) {
                server.Send(PacketGCExchange{EXCHANGE_SUBHEADER_GC_ITEM_ADD, isMe, itemId, ItemPos(cell), count});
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
    // Item and count, its price in items and gold, the seconds that it lasts, and the limit: how many are left, or the
    // seconds until it can be bought.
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
