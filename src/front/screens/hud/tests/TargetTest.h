#pragma once
#include "model/events/CharacterEvents.h"
#include "model/events/MessageEvents.h"
#include "model/events/PopupEvents.h"
#include "model/events/TargetEvents.h"
#include "net/packets/CGPlay.h"
#include "scenes/MainWindows.h"
#include "screens/hud/PanelPkBar.h"
#include "screens/hud/PanelTargetGUI.h"
#include "screens/hud/PanelToast.h"
#include "screens/hud/TargetWindows.h"
#include "screens/hud/UIAffectShower.h"
#include "screens/items/tests/ItemScreenTest.h"
#include "server/connections/GameConnection.h"

namespace GameMain::Testing
{
// Base of the tests for the target, blessings, short messages and the PvP mode. The server records commands instead of
// running them.
struct TargetTest : ItemScreenTest
{
    void SetUp() override
    {
        ItemScreenTest::SetUp();
        RegisterHudScreens();
        connection->Leave<PacketCGChat>();
        windows = MainWindows::OpenOnly(canvas, {&AddTargetWindows});
        Frames(1, 0.01);
    }
    std::string TakeRequests()
    {
        return ItemScreenTest::TakeRequests([](const IncomingPacket& request) -> std::string {
            if (request.OpCode == PacketCGChat::Header) return request.As<PacketCGChat>().Message + ";";
            return {};
        });
    }
    static Ref<Object> Below(const Component& screen, const std::string& path) { return screen.Host()->Find(path); }
    static std::string Text(const Component& screen, const std::string& path)
    {
        return Below(screen, path)->Get<Label>()->Text();
    }
    static void Press(const Component& screen, const std::string& path) { Below(screen, path)->Get<Button>()->Click(); }
    static std::string Active(const Ref<Object>& parent) // the names of the shown children
    {
        std::string all;
        for (const auto& child : parent->Children())
            if (child->Active()) all += (all.empty() ? "" : " ") + child->Name;
        return all;
    }

    Ref<MainWindows> windows;
};
}
