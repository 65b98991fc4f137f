#include "testing/Fakes.h"
#include <cstdlib>
#include <filesystem>

using namespace Platform;
using namespace Platform::Testing;
namespace fs = std::filesystem;

namespace
{
const std::string Build = fs::read_symlink("/proc/self/exe").parent_path().parent_path();

int Command(const std::string& command) { return std::system((command + " >/dev/null").c_str()) >> 8; }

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

// Installs the game like a package: into another folder, which is then moved. The command line of the menu entry starts
// it.
struct Installed : testing::Test
{
    void SetUp() override
    {
        ASSERT_EQ(Command(fmt::format("DESTDIR='{}' cmake --install '{}' --prefix '{}'", folder / "package", Build,
                                      folder / "game")),
                  0);
        fs::rename(folder / "package" + folder.path + "/game", folder / "game");
        // Debug information contains paths of the sources.
        ASSERT_EQ(Command("strip " + (folder / "game/bin/corvane")), 0);
    }
    std::string Entry() const
    {
        return Files::Read(folder / "game/share/applications/org.corvane.corvane.desktop").value_or("");
    }
    // Started in another folder, the game could find its sources only by a path within the program.
    std::vector<std::string> SourcesInProgram() const
    {
        const std::string program = Files::Read(folder / "game/bin/corvane").value_or(""), sources = fs::current_path();
        std::vector<std::string> found{sources + '\0', sources + "/assets", sources + "/devserver/world"};
        std::erase_if(found, [&](const std::string& one) { return program.find(one) == program.npos; });
        return found;
    }
    // Plays a road from "/", without the suppression lists of the sanitizers.
    int Play(const std::string& road, const std::string& options = "")
    {
        const std::string entry = Entry(), from = "\nExec=";
        const size_t begin = entry.find(from) + from.size();
        const std::string line = entry.substr(begin, entry.find('\n', begin) - begin);
        Files::Write(folder / "road", road);
        return Command(fmt::format("cd / && ASAN_OPTIONS=detect_leaks=0 LSAN_OPTIONS= TSAN_OPTIONS=report_bugs=0 "
                                   "XDG_DATA_HOME='{}' XDG_CONFIG_HOME='{}' "
                                   "XDG_CACHE_HOME='{}' XDG_STATE_HOME='{}' "
                                   "{} --offscreen --script '{}' {}",
                                   folder / "data", folder / "config", folder / "cache", folder / "state", line,
                                   folder / "road", options));
    }
    // Gives the newcomer a password that occurs nowhere else.
    void ChangePassword() const
    {
        const std::string world = folder / "game/share/corvane/server/devserver/world.json";
        Files::Write(world, WithPassword(Files::Read(world).value(), R"("password": ")"));
    }
    static std::string WithPassword(std::string text, std::string_view before)
    {
        const std::string old = std::string(before) + "newcomer";
        return text.replace(text.rfind(old), old.size(), std::string(before) + Password);
    }
    std::vector<std::string> FilesWithPassword() const // among those that the game has written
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
    EXPECT_THAT(SourcesInProgram(), testing::IsEmpty());
    ChangePassword();
    const std::string before = StateOf(folder / "game");
    EXPECT_EQ(Play(WithPassword(Files::Read("tests/roads/play.txt").value(), "type ")), 0);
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
    EXPECT_THAT(FilesWithPassword(), testing::IsEmpty());
    EXPECT_EQ(StateOf(folder / "game"), before) << "the game must not write to its installation";
}

TEST_F(Installed, DesktopFilesAreValid)
{
    const std::string share = folder / "game/share";
    EXPECT_EQ(Command(fmt::format("desktop-file-validate '{}/applications/org.corvane.corvane.desktop'", share)), 0);
    EXPECT_EQ(Command(fmt::format(
                  "appstreamcli validate --no-net --strict '{}/metainfo/org.corvane.corvane.metainfo.xml'", share)),
              0);
    EXPECT_EQ(Command(fmt::format("mandoc -T lint -W warning '{}/man/man6/corvane.6'", share)), 0);
    EXPECT_THAT(Entry(), testing::HasSubstr("GenericName[de]="));
}
