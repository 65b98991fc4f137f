#include "testing/Fakes.h"
#include <cstdlib>
#include <sstream>

using namespace Platform;
using namespace Platform::Testing;

namespace
{
struct Playthrough // of the client, by the script tests/playthroughs/<name>.txt
{
    const char* name;
    const char* language = "en";        // "invented": the pseudo-language, which shows missing translations
    const char* continuation = nullptr; // name of a script that the same player goes on with; null = none
};

std::string ReadScript(const std::string& name)
{
    return Files::Read(fmt::format("tests/playthroughs/{}.txt", name)).value();
}

// Returns the names in the lines `screen NAME`, which save a picture and a text file.
std::vector<std::string> SavedScreens(const std::string& script)
{
    constexpr std::string_view Command = "screen ";
    std::vector<std::string> names;
    std::istringstream lines(script);
    for (std::string line; std::getline(lines, line);)
        if (line.starts_with(Command)) names.push_back(line.substr(Command.size()));
    return names;
}
}

struct Playthroughs : testing::TestWithParam<Playthrough>
{
};

// Plays a script in the program itself, with new data and its own server.
TEST_P(Playthroughs, ScriptRunsToItsEndAndSavesItsScreens)
{
    const auto& [name, language, continuation] = GetParam();
    const std::string script = ReadScript(name) + (continuation ? ReadScript(continuation) : "");
    const TemporaryFolder folder;
    const std::string file = folder / fmt::format("{}.txt", name); // errors name it with the line
    Files::Write(file, script);
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "client";
    const std::string command = fmt::format(
        "'{}' --offscreen --language {} --server local --data '{}' --script '{}' --picture '{}' --dump '{}'", program,
        language, folder.path, file, folder / "end.png", folder / "end.txt");
    EXPECT_EQ(std::system(command.c_str()), 0);
    for (const std::string& screen : SavedScreens(script))
    {
        const std::string saved = folder / ("end-" + screen); // the client puts the name of --picture in front
        EXPECT_TRUE(Files::Exists(saved + ".png")) << screen;
        if (screen == "login")
            EXPECT_THAT(Files::Read(saved + ".txt").value_or(""), testing::HasSubstr("••"))
                << "text files of screens must hide passwords";
    }
}
INSTANTIATE_TEST_SUITE_P(Short, Playthroughs,
                         testing::Values(Playthrough{"login"}, Playthrough{"play"}, Playthrough{"newcomer"},
                                         Playthrough{"quest"}, Playthrough{"town"}, Playthrough{"windows"},
                                         Playthrough{"windows", "invented"}),
                         [](const auto& info) { return fmt::format("{}_{}", info.param.name, info.param.language); });
// These take as long as for a real player, so only scripts/soak runs them.
INSTANTIATE_TEST_SUITE_P(DISABLED_Long, Playthroughs,
                         testing::Values(Playthrough{"newcomer", "en", "newcomer-goes-on"}, Playthrough{"hunt"}));
