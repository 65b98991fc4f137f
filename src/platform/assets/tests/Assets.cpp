#include "runtime/Pool.h"
#include "testing/TestCatalogue.h"

using namespace Platform;
using namespace Platform::Testing;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace
{
// The asset of these tests. The text "->two" needs the asset "two"; "bad" is refused.
struct Word
{
    explicit Word(std::string t) : text(std::move(t)) {}
    ~Word() { RecordEvent((MainQueue::OnMainThread() ? "~" : "on another thread ~") + text); }
    std::string text;
    Asset<Word> next;
};
}

template<> struct Platform::AssetReader<Word>
{
    static constexpr std::string_view Kind = "word";
    static std::unique_ptr<std::string> Read(AssetFile file)
    {
        if (file.bytes == "bad") throw std::runtime_error("a bad word");
        return std::make_unique<std::string>(file.bytes);
    }
    static std::unique_ptr<Word> Make(std::string& text)
    {
        auto word = std::make_unique<Word>(text);
        if (text.starts_with("->")) word->next = Assets::LoadNow<Word>(text.substr(2));
        return word;
    }
};

struct AssetsTest : SceneTest
{
    void TearDown() override
    {
        Assets::ReleaseAll();
        SceneTest::TearDown();
    }
    TestCatalogue files;
};

TEST_F(AssetsTest, AddressesAreExactKeysAndNoPaths)
{
    files.Add("icon/a.png", "image", "pixels");
    files.Use();
    const std::string nul("icon/a.png\0", 11);
    for (const std::string& address :
         {std::string("../icon/a.png"), std::string("/icon/a.png"), std::string("icon/../icon/a.png"),
          std::string("Icon/a.png"), std::string("icon/a"), std::string(), nul, std::string("manifest.txt")})
    {
        EXPECT_FALSE(Assets::Exists(address)) << address;
        EXPECT_FALSE(Assets::LoadNow<std::string>(address)) << address;
    }
    EXPECT_TRUE(Assets::Exists("icon/a.png"));
    EXPECT_EQ(*Assets::LoadNow<std::string>("icon/a.png"), "pixels");
    EXPECT_THAT(log.Take(), IsEmpty());
}

TEST_F(AssetsTest, FilesUnlikeTheManifestAreRefused)
{
    for (const char* name : {"changed", "short", "gone", "bad"})
        files.Add(name, "word", name);
    files.Add("image", "image", "image");
    files.Add("circle", "word", "->circle");
    files.Use();
    files.inUse->files["changed"] = "chAnged";
    files.inUse->files["short"] = "s";
    files.inUse->files.erase("gone");
    const std::pair<const char*, const char*> rows[] = {{"changed", "content"},
                                                        {"short", "1 bytes, the manifest says 5"},
                                                        {"gone", "can't be read"},
                                                        {"bad", "a bad word"},
                                                        {"image", "of kind image"}};
    for (const auto& [address, reason] : rows)
    {
        EXPECT_FALSE(Assets::LoadNow<Word>(address, [](AssetHandle) { FAIL(); }));
        EXPECT_THAT(log.Take(), ElementsAre(testing::AllOf(HasSubstr(address), HasSubstr(reason))));
    }
    EXPECT_TRUE(Assets::LoadNow<Word>("circle")) << "only the inner load fails";
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("it needs itself")));
}

TEST_F(AssetsTest, AssetLivesWhileAnyoneHoldsIt)
{
    files.Add("one", "word", "one");
    files.Add("two", "word", "->one");
    files.Use();
    AssetHandle handle;
    auto one = Assets::LoadNow<Word>("one", [&](AssetHandle h) { handle = h; });
    EXPECT_EQ(Assets::LoadNow<Word>("one"), one);
    EXPECT_TRUE(handle.Valid());
    Assets::Release(handle);
    EXPECT_FALSE(handle.Valid());
    EXPECT_EQ(Assets::LoadNow<Word>("one"), one) << "the test still holds it";
    one = nullptr;
    EXPECT_EQ(TakeEvents(), "") << "held by the cache";
    Assets::LoadNow<Word>("two");
    Assets::UnloadUnused();
    EXPECT_EQ(TakeEvents(), "~->one ~one");

    one = Assets::LoadNow<Word>("one");
    Assets::ReleaseAll();
    std::jthread([one = std::exchange(one, nullptr)]() mutable { one = nullptr; }).join();
    EXPECT_EQ(TakeEvents(), "");
    Frames(1);
    EXPECT_EQ(TakeEvents(), "~one") << "freed on the main thread";
}

