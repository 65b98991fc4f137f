#include "IntroTest.h"
#include "core/TextureManager.h"
#include "model/events/ConnectionEvents.h"
#include "session/GameNetworkStream.h"
#include "ui/Image.h"

using namespace GameMain;
using namespace GameMain::Testing;

using IntroScenes = IntroTest;

TEST_F(IntroScenes, LostConnectionReturnsToLogin)
{
    OpenLogin();
    Press("Login/LoginPanel/Content/ButtonSubmit");
    ASSERT_TRUE(RunUntil([] { return GameNetworkStream::Instance().GetPhase() == Phase_Select; }));
    ASSERT_TRUE(RunUntil([this] { return Shows("CharacterSelect") && !Shows("Fade"); }));
    GameNetworkStream::Instance().DirectEnterMode_Set(0);
    ConnectionEvents::Instance().OnDisconnect(true, false); // on the way to another game server
    GameNetworkStream::Instance().InitializeDirectEnterMode();
    ConnectionEvents::Instance().OnDisconnect(false, false); // closed by the client itself
    Frames(30);
    EXPECT_TRUE(Shows("CharacterSelect"));

    Press("CharacterSelect/Right/ButtonDelete"); // a question that should close with the screen
    server.Last<DevServer::GameConnection>()->Disconnect();
    ASSERT_TRUE(RunUntil([this] { return Shows("Login") && Alpha() < 1; }));
    EXPECT_EQ(Camera::Main()->Host()->Position(), Scene::Find("Cameras")->Find("CameraLogin")->Position())
        << "the camera shouldn't fly behind the fade";
    ASSERT_TRUE(RunUntil([this] { return Alpha() == 0; }));
    EXPECT_FALSE(Shows("CharacterSelect"));
    EXPECT_EQ(Text("Login/LoginPanel/PanelTapToStart/Username"), "corvane");
    EXPECT_EQ(Find("Login/LoginPanel/Content/Password")->Get<InputField>()->Value(), "corvane");
    EXPECT_EQ(Message(), "");
    EXPECT_TRUE(RunUntil([] { return MainApplication::AudioSourceMusic()->IsPlaying(); }));
}

TEST_F(IntroScenes, NewAccountSelectsEmpire)
{
    OpenLogin();
    for (const char* field : {"Username", "Password"})
        Find(fmt::format("Login/LoginPanel/Content/{}", field))->Get<InputField>()->Set("newcomer");
    Press("Login/LoginPanel/Content/ButtonSubmit");
    EXPECT_TRUE(RunUntil([this] { return Shows("EmpireSelect") && Alpha() == 0; }));
}

TEST_F(IntroScenes, LastAnnouncementStaysOpenOnlyDuringMaintenance)
{
    for (const char* text : {"first", "last"})
        server.GameWorld.web["announcements"].Add(*Json::Parse(fmt::format(R"({{"content": "{}"}})", text)));
    const auto setMaintenance = [this](bool isOn) {
        for (Json& region : *server.GameWorld.web["regions"].As<Json::Array>())
            for (Json& group : *region["groups"].As<Json::Array>())
                for (Json& gameServer : *group["servers"].As<Json::Array>())
                    gameServer["in_maintanance"] = isOn;
    };
    constexpr auto Ok = "Modal/CommonModal/Buttons/Button1";
    setMaintenance(true);
    OpenLogin();
    EXPECT_EQ(Message(), "last");
    EXPECT_FALSE(Shows(Ok));

    setMaintenance(false);
    ASSERT_TRUE(RunUntil([] { return Scene::Find("Intro") != nullptr; }));
    ASSERT_TRUE(RunUntil([&] {
        if (const auto intro = Scene::Find("Intro")) scene = intro->Get<SceneIntro>();
        return scene && Shows(Ok);
    }));
    EXPECT_EQ(Message(), "last");
    Press(Ok);
    EXPECT_EQ(Message(), "");
}

