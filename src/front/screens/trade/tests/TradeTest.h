#pragma once
#include "net/packets/CGPlay.h"
#include "net/packets/CGTradeAndCommunity.h"
#include "screens/items/tests/ItemScreenTest.h"
#include "server/connections/GameConnection.h"
#include "testing/Fingers.h"
#include "ui/popup/PopupMain.h"
#include "ui/slots/MouseController.h"
#include "ui/slots/UIGridSlotList.h"

namespace GameMain::Testing
{
// A player on a test server that doesn't answer trade requests, but records them for TakeRequests().
struct TradeTest : ItemScreenTest
{
    void SetUp() override
    {
        ItemScreenTest::SetUp();
        RegisterTradeScreens();
        Record<PacketCGShop, PacketCGMyShop, PacketCGExchange, PacketCGQuestRewardSelect>();
        Frames(1, 0.01);
    }
    template<class Window> Ref<Window> OpenMenu(EnumMainMenu menu)
    {
        if (!popup) popup = OpenScreen<PopupMain>(canvas);
        popup->DisplayMenu(*GameMenus::GetMainMenu(menu), EnumSubMenu::Default);
        Ref<Window> window;
        EXPECT_TRUE(FramesUntil([&] { return bool(window = popup->Host()->FindInChildren<Window>(true)); }));
        Frames(2, 0.01);
        return window;
    }
    // Changes only the client's copy of the bag.
    void SetItem(int32_t cell, uint32_t itemId, uint8_t count = 1, ItemAttributes bonuses = {})
    {
        player.SetItemData(ItemPos(cell), {.Vnum = itemId, .Count = count, .Sockets = {}, .Attr = bonuses});
        model.OnRefreshInventory();
        Frames(1, 0.01);
    }
    void DragAndDrop(int32_t bagCell, UIGridSlotList& slots, int32_t emptySlot)
    {
        MouseController& mouse = MouseController::Instance();
        mouse.AttachObject(SLOT_TYPE_INVENTORY, bagCell, int32_t(player.GetItemIndex(bagCell)), 1);
        slots.SelectEmptySlotEvent(emptySlot);
        EXPECT_FALSE(mouse.IsAttached()) << "a drop should end the drag";
    }
    static void TapOnce(UIGridSlotList& slots, int32_t slot) // waits until it can't become a double tap
    {
        Tap(slots.GetSlot(slot)->Host());
        Frames(4, 0.1f);
    }
    static UIGridSlotList& Slots(const Component& window, const char* path)
    {
        return *window.Host()->Find(path)->Get<UIGridSlotList>();
    }
    static Button& ButtonAt(const Component& window, std::string_view path)
    {
        return *window.Host()->Find(path)->Get<Button>();
    }

    Ref<PopupMain> popup; // the large window with tabs; null until OpenMenu()

private:
    std::string Describe(const IncomingPacket& request) const override
    {
        switch (request.OpCode)
        {
        case PacketCGShop::Header: return DescribeShopRequest(request.As<PacketCGShop>());
        case PacketCGMyShop::Header: return DescribeStall(request.As<PacketCGMyShop>());
        case PacketCGExchange::Header: return DescribeExchangeRequest(request.As<PacketCGExchange>());
        case PacketCGQuestRewardSelect::Header:
            return fmt::format("offer {};", request.As<PacketCGQuestRewardSelect>()._selectionIndex);
        default: return "";
        }
    }
    // "buy 1 x1;" is the offer's number and the count, "sell 0 x3;" the bag cell and the count.
    static std::string DescribeShopRequest(const PacketCGShop& request)
    {
        if (request._type == SHOP_SUBHEADER_CG_END) return "end;";
        const char* action = request._type == SHOP_SUBHEADER_CG_BUY ? "buy" : "sell";
        return fmt::format("{} {} x{};", action, request._pos, request._count);
    }
    // "Arven 7:0=10;" is the title, and for each item its cell in the stall, its cell in the bag and its price.
    static std::string DescribeStall(const PacketCGMyShop& request)
    {
        std::string text = request._name;
        for (const ShopItemTable& item : request._items)
            text += fmt::format(" {}:{}={}", item.DisplayPos, item.Pos.Cell, item.Price);
        return text + ";";
    }
    // "add 2 to 3;" is the bag cell of an item and its cell in the offer.
    static std::string DescribeExchangeRequest(const PacketCGExchange& request)
    {
        switch (request._subheader)
        {
        case EXCHANGE_SUBHEADER_CG_ITEM_ADD: return fmt::format("add {} to {};", request._pos.Cell, request._arg2);
        case EXCHANGE_SUBHEADER_CG_ELK_ADD: return fmt::format("add {} gold;", request._arg1);
        case EXCHANGE_SUBHEADER_CG_ACCEPT: return "accept;";
        case EXCHANGE_SUBHEADER_CG_CANCEL: return "cancel;";
        default: return fmt::format("{};", EnumName(request._subheader));
        }
    }
};
}
