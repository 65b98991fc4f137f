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

    Ref<MainWindows> windows;
};
}
