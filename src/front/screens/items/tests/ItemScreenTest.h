#pragma once
#include "assets/Template.h"
#include "locale/LocalizedLabel.h"
#include "screens/Screens.h"
#include "session/tests/PlaysOnServer.h"
#include "ui/Canvas.h"
#include "ui/Components.h"
#include "ui/Widgets.h"

namespace GameMain::Testing
{
// The canvas of somebody who plays on the server, for screens of items.
struct ItemScreenTest : PlaysOnServer
{
    void SetUp() override
    {
        PlaysOnServer::SetUp();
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
        for (Scene* scene : Scene::All()) scene->DestroyRoots();
        Frames(1, 0);
        Asked([](const IncomingPacket&) { return std::string(); });
        Answered(); // what the screens have asked at their end
        PlaysOnServer::TearDown();
    }
    // What the server was asked since the last time and only noted, each request as `tell` writes it.
    template<class F> std::string Asked(F tell)
    {
        visitor->Leave<PacketCGPong>();
        visitor->Ping();
        auto& requests = visitor->Unanswered;
        EXPECT_TRUE(FramesUntil([&] { return !requests.empty() && requests.back()->OpCode == PacketCGPong::Header; }));
        std::string all;
        for (const auto& request : requests) all += tell(*request);
        requests.clear();
        Seen();
        return all;
    }
    Ref<Object> canvas;
};
}
