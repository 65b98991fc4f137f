#include "testing/Fakes.h"
#include <cstdlib>

using namespace Platform;
using namespace Platform::Testing;
using testing::HasSubstr;

namespace
{
int RunClient(const std::string& arguments)
{
    const std::string folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    return std::system(fmt::format("'{}/client' {} 2>/dev/null", folder, arguments).c_str()) >> 8;
}
}

TEST(ClientProgram, PlaysAScriptWithoutADisplayAndEnds)
{
    const OwnFolder folder;
    const auto play = [&](std::string_view script) {
        Files::Write(folder / "script", script);
        return RunClient(fmt::format("--offscreen --size 640x360 --data '{0}' --script '{0}/script' --picture '{0}/end.png'", folder.path));
    };
    EXPECT_EQ(play("step 1\nquit\nexpect Nothing"), 0);
    EXPECT_THAT(Files::Read(folder / "end.png").value_or(""), HasSubstr(std::string("IHDR\0\0\x02\x80\0\0\x01\x68", 12))) << "640 x 360";
    EXPECT_EQ(play("expect Nothing"), 1);
    EXPECT_EQ(RunClient("--nonsense"), 2);
    int logs = 0;
    for (const auto& file : std::filesystem::directory_iterator(folder / "logs"))
        if (++logs; Files::Read(file.path()).value_or("").find("Nothing isn't shown") != std::string::npos) logs += 10;
    EXPECT_EQ(logs, 12) << "two starts, one of which tells why it failed";
}
