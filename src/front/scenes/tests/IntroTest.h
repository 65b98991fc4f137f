#pragma once
#include "app/MainApplication.h"
#include "assets/Scenes.h"
#include "assets/Template.h"
#include "locale/TR.h"
#include "machine/Application.h"
#include "model/GameData.h"
#include "scenes/Components.h"
#include "scenes/SceneIntro.h"
#include "server/Server.h"
#include "tables/TableDatabase.h"
#include "testing/FakeWeb.h"
#include "testing/Fakes.h"
#include "testing/Fingers.h"
#include "testing/Script.h"
#include "testing/TestWorld.h"
#include "ui/Canvas.h"
#include "webapi/WebSettings.h"

namespace GameMain::Testing
{
using namespace Platform::Testing;

// The intro scene and its managers, connected to a development server. The user has accepted all terms and selected the
// first server.
struct IntroTest : testing::Test
{
    IntroTest()
    {
        RegisterGameComponents();
        Assets::Init();
        for (const char* key :
             {"TermsAccepted", "PrivacyAccepted", "RulesAccepted", "SelectedRegionId", "SelectedServerId"})
            Preferences::Set(key, 1);
        API::WebSettings::Use(API::WebSettings::Read(*Files::Read("assets/services.json"),
                                                     fmt::format("127.0.0.1:{}", server.Web->Port())));
        API::RemoteConfig::Create(config);
        Instantiate(Assets::LoadNow<Template>("GamePlay/Application.xml"));
        Canvas::SetScreen(Canvas::Reference);
    }
    ~IntroTest() override
    {
        Application::DestroyObjects();
        GameData::Instance().SetGameServerChannel(nullptr);
        Preferences::UseMemory();
        Credentials::UseMemory();
        TakeEvents();
    }

    void OpenLogin() // loads the intro scene and waits for its login screen
    {
        WaitFor(Scenes::Load("GamePlay/Scenes/IntroUI.scene", SceneMode::Additive));
        scene = Scene::Find("Intro")->Get<SceneIntro>();
        ASSERT_TRUE(RunUntil(
            [this] { return Shows("Login") && Alpha() == 0 && MainApplication::AudioSourceMusic()->IsPlaying(); },
            20000));
        ASSERT_TRUE(RunUntil([] { return GameData::Instance().GetGameServerChannel() != nullptr; }));
    }
    // Runs frames until the condition is true. Returns false if it isn't after `maxFrames`. Frames of 50 ms take only a
    // millisecond, so that the development server, which runs in real time, can reply meanwhile.
    template<class Condition> static bool RunUntil(Condition isTrue, int maxFrames = 2000)
    {
        for (int frame = 0; frame < maxFrames && !isTrue(); ++frame)
        {
            Frames(1, 0.05);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return isTrue();
    }
    // Paths are relative to the intro screen.
    Ref<Object> Find(std::string_view path) const { return scene->Host()->Find(path); }
    bool Shows(std::string_view path) const { return Find(path)->ActiveInTree(); }
    std::string Text(std::string_view path) const { return Find(path)->Get<Label>()->Text(); }
    void Press(std::string_view path) const { Find(path)->Get<Button>()->Click(); }
    float Alpha() const { return Find("Fade")->Get<Group>()->Alpha; } // 1 = the screen is black
    std::string Message() const                                       // of the open dialog; empty without one
    {
        return Shows("Modal/CommonModal") ? Text("Modal/CommonModal/TextMessage") : "";
    }

    DevServer::Server server{DevServer::Testing::TestWorld()};
    API::RemoteConfig config;
    Ref<SceneIntro> scene;
    CapturedLog log;
};
}
