#include "testing/Fakes.h"
#include <cstdlib>
#include <filesystem>

using namespace Platform;
using namespace Platform::Testing;
namespace fs = std::filesystem;

namespace
{
const std::string BuildFolder = fs::read_symlink("/proc/self/exe").parent_path().parent_path();

// Runs a command in a shell and returns its exit code.
int RunCommand(const std::string& command) { return std::system((command + " >/dev/null").c_str()) >> 8; }

// Returns a text that changes whenever a file in the folder does.
std::string StateOf(const std::string& folder)
{
    std::map<std::string, std::string> files;
    for (const auto& file : fs::recursive_directory_iterator(folder))
        if (file.is_regular_file())
            files[file.path()] =
                fmt::format("{} {}\n", file.file_size(), file.last_write_time().time_since_epoch().count());
    std::string state;
    for (const auto& [name, stamp] : files)
        state += name + ' ' + stamp;
    return state;
}

// Installs the game like a package: into another folder, which is then moved. Tests start it by the command line of its
// menu entry.
struct Installed : testing::Test
{
    void SetUp() override
    {
        ASSERT_EQ(RunCommand(fmt::format("DESTDIR='{}' cmake --install '{}' --prefix '{}'", folder / "package",
                                         BuildFolder, folder / "game")),
                  0);
        fs::rename(folder / "package" + folder.path + "/game", folder / "game");
        // Debug information contains paths of the sources.
        ASSERT_EQ(RunCommand("strip " + (folder / "game/bin/corvane")), 0);
    }
    std::string MenuEntry() const
    {
        return Files::Read(folder / "game/share/applications/org.corvane.corvane.desktop").value_or("");
    }
    // Returns the paths of the sources that the program contains. Only by these could it find them, as tests start it
    // in another folder.
    std::vector<std::string> SourcePathsInProgram() const
    {
        const std::string program = Files::Read(folder / "game/bin/corvane").value_or(""), sources = fs::current_path();
        // The first one with its terminating NUL: names of types contain paths of source files, which do no harm.
        std::vector<std::string> paths{sources + '\0', sources + "/assets", sources + "/devserver/world"};
        std::erase_if(paths, [&](const std::string& path) { return program.find(path) == program.npos; });
        return paths;
    }
    std::string StartCommand() const
    {
        constexpr std::string_view Key = "\nExec=";
        const std::string entry = MenuEntry();
        const size_t start = entry.find(Key) + Key.size();
        return entry.substr(start, entry.find('\n', start) - start);
    }
    // Plays a script in the folder "/", without the suppression lists of the sanitizers. Returns the exit code.
    int Play(const std::string& script)
    {
        Files::Write(folder / "script", script);
        return RunCommand(fmt::format("cd / && ASAN_OPTIONS=detect_leaks=0 LSAN_OPTIONS= TSAN_OPTIONS=report_bugs=0 "
                                      "XDG_DATA_HOME='{}' XDG_CONFIG_HOME='{}' "
                                      "XDG_CACHE_HOME='{}' XDG_STATE_HOME='{}' "
                                      "{} --offscreen --script '{}'",
                                      folder / "data", folder / "config", folder / "cache", folder / "state",
                                      StartCommand(), folder / "script"));
    }
    // Gives the account "newcomer", whose password is also "newcomer", a password that occurs nowhere else.
    void ChangePassword() const
    {
        const std::string world = folder / "game/share/corvane/server/devserver/world.json";
        Files::Write(world, WithPassword(Files::Read(world).value(), R"("password": ")"));
    }
    // Replaces the old password in a text, where it follows `prefix`.
    static std::string WithPassword(std::string text, const std::string& prefix)
    {
        const std::string old = prefix + "newcomer";
        return text.replace(text.rfind(old), old.size(), prefix + Password);
    }
    std::vector<std::string> WrittenFilesWithPassword() const
    {
        std::vector<std::string> found;
        for (const char* part : {"data", "config", "cache", "state"})
            if (fs::exists(folder / part))
                for (const auto& file : fs::recursive_directory_iterator(folder / part))
                    if (file.is_regular_file() &&
                        Files::Read(file.path()).value_or("").find(Password) != std::string::npos)
                        found.push_back(file.path());
        return found;
    }
    static constexpr const char* Password = "Mistletoe";
    const TemporaryFolder folder;
};
}

TEST_F(Installed, GamePlaysWithoutSourcesAndKeepsProgress)
{
    EXPECT_THAT(SourcePathsInProgram(), testing::IsEmpty());
    ChangePassword();
    const std::string installation = StateOf(folder / "game");
    EXPECT_EQ(Play(WithPassword(Files::Read("tests/playthroughs/play.txt").value(), "type ")), 0);
    // The second start continues with the character of the first one.
    EXPECT_EQ(Play(WithPassword(R"(until 30 Login/LoginPanel/Content/Password
wait 1
tap Login/LoginPanel/CurrentServer/Button
until 10 Channel 1
step 1.2
tap Channel 1
step 0.5
tap Login/LoginPanel/Content/Password
type newcomer
tap ButtonSubmit
until 20 CharacterSelect/Slots/Slot0/Level = Lv. 2)",
                                "type ")),
              0);
    ASSERT_FALSE(fs::is_empty(folder / "data")) << "progress must be saved there";
    EXPECT_THAT(WrittenFilesWithPassword(), testing::IsEmpty());
    EXPECT_EQ(StateOf(folder / "game"), installation) << "the game must not write to its installation";
}

TEST_F(Installed, DesktopFilesAreValid)
{
    const std::string share = folder / "game/share";
    EXPECT_EQ(RunCommand(fmt::format("desktop-file-validate '{}/applications/org.corvane.corvane.desktop'", share)), 0);
    EXPECT_EQ(RunCommand(fmt::format(
                  "appstreamcli validate --no-net --strict '{}/metainfo/org.corvane.corvane.metainfo.xml'", share)),
              0);
    EXPECT_EQ(RunCommand(fmt::format("mandoc -T lint -W warning '{}/man/man6/corvane.6'", share)), 0);
    EXPECT_THAT(MenuEntry(), testing::HasSubstr("GenericName[de]="));
}
