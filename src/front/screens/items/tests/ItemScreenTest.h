#pragma once
#include "assets/Template.h"
#include "locale/LocalizedLabel.h"
#include "net/packets/CGPlay.h"
#include "screens/Screens.h"
#include "session/tests/ServerSessionTest.h"
#include "ui/Canvas.h"
#include "ui/Components.h"
#include "ui/Widgets.h"
#include <cmath>
#include <deque>

namespace GameMain::Testing
{
// Base of the tests for item screens: a canvas for a player on the server.
struct ItemScreenTest : ServerSessionTest
{
    void SetUp() override
    {
        ServerSessionTest::SetUp();
        RegisterWidgets();
        RegisterLocalizedWidgets();
        RegisterDialogs();
        RegisterSlots();
        RegisterToolkit();
        RegisterItemScreens();
        OpenWindowSystems();
        canvas = Object::Create("Canvas");
        canvas->Add<Canvas>();
    }
    void TearDown() override
    {
        // Screens send requests when they close. The server has to handle them before the connection ends.
        for (Scene* scene : Scene::All())
            scene->DestroyRoots();
        Frames(1, 0);
        TakePackets();
        WaitForReplies();
        ServerSessionTest::TearDown();
    }
    // From now on, the server only records requests of these kinds for TakePackets(), and doesn't answer them.
    template<class... Requests> void Record() { DevServer::Testing::Record<Requests...>(*connection, requests); }
    // Returns the requests that the server has recorded since the last call.
    DevServer::Testing::RequestQueue TakePackets()
    {
        DevServer::Testing::WaitForPong(*connection);
        TakeEvents();
        return std::exchange(requests, {});
    }
    std::string TakeRequests() // the same as text
    {
        std::string all;
        for (const auto& request : TakePackets())
            all += Describe(*request);
        return all;
    }
    // Returns "/command;" for a chat line or command, and nothing for other requests. Fixtures that record those
    // override it.
    virtual std::string Describe(const IncomingPacket& request) const
    {
        return request.OpCode == PacketCGChat::Header ? request.As<PacketCGChat>().Message + ";" : "";
    }
    // Puts an item into a cell of the player, on the server and thereby in the client.
    void PutItem(ItemPos pos, uint32_t itemId, uint8_t count = 1)
    {
        connection->inventory.Put(pos, DevServer::MakeItem(itemId, count));
        WaitForReplies();
    }
    // Puts an item into the client's copy of the bag; ID 0 empties the cell.
    void Put(int32_t cell, uint32_t itemId, uint8_t count = 1, uint32_t socket0 = 0, ItemAttributes bonuses = {})
    {
        player.SetItemData(ItemPos(cell), {.Vnum = itemId, .Count = count, .Sockets = {socket0}, .Attr = bonuses});
    }
    // Parts of a screen, by their paths in its layout.
    static Ref<Object> Part(const Component& screen, std::string_view path) { return screen.Host()->Find(path); }
    static std::string Text(const Component& screen, std::string_view path)
    {
        return Part(screen, path)->Get<Label>()->Text();
    }
    static void Press(const Component& screen, std::string_view path) { Part(screen, path)->Get<Button>()->Click(); }
    static void RunFor(double seconds) { Frames(int(std::lround(seconds * 10))); } // in frames of 0.1 s

    Ref<Object> canvas;
    DevServer::Testing::RequestQueue requests; // that the server has recorded
};
}
