#include "inspector/PlayedSession.h"
#include "scenes/MainWindows.h"
#include "screens/market/PopupOfflineShopBuilder.h"
#include "screens/market/PopupOfflineShopFilter.h"
#include "screens/market/PopupOfflineShopSafebox.h"
#include "server/connections/GameConnection.h"
#include "ui/Panel.h"

using namespace GameMain;

namespace
{
constexpr uint32_t Odrin = 71; // a player with a shop
enum class Shown : uint8_t { Market, Shop, OwnShop, Storage };

// The market and offline shops, for a player on a local server.
class MarketGalleryPage final : public PlayedSession
{
public:
    explicit MarketGalleryPage(Shown what) : _what(what) {}

private:
    Routine RunPage() override
    {
        UseWebServices();
        _windows = MainWindows::OpenOnly(Host(), {&AddServerCommandWindows, &AddMarketWindows});
        co_await SampleItemsArrived();
        switch (_what)
        {
        case Shown::Market: co_await Search(); break;
        case Shown::Shop: co_await Visit(); break;
        case Shown::OwnShop: co_await Keep(); break;
        case Shown::Storage: co_await Store(); break;
        }
    }

    // "market", "market bonuses", "market found", "market buy", "market nothing"
    Routine Search()
    {
        _windows->OpenPopup(EnumMainMenu::OfflineShopRemote, EnumSubMenu::OfflineShopSearch);
        co_await Until{[this] { return Window<PopupOfflineShopFilter>(); }};
        const Ref<Object> market = Window<PopupOfflineShopFilter>()->Host()->Find("ImageBackground"),
                          rows = market->Find("Search/Rows");
        if (PageArguments == "nothing") rows->Find("Quantity/Min")->Get<InputField>()->Set("201");
        if (PageArguments == "nothing") rows->Find("Quantity/Toggle")->Get<Toggle>()->Set(true);
        if (PageArguments == "bonuses" || PageArguments == "books") Narrow(*market);
        if (PageArguments == "found" || PageArguments == "buy" || PageArguments == "nothing")
        {
            Press(*market, "Search/ButtonSearch");
            const Ref<Object> found = market->Find("Result");
            co_await Until{[found] { return !found->Active(); }};
            co_await Until{[found] { return found->Active(); }};
            const auto list = found->Find("Seen/Offers/List")->Get<ListViewOfflineShopSearchResult>();
            if (PageArguments != "nothing") list->Select(0);
            if (PageArguments == "buy") list->DataSource()->Items().at(0).OnClickBuy();
        }
    }
    static void Narrow(const Object& market)
    {
        for (const char* row : {"Type", "Job", "Level"})
            market.Find("Search/Rows")->Find(row)->Find("Toggle")->Get<Toggle>()->Set(true);
        market.Find("Search/Rows/Level/Min")->Get<InputField>()->Set("8");
        market.Find("Search/Rows/Level/Max")->Get<InputField>()->Set("60");
        if (PageArguments == "books") market.Find("Search/Rows/Type/Choice")->Get<Dropdown>()->Set(8);
        if (PageArguments != "bonuses") return;
        Press(market, "Search/ButtonExtend");
        const auto names = market.Find("SearchExtend/Name")->Get<Autocomplete>();
        for (const int32_t item : {18, 19, 20, 3010, 8000})
            names->Chosen(TR::LocalizeItem(item));
        const auto bonuses = market.Find("SearchExtend/ListViewFilterAttribute")->Get<ListViewFilterAttribute>();
        const auto all = market.Find("SearchExtend/Attribute")->Get<Autocomplete>();
        for (const std::string& name : all->Matches("").size() > 16
                                           ? std::vector{all->Matches("")[4], all->Matches("")[14]}
                                           : std::vector<std::string>())
        {
            all->Field().SetQuiet(name);
            all->Chosen(name);
        }
        bonuses->DataSource()->Items().at(0)->MinValue = 8;
        bonuses->RedrawRows();
    }

