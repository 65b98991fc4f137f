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
constexpr uint32_t Odrin = 71; // PID of a player with a shop
enum class Window : uint8_t { Market, Shop, OwnShop, Storage };

// The market and offline shops, for a player on a local server.
class MarketGalleryPage final : public PlayedSession
{
public:
    explicit MarketGalleryPage(Window shown) : _shown(shown) {}

private:
    Routine RunPage() override
    {
        UseWebServices();
        _windows = MainWindows::OpenOnly(Host(), {&AddServerCommandWindows, &AddMarketWindows});
        co_await SampleItemsArrived();
        switch (_shown)
        {
        case Window::Market: co_await ShowMarket(); break;
        case Window::Shop: co_await ShowShop(); break;
        case Window::OwnShop: co_await ShowOwnShop(); break;
        case Window::Storage: co_await ShowStorage(); break;
        }
    }

    // "market", "market bonuses", "market books", "market found", "market buy" or "market nothing"
    Routine ShowMarket()
    {
        _windows->OpenPopup(EnumMainMenu::OfflineShopRemote, EnumSubMenu::OfflineShopSearch);
        co_await Until{[this] { return FindWindow<PopupOfflineShopFilter>(); }};
        const Ref<Object> market = FindWindow<PopupOfflineShopFilter>()->Host()->Find("ImageBackground"),
                          rows = market->Find("Search/Rows");
        const bool findsNothing = PageArguments == "nothing";
        if (findsNothing)
        {
            rows->Find("Quantity/Min")->Get<InputField>()->Set("201"); // more than a stack can hold
            rows->Find("Quantity/Toggle")->Get<Toggle>()->Set(true);
        }
        if (PageArguments == "bonuses" || PageArguments == "books") SetFilters(*market);
        if (PageArguments != "found" && PageArguments != "buy" && !findsNothing) co_return;

        Press(*market, "Search/ButtonSearch");
        const Ref<Object> result = market->Find("Result"); // hidden until the reply arrives
        co_await Until{[result] { return !result->Active(); }};
        co_await Until{[result] { return result->Active(); }};
        const auto list = result->Find("Seen/Offers/List")->Get<ListViewOfflineShopSearchResult>();
        if (!findsNothing) list->Select(0);
        if (PageArguments == "buy") list->DataSource()->Items().at(0).OnClickBuy();
    }
    static void SetFilters(const Object& market)
    {
        for (const char* row : {"Type", "Job", "Level"})
            market.Find("Search/Rows")->Find(row)->Find("Toggle")->Get<Toggle>()->Set(true);
        market.Find("Search/Rows/Level/Min")->Get<InputField>()->Set("8");
        market.Find("Search/Rows/Level/Max")->Get<InputField>()->Set("60");
        constexpr int SkillItems = 8; // entry of the list
        if (PageArguments == "books") market.Find("Search/Rows/Type/Choice")->Get<Dropdown>()->Set(SkillItems);
        if (PageArguments != "bonuses") return;
        Press(market, "Search/ButtonExtend");
        const auto names = market.Find("SearchExtend/Name")->Get<Autocomplete>();
        for (const int32_t item : {18, 19, 20, 3010, 8000}) // any, to fill the list
            names->Chosen(TR::LocalizeItem(item));
        const auto bonusField = market.Find("SearchExtend/Attribute")->Get<Autocomplete>();
        const std::vector<std::string> bonuses = bonusField->Matches("");
        for (const size_t index : {4, 14}) // any two
        {
            bonusField->Field().SetQuiet(bonuses.at(index));
            bonusField->Chosen(bonuses.at(index));
        }
        const auto filters = market.Find("SearchExtend/ListViewFilterAttribute")->Get<ListViewFilterAttribute>();
        filters->DataSource()->Items().at(0)->MinValue = 8;
        filters->RedrawRows();
    }

    // "offline-shop", "offline-shop chosen" or "offline-shop buy"
    Routine ShowShop()
    {
        GameRequests::Instance().SendOfflineShopClick(_environment->server.GameWorld.offlineShops.at(Odrin).Vid());
        co_await Until{[this] { return FindWindow<PopupOfflineShop>(); }};
        const Ref<Object> shop = FindWindow<PopupOfflineShop>()->Host();
        if (PageArguments == "chosen" || PageArguments == "buy")
            shop->Find("ShopInventory")->Get<ShopGrid>()->OfferTapped(1);
        if (PageArguments == "buy") Press(*shop, "Buttons/ButtonBuy");
    }

