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
        if (file.is_regular_file()) files[file.path()] = fmt::format("{} {}\n", file.file_size(), file.last_write_time().time_since_epoch().count());
    std::string state;
    for (const auto& [name, stamp] : files) state += name + ' ' + stamp;
    return state;
}

// The folder has been moved since, and the menu's own command line is what starts the game.
struct Installed : testing::Test
{
    void SetUp() override
    {
        ASSERT_EQ(Command(fmt::format("cmake --install '{}' --prefix '{}'", Build, folder / "first")), 0);
        fs::rename(folder / "first", folder / "game");
    }
    std::string Entry() const { return Files::Read(folder / "game/share/applications/org.corvane.corvane.desktop").value_or(""); }
    // Plays a road from "/" where there are no sources.
    int Play(const std::string& road, const std::string& options = "")
    {
        const std::string entry = Entry(), from = "\nExec=";
        const size_t begin = entry.find(from) + from.size();
        const std::string line = entry.substr(begin, entry.find('\n', begin) - begin);
        Files::Write(folder / "road", road);
        return Command(fmt::format("cd / && unshare --user --map-root-user --mount sh -c \"mount -t tmpfs none '{}' && export PATH='{}:$PATH' && "
                                   "ASAN_OPTIONS=detect_leaks=0 LSAN_OPTIONS= XDG_DATA_HOME='{}' XDG_CONFIG_HOME='{}' XDG_CACHE_HOME='{}' XDG_STATE_HOME='{}' "
                                   "{} --offscreen --script '{}' {}\"",
                                   fs::current_path().native(), folder / "game/bin", folder / "data", folder / "config", folder / "cache", folder / "state",
                                   line, folder / "road", options));
    }
    const OwnFolder folder;
};
}

TEST_F(Installed, PlaysWithoutItsSourcesAndKeepsWhatWasReached)
{
    const std::string before = StateOf(folder / "game");
    EXPECT_EQ(Play(Files::Read("tests/roads/play.txt").value()), 0);
    EXPECT_EQ(Play(R"(until 30 Login/LoginPanel/Content/Password
wait 1
tap Login/LoginPanel/CurrentServer/Button
until 10 Channel 1
step 1.2
tap Channel 1
step 0.5
tap Login/LoginPanel/Content/Password
type newcomer
tap ButtonSubmit
until 20 CharacterSelect/Slots/Slot0/Level = Lv. 2)"),
              0);
    EXPECT_EQ(StateOf(folder / "game"), before) << "it writes nothing there";
}

TEST_F(Installed, TellsTheDesktopWhatItIs)
{
    const std::string share = folder / "game/share";
    EXPECT_EQ(Command(fmt::format("desktop-file-validate '{}/applications/org.corvane.corvane.desktop'", share)), 0);
    EXPECT_EQ(Command(fmt::format("appstreamcli validate --no-net --strict '{}/metainfo/org.corvane.corvane.metainfo.xml'", share)), 0);
    EXPECT_EQ(Command(fmt::format("mandoc -T lint -W warning '{}/man/man6/corvane.6'", share)), 0);
    EXPECT_THAT(Entry(), testing::HasSubstr("GenericName[de]="));
}
