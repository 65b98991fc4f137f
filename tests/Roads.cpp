#include "testing/Fakes.h"
#include <cstdlib>

using namespace Platform;
using namespace Platform::Testing;

// Each road is played by the program itself, on a fresh device against its own server, and leaves pictures of its screens.
TEST(Roads, LeadToTheirEnd)
{
    for (const auto& road : std::filesystem::directory_iterator("tests/roads"))
    {
        const OwnFolder folder;
        const std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "client";
        const std::string command = fmt::format("'{}' --offscreen --language en --server local --data '{}' --script '{}' --picture '{}' --dump '{}'", program, folder.path,
                                                road.path().string(), folder / "road.png", folder / "road.txt");
        EXPECT_EQ(std::system(command.c_str()), 0) << road.path();
        EXPECT_TRUE(Files::Exists(folder / "road.png") && Files::Exists(folder / "road-logo.png"));
        EXPECT_THAT(Files::Read(folder / "road-login.txt").value_or(""), testing::HasSubstr(R"("text":"•••••••")")) << "no dump tells a password";
    }
}
