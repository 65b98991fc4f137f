#include "assets/AssetUpdates.h"
#include "testing/FakeWeb.h"
#include "testing/Fakes.h"
#include "testing/TestCatalogue.h"

using namespace Platform;
using namespace Platform::Testing;
using testing::ElementsAre;
using testing::HasSubstr;

struct AssetUpdatesTest : SceneTest
{
    AssetUpdatesTest()
    {
        AssetUpdates::Server = "https://assets.test/v1";
        program.Add("old", "word", "old");
        program.Add("changed", "word", "before");
        program.Use();
        server.Add("old", "word", "old");
        server.Add("changed", "word", "afterwards", {"new"});
        server.Add("new", "word", "new!");
    }
    ~AssetUpdatesTest() override { AssetUpdates::Server = ""; }
    void Update()
    {
        const auto update = AssetUpdates::Update({"manifest.txt"});
        http.Answer(server.Files()["manifest.txt"]);
        EXPECT_TRUE(update->Done() && !update->Failed());
        Seen();
    }
    static std::string Content(const char* address)
    {
        const auto text = Assets::LoadNow<std::string>(address);
        return text ? *text : "none";
    }

    OwnFolder folder;
    FakeHttp http;
    TestCatalogue program, server;
};

TEST_F(AssetUpdatesTest, FetchWhatIsNewAndKeepIt)
{
    const auto check = AssetUpdates::Check();
    check->Completed.Add(program, [](const AssetTransfer& t) { Say("completed " + t.Names().at(0)); });
    EXPECT_FALSE(check->Done());
    http.Answer(server.Files()["manifest.txt"]);
    EXPECT_EQ(Seen(), "GET:https://assets.test/v1/manifest.txt completed manifest.txt");
    EXPECT_EQ(AssetUpdates::DownloadSize("default")->Size(), 0u) << "nothing is new before the update";
    Update();

    EXPECT_TRUE(Assets::Exists("new"));
    EXPECT_EQ(AssetUpdates::DownloadSize("default")->Size(), 14u);
    EXPECT_EQ(AssetUpdates::DownloadSize("new")->Size(), 4u);
    EXPECT_EQ(Content("old"), "old") << "the program's own";
    const auto download = AssetUpdates::Download("changed");
    Frames(1);
    http.Answer("afterwards"); // in the order of the manifest
    EXPECT_LT(download->Percent(), 1);
    http.waiting.front()->End(200, "new!", "");
    http.waiting.pop_front();
    download->Wait(); // without a frame
    EXPECT_EQ(download->Percent(), 1);
    EXPECT_EQ(Content("changed") + Content("new"), "afterwardsnew!");

    program.made = std::make_unique<TestFiles>(*program.source);
    program.Use();
    EXPECT_EQ(Content("changed"), "afterwards") << "also after the next start";
    EXPECT_EQ(AssetUpdates::DownloadSize("default")->Size(), 0u);
}

TEST_F(AssetUpdatesTest, SayWhyTheyFail)
{
    Update();
    const std::function<void()> ends[] = {[&] { http.Fail("Could not resolve host"); }, [&] { http.Answer("page", 404); }, [&] { http.Answer("new?"); }};
    const char* reasons[] = {"Could not resolve host", "The server answered 404", "not what the manifest says"};
    for (size_t i = 0; i < 3; ++i)
    {
        const auto download = AssetUpdates::Download("new");
        Frames(1);
        ends[i]();
        download->Wait();
        ASSERT_EQ(download->Failures().size(), 3u);
        EXPECT_EQ(download->Failures()[0].text, "Download new failed");
        EXPECT_EQ(download->Failures()[2].text, reasons[i]);
        EXPECT_EQ(download->Failures()[2].isRemote, i < 2);
        EXPECT_EQ(Content("new"), "none");
    }
    const auto broken = AssetUpdates::Update({"manifest.txt"});
    http.Answer("new\tword\t../../new\t1\tx\t\n");
    EXPECT_TRUE(broken->Failed());
    EXPECT_TRUE(Assets::Exists("new")) << "the one before stays";
}
