#include "assets/AssetUpdates.h"
#include "testing/FakeWeb.h"
#include "testing/Fakes.h"
#include "testing/TestCatalogue.h"
#include <fcntl.h>
#include <sys/file.h>

using namespace Platform;
using namespace Platform::Testing;
using testing::ElementsAre;
using testing::HasSubstr;

// The server's manifest differs from the program's: "changed" has other content, and needs the additional "new".
struct AssetUpdatesTest : SceneTest
{
    AssetUpdatesTest()
    {
        AssetUpdates::Server = "https://assets.test/v1";
        AssetUpdates::FirstScene = "old";
        program.Add("old", "word", "old");
        program.Add("changed", "word", "before");
        program.Use();
        server.Add("old", "word", "old");
        server.Add("changed", "word", "afterwards", {"new"});
        server.Add("new", "word", "new!");
    }
    ~AssetUpdatesTest() override { AssetUpdates::Server = AssetUpdates::FirstScene = ""; }
    // Fetches the server's manifest.
    void FetchManifest()
    {
        const auto update = AssetUpdates::FetchManifest({"manifest.txt"});
        http.Answer(server.FilesWithManifest()["manifest.txt"]);
        EXPECT_TRUE(update->Done() && !update->Failed());
        TakeEvents();
    }
    // Also deletes damaged and outdated files, as PrepareDownload() does.
    static uint64_t DownloadSizeOf(const char* labelOrAddress)
    {
        const auto transfer = AssetUpdates::PrepareDownload(labelOrAddress);
        transfer->Wait();
        return transfer->Size();
    }
    void Download(const char* labelOrAddress, const std::vector<std::string>& answers) // in the order of the manifest
    {
        const auto download = AssetUpdates::Download(labelOrAddress);
        Frames(1);
        for (const std::string& answer : answers)
            http.Answer(answer);
        download->Wait();
        EXPECT_FALSE(download->Failed());
        TakeEvents();
    }
    void RestartProgram()
    {
        program.pending = std::make_unique<TestFiles>(*program.inUse);
        program.Use();
    }
    int CountFetchedFiles() const
    {
        return int(std::distance(std::filesystem::directory_iterator(folder / "caches/assets"), {}));
    }
    static std::string Content(const char* address)
    {
        const auto text = Assets::LoadNow<std::string>(address);
        return text ? *text : "none";
    }

    TemporaryFolder folder;
    FakeHttp http;
    TestCatalogue program, server;
};

TEST_F(AssetUpdatesTest, NewFilesAreFetchedAndKept)
{
    const auto check = AssetUpdates::Check();
    check->Completed.Add(program, [](const AssetTransfer& t) { RecordEvent("completed " + t.Names().at(0)); });
    EXPECT_FALSE(check->Done());
    http.Answer(server.FilesWithManifest()["manifest.txt"]);
    EXPECT_EQ(TakeEvents(), "GET:https://assets.test/v1/manifest.txt completed manifest.txt");
    EXPECT_EQ(DownloadSizeOf("default"), 0u) << "nothing is new before the update";
    FetchManifest();

    EXPECT_FALSE(Assets::Exists("new")) << "the new manifest is only pending";
    EXPECT_EQ(DownloadSizeOf("default"), 14u) << "bytes of \"afterwards\" and \"new!\"";
    EXPECT_EQ(DownloadSizeOf("new"), 4u);
    EXPECT_EQ(Content("old"), "old") << "the program's own file";
    const auto download = AssetUpdates::Download("changed");
    Frames(1);
    http.Answer("afterwards"); // in the order of the manifest
    EXPECT_LT(download->Progress(), 1);
    http.waiting.front()->End(200, "new!", "");
    http.waiting.pop_front();
    download->Wait(); // without a frame
    EXPECT_EQ(download->Progress(), 1);
    EXPECT_EQ(Content("changed") + Content("new"), "beforenone") << "the running scene may still need the old ones";
    AssetUpdates::Switch();
    EXPECT_EQ(Content("changed") + Content("new"), "afterwardsnew!");

    RestartProgram();
    EXPECT_EQ(Content("changed"), "before") << "the program starts with its own";
    EXPECT_EQ(DownloadSizeOf("default"), 0u);
    AssetUpdates::Switch();
    EXPECT_EQ(Content("changed"), "afterwards");
}

