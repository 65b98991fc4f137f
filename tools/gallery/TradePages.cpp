#include "entities/CharacterManager.h"
#include "inspector/PlayedSession.h"
#include "model/MainMenu.h"
#include "model/events/ShopEvents.h"
#include "screens/trade/PopupShop.h"
#include "server/GameVisitor.h"
#include "ui/Panel.h"
#include "ui/popup/PopupMain.h"

using namespace GameMain;

namespace
{
// Windows in which things change hands, for somebody who plays on a server of his own.
class TradePage final : public PlayedSession
{
public:
    std::function<void(TradePage&)> Ask;
    std::function<bool(TradePage&)> Later; // again and again until it has done what the picture shows
    Ref<PopupMain> Shell;
    void Begin() { Start(*this, Play()); }

    DevServer::GameVisitor& Server() const { return Visitor(); }

    // Somebody who sells, beside the player.
    void VisitTrader(uint32_t race, const std::string& name, std::initializer_list<GameShopItemData> goods)
    {
        DevServer::World& world = Server().Lands();
        PacketShopTab tab;
        std::ranges::copy(goods, tab.Items.begin());
        world.npcs.push_back({.Race = race, .Places = {}, .Shop = {tab}, .Command = {}, .Pages = {}, .Recipes = {}});
        DevServer::Creature& trader = world.Add(TYPE_NPC, race, Server().Body().PlaceAt(DevServer::Now()), world.NewVid());
        trader.person = &world.npcs.back();
        Add({.Type = TYPE_NPC, .VID = trader.Vid(), .Race = race, .Name = name});
        Server().Click({trader.Vid()});
    }
    void Add(const EntityCreateData& who)
    {
        const auto& figure = _figures.emplace_back(CharacterManager::Instance().CreateEntityTarget(who));
        auto& person = _people.emplace_back(std::make_unique<GameMain::Testing::FakeEntity>(who.VID, who.Name));
        person->Actor = figure->GetActor();
        person->AnswerGetRace = who.Race;
        person->Level = who.Level;
        _around->world.Add(*person);
    }

private:
    Routine Play()
    {
        co_await EnterGame();
        ShopEvents::Instance().EventShopStart.Add(*this, [this](uint32_t) { Open(EnumMainMenu::Shop); });
        ShopEvents::Instance().EventPrivateShopOpen.Add(*this, [this] { Open(EnumMainMenu::PrivateShopBuilder); });
        co_await Until{[] { return GamePlayer::Instance().GetItemCountById(LastSampleItem) > 0; }};
        Ask(*this);
        while (!Later(*this)) co_await NextFrame{};
        for (int i = 0; i < 3; ++i) co_await NextFrame{};
        _around->work.reset();
    }
    void Open(EnumMainMenu menu)
    {
        Shell = OpenScreen<PopupMain>(Host());
        Shell->DisplayMenu(*GameMenus::GetMainMenu(menu), EnumSubMenu::Default);
    }
    std::vector<std::unique_ptr<IGameEntity>> _figures;
    std::vector<std::unique_ptr<GameMain::Testing::FakeEntity>> _people;
};

void Play(const Ref<Object>& page, std::function<void(TradePage&)> ask, std::function<bool(TradePage&)> later)
{
    page->Add<Panel>()->Style = "screen";
    const auto session = page->Add<TradePage>();
    session->Ask = std::move(ask);
    session->Later = std::move(later);
    session->Begin();
}
}

void BuildShop(Ref<Object> page)
{
    Play(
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
            const Ref<PopupShop> shop = page->InChildren<PopupShop>(true);
            return bool(shop);
        });
}
