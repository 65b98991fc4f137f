#include "log/LogFiles.h"
#include "testing/Fakes.h"

using namespace Platform;
using namespace Platform::Testing;
using testing::ElementsAre;

namespace
{
struct Logs : testing::Test
{
    ~Logs() override { LogFiles::Close(); }
    static std::vector<std::string> Lines(const char* ending) // without their times
    {
        std::vector<std::string> lines;
        std::string text = Files::Read(LogFiles::PathOf(ending)).value_or("");
        for (size_t end; (end = text.find('\n')) != text.npos; text.erase(0, end + 1))
            lines.push_back(text.substr(24, end - 24));
        return lines;
    }
    OwnFolder folder;
    SteppedClock clock;
    CapturedLog log;
};
}

TEST_F(Logs, TenEqualLinesASecondAreWrittenThenTheirCount)
{
    clock.Step(10);
    LogFiles::Open(folder.path);
    for (int i = 0; i < 25; ++i)
        Log::Write(LogLevel::Error, "<b><color=red>[Error]</color></b> a < b", "Map");
    Log::Write(LogLevel::Info, "other");
    EXPECT_EQ(Lines(".log").size(), 11u);
    EXPECT_EQ(log.Take().size(), 26u) << "listeners get every entry";
    Log::Flush();
    EXPECT_EQ(Lines(".log").size(), 11u) << "the second isn't over";
    clock.Step(1);
    Log::Flush();
    Log::Write(LogLevel::Error, "[Error] a < b", "Map");
    const auto lines = Lines(".log");
    ASSERT_EQ(lines.size(), 13u);
    EXPECT_EQ(lines[10], "Info      other");
    EXPECT_EQ(lines[11], "Error     Map: [Error] a < b (15 more times)");
    EXPECT_EQ(lines[12], "Error     Map: [Error] a < b");
}

TEST_F(Logs, FilesOfLastFiveStartsAreKept)
{
    Files::Write(folder / "mine.txt", "not a log");
    std::string first;
    for (int start = 0; start < 8; ++start)
    {
        clock.Step(60);
        LogFiles::Open(folder.path);
        if (start == 3) first = LogFiles::PathOf("");
        Log::Write(LogLevel::Info, "started");
        Crash::Log("before");
        Crash::Report(std::out_of_range("no such cell"), start == 7);
    }
    EXPECT_THAT(Lines(".reports"), ElementsAre("before", "FATAL: std::out_of_range: no such cell"));
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.path), {}), 11);
    EXPECT_TRUE(Files::Exists(first + ".log")) << "the oldest that is kept";
}

TEST_F(Logs, AnalyticsAreWrittenOnlyWhileCollected)
{
    LogFiles::Open(folder.path);
    Analytics::Event("early");
    Analytics::Collect(true);
    Analytics::User("bob", {{"server", "3"}});
    Analytics::Event("login", {{"user", "bo\"b\n"}, {"result", "ok"}});
    Analytics::Collect(false);
    Analytics::Event("late");
    EXPECT_THAT(Lines(".events"), ElementsAre("user \"bob\" server=\"3\"", R"(login user="bo\"b\n" result="ok")"));
}