TEST_F(AssetUpdatesTest, DamagedFilesAreFetchedAgainAndOutdatedOnesDeleted)
{
    FetchManifest();
    Download("default", {"afterwards", "new!"});
    AssetUpdates::Switch();
    for (const char* damage : {"", "new?"})
    {
        RestartProgram();
        Files::Write(folder / "caches/assets/" + Hex(Sha256(BytesOf("new!"))), damage);
        EXPECT_EQ(DownloadSizeOf("default"), 4u);
        Download("default", {"new!"});
        AssetUpdates::Switch();
        EXPECT_EQ(Content("new"), "new!");
    }

    RestartProgram(); // the server has the program's files again, and something else
    TestCatalogue third;
    third.Add("old", "word", "old");
    third.Add("other", "word", "other");
    std::swap(server.manifest, third.manifest);
    std::swap(server.pending, third.pending);
    FetchManifest();
    EXPECT_EQ(DownloadSizeOf("default"), 5u);
    EXPECT_EQ(CountFetchedFiles(), 4) << "two manifests and the files of the first, which still counts";
    Download("default", {"other"});
    AssetUpdates::Switch();
    EXPECT_EQ(Content("other") + Content("new"), "othernone");
    RestartProgram();
    const int other = open((folder / "caches/assets").c_str(), O_RDONLY); // another client, which may use them
    ASSERT_EQ(flock(other, LOCK_SH), 0);
    DownloadSizeOf("default");
    EXPECT_EQ(CountFetchedFiles(), 4); // the manifest, its file, and two outdated ones
    close(other);
    DownloadSizeOf("default");
    EXPECT_EQ(CountFetchedFiles(), 2) << "the manifest and its file";
}

TEST_F(AssetUpdatesTest, InterruptedUpdateLeavesProgramUnchanged)
{
    const std::string withoutFirstScene = program.manifest.substr(program.manifest.find('\n') + 1);
    for (const std::string& invalid : {std::string(), std::string("changed\tword"), withoutFirstScene})
    {
        const auto update = AssetUpdates::FetchManifest({"manifest.txt"});
        http.Answer(invalid);
        EXPECT_TRUE(update->Failed()) << invalid;
    }
    FetchManifest(); // the program is killed before the first file has arrived
    RestartProgram();
    EXPECT_EQ(Content("changed"), "before");
    EXPECT_EQ(DownloadSizeOf("default"), 14u) << "the same files are still missing";
    const auto check = AssetUpdates::Check();
    http.Answer(server.FilesWithManifest()["manifest.txt"]);
    EXPECT_TRUE(check->Names().empty()) << "the new manifest is pending already";

    for (const auto& file : std::filesystem::directory_iterator(folder / "caches/assets"))
        Files::Write(file.path(), ""); // as after a power failure
    RestartProgram();
    EXPECT_EQ(DownloadSizeOf("default"), 0u);
    AssetUpdates::Switch();
    EXPECT_EQ(Content("changed"), "before");
}

// The server has taken back an update whose manifest was damaged here.
TEST_F(AssetUpdatesTest, DamagedPendingManifestKeepsLastUpdate)
{
    FetchManifest();
    const auto manifest = std::filesystem::directory_iterator(folder / "caches/assets")->path();
    Download("default", {"afterwards", "new!"});
    AssetUpdates::Switch();
    Files::Write(manifest, "damaged");
    for (int start = 0; start < 2; ++start)
    {
        RestartProgram();
        AssetUpdates::Switch();
        EXPECT_EQ(Content("changed"), "afterwards") << start;
    }
}

TEST_F(AssetUpdatesTest, FailureReportsFullDisk)
{
    const auto update = AssetUpdates::FetchManifest({"manifest.txt"});
    RecordedFiles disk;
    disk.full = true;
    http.Answer(server.FilesWithManifest()["manifest.txt"]);
    ASSERT_EQ(update->Failures().size(), 3u);
    EXPECT_TRUE(update->Failures()[2].isDisk);
    EXPECT_EQ(update->Failures()[2].text, "No space left on device");
    EXPECT_EQ(Content("changed"), "before");
}

TEST_F(AssetUpdatesTest, FailedTransferReportsReason)
{
    FetchManifest();
    const struct
    {
        std::function<void()> answer;
        const char* reason;
        bool isRemote;
    } rows[] = {{[&] { http.Fail("Could not resolve host"); }, "Could not resolve host", true},
                {[&] { http.Answer("page", 404); }, "The server answered 404", true},
                {[&] { http.Answer("new?"); }, "not what the manifest says", false}};
    for (const auto& row : rows)
    {
        const auto download = AssetUpdates::Download("new");
        Frames(1);
        row.answer();
        download->Wait();
        ASSERT_EQ(download->Failures().size(), 3u);
        EXPECT_EQ(download->Failures()[0].text, "Download new failed");
        EXPECT_EQ(download->Failures()[2].text, row.reason);
        EXPECT_EQ(download->Failures()[2].isRemote, row.isRemote);
        EXPECT_EQ(Content("new"), "none");
    }
    const auto broken = AssetUpdates::FetchManifest({"manifest.txt"});
    http.Answer("new\tword\t../../new\t1\tx\t\n");
    EXPECT_TRUE(broken->Failed());
    EXPECT_EQ(DownloadSizeOf("new"), 4u) << "the previous manifest stays";
}