TEST_F(IntroScenes, LoginWaitsForUnreachableServers)
{
    // NOLINTNEXTLINE(performance-unnecessary-copy-initialization): the current settings are replaced below
    const API::WebSettings reachable = API::WebSettings::Current();
    API::WebSettings::Use(API::WebSettings::Read(*Files::Read("assets/services.json"), "127.0.0.1:1"));
    WaitFor(Scenes::Load("GamePlay/Scenes/IntroUI.scene", SceneMode::Additive));
    scene = Scene::Find("Intro")->Get<SceneIntro>();
    ASSERT_TRUE(RunUntil([this] { return Message() == "Cannot connect to server. Please try again."; }));
    EXPECT_TRUE(Shows("Modal/CommonModal/Buttons/Button1")) << "the player should be able to quit instead of waiting";
    API::WebSettings::Use(reachable);
    EXPECT_TRUE(RunUntil([this] { return Shows("Login") && Alpha() == 0 && Message().empty(); }));
}

TEST_F(IntroScenes, ButtonsAndLinksOpenPages)
{
    RecordedBrowser browser;
    config.Global.LinkWeb = "https://corvane.example";
    config.Global.LinkTelegram = "file:///etc/passwd";
    config.Global.LinkTerms = "https://corvane.example/terms";
    Preferences::Set("LastLoginUsername", "ilveth");
    Credentials::Set("LastLoginPassword", "secret");
    OpenLogin();
    EXPECT_TRUE(Shows("Login/Web/ButtonWebSite"));
    EXPECT_FALSE(Shows("Login/Web/ButtonTelegram") || Shows("Login/Web/ButtonDiscord"));
    Press("Login/Web/ButtonWebSite");
    Press("Login/Web/ButtonTelegram");
    EXPECT_EQ(TakeEvents(), "open:https://corvane.example");

    const Ref<Label> links = Find("Login/LoginPanel/PanelTapToStart/Links")->Get<Label>();
    const Rect text = links->TextArea();
    std::string openedPages;
    for (float share = 0; share <= 1; share += 0.05f) // taps along the text
    {
        Finger finger;
        finger.Down(
            links->Host()->PointToWorld(glm::vec3(glm::mix(text.min.x, text.max.x, share), text.Centre().y, 0)));
        finger.Up();
        if (!Shows("WebView")) continue;
        const std::string title = Text("WebView/Header/Text");
        if (!openedPages.ends_with(title)) openedPages += "/" + title;
        Press("WebView/Buttons/ButtonApprove");
    }
    EXPECT_EQ(openedPages, "/Terms and conditions/Privacy policy") << "the text between the links should open nothing";
}

TEST_F(IntroScenes, ChosenLanguageAppliesToAllScreens)
{
    OpenLogin();
    Press("Login/ButtonSettings");
    EXPECT_EQ(Text("PopupSettings/Window/Pages/Graphics/Rows/Quality/Text"), "High");
    Find("PopupSettings")->SetActive(false);
    const Ref<Object> languages = Find("Login/LanguageSelect/List/Window/Scroll/Languages");
    const auto selectLanguage = [&](EnumGameLanguage language) { // returns the text of the button
        Press("Login/LanguageSelect/Button");
        Frames(5);
        Tap(languages->Child(size_t(language)));
        EXPECT_FALSE(languages->ActiveInTree());
        return Text("Login/LanguageSelect/Button/Text");
    };
    EXPECT_EQ(selectLanguage(EnumGameLanguage::Arabic), TR::LocalizeInterface("LANGUAGE_AR"));
    const auto flag = [](const char* address) { return TextureManager::Instance().GetOrCreateSprite(address); };
    EXPECT_EQ(Find("Login/LanguageSelect/Button/Flag")->Get<Image>()->Picture().Get(), flag("ui/Flags/ae.png").Get());
    EXPECT_EQ(selectLanguage(EnumGameLanguage::Czech), "Čeština");
    EXPECT_EQ(Text("Login/LoginPanel/Content/ButtonSubmit/Text"), "Přihlásit se");
    EXPECT_THAT(Text("Login/LoginPanel/CurrentServer/TextServerName"), testing::HasSubstr("Kanál"));
    EXPECT_TRUE(
        RunUntil([this] { return Text("Login/LoginPanel/CurrentServer/TextServerName").starts_with("Evropa"); }));
    Press("Login/ButtonSettings");
    EXPECT_EQ(Text("PopupSettings/Window/Pages/Graphics/Rows/Quality/Text"), "Vysoká");
    Find("PopupSettings")->SetActive(false);
    EXPECT_EQ(selectLanguage(EnumGameLanguage::Czech), "Čeština")
        << "choosing the current language should close the list, too";
}
