#pragma once
#include "machine/Files.h"
#include "model/GameOfflineShop.h"
#include "scenes/Components.h"
#include "scenes/MainWindows.h"
#include "screens/items/tests/ItemScreenTest.h"
#include "screens/market/PopupOfflineShopBuilder.h"
#include "screens/market/PopupOfflineShopFilter.h"
#include "screens/market/PopupOfflineShopSafebox.h"
#include "server/connections/GameConnection.h"
#include "ui/popup/PopupMain.h"
#include "webapi/WebSettings.h"

namespace GameMain::Testing
{
// Opens the market and offline shops for a player on the test server.
struct MarketTest : ItemScreenTest
{
    void SetUp() override
    {
        ItemScreenTest::SetUp();
        RegisterGameComponents();
        API::WebSettings::Use(API::WebSettings::Read(*Files::Read("assets/services.json"),
                                                     fmt::format("127.0.0.1:{}", server.Web->Port())));
        windows = OpenWindows();
    }
    virtual Ref<MainWindows> OpenWindows()
    {
        return MainWindows::OpenOnly(canvas, {&AddServerCommandWindows, &AddMarketWindows});
    }
    template<class T> Ref<T> WaitForWindow() // waits until it is open and laid out
    {
        EXPECT_TRUE(FramesUntil([this] { return bool(canvas->FindInChildren<T>(true)); }));
        Frames(2, 0.01);
        return canvas->FindInChildren<T>(true);
    }
    Ref<PopupOfflineShopFilter> OpenMarket()
    {
        windows->OpenPopup(EnumMainMenu::OfflineShopRemote, EnumSubMenu::OfflineShopSearch);
        return WaitForWindow<PopupOfflineShopFilter>();
    }
    Ref<PopupOfflineShopBuilder> OpenOwnShop()
    {
        game.SendChatPacket("/showofflineshop", CHAT_TYPE_TALKING);
        WaitForReplies();
        return WaitForWindow<PopupOfflineShopBuilder>();
    }

    // `path` leads from the window's object to one of its parts, as in the layouts.
    static Ref<Object> Part(const Component& window, std::string_view path) { return window.Host()->Find(path); }
    static void Press(const Component& window, std::string_view path) { Part(window, path)->Get<Button>()->Click(); }
    static std::string Text(const Component& window, std::string_view path)
    {
        return Part(window, path)->Get<Label>()->Text();
    }
    // Changes only the client's copy of the bag.
    void SetItem(int32_t cell, uint32_t itemId, uint8_t count = 1)
    {
        player.SetItemData(ItemPos(cell), {.Vnum = itemId, .Count = count, .Attr = {}});
    }

    Ref<MainWindows> windows;
};
}
