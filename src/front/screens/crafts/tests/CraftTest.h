#pragma once
#include "net/packets/CGPlay.h"
#include "scenes/MainWindows.h"
#include "screens/Screens.h"
#include "screens/crafts/PanelAtlas.h"
#include "screens/crafts/PanelAutoPotion.h"
#include "screens/crafts/PanelPetSetting.h"
#include "screens/crafts/PanelReceivedItem.h"
#include "screens/crafts/PopupCollection.h"
#include "screens/crafts/PopupCostumeTransfer.h"
#include "screens/crafts/PopupCube.h"
#include "screens/crafts/PopupRewardView.h"
#include "screens/items/tests/ItemScreenTest.h"
#include "server/connections/GameConnection.h"

namespace GameMain::Testing
{
// Base of the crafting tests: all windows of AddCraftingWindows() for a player on the server.
struct CraftTest : ItemScreenTest
{
    void SetUp() override
    {
        ItemScreenTest::SetUp();
        RegisterCraftScreens();
        windows = OpenWindows();
        Frames(2, 0.01);
    }
    virtual Ref<MainWindows> OpenWindows() { return MainWindows::OpenOnly(canvas, {&AddCraftingWindows}); }
    // Puts items, given as ID and count, into the player's bag on the server.
    void Give(std::initializer_list<std::pair<uint32_t, uint32_t>> items)
    {
        for (const auto& [itemId, count] : items)
            EXPECT_TRUE(connection->inventory.Put(itemId, count));
        WaitForReplies();
    }
    void EmptyBag() // the client's copy
    {
        for (int32_t cell = 0; cell < ItemSlot_Count; ++cell)
            Put(cell, 0);
    }

    static Ref<Button> ButtonAt(const Component& screen, const char* path)
    {
        return screen.Host()->Find(path)->Get<Button>();
    }

    Ref<MainWindows> windows;
};

// Like CraftTest, but the server only records the requests.
struct RecordedCraftTest : CraftTest
{
    void SetUp() override
    {
        CraftTest::SetUp();
        Record<PacketCGChat, PacketCGCollectionAdd, PacketCGItemUseToItem>();
    }
    std::string Describe(const IncomingPacket& request) const override
    {
        if (request.OpCode == PacketCGCollectionAdd::Header)
            return fmt::format("collect {} {};", request.As<PacketCGCollectionAdd>().CollectionId,
                               request.As<PacketCGCollectionAdd>().ItemPos);
        if (request.OpCode == PacketCGItemUseToItem::Header)
            return fmt::format("use {} {};", request.As<PacketCGItemUseToItem>()._srcPos.Cell,
                               request.As<PacketCGItemUseToItem>()._dstPos.Cell);
        return CraftTest::Describe(request);
    }
};
}