    // "offline-shop", "offline-shop chosen", "offline-shop buy"
    Routine Visit()
    {
        GameRequests::Instance().SendOfflineShopClick(_environment->server.GameWorld.offlineShops.at(Odrin).Vid());
        co_await Until{[this] { return Window<PopupOfflineShop>(); }};
        const Ref<Object> shop = Window<PopupOfflineShop>()->Host();
        if (PageArguments == "chosen" || PageArguments == "buy")
            shop->Find("ShopInventory")->Get<ShopGrid>()->OfferTapped(1);
        if (PageArguments == "buy") Press(*shop, "Buttons/ButtonBuy");
    }

    // "own-shop", "own-shop chosen", "own-shop price", "own-shop open"
    Routine Keep()
    {
        GameRequests::Instance().SendChatPacket("/showofflineshop", CHAT_TYPE_TALKING);
        co_await Until{[this] { return Window<PopupOfflineShopBuilder>(); }};
        const Ref<Object> shop = Window<PopupOfflineShopBuilder>()->Host();
        GameOfflineShop& model = GameOfflineShop::Instance();
        for (const uint32_t item : {3010u, 19u, 16225u, 27001u, 50602u, 50300u, 27803u})
            if (const int32_t cell = GamePlayer::Instance().GetItemById(item).first; cell >= 0)
                model.AddTempItem({ItemPos(cell), {item * 100 + 20000}});
        ShopEvents::Instance().OfflineShopRefresh(false);
        shop->Find("ShopInventory/Header/InputShopTitle")->Get<InputField>()->Set("Ilveth's Armoury");
        if (PageArguments == "chosen" || PageArguments == "price")
            shop->Find("ShopInventory")->Get<ShopGrid>()->OfferTapped(1);
        if (PageArguments == "price") Press(*shop, "Buttons/ButtonShopPrice");
        if (PageArguments == "open")
        {
            GameRequests::Instance().SendOfflineShopCreate(
                {.OwnerId = 0, .Duration = 1392, .Name = "Ilveth's Armoury", .Count = 7}, model.GetTempItems());
            co_await Until{[&model] { return model.IsMyShop(); }};
            co_await Until{[this, shop] {
                return Window<PopupOfflineShopBuilder>() && Window<PopupOfflineShopBuilder>()->Host() != shop;
            }};
            const Ref<UIInventory> bag = Window<PopupOfflineShopBuilder>()->Host()->Find("Bag")->Get<UIInventory>();
            bag->SelectItemSlotEvent(1, 1);
        }
    }

    // "shop-storage", "shop-storage chosen"
    Routine Store()
    {
        DevServer::OfflineShop& own = _environment->server.GameWorld.offlineShops[Connection().Id()];
        own.Earned = 3482000;
        uint32_t id = 0;
        for (const auto& [vnum, count] :
             {std::pair{3010u, 1u}, {13002u, 1u}, {17000u, 1u}, {27201u, 40u}, {50601u, 12u}})
            own.Returned.push_back({++id, {.Vnum = vnum, .Count = count, .Attributes = {}}});
        Connection().SendCommand("ShowOfflineShop");
        co_await Until{[this] { return Window<PopupOfflineShopSafebox>(); }};
        co_await Until{[] { return GameOfflineShop::Instance().GetSafebox().Gold > 0; }};
        if (PageArguments == "chosen")
            Window<PopupOfflineShopSafebox>()->Host()->Find("ShopInventory")->Get<ShopGrid>()->OfferTapped(0);
    }

    static void Press(const Object& below, const char* button) { below.Find(button)->Get<Button>()->Click(); }
    template<class T> Ref<T> Window() const { return Host()->FindInChildren<T>(true); }
    Shown _what;
    Ref<MainWindows> _windows;
};

void Open(const Ref<Object>& page, Shown what)
{
    page->Add<Panel>()->Style = "screen";
    page->Add<MarketGalleryPage>(what);
}
}

void BuildMarket(Ref<Object> page) { Open(page, Shown::Market); }
void BuildOfflineShop(Ref<Object> page) { Open(page, Shown::Shop); }
void BuildOwnShop(Ref<Object> page) { Open(page, Shown::OwnShop); }
void BuildShopStorage(Ref<Object> page) { Open(page, Shown::Storage); }
