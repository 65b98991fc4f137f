#include "assets/AssetCatalogue.h"
#include "assets/Assets.h"
#include "assets/Scenes.h"
#include "scenes/Components.h"
#include "scenes/ScenePreIntro.h"
#include "testing/FakeWeb.h"
#include "testing/Fakes.h"
#include "testing/Fingers.h"
#include "text/Crypto.h"
#include "webapi/RemoteConfig.h"

using namespace GameMain;
using namespace Platform;
using namespace Platform::Testing;
using testing::HasSubstr;

namespace
{
// The list server's reply to a version that may play.
constexpr const char* VersionAccepted =
    R"({"status":true,"errors":[],"data":{"farm_id":1,"name":"","server_url":"","download_url":""}})";

// The program from its first frame on, on a fresh device. The test answers the requests to web services.
struct Boot : SceneTest
{
    Boot()
    {
        RegisterGameComponents();
        Assets::Init();
        AssetUpdates::FirstScene = "GamePlay/Scenes/PreIntro.scene";
        WaitFor(Scenes::Load("GamePlay/Scenes/PreIntro.scene", SceneMode::Single));
        for (const int status : {404, 200}) // no settings of the operators, and empty ones of the game server
        {
            FramesUntil([&] { return !http.waiting.empty(); });
            http.Answer("{}", status);
        }
        TakeEvents();
    }
    ~Boot() override { AssetUpdates::Server = ""; }

    Ref<Object> Find(std::string_view path) const
    {
        return Scene::Active().Root(0)->Find("PreIntro/" + std::string(path));
    }
    bool Shows(std::string_view path) const
    {
        const auto object = Find(path);
        return object && object->ActiveInTree();
    }
    std::string Text(std::string_view path) const { return Find(path)->Get<Label>()->Text(); }
    std::string Message() const { return Shows("PanelDialog") ? Text("PanelDialog/ImageBackground/Text") : ""; }
    void Press(const char* button) const
    {
        Find("PanelDialog/ImageBackground/Buttons")->Find(button)->Get<Button>()->Click();
    }
    void RunUntilLogoEnds() { Frames(63); } // of 0.1 s: 1.5 s, 1 s, 1.5 s, and 1 s each to black and back

    // Expects a message whose only button quits, and that the game doesn't go on behind it.
    void ExpectFatalError(const std::string& message)
    {
        EXPECT_EQ(Message(), message);
        EXPECT_FALSE(Shows("PanelDialog/ImageBackground/Buttons/ButtonCancel"));
        TakeEvents();
        Frames(30);
        EXPECT_EQ(TakeEvents(), "");
        Press("ButtonOk");
        EXPECT_EQ(TakeEvents(), "quit");
    }

    TemporaryFolder folder;
    FakeDevice device;
    FakeHttp http;
    RecordedCrash crash;
    RecordedPreferences preferences;
};
}

TEST_F(Boot, StartsGameAfterLogoIfContentIsUpToDate)
{
    EXPECT_TRUE(Shows("Logo") && !Shows("ResourcesLoad"));
    Frames(20);
    EXPECT_GE(Find("Logo/ImageLogo")->Get<Group>()->Alpha, 1);
    EXPECT_TRUE(API::RemoteConfig::Instance().Global.IsMallEnabled) << "the default settings should apply";
    RunUntilLogoEnds();
    EXPECT_TRUE(!Shows("Logo") && Shows("ResourcesLoad"));
    EXPECT_THAT(TakeEvents(), HasSubstr("/farm"));

    http.Answer(VersionAccepted);
    EXPECT_TRUE(FramesUntil([&] { return Text("ResourcesLoad/TextInfo") == "Checking completed."; }));
    Frames(4);
    EXPECT_EQ(Text("ResourcesLoad/TextInfo"), "Checking completed.");
    EXPECT_EQ(Message(), "");
    Frames(2);
    EXPECT_EQ(TakeEvents(), "FirstRun=1");
    EXPECT_TRUE(FramesUntil([] { return Scenes::IsLoaded("Main"); }));
}

TEST_F(Boot, TapSkipsLogo)
{
    Frames(5);
    for (int i = 0; i < 3; ++i)
        Tap(Find("Fade")->Parent());
    EXPECT_TRUE(!Shows("Logo") && Shows("ResourcesLoad"));
    EXPECT_EQ(http.waiting.size(), 1) << "the version should be checked only once";
    RunUntilLogoEnds();
    EXPECT_EQ(http.waiting.size(), 1);
}