    // "own-shop", "own-shop chosen", "own-shop price" or "own-shop open"
    Routine ShowOwnShop()
    {
        GameRequests::Instance().SendChatPacket("/showofflineshop", CHAT_TYPE_TALKING);
        co_await Until{[this] { return FindWindow<PopupOfflineShopBuilder>(); }};
        const Ref<Object> shop = FindWindow<PopupOfflineShopBuilder>()->Host();
        GameOfflineShop& model = GameOfflineShop::Instance();
        for (const uint32_t item : {3010u, 19u, 16225u, 27001u, 50602u, 50300u, 27803u})
            if (const int32_t cell = GamePlayer::Instance().GetItemById(item).first; cell >= 0)
                model.AddTempItem({ItemPos(cell), {item * 100 + 20000}}); // any price
        ShopEvents::Instance().OfflineShopRefresh(/*isMyShop=*/false);    // it isn't open yet
        shop->Find("ShopInventory/Header/InputShopTitle")->Get<InputField>()->Set("Ilveth's Armoury");
        if (PageArguments == "chosen" || PageArguments == "price")
            shop->Find("ShopInventory")->Get<ShopGrid>()->OfferTapped(1);
        if (PageArguments == "price") Press(*shop, "Buttons/ButtonShopPrice");
        if (PageArguments == "open")
        {
            // 1392 minutes: a day, of which 48 minutes have passed.
            GameRequests::Instance().SendOfflineShopCreate(
                {.OwnerId = 0, .Duration = 1392, .Name = "Ilveth's Armoury", .Count = 7}, model.GetTempItems());
            co_await Until{[&model] { return model.IsMyShop(); }};
            // The server then opens a new window.
            co_await Until{[this, shop] {
                return FindWindow<PopupOfflineShopBuilder>() && FindWindow<PopupOfflineShopBuilder>()->Host() != shop;
            }};
            const Ref<UIInventory> bag = FindWindow<PopupOfflineShopBuilder>()->Host()->Find("Bag")->Get<UIInventory>();
            bag->SelectItemSlotEvent(1, 1); // cell on the page, and in the bag
        }
    }

    // "shop-storage" or "shop-storage chosen"
    Routine ShowStorage()
    {
        DevServer::OfflineShop& own = _environment->server.GameWorld.offlineShops[Connection().Id()];
        own.Earned = 3482000;
        uint32_t id = 0;
        for (const auto& [itemId, count] :
             {std::pair{3010u, 1u}, {13002u, 1u}, {17000u, 1u}, {27201u, 40u}, {50601u, 12u}})
            own.Returned.push_back({++id, {.Vnum = itemId, .Count = count, .Attributes = {}}});
        Connection().SendCommand("ShowOfflineShop");
        co_await Until{[this] { return FindWindow<PopupOfflineShopSafebox>(); }};
        co_await Until{[] { return GameOfflineShop::Instance().GetSafebox().Gold > 0; }};
        if (PageArguments == "chosen")
            FindWindow<PopupOfflineShopSafebox>()->Host()->Find("ShopInventory")->Get<ShopGrid>()->OfferTapped(0);
    }

    static void Press(const Object& window, const char* button) { window.Find(button)->Get<Button>()->Click(); }
    template<class T> Ref<T> FindWindow() const { return Host()->FindInChildren<T>(true); } // null while it isn't open
    Window _shown;
    Ref<MainWindows> _windows;
};

void OpenSession(const Ref<Object>& page, Window shown)
{
    page->Add<Panel>()->Style = "screen";
    page->Add<MarketGalleryPage>(shown);
}
}

void BuildMarket(Ref<Object> page) { OpenSession(page, Window::Market); }
void BuildOfflineShop(Ref<Object> page) { OpenSession(page, Window::Shop); }
void BuildOwnShop(Ref<Object> page) { OpenSession(page, Window::OwnShop); }
void BuildShopStorage(Ref<Object> page) { OpenSession(page, Window::Storage); }
