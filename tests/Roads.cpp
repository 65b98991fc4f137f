#include "testing/Fakes.h"
#include <cstdlib>
#include <sstream>

using namespace Platform;
using namespace Platform::Testing;

// Each road is played by the program itself, on a fresh device against its own server, and leaves the pictures that it names.
TEST(Roads, LeadToTheirEnd)
{
    for (const auto& road : std::filesystem::directory_iterator("tests/roads"))
    {
        const OwnFolder folder;
        const std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "client";
        const std::string command = fmt::format("'{}' --offscreen --language en --server local --data '{}' --script '{}' --picture '{}' --dump '{}'", program,
                                                folder.path, road.path().string(), folder / "road.png", folder / "road.txt");
        EXPECT_EQ(std::system(command.c_str()), 0) << road.path();
        std::istringstream lines(*Files::Read(road.path()));
        for (std::string line; std::getline(lines, line);)
            if (line.starts_with("screen "))
            {
                const std::string name = "road-" + line.substr(7);
                EXPECT_TRUE(Files::Exists(folder / (name + ".png"))) << road.path() << name;
                if (name == "road-login")
                    EXPECT_THAT(Files::Read(folder / (name + ".txt")).value_or(""), testing::HasSubstr("••")) << "no dump tells a password";
            }
    }
}
