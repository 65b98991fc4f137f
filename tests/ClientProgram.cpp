#include "assets/Assets.h"
#include "testing/Fakes.h"
#include "web/TcpSocket.h"
#include <cstdlib>

using namespace Platform;
using namespace Platform::Testing;
using testing::HasSubstr;

namespace
{
const std::string ProgramFolder = std::filesystem::read_symlink("/proc/self/exe").parent_path();

// Returns the exit code.
int RunClient(const std::string& arguments, const std::string& folder = ProgramFolder)
{
    return std::system(fmt::format("'{}/client' {} 2>/dev/null", folder, arguments).c_str()) >> 8;
}
}

TEST(ClientProgram, ClientPlaysScriptWithoutDisplay)
{
    const TemporaryFolder folder;
    const auto play = [&](std::string_view script) {
        Files::Write(folder / "script", script);
        return RunClient(fmt::format(
            "--offscreen --size 640x360 --data '{0}' --script '{0}/script' --picture '{0}/end.png'", folder.path));
    };
    EXPECT_EQ(play("step 1\nquit\nexpect Nothing"), 0); // the script ends before its last line, which would fail
    EXPECT_THAT(Files::Read(folder / "end.png").value_or(""),
                HasSubstr(std::string("IHDR\0\0\x02\x80\0\0\x01\x68", 12)))
        << "640 x 360";
    EXPECT_EQ(play("expect Nothing"), 1);
    EXPECT_EQ(RunClient("--nonsense"), 2);
    std::vector<std::string> logs;
    for (const auto& file : std::filesystem::directory_iterator(folder / "logs"))
        if (file.path().extension() == ".log") // there may also be a file of events
            logs.push_back(Files::Read(file.path()).value_or(""));
    EXPECT_THAT(logs, testing::UnorderedElementsAre(testing::Not(HasSubstr("Nothing isn't shown")),
                                                    HasSubstr("Nothing isn't shown")))
        << "only the second start may log that it failed";
}

// Another game uses the default ports.
TEST(ClientProgram, LocalServerFindsFreePorts)
{
    std::vector<std::unique_ptr<TcpListener>> others;
    for (const uint16_t port : {11000, 12000, 13000})
        others.push_back(TcpListener::Listen({.port = port}, [](auto) {}));
    const TemporaryFolder folder;
    // The opening with the logo takes 6 seconds, the fade-in of the next scene 1.
    Files::Write(folder / "script", "until 20 PreIntro/Logo\nstep 6.1\nuntil 20 "
                                    "ServerSelectPanel/ImageBackground/ListView\nstep 1.2\nuntil 20 Channel 1");
    EXPECT_EQ(RunClient(fmt::format("--offscreen --server local --data '{0}' --script '{0}/script'", folder.path)), 0);
    for (const auto& file : std::filesystem::directory_iterator(folder / "logs"))
        EXPECT_EQ(Files::Read(file.path()).value_or("").find("Error "), std::string::npos)
            << "occupied ports are no error";
}

TEST(ClientProgram, ClientEndsDuringLoading)
{
    for (const char* script : {"quit", "until 20 PreLoad\nstep 0.1"})
    {
        const TemporaryFolder folder;
        Files::Write(folder / "script", script);
        EXPECT_EQ(RunClient(fmt::format("--offscreen --server local --data '{0}' --script '{0}/script'", folder.path)),
                  0)
            << script;
        for (const auto& file : std::filesystem::directory_iterator(folder / "logs"))
            EXPECT_THAT(Files::Read(file.path()).value_or(""), testing::Not(HasSubstr("Exception"))) << script;
    }
}

// Damages one file after the other in a copy of the installation.
TEST(ClientProgram, ClientReportsOrSkipsDamagedFiles)
{
    const TemporaryFolder folder;
    std::filesystem::create_directory(folder / "bin");
    std::filesystem::copy(ProgramFolder + "/client", folder / "bin");
    std::filesystem::copy(Assets::FolderBesideProgram(), folder / "assets", std::filesystem::copy_options::recursive);
    Files::Write(folder / "script", "until 5 PreIntro/Logo\nquit");
    struct Row
    {
        const char* file;
        const char* error; // in the log; null if the client can do without the file
    };
    constexpr Row Rows[] = {{"manifest.txt", "manifest.txt"},
                            {"UserInterface/GUI/Boot/PreIntro.xml", "PreIntro.xml has 5 bytes"},
                            {"UserInterface/GUI/Intro/Login.xml", "Login.xml has 5 bytes"},
                            {"sounds/open.ogg", nullptr},
                            {"fonts/NotoSans-Regular.ttf", nullptr}};
    for (const auto& [name, error] : Rows)
    {
        const std::string file = folder / "assets/" + name, intact = Files::Read(file).value_or("");
        Files::Write(file, intact.substr(0, 5));
        std::filesystem::remove_all(folder / "logs");
        EXPECT_EQ(RunClient(fmt::format("--offscreen --data '{0}' --script '{0}/script'", folder.path), folder / "bin"),
                  error ? 1 : 0)
            << name;
        std::string log;
        for (const auto& logFile : std::filesystem::directory_iterator(folder / "logs"))
            log += Files::Read(logFile.path()).value_or("");
        EXPECT_THAT(log, HasSubstr(error ? error : "")) << name;
        EXPECT_EQ(log.find("Please install it again") != log.npos, error != nullptr) << name;
        Files::Write(file, intact);
    }
}
