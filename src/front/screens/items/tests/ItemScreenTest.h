#pragma once
#include "assets/Template.h"
#include "locale/LocalizedLabel.h"
#include "screens/Screens.h"
#include "session/tests/ServerSessionTest.h"
#include "ui/Canvas.h"
#include "ui/Components.h"
#include "ui/Widgets.h"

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
        for (Scene* scene : Scene::All())
            scene->DestroyRoots();
        Frames(1, 0);
        Asked([](const IncomingPacket&) { return std::string(); });
        WaitForReplies(); // handles the requests that the screens send when they close
        ServerSessionTest::TearDown();
    }
    // The requests since the last call that the server only recorded, each as `tell` writes it.
    template<class F> std::string Asked(F tell)
    {
        connection->Leave<PacketCGPong>();
        connection->Ping();
        auto& requests = connection->Unanswered;
        EXPECT_TRUE(FramesUntil([&] { return !requests.empty() && requests.back()->OpCode == PacketCGPong::Header; }));
        std::string all;
        for (const auto& request : requests)
            all += tell(*request);
        requests.clear();
        TakeEvents();
        return all;
    }
    Ref<Object> canvas;
};
}