TEST_F(AssetsTest, LoadEndsInLaterFrameEvenIfAllIsLoaded)
{
    files.Add("one", "word", "one");
    files.Add("two", "word", "->one", {"one"});
    files.Add("bad", "word", "bad");
    files.Use();
    for (int round = 0; round < 2; ++round) // the second time, all is loaded
    {
        const auto task =
            Assets::Load<Word>("two", files, [](AssetHandle h) { RecordEvent(h.Valid() ? "handle" : "none"); });
        EXPECT_FALSE(task.Ended());
        WaitFor(task);
        EXPECT_EQ(task.Result()->next->text, "one");
        EXPECT_EQ(TakeEvents(), "handle");
    }
    for (const char* address : {"bad", "unknown"})
    {
        const auto task = Assets::Load<Word>(address, files, [](AssetHandle) { FAIL(); });
        WaitFor(task);
        EXPECT_FALSE(task.Result());
    }
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("a bad word")));
}

TEST_F(AssetsTest, BrokenManifestIsRefusedWithItsLine)
{
    files.Add("one", "word", "one");
    files.Use();
    const std::string digest(64, 'a');
    const std::pair<std::string, const char*> broken[] = {
        {"a\tword\ta\t3\t" + digest + "\tdefault", "line 1: cut off"},
        {"a\tword\ta\t3\t" + digest + "\tdefault\nb\tword\n", "line 2: fields are missing"},
        {"a\tword\ta\t-3\t" + digest + "\t\n", "line 1: no size"},
        {"a\tword\ta\t3\tabc\t\n", "line 1: no digest"},
        {"a\tword\t../a\t3\t" + digest + "\t\n", "outside"},
        {"a\tword\t/etc/passwd\t3\t" + digest + "\t\n", "outside"},
        {"a\tword\ta\t3\t" + digest + "\t\na\tword\tb\t3\t" + digest + "\t\n", "twice"},
    };
    for (const auto& [text, reason] : broken)
    {
        auto source = std::make_unique<TestFiles>();
        source->files["manifest.txt"] = text;
        EXPECT_FALSE(Assets::Init(std::move(source)));
        EXPECT_THAT(log.Take(), ElementsAre(HasSubstr(reason)));
    }
    EXPECT_FALSE(Assets::Init(std::make_unique<TestFiles>())) << "without a manifest";
    EXPECT_TRUE(Assets::Exists("one")) << "the old manifest stays in use";
}

TEST_F(AssetsTest, ChangedFilesAreReportedAndReadAgainWithDependents)
{
    files.Add("one", "word", "one");
    files.Add("same", "word", "same");
    files.Add("two", "word", "->one", {"one"});
    files.Use();
    for (const char* address : {"one", "same", "two"})
        Assets::LoadNow<Word>(address);
    const auto old = Assets::LoadNow<Word>("two");
    Assets::Changed.Add(files, [](const std::string& address) { RecordEvent(address); });
    Assets::Refresh();
    EXPECT_EQ(TakeEvents(), "");

    TestCatalogue changed;
    changed.Add("one", "word", "ONE");
    changed.Add("same", "word", "same");
    changed.Add("two", "word", "->one", {"one"});
    files.inUse->files = changed.FilesWithManifest();
    Assets::Refresh();
    EXPECT_THAT(TakeEvents(), testing::AnyOf("one two", "two one")) << "\"two\" needs \"one\"";
    EXPECT_EQ(old->next->text, "one") << "the old asset stays as it was";
    EXPECT_EQ(Assets::LoadNow<Word>("two")->next->text, "ONE");

    TestCatalogue broken, repaired;
    broken.Add("one", "word", "bad");
    files.inUse->files = broken.FilesWithManifest();
    Assets::Refresh();
    EXPECT_FALSE(Assets::LoadNow<Word>("one"));
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("a bad word")));
    TakeEvents();
    repaired.Add("one", "word", "good");
    files.inUse->files = repaired.FilesWithManifest();
    Assets::Refresh();
    EXPECT_EQ(TakeEvents(), "one");

    TestCatalogue rebuilt;
    rebuilt.Add("one", "word", "better");
    files.inUse->files = rebuilt.FilesWithManifest();
    EXPECT_EQ(Assets::LoadNow<Word>("one")->text, "better") << "loading finds the change without Refresh()";
}
