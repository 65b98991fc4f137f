#include "log/LogFiles.h"
#include "testing/Fakes.h"
#include <sstream>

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
        constexpr size_t TimeLength = std::string_view("2026-05-31 18:04:59.021 ").size();
        std::vector<std::string> lines;
        std::istringstream text(Files::Read(LogFiles::PathOf(ending)).value_or(""));
        for (std::string line; std::getline(text, line);)
            lines.push_back(line.substr(TimeLength));
        return lines;
    }
    TemporaryFolder folder;
    SteppedClock clock;
    CapturedLog log;
};
}

TEST_F(Logs, TenEqualLinesASecondAreWrittenThenTheirCount)
{
    clock.Step(10); // begins a new second, without the counts of earlier tests
    LogFiles::Open(folder.path);
    for (int i = 0; i < 25; ++i)
        Log::Write(LogLevel::Error, "<b><color=red>[Error]</color></b> a < b", "Map");
    Log::Write(LogLevel::Info, "other");
    EXPECT_EQ(Lines(".log").size(), 11u);
    EXPECT_EQ(log.Take().size(), 26u) << "listeners should get every entry";
    Log::Flush();
    EXPECT_EQ(Lines(".log").size(), 11u) << "the count should wait for the end of the second";
    clock.Step(1);
    Log::Flush();
    Log::Write(LogLevel::Error, "[Error] a < b", "Map");
    const auto lines = Lines(".log");
    ASSERT_EQ(lines.size(), 13u);
    EXPECT_EQ(lines[10], "Info      other");
    EXPECT_EQ(lines[11], "Error     Map: [Error] a < b (15 more times)");
    EXPECT_EQ(lines[12], "Error     Map: [Error] a < b");
}

TEST_F(Logs, FilesOfLastFiveRunsAreKept)
{
    Files::Write(folder / "mine.txt", "not a log");
    std::string oldestKept;
    constexpr int Runs = 8;
    for (int run = 0; run < Runs; ++run)
    {
        clock.Step(60);
        LogFiles::Open(folder.path);
        if (run == Runs - 5) oldestKept = LogFiles::PathOf("");
        Log::Write(LogLevel::Info, "started");
        Crash::Log("before");
        Crash::Report(std::out_of_range("no such cell"), run == Runs - 1);
    }
    EXPECT_THAT(Lines(".reports"), ElementsAre("before", "FATAL: std::out_of_range: no such cell"));
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.path), {}), 5 * 2 + 1)
        << "a log and reports of each run, and the player's own file";
    EXPECT_TRUE(Files::Exists(oldestKept + ".log"));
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
