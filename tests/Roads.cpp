#include "testing/Fakes.h"
#include <cstdlib>
#include <sstream>

using namespace Platform;
using namespace Platform::Testing;

struct Road
{
    const char *name, *language = "en";
};
struct Roads : testing::TestWithParam<Road>
{
};

// Each road is played by the program itself, on a fresh device against its own server, and leaves the pictures that it names.
TEST_P(Roads, LeadToTheirEnd)
{
    const std::string road = fmt::format("tests/roads/{}.txt", GetParam().name);
    const OwnFolder folder;
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "client";
    const std::string command = fmt::format("'{}' --offscreen --language {} --server local --data '{}' --script '{}' --picture '{}' --dump '{}'", program,
                                            GetParam().language, folder.path, road, folder / "road.png", folder / "road.txt");
    EXPECT_EQ(std::system(command.c_str()), 0);
    std::istringstream lines(*Files::Read(road));
    for (std::string line; std::getline(lines, line);)
        if (line.starts_with("screen "))
        {
            const std::string name = "road-" + line.substr(7);
            EXPECT_TRUE(Files::Exists(folder / (name + ".png"))) << name;
            if (name == "road-login") EXPECT_THAT(Files::Read(folder / (name + ".txt")).value_or(""), testing::HasSubstr("••")) << "no dump tells a password";
        }
}
INSTANTIATE_TEST_SUITE_P(Road, Roads,
                         testing::Values(Road{"login"}, Road{"play"}, Road{"newcomer"}, Road{"quest"}, Road{"windows"}, Road{"windows", "invented"}),
                         [](const auto& road) { return fmt::format("{}_{}", road.param.name, road.param.language); });
