#include "testing/Fakes.h"
#include <csignal>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/mman.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <sys/wait.h>
#include <thread>

using namespace Platform;
using namespace Platform::Testing;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace
{
struct Storage : testing::Test
{
    ~Storage() override { Preferences::UseMemory(); }
    TemporaryFolder folder;
    CapturedLog log;
    const std::string file = folder / "preferences";
};
}

TEST_F(Storage, PreferencesAreReadBackAsSet)
{
    const std::string anyText = "a=b\\n\n\\=\r\"ü"; // as a key and as a value
    PreferenceStore store(file);
    Preferences::Use(store);
    Preferences::Set("FirstRun", 1);
    Preferences::Set("Sensivity", 34.1f);
    Preferences::Set("Tiny", 1e-40f);
    Preferences::Set(anyText, anyText);
    Preferences::Set("", "");
    Preferences::Set("Gone", 5);
    Preferences::Remove("Gone");
    EXPECT_EQ(Preferences::Get("FirstRun", 0), 1) << "a change counts at once";
    EXPECT_FALSE(Files::Exists(file)) << "it is written at the end of the frame";
    Frames(1);

    PreferenceStore next(file);
    Preferences::Use(next);
    EXPECT_EQ(Preferences::Get("FirstRun", 0), 1);
    EXPECT_EQ(Preferences::Get("FirstRun", 7.5f), 7.5f) << "another type reads as the default";
    EXPECT_EQ(Preferences::Get("Sensivity", 0.f), 34.1f);
    EXPECT_EQ(Preferences::Get("Tiny", 0.f), 1e-40f);
    EXPECT_EQ(Preferences::Get(anyText, ""), anyText);
    EXPECT_TRUE(Preferences::Has(""));
    EXPECT_FALSE(Preferences::Has("Gone"));

    // Three lines are damaged. The first and the last can be read: a "\" at the end stands for itself.
    Files::Write(file, "i Good=5\ni Bad=5x\nf=\nnonsense\nt Text=a\\");
    EXPECT_THAT(log.Take(), IsEmpty());
    PreferenceStore damaged(file);
    Preferences::Use(damaged);
    EXPECT_EQ(Preferences::Get("Good", 0), 5);
    EXPECT_EQ(Preferences::Get("Bad", -1), -1);
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("3 damaged lines")));
}

namespace
{
// Saves ever larger numbers, one after the other, and sets `saved` to the one that is on disk.
[[noreturn]] void SaveEndlessly(const std::string& file, std::atomic<int>& saved)
{
    PreferenceStore store(file);
    for (auto value = std::get<int32_t>(store.Find("Count").value_or(0));;)
    {
        store.Set("Count", ++value);
        store.Set("Long", std::string(size_t(value % 3000), 'x'));
        store.WriteChanges();
        saved = value;
    }
}

// Starts a process that saves, kills it at a random moment, and checks the file; `times` times.
void KillWhileSaving(const std::string& file, int times, std::atomic<int>& saved)
{
    while (times--)
    {
        const int before = saved;
        const pid_t child = fork();
        if (child == 0) SaveEndlessly(file, saved);
        while (saved == before) // until it has started
            std::this_thread::sleep_for(std::chrono::microseconds(100));
        std::this_thread::sleep_for(std::chrono::microseconds(random() % 1000));
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);

        const PreferenceStore store(file);
        const int found = std::get<int32_t>(store.Find("Count").value_or(0));
        EXPECT_GE(found, saved) << "a saved value must not be lost";
        EXPECT_LE(found, saved + 1) << "at most one more may be on disk than was reported";
        EXPECT_EQ(std::get<std::string>(*store.Find("Long")).size(), size_t(found % 3000));
        saved = found;
    }
}
}

TEST_F(Storage, KilledProcessLosesNoSavedPreference)
{
    constexpr int Kills = 1000, ThreadCount = 8;
    constexpr size_t Size = ThreadCount * sizeof(std::atomic<int>);
    void* shared = mmap(nullptr, Size, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0); // with the children
    auto* saved = static_cast<std::atomic<int>*>(shared);
    {
        std::vector<std::jthread> threads;
        for (int i = 0; i < ThreadCount; ++i)
            threads.emplace_back([&, i] { KillWhileSaving(file + std::to_string(i), Kills / ThreadCount, saved[i]); });
    }
    munmap(shared, Size);
    EXPECT_THAT(log.Take(), IsEmpty());
}

