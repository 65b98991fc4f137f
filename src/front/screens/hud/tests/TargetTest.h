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
// Base of the tests for the target, affects, short messages and the PvP mode. The server records commands instead of
// running them.
struct TargetTest : ItemScreenTest
{
    void SetUp() override
    {
        ItemScreenTest::SetUp();
        RegisterHudScreens();
        Record<PacketCGChat>();
        windows = MainWindows::OpenOnly(canvas, {&AddTargetWindows});
        Frames(1, 0.01);
    }
    static std::string GetActiveChildren(const Ref<Object>& parent) // their names, separated by spaces
    {
        std::string names;
        for (const auto& child : parent->Children())
            if (child->Active()) names += (names.empty() ? "" : " ") + child->Name;
        return names;
    }

    Ref<MainWindows> windows;
};
}
