#pragma once
#include "net/packets/CGPlay.h"
#include "net/packets/CGTradeAndCommunity.h"
#include "screens/items/tests/ItemScreenTest.h"
#include "server/GameConnection.h"
#include "testing/Fingers.h"
#include "ui/popup/PopupMain.h"
#include "ui/slots/UIGridSlotList.h"

namespace GameMain::Testing
{
// A player on a test server that only records trade requests.
struct TradeTest : ItemScreenTest
{
    void SetUp() override
    {
        ItemScreenTest::SetUp();
        RegisterTradeScreens();
        connection->Leave<PacketCGShop>();
        connection->Leave<PacketCGMyShop>();
        connection->Leave<PacketCGExchange>();
        connection->Leave<PacketCGQuestRewardSelect>();
        Frames(1, 0.01);
    }
    std::string TakeRequests() { return ItemScreenTest::TakeRequests(Describe); }

    template<class Window> Ref<Window> OpenMenu(EnumMainMenu menu)
    {
        if (!shell) shell = OpenScreen<PopupMain>(canvas);
        shell->SubMenuClear();
        shell->DisplayMenu(*GameMenus::GetMainMenu(menu), EnumSubMenu::Default);
        Ref<Window> window;
        EXPECT_TRUE(FramesUntil([&] { return bool(window = shell->Host()->InChildren<Window>(true)); }));
        Frames(2, 0.01);
        return window;
    }
    // Only in the client's copy of the bag.
    void Put(int32_t cell, uint32_t vnum, uint8_t count = 1, ItemAttributes bonuses = {})
    {
        player.SetItemData(ItemPos(cell), {.Vnum = vnum, .Count = count, .Sockets = {}, .Attr = bonuses});
        model.OnRefreshInventory();
        Frames(1, 0.01);
    }
    static void Touch(UIGridSlotList& grid, int32_t cell) // taps, and waits until it can't become a double tap
    {
        Tap(grid.GetSlot(cell)->Host());
        Frames(4, 0.1f);
    }
    static UIGridSlotList& Grid(const Component& window, const char* path)
    {
        return *window.Host()->Find(path)->Get<UIGridSlotList>();
    }
    static Button& ButtonAt(const Component& window, const char* path)
    {
        return *window.Host()->Find(path)->Get<Button>();
    }
    static std::string Text(const Component& window, const char* path)
    {
        return window.Host()->Find(path)->Get<Label>()->Text();
    }

    Ref<PopupMain> shell;

private:
    static std::string Describe(const IncomingPacket& request)
    {
        if (request.OpCode == PacketCGShop::Header)
        {
            const auto& shop = request.As<PacketCGShop>();
            if (shop._type == SHOP_SUBHEADER_CG_END) return "end;";
            return fmt::format("{} {} x{};", shop._type == SHOP_SUBHEADER_CG_BUY ? "buy" : "sell", shop._pos,
                               shop._count);
        }
        if (request.OpCode == PacketCGMyShop::Header)
        {
            std::string stall = request.As<PacketCGMyShop>()._name;
            for (const ShopItemTable& item : request.As<PacketCGMyShop>()._items)
                stall += fmt::format(" {}:{}={}", item.DisplayPos, item.Pos.Cell, item.Price);
            return stall + ";";
        }
        if (request.OpCode == PacketCGExchange::Header)
        {
            const auto& exchange = request.As<PacketCGExchange>();
            return fmt::format("{} {} {} {};", EnumName(exchange._subheader).substr(22), exchange._arg1, exchange._arg2,
                               exchange._pos.Cell);
        }
        return request.OpCode == PacketCGQuestRewardSelect::Header
                   ? fmt::format("offer {};", request.As<PacketCGQuestRewardSelect>()._selectionIndex)
                   : "";
    }
};
}