TEST_F(Storage, TwoProgramsKeepEachOthersPreferences)
{
    SteppedClock clock;
    PreferenceStore first(file), second(file);
    first.Set("Music", 0);
    first.Set("Gone", 1);
    second.Set("Server", "Avalon");
    first.WriteChanges();
    second.WriteChanges();
    first.Remove("Gone");

    const int third = open((file + ".new").c_str(), O_RDWR | O_CREAT, 0600); // another program, which is writing
    ASSERT_EQ(flock(third, LOCK_EX), 0);
    const auto start = std::chrono::steady_clock::now();
    first.WriteChanges();
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(1))
        << "WriteChanges() doesn't wait for the third program";
    EXPECT_TRUE(PreferenceStore(file).Find("Gone"));
    close(third); // as if it had been killed
    first.WriteChanges();
    EXPECT_TRUE(PreferenceStore(file).Find("Gone")) << "a failed write isn't tried again in every frame";
    clock.Step(6); // the next try comes after 5 seconds
    first.WriteChanges();

    const PreferenceStore next(file);
    EXPECT_EQ(next.Find("Music"), PreferenceValue(0));
    EXPECT_EQ(next.Find("Server"), PreferenceValue("Avalon"));
    EXPECT_FALSE(next.Find("Gone"));
    EXPECT_FALSE(Files::Exists(file + ".new"));
    EXPECT_THAT(log.Take(), IsEmpty());
}

namespace
{
// Runs `work` in a child process without root's rights, and returns its result.
int RunUnprivileged(const std::function<int()>& work)
{
    constexpr uid_t Nobody = 65534;
    constexpr int NotPossible = 255;
    const pid_t child = fork();
    if (child == 0) _exit(geteuid() == 0 && setuid(Nobody) != 0 ? NotPossible : work());
    int status = 0;
    waitpid(child, &status, 0);
    return WEXITSTATUS(status);
}
}

TEST_F(Storage, UnreadableFileIsNotReplaced)
{
    using std::filesystem::perms;
    Files::Write(file, "i Kept=1\n");
    std::filesystem::permissions(folder.path, perms::all);
    std::filesystem::permissions(file, perms::none);
    const auto change = [&] {
        PreferenceStore store(file);
        store.Set("Music", 0);
        store.WriteChanges();
        return errno;
    };
    EXPECT_EQ(RunUnprivileged(change), EACCES);
    std::filesystem::permissions(file, perms::owner_read);
    EXPECT_EQ(Files::Read(file), "i Kept=1\n");

    std::filesystem::permissions(folder.path,
                                 perms::owner_read | perms::owner_exec | perms::others_read | perms::others_exec);
    EXPECT_EQ(RunUnprivileged([&] { return Files::Write(folder / "new/file", "") ? 0 : errno; }), EACCES)
        << "the reason must not be a missing folder";
    std::filesystem::permissions(folder.path, perms::owner_all);
}

TEST_F(Storage, FilesAreWrittenWholeOrNotAtAll)
{
    const std::string path = folder / "a/b/c", bytes("\0\n\xFF", 3);
    EXPECT_EQ(Files::Read(path), std::nullopt);
    EXPECT_THAT(log.Take(), IsEmpty()) << "a missing file is no failure";
    EXPECT_TRUE(Files::Write(path, bytes));
    EXPECT_EQ(Files::Read(path), bytes);
    EXPECT_FALSE(Files::Write(path + "/d", "x")) << "c is a file";
    EXPECT_FALSE(Files::Write(folder / "a/b", "x")) << "b is a folder";
    EXPECT_EQ(Files::Read(folder / "a"), std::nullopt);
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("Files.Write"), HasSubstr("Files.Write"), HasSubstr("Files.Read")));
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder / "a"), {}), 1)
        << "nothing half-written is left";
}

// The service accepts connections and never answers: the first call gives up after a second, later ones don't try
// again.
TEST_F(Storage, SilentSecretServiceCountsAsNone)
{
    const std::string address = "unix:path=" + (folder / "bus");
    sockaddr_un socketAddress{AF_UNIX, {}};
    (folder / "bus").copy(socketAddress.sun_path, sizeof socketAddress.sun_path - 1);
    const int server = socket(AF_UNIX, SOCK_STREAM, 0);
    ASSERT_EQ(bind(server, reinterpret_cast<sockaddr*>(&socketAddress), sizeof socketAddress), 0);
    listen(server, 5);
    setenv("DBUS_SESSION_BUS_ADDRESS", address.c_str(), 1);
    Credentials::UseMachine();
    const double start = Clock::RealTime();
    Credentials::Set("LastLoginPassword", "secret");
    EXPECT_EQ(Credentials::Get("LastLoginPassword"), "secret");
    Credentials::Remove("LastLoginPassword");
    EXPECT_EQ(Credentials::Get("LastLoginPassword"), std::nullopt);
    EXPECT_LT(Clock::RealTime() - start, 1.5);
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("no secret service")));
    close(server);
    unsetenv("DBUS_SESSION_BUS_ADDRESS");
    Credentials::UseMemory();
}
