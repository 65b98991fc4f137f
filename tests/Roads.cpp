#include "testing/Fakes.h"
#include <cstdlib>
#include <sstream>

using namespace Platform;
using namespace Platform::Testing;

struct Road
{
    const char *name, *language = "en";
    const char* goesOn = nullptr; // another road, which the same player continues with; null = none
};
std::string TextOf(const char* road) { return Platform::Files::Read(fmt::format("tests/roads/{}.txt", road)).value(); }
struct Roads : testing::TestWithParam<Road>
{
};

// Plays each road in the program itself, with new data and its own server, and checks that it saves the pictures that
// it names.
TEST_P(Roads, RoadsReachTheirEnd)
{
    const TemporaryFolder folder;
    std::string road = fmt::format("tests/roads/{}.txt", GetParam().name);
    if (GetParam().goesOn)
        Files::Write(road = folder / "road-script.txt", TextOf(GetParam().name) + TextOf(GetParam().goesOn));
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "client";
    const std::string command = fmt::format(
        "'{}' --offscreen --language {} --server local --data '{}' --script '{}' --picture '{}' --dump '{}'", program,
        GetParam().language, folder.path, road, folder / "road.png", folder / "road.txt");
    EXPECT_EQ(std::system(command.c_str()), 0);
    std::istringstream lines(*Files::Read(road));
    for (std::string line; std::getline(lines, line);)
        if (line.starts_with("screen "))
        {
            const std::string name = "road-" + line.substr(7);
            EXPECT_TRUE(Files::Exists(folder / (name + ".png"))) << name;
            if (name == "road-login")
                EXPECT_THAT(Files::Read(folder / (name + ".txt")).value_or(""), testing::HasSubstr("••"))
                    << "dumps must hide passwords";
        }
}
INSTANTIATE_TEST_SUITE_P(Road, Roads,
                         testing::Values(Road{"login"}, Road{"play"}, Road{"newcomer"}, Road{"quest"}, Road{"town"},
                                         Road{"windows"}, Road{"windows", "invented"}),
                         [](const auto& road) { return fmt::format("{}_{}", road.param.name, road.param.language); });
// These take as long as for a real player, so only scripts/soak runs them.
INSTANTIATE_TEST_SUITE_P(DISABLED_Road, Roads,
                         testing::Values(Road{"newcomer", "en", "newcomer-goes-on"}, Road{"hunt"}));
