#pragma once
#include "server/Server.h"
#include "testing/Fakes.h"
#include <cstdlib>
#include <fstream>
#include <future>

// Tests with two players need two programs, as each has only one player. They exchange lines of text through two pipes:
// the first program sends requests, the second one replies.
namespace GameMain::Testing
{
using namespace Platform::Testing;

// Starts this program a second time. There it runs only one test, which uses FirstProgram.
class SecondProgram
{
public:
    void Start(const std::string& testFilter, const DevServer::Server& server)
    {
        ASSERT_EQ(std::system(fmt::format("mkfifo '{0}/requests' '{0}/replies'", folder.path).c_str()), 0);
        const std::string program = std::filesystem::read_symlink("/proc/self/exe");
        const std::string command = fmt::format(
            "(SECOND_PLAYER='{0} {2} {3}' timeout 7200 '{1}' --gtest_also_run_disabled_tests --gtest_filter={4}; "
            "echo ended 1<>'{0}/replies') >'{0}/output' 2>&1 &",
            folder.path, program, server.GamePort(), server.AccountPort(), testFilter);
        ASSERT_EQ(std::system(command.c_str()), 0);
        // Opened only now. Otherwise the second program would inherit the pipes and never see their end. Opening for
        // one direction only would wait for the other program.
        _requests.open(folder / "requests", std::ios::in | std::ios::out);
        _replies.open(folder / "replies", std::ios::in | std::ios::out);
    }
    ~SecondProgram() { Send("end"); }

    void Send(const std::string& request) { _requests << request << std::endl; }
    std::string WaitForReply() // fails if the second program has ended
    {
        std::string line;
        std::getline(_replies, line);
        if (line == "ended") ADD_FAILURE() << Output();
        return line;
    }
    std::string Output() const { return *Files::Read(folder / "output"); }

    const TemporaryFolder folder;

private:
    std::fstream _requests, _replies;
};

// The second program's end of the pipes.
struct FirstProgram
{
    FirstProgram()
    {
        const char* connection = std::getenv("SECOND_PLAYER");
        if (!connection) throw std::runtime_error("This test is started by another one, see SecondProgram");
        std::string folder;
        std::istringstream(connection) >> folder >> gamePort >> accountPort;
        _requests.open(folder + "/requests");
        _replies.open(folder + "/replies");
    }
    bool WaitForRequest(std::string& line) { return std::getline(_requests, line) && line != "end"; }
    void Reply(const std::string& line) { _replies << line << std::endl; }

    uint16_t gamePort = 0, accountPort = 0;

private:
    std::ifstream _requests;
    std::ofstream _replies;
};

// Does `work` on another thread, runs frames meanwhile, and returns the result.
template<class Work> auto RunFramesWhile(Work work)
{
    auto result = std::async(std::launch::async, work);
    while (result.wait_for(std::chrono::milliseconds(1)) != std::future_status::ready)
        Frames(1, 0.001);
    return result.get();
}
}