TEST_F(Boot, SkippingLogoStillLoadsOperatorsSettings)
{
    WaitFor(Scenes::Reload());
    ASSERT_TRUE(FramesUntil([&] { return !http.waiting.empty(); })); // the request for the settings
    Tap(Find("Fade")->Parent());
    ASSERT_EQ(http.waiting.size(), 2);
    std::swap(http.waiting[0], http.waiting[1]); // replies to the version check first
    http.Answer(VersionAccepted);
    Frames(20);
    EXPECT_THAT(TakeEvents(), testing::Not(HasSubstr("FirstRun")))
        << "the game should wait for the operators' settings";
    http.Answer(R"({"linkWeb": "https://corvane.example"})");
    EXPECT_TRUE(FramesUntil([] { return Scenes::IsLoaded("Main"); }));
    EXPECT_EQ(API::RemoteConfig::Instance().Global.LinkWeb, "https://corvane.example");
    CloudConfig::Use("");
}

TEST_F(Boot, RefusedVersionShowsReasonAndEndsGame)
{
    RunUntilLogoEnds();
    http.Answer(R"({"status":false,"errors":["This version is too old.","Please update."],"data":null})");
    ExpectFatalError("This version is too old.\nPlease update.\n");
}

TEST_F(Boot, FailedVersionCheckEndsGame)
{
    RunUntilLogoEnds();
    http.Fail("Could not resolve host");
    ExpectFatalError("An unknown error occurred, please restart the game.");
}

TEST_F(Boot, DownloadsNewerContentAndRestarts)
{
    const std::string content(614400, 'x');
    const std::string manifest =
        AssetCatalogue::Current().List().Text() +
        ManifestLine({"new", "word", "new", content.size(), Hex(Sha256(BytesOf(content))), "default", {}});
    AssetUpdates::Server = "https://assets.test";
    RunUntilLogoEnds();
    http.Answer(VersionAccepted);
    for (int i = 0; i < 2; ++i) // a reply for the check, and one for the update
    {
        EXPECT_TRUE(FramesUntil([&] { return !http.waiting.empty(); }));
        http.Answer(manifest);
    }
    EXPECT_TRUE(FramesUntil([&] { return !Message().empty(); }));
    EXPECT_EQ(
        Message(),
        "Additional patches are being downloaded.<br><b>Download size: 0.6 MB</b><br>Do you want to continue?<br>");
    Press("ButtonCancel");
    EXPECT_THAT(TakeEvents(), HasSubstr("quit"));

    Press("ButtonOk"); // the dialog is still open, because the fake device only records "quit"
    EXPECT_EQ(Message(), "");
    const Ref<Object> oldLogo = Find("Logo"); // null once the scene was replaced
    EXPECT_TRUE(FramesUntil([&] { return !http.waiting.empty(); }));
    http.Answer(content);
    EXPECT_TRUE(FramesUntil([&] { return !oldLogo; }));
    Frames(2);
    EXPECT_TRUE(Shows("Logo")) << "the first scene should start again";
}

TEST_F(Boot, FailedUpdateCheckEndsGame)
{
    AssetUpdates::Server = "https://assets.test";
    RunUntilLogoEnds();
    http.Answer(VersionAccepted);
    http.Fail("Could not resolve host");
    Frames(1);
    EXPECT_THAT(TakeEvents(), HasSubstr("crash-log:"));
    ExpectFatalError("Failed to check for updates. Please check your internet connection and try again.");
}

TEST(BootTexts, FormatDownloadSizes)
{
    // More than 512 of a unit are shown in the next one.
    const std::pair<int64_t, const char*> Sizes[] = {
        {0, "0.0 Bytes"},     {512, "512.0 Bytes"}, {513, "0.5 KB"},     {1536, "1.5 KB"},         {614400, "0.6 MB"},
        {524288, "512.0 KB"}, {524289, "0.5 MB"},   {1048576, "1.0 MB"}, {INT64_MAX, "8,192.0 PB"}};
    for (const auto& [bytes, text] : Sizes)
        EXPECT_EQ(ScenePreIntro::FormatSize(bytes), text);
}
